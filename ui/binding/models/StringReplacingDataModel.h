#pragma once

#include "ui/binding/core/SimpleDataModel.h"
#include "ui/binding/decorators/StringElements.h"
#include "ui/binding/models/StandardModifiersDataModelInitialisationInterface.h"

namespace Zel {

// Wraps every element of an inner model, and gives it the replacement strings of its handle, if there are
// any.
class StringReplacingDataModel final
    : public SimpleDataModel<juce::String, AlternativeStringReplacingElement> {
public:
    explicit StringReplacingDataModel(NumericDataModel<juce::String>* innerModel) : innerModel(innerModel) {}

    // Replaces all earlier ones, also in the elements that exist.
    void setReplacements(ReplacementStrings newReplacements) {
        replacements = std::move(newReplacements);
        for (const auto& [handle, element] : liveElements()) replaceStrings(*element, handle);
    }

private:
    std::shared_ptr<AlternativeStringReplacingElement> createElement(const juce::String& handle) override {
        const ElementPointer inner = innerModel->getElement(handle);
        if (!inner) return nullptr;
        auto element = std::make_shared<AlternativeStringReplacingElement>(inner);
        replaceStrings(*element, handle);
        return element;
    }

    void replaceStrings(AlternativeStringReplacingElement& element, const juce::String& handle) const {
        const auto found = replacements.find(handle);
        if (found == replacements.end())
            element.clearAlternatives();
        else
            element.setAlternatives(found->second);
    }

    NumericDataModel<juce::String>* const innerModel;
    ReplacementStrings replacements;
};

}  // namespace Zel
