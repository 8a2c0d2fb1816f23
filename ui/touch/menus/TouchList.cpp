/*
 * Shows the children of a menu item as rows and reports what the user does with them through
 * signals. currentIndex leads: changing it moves the keyboard focus to that row, and the focused
 * row handles navigation, enter and clicks. Choosing an item emits its id through itemChosen,
 * while losing the focus without a choice emits MenuItem::noId. The flags deletingRows and
 * itemWasChosen keep the list's own focus changes from being reported as such a cancellation.
 */
#include "ui/touch/menus/TouchList.h"

#include <limits>

#include "editor/style/Fonts.h"
#include "ui/touch/look/TouchImages.h"
#include "ui/touch/menus/EnabledStep.h"
#include "ui/touch/values/TouchPalette.h"

namespace Zel {

namespace {

constexpr float rowFontHeight = 38.03f;

// Row numbers count only the children that pass this test, so setItems and findRow must both apply
// it or their indices drift apart.
bool getsRow(const MenuItem& item) {
    return item.kind == MenuItem::Item || (item.kind == MenuItem::SubMenu && !item.children.empty());
}

}  // namespace

TouchList::TouchList(bool withNumbers) : withNumbers(withNumbers) {
    setWantsKeyboardFocus(true);
    setOpaque(true);
    currentIndex.connect(this, &TouchList::focusCurrentRow);
}

TouchList::~TouchList() {
    // The rows go while the list is still whole, because focus changes during their deletion call
    // back into it.
    deleteRows();
}

void TouchList::deleteRows() {
    const juce::ScopedValueSetter<bool> guard(deletingRows, true);
    // If a row has the focus, the list takes it over before the row goes. The guard stops
    // focusGained from passing it straight back to a row.
    if (hasKeyboardFocus(true) && isShowing()) grabKeyboardFocus();
    // The exchange empties the member before the old rows are destroyed, so a callback during
    // their destruction finds no half-deleted row.
    std::exchange(rows, {});
}

void TouchList::setItems(const std::shared_ptr<MenuItem>& parent, int index) {
    deleteRows();
    itemWasChosen = false;
    if (!parent) return;

    // getNumRows() is read before the row is added, so the first row gets ordinal 0.
    for (const auto& child : parent->children)
        if (getsRow(*child))
            addAndMakeVisible(*rows.emplace_back(std::make_unique<ListItem>(*this, child, getNumRows())));
    resized();
    // A changed index moves the focus through the connection made in the constructor. With an
    // equal index the new rows still need the focus, so it is moved directly.
    if (index != currentIndex.get())
        currentIndex.set(index);
    else
        focusCurrentRow();
}

// Returns -1 if the child is absent or gets no row. If the second of three children gets no row,
// the third is row 1.
int TouchList::findRow(const MenuItem& parent, const MenuItem* child) {
    int row = 0;
    for (const auto& candidate : parent.children) {
        if (!getsRow(*candidate)) continue;
        if (candidate.get() == child) return row;
        ++row;
    }
    return -1;
}

TouchList::ListItem* TouchList::getRow(int index) const {
    return juce::isPositiveAndBelow(index, getNumRows()) ? rows[size_t(index)].get() : nullptr;
}

void TouchList::setTickedIndex(int index) {
    // An index outside the rows, such as -1, clears every tick.
    for (int row = 0; row < getNumRows(); ++row) getRow(row)->setTicked(row == index);
    currentIndex.set(index);
}

bool TouchList::moveSelection(int steps) {
    const auto target = stepToEnabled(currentIndex.get(), steps, getNumRows(),
                                      [this](int row) { return getRow(row)->isSelectable(); });
    // Navigation counts as handled even when there is nowhere to go.
    if (!target) return true;
    // The distance includes skipped rows: from row 1, one step past a disabled row 2 gives 2, and
    // the controller moves by the same amount.
    const int distance = *target - currentIndex.get();
    if (auto* controller = findParentComponentOfClass<TouchFocusController>())
        controller->moveFocus(TouchFocusController::Axis::Vertical, distance);
    currentIndex.set(currentIndex.get() + distance);
    return true;
}

void TouchList::openSubmenu(const std::shared_ptr<MenuItem>& submenu) {
    if (submenu) submenuRequested.emit({submenu, submenu->name});
}

void TouchList::resized() {
    for (int row = 0; row < getNumRows(); ++row) getRow(row)->setBounds(getRowBounds(row));
}

void TouchList::paintBelowFocusHighlight(juce::Graphics& g) {
    g.fillAll(TouchPalette::grey09);
}

void TouchList::focusCurrentRow() {
    if (ListItem* row = getRow(currentIndex.get()); row && row->isShowing()) row->grabKeyboardFocus();
}

void TouchList::focusGained(FocusChangeType) {
    if (deletingRows) return;
    if (rows.empty())
        itemChosen.emit(MenuItem::noId);
    else
        focusCurrentRow();
}

void TouchList::focusOfChildComponentChanged(FocusChangeType) {
    // Focus that only moves between rows still counts as the list's own, so this fires only when
    // it leaves the list.
    if (!deletingRows && !itemWasChosen && !hasKeyboardFocus(true)) itemChosen.emit(MenuItem::noId);
}

TouchList::ListItem::ListItem(TouchList& list, std::shared_ptr<MenuItem> shownItem, int ordinal)
    : Component(shownItem->name), item(std::move(shownItem)), list(list), ordinal(ordinal) {
    setWantsKeyboardFocus(true);
    setOpaque(true);
}

// The listeners may delete this row, so they get copies, and nothing follows the emission.
void TouchList::ListItem::activate() {
    if (isSubmenu()) return list.openSubmenu(item);
    if (!item->enabled) return;
    // Set before emitting, since a listener may move the focus away, which would otherwise send
    // noId after the choice.
    list.itemWasChosen = true;
    list.itemChosen.emit(int(item->id));
}

void TouchList::ListItem::setTicked(bool shouldBeTicked) {
    if (std::exchange(ticked, shouldBeTicked) != shouldBeTicked) repaint();
}

bool TouchList::ListItem::handleNavigation(HWNavigation kind, bool alternate) {
    if (alternate) return false;
    switch (kind) {
        case HWNavigation::Back:
            list.backRequested.emit();
            return true;
        case HWNavigation::Forward:
            if (isSubmenu()) activate();
            // Forward is consumed on a plain item too, where it does nothing.
            return true;
        case HWNavigation::Previous:
            return list.moveSelection(-1);
        case HWNavigation::Next:
            return list.moveSelection(+1);
    }
    return false;
}

void TouchList::ListItem::handleCommand(int command) {
    if (command == HWCommand::enter) activate();
}

// MouseEvent::mouseWasClicked would also refuse a slow press.
void TouchList::ListItem::mouseUp(const juce::MouseEvent& event) {
    if (!event.source.hasMovedSignificantlySincePressed()) activate();
}

void TouchList::ListItem::focusGained(FocusChangeType) {
    if (isSelectable()) grabFocus();
}

void TouchList::ListItem::paint(juce::Graphics& g) {
    g.fillAll(hasFocus() ? TouchPalette::grey42 : TouchPalette::grey09);
    const int w = getWidth(), h = getHeight(), margin = int(w * 0.06), indent = int(w * 0.12);
    const juce::Image arrow = touchImage(TouchImage::SubmenuArrow);
    const auto drawAtRight = [&](const juce::Image& image) {
        g.drawImageAt(image, w - margin - image.getWidth(), (h - image.getHeight()) / 2);
    };

    g.setColour(TouchPalette::white);
    if (ticked) drawAtRight(touchImage(TouchImage::Tick));
    if (isSubmenu()) drawAtRight(arrow);
    const int textX = indent + (numbered ? paintNumber(g, indent) : 0);

    // Darkened only now, so a disabled row's number and tick stay white.
    if (!isSelectable()) g.setColour(TouchPalette::white.darker(0.5f));
    g.setFont(titilliumWebFont(FontStyle::Thin, rowFontHeight));
    // The arrow's width is kept free even in rows without one, so names end at the same limit.
    // With a width of 500 and a 20 pixel arrow, that is 500 - 60 - 20 = 420.
    g.drawText(getName(), textX, 0, w - 2 * margin - textX - arrow.getWidth(), h, juce::Justification::left);

    if (!hasBottomLine) return;
    g.setColour(TouchPalette::grey18);
    g.drawHorizontalLine(h - 1, float(w) * 0.12f, float(w));
}

int TouchList::ListItem::paintNumber(juce::Graphics& g, int x) const {
    const juce::Font font = titilliumWebFont(FontStyle::Bold, rowFontHeight);
    const bool hasNoNumber = item->id == std::numeric_limits<int>::max();
    juce::String widest = "999";
    // The column's width follows the id, though the number drawn is the ordinal. Id 7 gives "999"
    // and id 42 gives "9999", so rows whose ids have equally many digits line up.
    for (int rest = item->id / 10; rest > 0; rest /= 10) widest += "9";
    const int width = hasNoNumber ? 1 : measureText(font, widest);
    g.setFont(font);
    g.drawText(hasNoNumber ? "-" : juce::String(ordinal + 1), x, 0, width, getHeight(),
               juce::Justification::left);
    return width;
}

}  // namespace Zel
