#pragma once

#include <atomic>
#include <memory>
#include <utility>
#include <vector>

namespace Zel::H3M {

// Hands whole objects from the message thread to the audio side, lock-free. The newest one wins, and all are
// freed on the message thread once the audio side has released them.
template <class T>
class Handover {
public:
    explicit Handover(std::unique_ptr<T> first) : inUse(first.get()), adopted(first.get()) {
        items.push_back(std::move(first));
    }

    // Message thread. What was published before and never adopted is freed.
    void publish(std::unique_ptr<T> next) {
        takeBack();
        items.push_back(std::move(next));
        pending.store(items.back().get(), std::memory_order_release);  // pairs with the acquire in adopt
    }

    // The latest object if the audio side has not seen it: ownership returns to the caller. Message thread.
    std::unique_ptr<T> takeBack() {
        if (!pending.exchange(nullptr, std::memory_order_relaxed)) return nullptr;
        std::unique_ptr<T> unseen = std::move(items.back());
        items.pop_back();
        return unseen;
    }

    // What was published last. Message thread.
    const T& latest() const { return *items.back(); }
    bool isPending() const { return adopted.load(std::memory_order_acquire) != items.back().get(); }

    // Frees what the audio side no longer uses. Message thread.
    void collect() {
        const T* used = adopted.load(std::memory_order_acquire);
        while (items.front().get() != used) items.erase(items.begin());
    }

    // Adopts what was published last, if that is new, and calls change(previous object): the last chance to
    // look at it. Audio.
    template <class Change>
    void adopt(Change&& change) {
        if (!pending.load(std::memory_order_relaxed)) return;
        T* next = pending.exchange(nullptr, std::memory_order_acquire);
        if (!next) return;
        const T& previous = *std::exchange(inUse, next);
        change(previous);
        adopted.store(next, std::memory_order_release);  // pairs with the acquire in collect
    }
    // Whether there is something to adopt. Audio.
    bool isWaiting() const { return pending.load(std::memory_order_relaxed) != nullptr; }
    const T& get() const { return *inUse; }  // audio

private:
    std::vector<std::unique_ptr<T>> items;  // oldest first; message thread
    std::atomic<T*> pending = nullptr;
    T* inUse;                 // audio
    std::atomic<T*> adopted;  // trails inUse until the audio side has left the one before it
};

}  // namespace Zel::H3M
