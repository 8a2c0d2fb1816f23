#include "ui/touch/menus/TouchMenuOverlay.h"

#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchImages.h"

namespace Zel {

TouchMenuOverlayTitlebar::TouchMenuOverlayTitlebar()
    : backButton("back", touchImage(TouchImage::BackArrow), TouchDrawing::unscaled,
                 [this] { backClicked.emit(); }) {
    setIcon({});
    addAndMakeVisible(backButton);
}

void TouchMenuOverlayTitlebar::showBackButton(bool shouldShow) {
    backButton.setVisible(shouldShow);
    repaint();
}

void TouchMenuOverlayTitlebar::resized() {
    TouchOverlayTitlebar::resized();
    backButton.setBounds(0, 0, getHeight(), getHeight());
}

// Without the button, the title moves into most of its room.
void TouchMenuOverlayTitlebar::paintBelowFocusHighlight(juce::Graphics& g) {
    const juce::Graphics::ScopedSaveState saved(g);
    if (!backButton.isVisible()) g.setOrigin(54 - backButton.getWidth(), 0);
    TouchOverlayTitlebar::paintBelowFocusHighlight(g);
}

TouchMenuOverlay::ListOverlayViewport::ListOverlayViewport(TouchList& list) : list(list) {
    setViewedComponent(&list, false);
    setWantsKeyboardFocus(false);
    setScrollBarColours(TouchPalette::grey09, TouchPalette::grey42);
    list.currentIndex.connect(this, &ListOverlayViewport::scrollRowIntoView);
}

void TouchMenuOverlay::ListOverlayViewport::resized() {
    TouchViewport::resized();
    scrollRowIntoView(list.currentIndex.get());
}

void TouchMenuOverlay::ListOverlayViewport::scrollRowIntoView(int index) {
    if (!list.getRow(index)) return;
    const juce::Rectangle<int> row = list.getRowBounds(index), view = getViewArea();
    if (row.getY() < view.getY())
        setViewPosition(0, row.getY());
    else if (row.getBottom() > view.getBottom())
        setViewPosition(0, row.getBottom() - view.getHeight());
}

TouchMenuOverlay::TouchMenuOverlay(bool withNumbers) : list(withNumbers) {
    addToContent(&viewport);
    list.itemChosen.connect(this, &TouchMenuOverlay::onItemChosen);
    list.submenuRequested.connect(this, &TouchMenuOverlay::onSubmenuRequested);
    list.backRequested.connect(this, &TouchMenuOverlay::onBack);
    titlebar.backClicked.connect(this, &TouchMenuOverlay::onBack);
}

// Taking the list apart moves the keyboard focus, which the list would report.
TouchMenuOverlay::~TouchMenuOverlay() {
    list.itemChosen.disconnect(this);
    releaseMenu();
}

void TouchMenuOverlay::setMenu(std::shared_ptr<Menu> newMenu) {
    if (!newMenu) return;
    releaseMenu();
    menu = std::move(newMenu);
    menu->changed.connect(this, &TouchMenuOverlay::onMenuChanged);
    menu->selectedId.connectAndCall(this, &TouchMenuOverlay::setSelectedId);
}

void TouchMenuOverlay::releaseMenu() {
    if (!menu) return;
    menu->selectedId.disconnect(this);
    menu->changed.disconnect(this);
    menu.reset();
}

void TouchMenuOverlay::setSelectedId(int id) {
    if (!menu->root) return;
    path = {{menu->root, menu->root->name}};
    findPathToId(id);
    showLastLevel(findRowOfId(id));
    setTickedId(id);
}

// Extends the path to the level that holds the item, depth first, or leaves it as it is.
bool TouchMenuOverlay::findPathToId(int id) {
    for (const auto& child : path.back().item->children) {
        if (child->kind == MenuItem::Item && child->id == id) return true;
        if (child->kind != MenuItem::SubMenu) continue;
        path.push_back({child, child->name});
        if (findPathToId(id)) return true;
        path.pop_back();
    }
    return false;
}

int TouchMenuOverlay::findRowOfId(int id) const {
    if (path.empty()) return -1;
    const MenuItem& level = *path.back().item;
    for (const auto& child : level.children)
        if (child->kind == MenuItem::Item && child->id == id) return TouchList::findRow(level, child.get());
    return -1;
}

void TouchMenuOverlay::setTickedId(int id) {
    selectedId = id;
    list.setTickedIndex(findRowOfId(id));
}

void TouchMenuOverlay::showLastLevel(int currentRow) {
    list.setItems(path.back().item, currentRow);
    title.set(path.back().title.toUpperCase());
    titlebar.showBackButton(path.size() > 1);
    layOutList();
}

void TouchMenuOverlay::contentResized(int, int) {
    slideInContent();
    layOutList();
}

void TouchMenuOverlay::layOutList() {
    const juce::Rectangle<int> area = getContentBounds();
    const int rowsHeight = list.getNumRows() * TouchList::rowHeight;
    const int barWidth = rowsHeight > area.getHeight() ? TouchViewport::scrollBarThickness : 0;
    list.setSize(std::max(area.getWidth() - barWidth, 0), std::max(area.getHeight(), rowsHeight));
    viewport.setViewPosition(0, list.getRowBounds(list.currentIndex.get()).getY());
}

void TouchMenuOverlay::slideInContent() {
    const juce::Rectangle<int> target = getContentBounds().withZeroOrigin();
    viewport.setBounds(target.translated(-target.getWidth(), 0));
    animator.animateComponent(&viewport, target, 1.0f, 220, false, 0.0, 0.0);
}

void TouchMenuOverlay::onItemChosen(int id) {
    releaseMenu();
    menuResult.emit(id);
}

void TouchMenuOverlay::onSubmenuRequested(const MenuData& level) {
    path.push_back(level);
    showLastLevel(0);
    slideInContent();
}

void TouchMenuOverlay::onBack() {
    if (path.size() < 2) return;
    const std::shared_ptr<MenuItem> left = path.back().item;
    path.pop_back();
    showLastLevel(TouchList::findRow(*path.back().item, left.get()));
    slideInContent();
}

void TouchMenuOverlay::onMenuChanged() {
    setSelectedId(menu->selectedId.get());
    slideInContent();
}

}  // namespace Zel
