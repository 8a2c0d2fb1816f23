#pragma once

#include <compare>
#include <cstdint>
#include <tuple>

namespace Zel {

// A slot of a program-edit page, which shows whichever parameter the user has assigned to it.
struct ParameterIndex {
    static constexpr uint32_t pageCount = 32, subPageCount = 8, slotCount = 16;
    static constexpr int32_t noSlot = INT32_MAX;

    ParameterIndex(int32_t page, int32_t subPage, int32_t index)
        : page(page), subPage(subPage), index(uint32_t(index) < slotCount ? index : noSlot) {}

    bool isValid() const {
        return uint32_t(page) < pageCount && uint32_t(subPage) < subPageCount && uint32_t(index) < slotCount;
    }
    auto fields() const { return std::tie(page, subPage, index); }
    auto operator<=>(const ParameterIndex&) const = default;

    int32_t page, subPage, index;
};

}  // namespace Zel
