/*
 * Lays out a title bar above a content area and reports background presses and departures of the
 * keyboard focus as signals. The title bar is attached at the first layout rather than in the
 * constructor, so an override of getTitlebar takes effect. From then on, the texts of the overlay
 * and the bar are bound to each other.
 */
#include "ui/touch/overlays/TouchOverlay.h"

namespace Zel {

TouchOverlay::TouchOverlay(const juce::String& initialTitle) : title(initialTitle) {
    // Empty parts of the content let clicks through to the overlay, where they count as background
    // presses, while its children still receive theirs.
    content.setInterceptsMouseClicks(false, true);
    addAndMakeVisible(content);
}

TouchOverlayTitlebar* TouchOverlay::getTitlebar() {
    if (!defaultTitlebar) defaultTitlebar = std::make_unique<TouchOverlayTitlebar>(title.get());
    return defaultTitlebar.get();
}

void TouchOverlay::attachTitlebar() {
    TouchOverlayTitlebar& titlebar = *getTitlebar();
    titlebar.setEditorText(editorText);
    titlebar.setEditorLimits(editorMaxLength, editorAllowedCharacters);
    titlebar.title.set(title.get());
    titlebar.subtitle.set(subtitle.get());
    bindBothWays(title, titlebar.title);
    bindBothWays(subtitle, titlebar.subtitle);
    addAndMakeVisible(titlebar);
    shownTitlebar = &titlebar;
}

void TouchOverlay::resized() {
    if (!shownTitlebar) attachTitlebar();
    constexpr int top = TouchOverlayTitlebar::standardHeight;
    shownTitlebar->setBounds(0, 0, getWidth(), top);
    content.setBounds(0, top, getWidth(), getHeight() - top);
    contentResized(content.getWidth(), content.getHeight());
}

void TouchOverlay::mouseDown(const juce::MouseEvent& event) {
    if (event.eventComponent != this) return;
    // A listener may delete the overlay while the signal is being emitted, so members are touched
    // afterwards only if it is still alive.
    const SafePointer<Component> alive(this);
    backgroundPressedSignal.emit();
    if (alive) backgroundPressedNotice.emit();
}

// JUCE also calls this when the overlay itself loses the focus.
void TouchOverlay::focusOfChildComponentChanged(FocusChangeType cause) {
    const SafePointer<Component> alive(this);
    TouchOverlayBase::focusOfChildComponentChanged(cause);
    if (alive) reportIfFocusLeft();
}

// One move of the focus arrives several times, because the containers in the overlay pass it on.
void TouchOverlay::reportIfFocusLeft() {
    if (hasKeyboardFocus(true)) {
        focusLeftReported = false;
        return;
    }
    // Editing the title or using a sub-overlay doesn't count as leaving.
    if ((shownTitlebar && shownTitlebar->isEditing()) || hasOpenSubOverlay()) return;
    const Component* focused = getCurrentlyFocusedComponent();
    if (!focused || focused->getTopLevelComponent() != getTopLevelComponent()) return;
    // The flag is set before emitting, so a departure is reported once until the focus returns.
    if (!std::exchange(focusLeftReported, true)) focusLeftSignal.emit();
}

}  // namespace Zel
