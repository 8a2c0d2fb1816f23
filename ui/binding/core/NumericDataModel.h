#pragma once

#include <optional>

#include "ui/binding/core/NumericDataModelElement.h"

namespace Zel {

// Hands out elements by key. Pages see a model whose keys are handles, such as "Invert/Parameter 3".
template <class Key>
class NumericDataModel {
public:
    virtual ~NumericDataModel() = default;

    // Null when the key names nothing. The element may outlive the model. Message thread.
    virtual ElementPointer getElement(const Key& key) = 0;
};

// Holds an element or null. As an optional it tells "this handle isn't mine" from "it names nothing".
struct ElementHandle {
    ElementPointer element;
};

}  // namespace Zel
