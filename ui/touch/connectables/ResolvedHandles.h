#pragma once

#include <unordered_map>
#include <vector>

#include "ui/binding/core/HandleRemapping.h"
#include "ui/binding/core/NumericDataModel.h"
#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/BoundsData.h"

namespace Zel {

// The elements that one control is bound to, looked up before it is constructed. Any of them may be null.
struct ResolvedHandles {
    // Both take the name as the control's record lists it, before remapping.
    void add(const juce::String& handleName, ElementPointer element);
    ElementPointer getElement(const juce::String& handleName) const;

    std::unordered_map<juce::String, ElementPointer> byName;
    std::vector<ElementPointer> all;           // in the order of the record
    std::vector<ElementPointer> invalidating;  // those that the bounds name
};

ResolvedHandles resolveComponentHandles(const ComponentDataBase& record, const BoundsData& bounds,
                                        NumericDataModel<juce::String>& model,
                                        const HandleRemapping& remapping);

}  // namespace Zel
