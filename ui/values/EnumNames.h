#pragma once

#include <juce_core/juce_core.h>

#include <array>
#include <cstddef>

namespace Zel {

// The names that page files use for the values of an enumeration, value 0 first and without gaps:
//
//     template <>
//     inline constexpr auto enumNames<Shape> = std::array{"Circle", "Square"};
template <class E>
inline constexpr auto enumNames = nullptr;

namespace EnumCerealisationWrapper {

// A field of any enumeration, seen through its names.
class WrapperBase {
public:
    virtual ~WrapperBase() = default;
    virtual juce::String toName() const = 0;
    virtual void fromName(const juce::String& name) = 0;
};

// Names are compared exactly. An unknown name, and a value without a name, both count as value 0.
template <class E>
class Wrapper final : public WrapperBase {
public:
    explicit Wrapper(E& field) : field(field) {}

    juce::String toName() const override {
        return enumNames<E>[size_t(field) < enumNames<E>.size() ? size_t(field) : 0];
    }
    void fromName(const juce::String& name) override {
        size_t value = enumNames<E>.size() - 1;
        while (value > 0 && name != enumNames<E>[value]) --value;
        field = E(value);
    }

private:
    E& field;
};

}  // namespace EnumCerealisationWrapper

}  // namespace Zel
