#pragma once

#include <atomic>
#include <cstdint>

namespace Zel::H3M {

// A number that an editor follows while the effect plays, such as the position of an LFO.
template <class Number>
class ReadOutOf {
public:
    void set(Number newValue) { value.store(newValue, std::memory_order_relaxed); }          // audio
    void add(Number difference) { value.fetch_add(difference, std::memory_order_relaxed); }  // any
    const Number* read(int32_t* size) {                                                      // message thread
        *size = sizeof propertyResult;
        propertyResult = value.load(std::memory_order_relaxed);
        return &propertyResult;
    }

private:
    std::atomic<Number> value{};
    Number propertyResult{};
};
using ReadOut = ReadOutOf<float>;
using CountReadOut = ReadOutOf<int32_t>;

}  // namespace Zel::H3M
