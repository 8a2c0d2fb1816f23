/*
 * Paints an icon and two texts through the look and feel, and repaints when either text changes.
 * An editor and a title component can be installed together, and resized places them only when
 * both exist.
 */
#include "ui/touch/overlays/TouchOverlayTitlebar.h"

#include "ui/touch/look/TouchImages.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

TouchOverlayTitlebar::TouchOverlayTitlebar(const juce::String& initialTitle)
    : title(initialTitle), icon(touchImage(TouchImage::BackArrow)) {
    setOpaque(true);
    setInterceptsMouseClicks(false, true);
    for (auto* text : {&title, &subtitle}) text->connect(this, [this] { repaint(); });
}

void TouchOverlayTitlebar::setIcon(const juce::Image& newIcon) {
    icon = newIcon;
    repaint();
}

void TouchOverlayTitlebar::setEditor(std::unique_ptr<juce::Component> newTitleComponent,
                                     std::unique_ptr<Editor> newEditor) {
    titleComponent = std::move(newTitleComponent);
    editor = std::move(newEditor);
    addAndMakeVisible(titleComponent.get());
    addAndMakeVisible(editor.get());
    // Adding children doesn't change the bar's own size, so the layout has to be run by hand.
    resized();
    repaint();
}

void TouchOverlayTitlebar::setEditorText(const juce::String& text) {
    if (editor) editor->setText(text, juce::Justification::centred);
}

void TouchOverlayTitlebar::setEditorLimits(int maxLength, const juce::String& allowedCharacters) {
    if (editor) editor->setLimits(maxLength, allowedCharacters);
}

void TouchOverlayTitlebar::resized() {
    if (!titleComponent || !editor) return;
    // The first h pixels are left to the icon. At 1280 by 110 the margin is 9, so the editor
    // starts at 119 and is 1143 wide and 92 high.
    const int w = getWidth(), h = getHeight(), margin = h * 9 / 100;
    editor->setBounds(h + margin, margin, w - 3 * margin - h, h - 2 * margin);
    titleComponent->setBounds(h + margin, 0, w - h - margin, h);
}

void TouchOverlayTitlebar::paintBelowFocusHighlight(juce::Graphics& g) {
    TouchLookAndFeel::getFor(*this)->drawOverlayTitlebar(
        g, getLocalBounds(), icon, title.get(), subtitle.get(),
        titleWidth != 0 ? titleWidth : getWidth() - getHeight(), editor != nullptr);
}

}  // namespace Zel
