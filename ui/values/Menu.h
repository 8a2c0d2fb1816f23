#pragma once

#include <functional>
#include <optional>

#include "plugin/signals/Property.h"
#include "ui/values/MenuItem.h"

namespace Zel {

// A menu tree with its selection, shared between a combo box and the overlay that shows it. Message thread.
struct Menu {
    explicit Menu(const juce::String& title) : root(MenuItem::makeSubMenu(title)) {}

    int getNumItems() const { return root ? root->getNumItems() : 0; }
    std::optional<int> getItemIdAt(int position) const {
        const auto item = root ? root->getItemAt(position) : nullptr;
        return item ? std::optional(item->id) : std::nullopt;
    }
    void clear() {
        if (root) root->children.clear();
        changed.emit();
        selectedId.set(MenuItem::noId);
    }

    std::shared_ptr<MenuItem> root;  // its name is the title
    Property<int> selectedId{MenuItem::noId};
    std::function<void(int)> callback;  // gets the chosen id, or noId when nothing was chosen
    Signal<void, LockingPolicies::RecursiveMutexLocking> changed;
};

}  // namespace Zel
