#pragma once

#include <cstdint>

#include "ui/binding/core/DelegatingElement.h"

namespace Zel {

// Is valid only while its inner element, read as one of `count` alternatives, is within a band of them. Pages
// use it to make controls available only in certain modes.
class RangedEnablingElement : public FixedDelegatingElement {
public:
    RangedEnablingElement(int64_t low, int64_t high, int64_t count, ElementPointer inner);

    bool isValid() const final { return enabled; }

private:
    void sourceChanged(ElementChange change) final;
    bool isInBand() const;

    const int64_t low, high, count;
    bool enabled;
};

// The same for a single alternative.
class IndexedEnablingElement final : public RangedEnablingElement {
public:
    IndexedEnablingElement(int64_t index, int64_t count, ElementPointer inner)
        : RangedEnablingElement(index, index, count, std::move(inner)) {}
};

}  // namespace Zel
