#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/records/touch/TouchConnectableLabelData.h"

namespace Zel {

// Shows an element's name, its value or a fixed text. Without a valid element even the fixed text is left
// out.
class TouchConnectableLabel final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = TouchConnectableLabelData;

    TouchConnectableLabel(const BoundsData& bounds, const Data& data, PageAssets& assets,
                          const ResolvedHandles& handles);

    void resized() override { label.setBounds(getLocalBounds()); }

private:
    void handleChange(ElementChange, const ElementPointer&) override { refresh(); }
    void refresh();
    juce::String getOriginalText() const;

    juce::Label label;
    const juce::String fixedText;
    const TextStyleData::Case textCase;
    const Data::LabelType type;
    const DataModelElementAccessor accessor;
};

}  // namespace Zel
