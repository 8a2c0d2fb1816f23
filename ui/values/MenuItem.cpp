#include "ui/values/MenuItem.h"

#include <utility>

namespace Zel {

std::shared_ptr<MenuItem> MenuItem::makeSubMenu(juce::String name, bool enabled) {
    return std::make_shared<MenuItem>(MenuItem{std::move(name), noId, enabled, SubMenu, {}});
}

std::shared_ptr<MenuItem> MenuItem::addItem(int id, juce::String name, bool enabled) {
    return children.emplace_back(
        std::make_shared<MenuItem>(MenuItem{std::move(name), id, enabled, Item, {}}));
}

std::shared_ptr<MenuItem> MenuItem::addSubMenu(juce::String name, bool enabled) {
    return children.emplace_back(makeSubMenu(std::move(name), enabled));
}

std::shared_ptr<MenuItem> MenuItem::findItemWithId(int id) const {
    for (const auto& child : children) {
        if (child->id == id) return child;
        if (auto found = child->findItemWithId(id)) return found;
    }
    return nullptr;
}

int MenuItem::getNumItems() const {
    int count = 0;
    for (const auto& child : children) count += child->kind == Item ? 1 : child->getNumItems();
    return count;
}

std::shared_ptr<MenuItem> MenuItem::getItemAt(int position) const {
    if (position < 0) return nullptr;
    for (const auto& child : children) {
        const int count = child->kind == Item ? 1 : child->getNumItems();
        if (position < count) return child->kind == Item ? child : child->getItemAt(position);
        position -= count;
    }
    return nullptr;
}

juce::PopupMenu MenuItem::toPopupMenu() const {
    juce::PopupMenu menu;
    for (const auto& child : children) {
        if (child->name.isEmpty()) continue;
        if (child->kind == SubMenu)
            menu.addSubMenu(child->name, child->toPopupMenu(), child->enabled);
        else
            menu.addItem(child->id, child->name, child->enabled);
    }
    return menu;
}

}  // namespace Zel
