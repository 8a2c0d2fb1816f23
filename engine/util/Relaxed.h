#pragma once

#include <atomic>

namespace Zel::H3M {

// A number that one thread writes and any may read, used like a plain one. A reader gets a recent value,
// which says nothing about the state of anything else.
template <class T>
class Relaxed {
public:
    explicit Relaxed(T initial) : value(initial) {}
    Relaxed(const Relaxed& other) : value(T(other)) {}

    operator T() const { return value.load(std::memory_order_relaxed); }

    // The writing thread.
    Relaxed& operator=(T newValue) {
        value.store(newValue, std::memory_order_relaxed);
        return *this;
    }
    Relaxed& operator=(const Relaxed& other) { return *this = T(other); }
    Relaxed& operator+=(T step) { return *this = *this + step; }

private:
    static_assert(std::atomic<T>::is_always_lock_free);
    std::atomic<T> value;
};

}  // namespace Zel::H3M
