#pragma once

#include "ui/binding/core/DataModelElementIndexAccessor.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/connectables/TargettableConnectableComponent.h"
#include "ui/touch/menus/TouchComboBox.h"
#include "ui/touch/records/touch/TouchConnectableComboBoxData.h"

namespace Zel {

// Shows an element's selected item. It opens no menu itself: a page puts it into a custom component whose
// action does that.
class TouchConnectableComboBox final : public TargettableConnectableComponent, private ElementChangeListener {
public:
    using Data = TouchConnectableComboBoxData;

    TouchConnectableComboBox(const BoundsData& bounds, const Data& data, PageAssets& assets,
                             const ResolvedHandles& handles);

    void resized() override { comboBox.setBounds(getLocalBounds()); }

private:
    void handleChange(ElementChange change, const ElementPointer&) override;
    void retitle();
    void refill();
    void select();

    const DataModelElementIndexAccessor accessor;
    juce::StringArray itemTexts;
    NullMenuLauncher menuLauncher;
    TouchComboBox<unsigned> comboBox;
    ElementWriter writer;
};

}  // namespace Zel
