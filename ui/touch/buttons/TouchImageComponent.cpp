#include "ui/touch/buttons/TouchImageComponent.h"

#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

TouchImageComponent::TouchImageComponent(int backgroundStyle, juce::Colour backgroundColour,
                                         juce::Colour foregroundColour)
    : backgroundColour(backgroundColour),
      foregroundColour(foregroundColour),
      backgroundStyle(backgroundStyle) {
    setInterceptsMouseClicks(false, false);
}

void TouchImageComponent::recolour(juce::Colour& stored, juce::Colour colour) {
    if (std::exchange(stored, colour) != colour) repaint();
}

juce::Font TouchImageComponent::getFont() const {
    return titilliumWebFont(typefaceIndex, fontHeightForCapHeight(fontHeight));
}

void TouchImageComponent::paint(juce::Graphics& g) {
    TouchLookAndFeel::getFor(*this)->drawImageComponentBackground(g, backgroundStyle, getLocalBounds(),
                                                                  backgroundColour, foregroundColour);
}

TouchTextImageComponent::TouchTextImageComponent(juce::String text, int backgroundStyle,
                                                 juce::Colour backgroundColour, juce::Colour foregroundColour,
                                                 int typefaceIndex, float fontHeight,
                                                 juce::Justification justification)
    : TouchImageComponent(backgroundStyle, backgroundColour, foregroundColour),
      text(std::move(text)),
      justification(justification) {
    setTypefaceIndex(typefaceIndex);
    setFontHeight(fontHeight);
}

void TouchTextImageComponent::paint(juce::Graphics& g) {
    TouchImageComponent::paint(g);
    g.setColour(getForegroundColour());
    g.setFont(getFont());
    const auto lines = juce::StringArray::fromLines(text);
    for (int i = 0; i < lines.size(); ++i) {
        const int shift = int((2 * i - (lines.size() - 1)) * 0.155 * getHeight());
        g.drawText(lines[i], getLocalBounds().translated(0, shift), justification);
    }
}

TouchPNGImageComponent::TouchPNGImageComponent(juce::Image image, juce::RectanglePlacement placement,
                                               juce::Colour backgroundColour, juce::Colour foregroundColour,
                                               juce::Colour imageColour, int backgroundStyle)
    : TouchImageComponent(backgroundStyle, backgroundColour, foregroundColour),
      image(std::move(image)),
      placement(placement) {
    setImageColour(imageColour);
}

void TouchPNGImageComponent::paint(juce::Graphics& g) {
    if (!getBackgroundColour().isTransparent()) TouchImageComponent::paint(g);
    if (!image.isValid()) return;
    const bool tinted = !getImageColour().isTransparent();
    g.setColour(tinted ? getImageColour() : TouchPalette::black);  // an untinted image takes only its opacity
    g.drawImage(image, placement.appliedTo(image.getBounds(), getLocalBounds()).toFloat(),
                juce::RectanglePlacement::stretchToFit, tinted);
}

void TouchDownArrowImageComponent::paint(juce::Graphics& g) {
    const int width = getWidth() / 2 + (getWidth() % 2 == 0 ? 1 : 0);
    const int left = (getWidth() - width) / 2;
    const float top = 0.33f * float(getHeight()), bottom = 0.66f * float(getHeight());
    juce::Path triangle;
    triangle.addTriangle(float(left), top, float(left + width), top, float(left + (width + 1) / 2), bottom);
    g.setColour(getForegroundColour());
    g.fillPath(triangle);
}

}  // namespace Zel
