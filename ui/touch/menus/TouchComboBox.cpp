/*
 * Keeps a menu of named items in step with an index held by the subclass. A menu choice, a typed
 * number and encoder steps all end in selectId, which turns an id back into an index and passes it
 * to setSelectedIndex with a notification. The way back is refreshSelection, which copies the
 * subclass's index into the menu's selected id and the label. An item's id is its index plus
 * options.idOffset, so ids and indices must not be mixed.
 */
#include "ui/touch/menus/TouchComboBox.h"

#include "ui/touch/menus/EnabledStep.h"

namespace Zel {

TouchComboBoxBase::TouchComboBoxBase(MenuLauncher& owner, const Options& options)
    : owner(owner), options(options), style(options.style), menu(std::make_shared<Menu>(options.headerText)) {
    disabledAlpha = 0.35f;
    setWantsKeyboardFocus(true);
    setHighlightMargins(0, style == Style::Filled ? 0 : 15, 0, 0);
    gestures.addListener(this);
    setUpLabels();
}

// The launcher may keep the menu for longer.
TouchComboBoxBase::~TouchComboBoxBase() {
    // The callback captures this, so it must not stay behind in a menu that outlives the box.
    menu->callback = nullptr;
}

void TouchComboBoxBase::setItem(int index, const juce::String& text) {
    menu->root->addItem(index + options.idOffset, text, true);
    updateKeypadDigits();
    // The value can be set before its item exists, so the label is filled in once that item
    // arrives.
    if (index == getSelectedIndex()) refreshSelection();
}

void TouchComboBoxBase::clearItems() {
    if (menuOpen.get() && !options.keepMenuOnClear) closeMenu();
    menu->clear();
    // Only the text goes. The selected index stays, and the label returns when setItem adds that
    // index again.
    valueLabel.setText({}, juce::dontSendNotification);
    updateKeypadDigits();
    repaint();
}

void TouchComboBoxBase::setSelectedText(const juce::String& text) {
    if (text == valueLabel.getText()) return;
    valueLabel.setText(text, juce::dontSendNotification);
    if (const auto item = menu->root->findItemWithId(getSelectedId())) item->name = text;
    repaint();
    menu->changed.emit();
}

void TouchComboBoxBase::setHeaderText(const juce::String& text) {
    menu->root->name = text;
    headerLabel.setText(text, juce::dontSendNotification);
    repaint();
}

void TouchComboBoxBase::refreshSelection() {
    // This comes before updateLayout, because getNumberBoxWidth measures the menu's selected id.
    menu->selectedId.set(getSelectedId());
    if (const auto item = menu->root->findItemWithId(getSelectedId())) {
        showsDisabledItem = !item->enabled;
        updateValueColour();
        valueLabel.setText(item->name, juce::dontSendNotification);
    }
    updateLayout();
}

void TouchComboBoxBase::updateKeypadDigits() {
    // With an offset of -1, 120 items give max(-1, 121) = 121, so three digits.
    const int largest = std::max(options.typedNumberOffset, menu->getNumItems() - options.typedNumberOffset);
    entry.configure(unsigned(juce::String(largest).length()), 0, options.typedNumberOffset <= 0);
}

void TouchComboBoxBase::openMenu() {
    if (!isEnabled() || menuOpen.get()) return;
    // An empty menu is also left to the listeners of menuRequested, and menuOpen stays false.
    if (options.menuViaSignal || menu->getNumItems() == 0) return menuRequested.emit();

    menuOpen.set(true);
    menu->selectedId.set(getSelectedId());
    menu->callback = [this](int id) {
        // Once the menu counts as closed, a late or repeated call from the launcher changes
        // nothing.
        if (!menuOpen.get()) return;
        menuOpen.set(false);
        if (id != MenuItem::noId) selectId(id);
    };
    owner.openMenu(menu);
}

void TouchComboBoxBase::closeMenu() {
    owner.closeMenu();
    menuOpen.set(false);  // even if the launcher doesn't call back
}

void TouchComboBoxBase::touchLongPressed(bool stillInside) {
    if (stillInside) openMenu();
}

void TouchComboBoxBase::handleCommand(int command) {
    if (command == HWCommand::enter) return entry.isTyping() ? selectTypedNumber() : openMenu();
    if (HWCommand::isDigit(command))
        entry.typeDigit(unsigned(command));
    else if (command == HWCommand::toggleSign)
        entry.toggleSign();
    updateLayout();
}

void TouchComboBoxBase::selectTypedNumber() {
    // With an offset of -1, typing 3 gives position 2. In a menu of 12 items, typing 99 gives 98,
    // which is limited to 11, the last item.
    const int typedPosition = entry.getText().getIntValue() + options.typedNumberOffset;
    entry.reset();
    updateLayout();
    const int position = std::max(std::min(typedPosition, menu->getNumItems() - 1), 0);
    if (const auto id = menu->getItemIdAt(position)) selectId(*id);
}

void TouchComboBoxBase::step(int direction, bool) {
    if (options.menuViaSignal) return menuRequested.emit();
    // Steps that arrive before a delayed call runs add up, so three clicks become one stepBy(3).
    // The exchange empties the sum, so no step is applied twice.
    pendingSteps += direction;
    const auto applySteps = [this] { stepBy(std::exchange(pendingSteps, 0)); };
    if (throttleDelaySeconds)
        stepScheduler.schedule(*throttleDelaySeconds, applySteps);
    else
        applySteps();
}

void TouchComboBoxBase::stepBy(int steps) {
    const int count = menu->getNumItems();
    int position = 0;
    while (position < count && menu->getItemIdAt(position) != getSelectedId()) ++position;
    // The selected id isn't in the menu, so there is no position to step from.
    if (position == count) return;
    const auto isEnabledAt = [this](int candidate) { return menu->root->getItemAt(candidate)->enabled; };
    if (const auto target = stepToEnabled(position, steps, count, isEnabledAt))
        selectId(*menu->getItemIdAt(*target));
}

void TouchComboBoxBase::visibilityChanged() {
    TouchControl::visibilityChanged();
    if (!isVisible()) closeMenu();
}

void TouchComboBoxBase::enablementChanged() {
    TouchControl::enablementChanged();
    if (!isEnabled()) return closeMenu();
    for (juce::Component* child : getChildren()) child->setEnabled(true);
}

void TouchComboBoxBase::focusGained(FocusChangeType cause) {
    TouchControl::focusGained(cause);
    arrow.setForegroundColour(TouchPalette::white);
    gotFocus.emit();
}

void TouchComboBoxBase::focusLost(FocusChangeType) {
    // A number that wasn't confirmed with enter is dropped, and updateLayout then gives its space
    // back to the value.
    entry.reset();
    arrow.setForegroundColour(TouchPalette::grey18);
    updateLayout();
    lostFocus.emit();
}

}  // namespace Zel
