/*
 * Looks up the elements that a control's record and bounds name, so that the control can be built
 * from finished pointers.
 */
#include "ui/touch/connectables/ResolvedHandles.h"

namespace Zel {

// A repeated name replaces its entry in byName but adds another to `all`.
void ResolvedHandles::add(const juce::String& handleName, ElementPointer element) {
    byName[handleName] = element;
    all.push_back(std::move(element));
}

// An unknown name gives null, just like a known one whose element is null.
ElementPointer ResolvedHandles::getElement(const juce::String& handleName) const {
    const auto found = byName.find(handleName);
    return found == byName.end() ? nullptr : found->second;
}

ResolvedHandles resolveComponentHandles(const ComponentDataBase& record, const BoundsData& bounds,
                                        NumericDataModel<juce::String>& model,
                                        const HandleRemapping& remapping) {
    ResolvedHandles handles;
    for (const juce::String& name : record.getHandleNames())
        handles.add(name, model.getElement(remapping.remap(name)));
    // These go only into `invalidating`, so getElement() doesn't find them.
    for (const juce::String& name : bounds.additionalInvalidatingHandles)
        handles.invalidating.push_back(model.getElement(remapping.remap(name)));
    return handles;
}

}  // namespace Zel
