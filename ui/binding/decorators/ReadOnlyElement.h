#pragma once

#include "ui/binding/core/DelegatingElement.h"

namespace Zel {

// The base of decorators that only display.
class ReadOnlyElement : public FixedDelegatingElement {
public:
    using FixedDelegatingElement::FixedDelegatingElement;

    void setValue(double) final {}
    void setGestureActive(bool) final {}
    bool isWritable() const final { return false; }
};

// The base of those that combine several elements: they can't be renamed and carry no arrays.
class CombiningElement : public ReadOnlyElement {
public:
    using ReadOnlyElement::ReadOnlyElement;

    bool supportsRenaming() const final { return false; }
    std::shared_ptr<NameSetterDataInterface> getNameSetterData() const final { return nullptr; }
    void setName(juce::String) final {}
    const juce::StringArray* getStringArray() const final { return nullptr; }
    std::span<const float> getFloatArray() const final { return {}; }
};

}  // namespace Zel
