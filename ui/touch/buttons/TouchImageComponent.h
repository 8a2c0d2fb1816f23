#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "editor/style/Fonts.h"
#include "ui/touch/look/BackgroundStyle.h"
#include "ui/touch/values/TouchPalette.h"

namespace Zel {

// One look of a button: here only a background. It takes no clicks.
class TouchImageComponent : public juce::Component {
public:
    explicit TouchImageComponent(int backgroundStyle = BackgroundStyle::Filled,
                                 juce::Colour backgroundColour = TouchPalette::grey42,
                                 juce::Colour foregroundColour = TouchPalette::grey42);

    virtual bool hasText() const { return false; }
    virtual juce::String getText() const { return {}; }
    virtual bool hasImage() const { return false; }

    void setBackgroundColour(juce::Colour colour) { recolour(backgroundColour, colour); }
    void setForegroundColour(juce::Colour colour) { recolour(foregroundColour, colour); }
    void setImageColour(juce::Colour colour) { recolour(imageColour, colour); }
    juce::Colour getBackgroundColour() const { return backgroundColour; }
    juce::Colour getForegroundColour() const { return foregroundColour; }
    juce::Colour getImageColour() const { return imageColour; }

    // These two don't repaint.
    void setTypefaceIndex(int fontStyle) { typefaceIndex = fontStyle; }
    void setFontHeight(float capHeight) { fontHeight = capHeight; }

    void paint(juce::Graphics& g) override;

protected:
    juce::Font getFont() const;

private:
    void recolour(juce::Colour& stored, juce::Colour colour);

    juce::Colour backgroundColour, foregroundColour, imageColour;
    const int backgroundStyle;
    int typefaceIndex = FontStyle::SemiBold;
    float fontHeight = 16.0f;
};

// One or more lines of text in the foreground colour.
class TouchTextImageComponent : public TouchImageComponent {
public:
    TouchTextImageComponent(juce::String text, int backgroundStyle, juce::Colour backgroundColour,
                            juce::Colour foregroundColour, int typefaceIndex, float fontHeight,
                            juce::Justification justification = juce::Justification::centred);

    bool hasText() const override { return true; }
    juce::String getText() const override { return text; }
    void paint(juce::Graphics& g) override;

private:
    const juce::String text;
    const juce::Justification justification;
};

// A picture, placed at its own size. An image colour that isn't transparent tints it.
class TouchPNGImageComponent : public TouchImageComponent {
public:
    TouchPNGImageComponent(juce::Image image, juce::RectanglePlacement placement,
                           juce::Colour backgroundColour = {}, juce::Colour foregroundColour = {},
                           juce::Colour imageColour = {}, int backgroundStyle = BackgroundStyle::Rounded);

    bool hasImage() const override { return image.isValid(); }
    void paint(juce::Graphics& g) override;

private:
    const juce::Image image;
    const juce::RectanglePlacement placement;
};

// The triangle that marks a drop-down list, in the foreground colour.
class TouchDownArrowImageComponent : public TouchImageComponent {
public:
    TouchDownArrowImageComponent(juce::Colour backgroundColour, juce::Colour foregroundColour)
        : TouchImageComponent(BackgroundStyle::None, backgroundColour, foregroundColour) {}

    void paint(juce::Graphics& g) override;
};

}  // namespace Zel
