#pragma once

#include <map>
#include <memory>
#include <vector>

#include "ui/binding/models/LocalStorage.h"

namespace Zel {

// By full handle: the texts that turn its element into a choice among them.
using ReplacementStrings = std::map<juce::String, std::vector<juce::String>>;

// What a page description contributes to the data model. Either result may be null.
class StandardModifiersDataModelInitialisationInterface {
public:
    virtual ~StandardModifiersDataModelInitialisationInterface() = default;
    virtual std::shared_ptr<const ReplacementStrings> getReplacementStrings() const = 0;
    virtual std::shared_ptr<LocalStorageInterface> getLocalStorage() const = 0;
};

}  // namespace Zel
