#pragma once

#include "ui/binding/models/StandardModifiersDataModelInitialisationInterface.h"

namespace Zel {

// Stands in for a page description where a data model is initialised.
struct TestPageSettings final : StandardModifiersDataModelInitialisationInterface {
    std::shared_ptr<const ReplacementStrings> getReplacementStrings() const override {
        return strings.empty() ? nullptr : std::make_shared<ReplacementStrings>(strings);
    }
    std::shared_ptr<LocalStorageInterface> getLocalStorage() const override { return storage; }

    ReplacementStrings strings;
    std::shared_ptr<LocalStorageInterface> storage = std::make_shared<SimpleLocalStorage>();
};

}  // namespace Zel
