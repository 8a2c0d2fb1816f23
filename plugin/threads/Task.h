#pragma once

#include <cstddef>
#include <new>
#include <type_traits>
#include <utility>

namespace Zel {

// A call to be made on another thread. It keeps its captures inline: making, moving and calling it never
// allocates.
class Task {
public:
    static constexpr size_t capacity = 40;  // bytes; a slot of a queue then fills one cache line

    Task() = default;
    template <class Call>
        requires(!std::is_same_v<Call, Task>)
    Task(Call call) : operations(&operationsOf<Call>) {
        static_assert(sizeof(Call) <= capacity && alignof(Call) <= alignof(void*));
        new (storage) Call(std::move(call));
    }
    Task(Task&& other) noexcept { take(other); }
    Task& operator=(Task&& other) noexcept {
        if (this == &other) return *this;
        reset();
        take(other);
        return *this;
    }
    ~Task() { reset(); }

    void operator()() { operations->call(storage); }
    // Destroys its captures.
    void reset() {
        if (const Operations* old = std::exchange(operations, nullptr)) old->destroy(storage);
    }

private:
    struct Operations {
        void (*call)(void* call);
        void (*move)(void* from, void* to);  // destroys the one it moves from
        void (*destroy)(void* call);
    };

    template <class Call>
    static constexpr Operations operationsOf = {
        [](void* call) { (*static_cast<Call*>(call))(); },
        [](void* from, void* to) {
            new (to) Call(std::move(*static_cast<Call*>(from)));
            static_cast<Call*>(from)->~Call();
        },
        [](void* call) { static_cast<Call*>(call)->~Call(); },
    };

    void take(Task& other) {
        operations = std::exchange(other.operations, nullptr);
        if (operations) operations->move(other.storage, storage);
    }

    alignas(void*) std::byte storage[capacity];
    const Operations* operations = nullptr;
};

}  // namespace Zel
