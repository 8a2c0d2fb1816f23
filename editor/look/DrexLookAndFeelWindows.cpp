/*
 * Paints title bars, property panels and toolbars, and makes and places the window buttons. The
 * title bar first works out the combined width of icon and name and then places both as one block.
 * The close button has its own images, while the other types come from LookAndFeel_V2. A colour
 * set on a window or toolbar wins, and another one steps in when there is none.
 */
#include "editor/look/DrexLookAndFeel.h"
#include "editor/style/EmbeddedImages.h"
#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"
#include "editor/widgets/ImageTextButton.h"

namespace Zel {

void DrexLookAndFeel::drawDocumentWindowTitleBar(juce::DocumentWindow& window, juce::Graphics& g, int width,
                                                 int height, int titleX, int titleWidth,
                                                 const juce::Image* icon, bool isTitleOnLeft) {
    const bool isActive = window.isActiveWindow();
    const juce::Font font = getDefaultFont(float(height) * 0.65f, juce::Font::bold);
    const int iconHeight = int(font.getHeight());
    // Scaled to the font height, plus a gap of 4: an icon of 32 by 16 at a height of 20 takes 44.
    // Zero stands for no icon.
    const int iconWidth = icon && icon->isValid() ? icon->getWidth() * iconHeight / icon->getHeight() + 4 : 0;

    const int length = std::min(titleWidth, measureText(font, window.getName()) + iconWidth);
    // Centred on the window, then pushed into the title area: with a width of 400, a length of 100
    // and titleX 180 the middle gives 150, which becomes 180. The cap on length keeps the upper
    // limit from falling below the lower one, as std::clamp requires.
    const int x =
        isTitleOnLeft ? titleX : std::clamp((width - length) / 2, titleX, titleX + titleWidth - length);
    if (iconWidth > 0) {
        g.setOpacity(isActive ? 1.0f : 0.6f);
        g.drawImageWithin(*icon, x, (height - iconHeight) / 2, iconWidth, iconHeight,
                          juce::RectanglePlacement::centred);
    }

    constexpr int colourId = juce::DocumentWindow::textColourId;
    const bool hasColour = window.isColourSpecified(colourId) || isColourSpecified(colourId);
    g.setColour(hasColour ? window.findColour(colourId)
                          : window.getBackgroundColour().contrasting(isActive ? 0.7f : 0.4f));
    g.setFont(font);
    g.drawText(window.getName(), x + iconWidth, 0, length - iconWidth, height,
               juce::Justification::centredLeft);
}

juce::Button* DrexLookAndFeel::createDocumentWindowButton(int type) {
    if (type != juce::DocumentWindow::closeButton) return LookAndFeel_V2::createDocumentWindowButton(type);
    return new ImageTextButton({}, EmbeddedImages::closeButtonPressed(), EmbeddedImages::closeButton(), {});
}

void DrexLookAndFeel::positionDocumentWindowButtons(juce::DocumentWindow&, int x, int y, int width,
                                                    int height, juce::Button* minimise,
                                                    juce::Button* maximise, juce::Button* close,
                                                    bool areOnLeft) {
    constexpr int size = 15;
    int left = areOnLeft ? x + 4 : x + width - 18;
    // The close button takes the outer place. In a bar of 200 with buttons at the right they land
    // at 182, 164 and 149, the larger first step being the gap beside close.
    for (juce::Button* button : {close, areOnLeft ? minimise : maximise, areOnLeft ? maximise : minimise}) {
        if (!button) continue;
        button->setBounds(left, y + (height - size) / 2, size, size);
        const int gap = button == close ? 3 : 0;
        left += areOnLeft ? size : -size - gap;
    }
}

void DrexLookAndFeel::drawPropertyPanelSectionHeader(juce::Graphics& g, const juce::String& name, bool isOpen,
                                                     int width, int height) {
    // A height of 20 gives a square of 15, set in by 2.5.
    const auto box = juce::Rectangle(height, height).toFloat().reduced(float(height) * 0.125f);
    drawTreeviewPlusMinusBox(g, box, juce::Colours::white, isOpen, false);

    g.setColour(juce::Colours::white);
    g.setFont(getDefaultFont(float(height) * 0.7f, juce::Font::bold));
    g.drawText(name, height + 2, 0, width - height - 6, height, juce::Justification::centredLeft);
}

void DrexLookAndFeel::drawPropertyComponentLabel(juce::Graphics& g, int, int height,
                                                 juce::PropertyComponent& row) {
    const auto content = getPropertyComponentContentPosition(row);
    g.setColour(juce::Colours::white.withAlpha(row.isEnabled() ? 1.0f : 0.6f));
    g.setFont(getDefaultFont(float(std::min(height, 24)) * 0.65f));
    // Content that starts at 150 leaves the label the space from 3 to 145.
    g.drawFittedText(row.getName(), content.withX(3).withRight(content.getX() - 5),
                     juce::Justification::centredLeft, 2);
}

void DrexLookAndFeel::paintToolbarBackground(juce::Graphics& g, int, int, juce::Toolbar& toolbar) {
    const juce::Colour colour = toolbar.findColour(juce::Toolbar::backgroundColourId);
    g.fillAll(colour == juce::Colours::transparentBlack ? paletteColour(1) : colour);
}

}  // namespace Zel
