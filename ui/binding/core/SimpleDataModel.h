#pragma once

#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "ui/binding/core/NumericDataModel.h"

namespace Zel {

// Hashes a plain key, or a record that lists its members in fields().
struct DataModelKeyHash {
    template <class Key>
    size_t operator()(const Key& key) const {
        if constexpr (requires { key.fields(); }) {
            size_t hash = 0;
            std::apply([&](const auto&... field) { ((hash = hash * 1000003 + (*this)(field)), ...); },
                       key.fields());
            return hash;
        } else {
            return std::hash<Key>()(key);
        }
    }
};

// A model that creates elements on demand and shares each one for as long as somebody holds it.
// Element is the class of what createElement makes, for models that update their elements.
template <class Key, class Element = NumericDataModelElement>
class SimpleDataModel : public NumericDataModel<Key>, public TypedSignalListener<void> {
public:
    ElementPointer getElement(const Key& key) final {
        if (auto cached = findLiveElement(key)) return cached;
        // Creating an element may ask this model for others, so no iterator is kept across the call.
        std::shared_ptr<Element> element = createElement(key);
        if (!element) return nullptr;
        element->hasListeners.connect(this, [this](bool isListenedTo) {
            listenedElementCount += isListenedTo ? 1 : -1;
            hasListenedElements.set(listenedElementCount != 0);
        });
        cache[key] = element;
        return element;
    }

    // Whether any element of this model has a listener. Timers run only then.
    ConstProperty<bool, SimpleDataModel> hasListenedElements;

protected:
    virtual std::shared_ptr<Element> createElement(const Key& key) = 0;  // a new element, or null

    std::shared_ptr<Element> findLiveElement(const Key& key) const {
        const auto found = cache.find(key);
        return found == cache.end() ? nullptr : found->second.lock();
    }

    // Returns a copy, because listeners that are notified during a walk may ask for more elements.
    std::vector<std::pair<Key, std::shared_ptr<Element>>> liveElements() const {
        std::vector<std::pair<Key, std::shared_ptr<Element>>> elements;
        for (const auto& [key, cached] : cache)
            if (auto element = cached.lock()) elements.emplace_back(key, std::move(element));
        return elements;
    }

private:
    std::unordered_map<Key, std::weak_ptr<Element>, DataModelKeyHash> cache;
    int listenedElementCount = 0;
};

}  // namespace Zel
