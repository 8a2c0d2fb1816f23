#pragma once

#include "ui/binding/core/DataModelElementIndexAccessor.h"
#include "ui/values/MenuItem.h"

namespace Zel {

// Shows an element as a menu with one item for each fine step, and keeps tree and selection up to date. An
// item's id is its index plus 1. Consecutive items with the same leading text levels share submenus.
// To write a choice: set gestureActive, set selectedId, and clear gestureActive.
class DataModelToMenuItem final : public ElementChangeListener, public TypedSignalListener<void> {
public:
    explicit DataModelToMenuItem(ElementPointer element);
    ~DataModelToMenuItem() override;  // ends an open gesture

    Property<std::shared_ptr<MenuItem>> rootItem;  // null while the element isn't valid
    Property<int> selectedId;                      // 0 while the element isn't valid
    Property<bool> writable;
    Property<bool> valid;
    Property<bool> gestureActive;

private:
    void handleChange(ElementChange change, const ElementPointer& element) override;
    void rebuild();
    std::shared_ptr<MenuItem> buildTree() const;
    int currentId() const { return int(accessor.getIndex() + 1); }

    void writeSelection(int id);
    void writeGesture(bool active);

    bool updating = false;       // nothing is written back while the properties are being rebuilt
    bool gestureIsOpen = false;  // the element has been notified of a gesture, and not yet of its end
    DataModelElementIndexAccessor accessor;
};

}  // namespace Zel
