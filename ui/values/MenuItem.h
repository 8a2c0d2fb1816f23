#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <memory>
#include <vector>

namespace Zel {

// A node of a menu tree: an item to choose, or a submenu.
struct MenuItem {
    enum Kind : int { Item, SubMenu };
    static constexpr int noId = -1;  // of submenus, and of a selection of nothing

    static std::shared_ptr<MenuItem> makeSubMenu(juce::String name, bool enabled = true);

    // Both append a child and return it.
    std::shared_ptr<MenuItem> addItem(int id, juce::String name, bool enabled);
    std::shared_ptr<MenuItem> addSubMenu(juce::String name, bool enabled);

    // These search the whole subtree, depth first. Submenus don't count as items.
    std::shared_ptr<MenuItem> findItemWithId(int id) const;
    int getNumItems() const;
    std::shared_ptr<MenuItem> getItemAt(int position) const;

    juce::PopupMenu toPopupMenu() const;  // leaves out entries without a name

    juce::String name;
    int id = noId;
    bool enabled = true;
    Kind kind = Item;
    std::vector<std::shared_ptr<MenuItem>> children;
};

}  // namespace Zel
