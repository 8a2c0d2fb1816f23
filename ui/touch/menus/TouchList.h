#pragma once

#include <memory>
#include <vector>

#include "ui/touch/input/TouchHWFocusable.h"
#include "ui/touch/overlays/TouchParentVisibilityWatcher.h"
#include "ui/values/MenuItem.h"

namespace Zel {

// One level of a menu.
struct MenuData {
    std::shared_ptr<MenuItem> item;  // whose children are shown
    juce::String title;
};

// Shows one level of a menu as a column of large rows. Empty submenus get no row, and every index counts
// rows. A listener may rebuild or delete the list.
class TouchList : public TouchHWFocusablesContainer, public TypedSignalListener<void> {
public:
    class ListItem final : public juce::Component, public HWFocusable {
    public:
        ListItem(TouchList& list, std::shared_ptr<MenuItem> item, int ordinal);

        void activate();
        void setTicked(bool shouldBeTicked);
        bool isTicked() const { return ticked; }
        bool isSelectable() const { return isSubmenu() || item->enabled; }

        bool handleNavigation(HWNavigation kind, bool alternate) override;
        void handleCommand(int command) override;
        void step(int direction, bool) override { list.moveSelection(direction); }
        void mouseUp(const juce::MouseEvent& event) override;
        void focusGained(FocusChangeType) override;
        void paint(juce::Graphics& g) override;

        const std::shared_ptr<MenuItem> item;
        bool numbered = false, hasBottomLine = false;

    private:
        bool isSubmenu() const { return item->kind == MenuItem::SubMenu; }
        void hwFocusGained() override { repaint(); }
        void hwFocusLost() override { repaint(); }
        int paintNumber(juce::Graphics& g, int x) const;  // returns the width that it took

        TouchList& list;
        const int ordinal;
        bool ticked = false;
    };

    static constexpr int rowHeight = 80;

    explicit TouchList(bool withNumbers = false);
    ~TouchList() override;

    void setItems(const std::shared_ptr<MenuItem>& parent, int index);  // index: the row that gets the focus
    void setTickedIndex(int index);  // also makes it the current one; -1 for none

    int getNumRows() const { return int(rows.size()); }
    ListItem* getRow(int index) const;  // null if there is none
    juce::Rectangle<int> getRowBounds(int index) const {
        return {0, index * rowHeight, getWidth(), rowHeight};
    }
    static int findRow(const MenuItem& parent, const MenuItem* child);  // -1 if the child gets no row there

    bool moveSelection(int steps);  // skips disabled rows; always returns true
    void openSubmenu(const std::shared_ptr<MenuItem>& submenu);

    HWFocusable* getRememberedHWFocusable() override { return getRow(currentIndex.get()); }
    void resized() override;
    void focusGained(FocusChangeType) override;
    void focusOfChildComponentChanged(FocusChangeType) override;

    Property<int, LockingPolicies::RecursiveMutexLocking> currentIndex{0};
    Signal<int> itemChosen;  // the item's id, or MenuItem::noId when the list is left without a choice
    Signal<MenuData> submenuRequested;
    Signal<> backRequested;
    const bool withNumbers;  // as the page file says; rows are nevertheless built without numbers

private:
    void paintBelowFocusHighlight(juce::Graphics& g) override;
    void focusCurrentRow();
    void deleteRows();

    std::vector<std::unique_ptr<ListItem>> rows;
    TouchParentVisibilityWatcher parentWatcher{*this};
    bool itemWasChosen = false;
    bool deletingRows = false;  // which moves the keyboard focus about
};

}  // namespace Zel
