#pragma once

#include <juce_events/juce_events.h>

#include <functional>

#include "ui/binding/core/SimpleDataModel.h"
#include "ui/binding/decorators/HoldingElement.h"
#include "ui/binding/models/CachingElement.h"

// Models that are built on other models. They never own their inner model.
namespace Zel {

// A field of a key that is resolved to an element. Without a required one, nothing is made.
template <bool isRequired>
struct HandleField {
    HandleField(juce::String text) : text(std::move(text)) {}

    auto fields() const { return std::tie(text); }
    bool operator==(const HandleField&) const = default;

    juce::String text;
};
using InnerHandle = HandleField<true>;
using OptionalInnerHandle = HandleField<false>;

// Decorates the elements of an inner model. A key is either one of the inner model, or a record whose
// fields() are the arguments of the element's constructor, with handles in place of elements.
template <class Key, class Element, class InnerKey = juce::String>
class WrappingDataModel final : public SimpleDataModel<Key> {
public:
    explicit WrappingDataModel(NumericDataModel<InnerKey>* innerModel) : innerModel(innerModel) {}

private:
    ElementPointer createElement(const Key& key) override {
        if constexpr (std::is_same_v<Key, InnerKey>) {
            const ElementPointer inner = innerModel->getElement(key);
            return inner ? std::make_shared<Element>(inner) : nullptr;
        } else {
            bool isComplete = true;
            const auto resolveAll = [&](const auto&... field) {
                return std::tuple{this->resolve(field, isComplete)...};
            };
            const auto arguments = std::apply(resolveAll, key.fields());
            if (!isComplete) return nullptr;
            return std::apply([](const auto&... each) { return std::make_shared<Element>(each...); },
                              arguments);
        }
    }

    template <bool isRequired>
    ElementPointer resolve(const HandleField<isRequired>& handle, bool& isComplete) {
        ElementPointer element = innerModel->getElement(handle.text);
        if (isRequired && !element) isComplete = false;
        return element;
    }
    template <class Field>
    Field resolve(const Field& field, bool&) {
        return field;
    }

    NumericDataModel<InnerKey>* const innerModel;
};

template <class Key>
using CachingDataModel = WrappingDataModel<Key, CachingElement, Key>;

// Translates keys for an inner model, with the first converter that accepts them.
template <class Key, class InnerKey>
class ConvertingDataModel final : public NumericDataModel<Key> {
public:
    using Converter = std::function<std::optional<InnerKey>(const Key&)>;

    explicit ConvertingDataModel(NumericDataModel<InnerKey>* innerModel) : innerModel(innerModel) {}

    void addConverter(Converter converter) { converters.push_back(std::move(converter)); }

    ElementPointer getElement(const Key& key) override {
        for (const Converter& converter : converters)
            if (const auto innerKey = converter(key)) return innerModel->getElement(*innerKey);
        return nullptr;
    }

private:
    NumericDataModel<InnerKey>* const innerModel;
    std::vector<Converter> converters;
};

// Asks recognisers in order. The first one that claims the key decides, even if it has no element for it.
template <class Key>
class CollatingDataModel final : public NumericDataModel<Key> {
public:
    using Recogniser = std::function<std::optional<ElementHandle>(const Key&)>;

    void addRecogniser(Recogniser recogniser) { recognisers.push_back(std::move(recogniser)); }

    // Claims the keys of which `parse` makes an optional key for the model.
    template <class Parse, class InnerKey>
    void addRecogniser(Parse parse, NumericDataModel<InnerKey>& model) {
        addRecogniser([parse, &model](const Key& key) -> std::optional<ElementHandle> {
            if (const std::optional<InnerKey> innerKey = parse(key))
                return ElementHandle{model.getElement(*innerKey)};
            return std::nullopt;
        });
    }

    ElementPointer getElement(const Key& key) override {
        for (const Recogniser& recogniser : recognisers)
            if (const auto claimed = recogniser(key)) return claimed->element;
        return nullptr;
    }

private:
    std::vector<Recogniser> recognisers;
};

// Wraps elements in peak holds, and updates these for as long as any of them has a listener.
template <class Key>
class HoldingDataModel final : public SimpleDataModel<Key, HoldingElement>, public juce::Timer {
public:
    HoldingDataModel(NumericDataModel<Key>* innerModel, HoldingElement::Clock clock)
        : innerModel(innerModel), clock(std::move(clock)) {
        this->hasListenedElements.connect(this, [this](bool any) { any ? startTimer(50) : stopTimer(); });
    }

    void timerCallback() override {
        for (const auto& [key, element] : this->liveElements()) element->update();
    }

private:
    std::shared_ptr<HoldingElement> createElement(const Key& key) override {
        const ElementPointer inner = innerModel->getElement(key);
        return inner ? std::make_shared<HoldingElement>(inner, clock) : nullptr;
    }

    NumericDataModel<Key>* const innerModel;
    const HoldingElement::Clock clock;
};

}  // namespace Zel
