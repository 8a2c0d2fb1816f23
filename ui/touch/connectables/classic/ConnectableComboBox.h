#pragma once

#include "editor/widgets/ExtendedComboBox.h"
#include "ui/binding/core/DataModelElementIndexAccessor.h"
#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/records/classic/ConnectableComboBoxData.h"

namespace Zel {

// A combo box in the editor's look, with an item for each step of an element. An item's id is its index
// plus 1.
class ConnectableComboBox final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = ConnectableComboBoxData;

    ConnectableComboBox(const BoundsData& bounds, const Data& data, PageAssets& assets,
                        const ResolvedHandles& handles);

    void resized() override { comboBox.setBounds(getLocalBounds()); }

private:
    void handleChange(ElementChange change, const ElementPointer&) override;
    void refill();
    void select();
    void writeChoice();

    const DataModelElementIndexAccessor accessor;
    juce::StringArray itemTexts;
    ExtendedComboBox comboBox;
    ElementWriter writer;
};

}  // namespace Zel
