#pragma once

#include <cstdint>

#include "engine/core/kxDSP.h"

namespace Zel::H3M {

// Gathers the lists that several objects return for one property into one. The last one added comes first.
class PropertyListChain {
public:
    explicit PropertyListChain(uint32_t property) : property(property) {}

    void add(kxDSP_Parent& source) {
        int32_t size = 0;
        auto* first = static_cast<PropertyListNode*>(const_cast<void*>(source.getProperty(property, &size)));
        if (!first) return;
        PropertyListNode* last = first;
        while (last->next) last = last->next;
        last->next = head;
        head = first;
    }
    // What getProperty returns: null and 0 when nobody had a list.
    const void* get(int32_t* size) const {
        *size = head ? int32_t(sizeof(PropertyListNode)) : 0;
        return head;
    }

private:
    const uint32_t property;
    PropertyListNode* head = nullptr;
};

}  // namespace Zel::H3M
