#pragma once

#include "ui/touch/buttons/TouchDrawableButton.h"
#include "ui/touch/menus/TouchList.h"
#include "ui/touch/overlays/TouchOverlay.h"
#include "ui/touch/scrolling/DrexComponentAnimator.h"
#include "ui/touch/scrolling/TouchViewport.h"
#include "ui/touch/scrolling/ViewportDragScroller.h"
#include "ui/values/Menu.h"

namespace Zel {

// A title bar with a back button in place of the icon.
class TouchMenuOverlayTitlebar final : public TouchOverlayTitlebar {
public:
    TouchMenuOverlayTitlebar();

    void showBackButton(bool shouldShow);
    void resized() override;

    Signal<void, LockingPolicies::RecursiveMutexLocking> backClicked;

private:
    void paintBelowFocusHighlight(juce::Graphics& g) override;

    TouchDrawableButton backButton;
};

// Shows a menu one level at a time, in a list that scrolls. It follows the menu's selection and contents
// until something is chosen.
class TouchMenuOverlay : public TouchOverlay {
public:
    explicit TouchMenuOverlay(bool withNumbers = false);
    ~TouchMenuOverlay() override;

    void setMenu(std::shared_ptr<Menu> newMenu);  // opens the level of its selected item; null does nothing
    void setTickedId(int id);                     // stays on the level that is shown

    HWFocusable* getRememberedHWFocusable() override { return list.getRememberedHWFocusable(); }
    void requestClose() override { menuResult.emit(int(selectedId)); }
    TouchOverlayTitlebar* getTitlebar() override { return &titlebar; }

    // The chosen id; the id that was selected before, after a press on the background; or MenuItem::noId
    // when the focus leaves the list or the list is empty. A listener may delete the overlay.
    Signal<int, LockingPolicies::RecursiveMutexLocking> menuResult;

private:
    // Keeps the list's current row in view.
    class ListOverlayViewport final : public TouchViewport, public HWFocusablesContainer {
    public:
        explicit ListOverlayViewport(TouchList& list);
        void resized() override;

    private:
        void scrollRowIntoView(int index);

        TouchList& list;
        ViewportDragScroller scroller{*this, ScrollAxes::Vertical};
    };

    void contentResized(int width, int height) override;
    void layOutList();
    void slideInContent();

    void setSelectedId(int id);
    bool findPathToId(int id);
    int findRowOfId(int id) const;
    void showLastLevel(int currentRow);
    void releaseMenu();

    void onItemChosen(int id);
    void onSubmenuRequested(const MenuData& level);
    void onBack();
    void onMenuChanged();

    std::shared_ptr<Menu> menu;
    TouchList list;
    ListOverlayViewport viewport{list};
    DrexComponentAnimator animator{juce::Desktop::getInstance().getAnimator()};
    TouchMenuOverlayTitlebar titlebar;
    std::vector<MenuData> path;  // from the root to the level that is shown
    int selectedId = 0;
};

}  // namespace Zel
