#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// A borderless, draggable window with a text and an "OK" button. Closing it doesn't delete it.
class SimpleTextWindow : public juce::Component {
public:
    SimpleTextWindow(int width, int height);

    // Centres it on the component, if one is given.
    virtual void show(const juce::Component* relativeTo, bool modal);

    void paint(juce::Graphics& g) override;
    void resized() override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    bool keyPressed(const juce::KeyPress& key) override;

protected:
    juce::TextLayout textLayout;
    juce::Rectangle<int> textArea;

private:
    class Button final : public juce::Button {
    public:
        Button() : juce::Button("OK") {}

    private:
        void paintButton(juce::Graphics& g, bool isHovered, bool isDown) override;
    };

    void close();

    juce::ComponentBoundsConstrainer constrainer;
    juce::ComponentDragger dragger;
    Button okButton;
};

}  // namespace Zel
