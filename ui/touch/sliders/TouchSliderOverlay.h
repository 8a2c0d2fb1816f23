#pragma once

#include "ui/touch/sliders/ControlWithHeader.h"
#include "ui/touch/sliders/TouchSliderBase.h"

namespace Zel {

// A large slider that is laid over a page for one edit, and says when the user is done with it.
class TouchSliderOverlay : public TouchSliderBase {
public:
    explicit TouchSliderOverlay(const TouchSliderSettings& settings);

    void handleCommand(int command) override;
    void resized() override { valueChanged(); }
    void mouseDoubleClick(const juce::MouseEvent& event) override;

    Signal<> done;                       // on enter, and when the keyboard focus moves elsewhere
    std::optional<double> defaultValue;  // restored by a double click

protected:
    void focusLost(FocusChangeType cause) override;
};

// A dial that turns to wherever it is touched. If it is bipolar, its default value is the middle.
class TouchKnobWithHeaderOverlay : public TouchSliderOverlay, public ControlWithHeader {
public:
    explicit TouchKnobWithHeaderOverlay(const TouchSliderSettings& settings, const juce::String& title = {});

    DragMode getDragMode() const override { return DragMode::AbsoluteRotary; }
    void paint(juce::Graphics& g) override;
    void resized() override;
};

// A wide bar with a ruler, below its title and value.
class TouchHorizontalBarSliderOverlay : public TouchSliderOverlay, public ControlWithHeader {
public:
    enum class Fill { FromStart, ToEnd };

    explicit TouchHorizontalBarSliderOverlay(const TouchSliderSettings& settings,
                                             const juce::String& title = {}, Fill fill = Fill::FromStart);

    DragMode getDragMode() const override { return DragMode::Horizontal; }
    void paint(juce::Graphics& g) override;
    void resized() override;

private:
    const Fill fill;
};

// An overlay without typed entry: of a control surface's keys it takes only enter.
template <class Overlay>
class MostKeyPressSwallower final : public Overlay {
public:
    using Overlay::Overlay;

    void handleCommand(int command) override {
        if (command == HWCommand::enter) this->done.emit();
    }
};

}  // namespace Zel
