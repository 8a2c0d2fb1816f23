#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// A linear slider in a thin outline. An Alt-click resets it to its double-click return value.
class SliderWithOutline : public juce::Slider {
public:
    class Formatter {
    public:
        virtual ~Formatter() = default;
        virtual juce::String getTextFromValue(double value) = 0;
        virtual double getValueFromText(const juce::String& text) = 0;
    };

    SliderWithOutline(SliderStyle style, TextEntryBoxPosition textBoxPosition);

    // Nothing here calls it.
    void setFormatter(std::unique_ptr<Formatter> newFormatter);

    juce::String getTextFromValue(double value) override;
    double getValueFromText(const juce::String& text) override;

    void paint(juce::Graphics& g) override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;

private:
    std::unique_ptr<Formatter> formatter;
    bool isResetClick = false;  // the rest of this press is no drag
};

}  // namespace Zel
