#include "ui/binding/menus/DataModelToMenuItem.h"

#include <utility>

namespace Zel {

DataModelToMenuItem::DataModelToMenuItem(ElementPointer element) : accessor(std::move(element), this) {
    selectedId.connect(this, &DataModelToMenuItem::writeSelection);
    gestureActive.connect(this, &DataModelToMenuItem::writeGesture);
    rebuild();
}

DataModelToMenuItem::~DataModelToMenuItem() {
    updating = true;
    writeGesture(false);
}

void DataModelToMenuItem::writeSelection(int id) {
    if (!updating && writable.get() && id > 0) accessor.setIndex(unsigned(id - 1));
}

void DataModelToMenuItem::writeGesture(bool active) {
    // The end is always passed on, also when a rebuild causes it: otherwise the host would record for ever.
    if (active ? updating || !writable.get() : !gestureIsOpen) return;
    gestureIsOpen = active;
    accessor.getElement()->setGestureActive(active);
}

void DataModelToMenuItem::handleChange(ElementChange change, const ElementPointer& element) {
    if (change == ElementChange::StringArray || change == ElementChange::FloatArray) return;
    if (change != ElementChange::Value)
        rebuild();
    else if (accessor.isValid())
        selectedId.set(currentId());  // this writes the entry's exact value back to the element
}

void DataModelToMenuItem::rebuild() {
    const juce::ScopedValueSetter whileUpdating(updating, true);
    if (accessor.isValid()) {
        rootItem.set(buildTree());
        valid.set(true);
        writable.set(accessor.isWritable());
        gestureActive.set(false);
        selectedId.set(currentId());
    } else {
        valid.set(false);
        writable.set(false);
        selectedId.set(0);
        gestureActive.set(false);
        rootItem.set(nullptr);
    }
}

std::shared_ptr<MenuItem> DataModelToMenuItem::buildTree() const {
    auto root = MenuItem::makeSubMenu(accessor.getName());
    if (!accessor.supportsTextForValue()) return root;
    std::vector<MenuItem*> path{root.get()};  // the submenus that lead to the previous item
    for (unsigned index = 0, last = accessor.getMaxIndex(); index <= last; ++index) {
        const juce::StringArray levels = accessor.getHierarchicalTextForIndex(index);
        const int itemLevel = levels.size() - 1;
        int level = 0;
        while (level < itemLevel && size_t(level) + 1 < path.size() &&
               path[size_t(level) + 1]->name == levels[level])
            ++level;
        path.resize(size_t(level) + 1);
        for (; level < itemLevel; ++level)
            path.push_back(path.back()->addSubMenu(levels[level], levels[level].isNotEmpty()).get());
        if (itemLevel >= 0)
            path.back()->addItem(int(index + 1), levels[itemLevel], levels[itemLevel].isNotEmpty());
    }
    return root;
}

}  // namespace Zel
