#pragma once

#include <atomic>
#include <bit>
#include <cstdint>
#include <memory>

namespace Zel {

// Passes parameter values from the host, the editor and loaded states to the engine, where only the audio
// side may set them. Only the newest value of each parameter is kept.
class ParameterMailbox {
public:
    explicit ParameterMailbox(int32_t count)
        : cells(new std::atomic<Cell>[size_t(count)]()), posted(count), changed(count) {}
    void initialise(int32_t index, float value) { cells[index] = Cell{value, 0}; }

    // Any thread.
    float get(int32_t index) const { return cells[index].load(std::memory_order_relaxed).value; }
    void post(int32_t index, float value) {
        cells[index].store({value, 1}, std::memory_order_release);
        posted.add(index);
    }

    // While it lives no delivery begins, so that a whole state takes effect at once.
    class Batch {
    public:
        explicit Batch(ParameterMailbox& mailbox) : mailbox(mailbox) { ++mailbox.batches; }
        ~Batch() { --mailbox.batches; }
        Batch(const Batch&) = delete;
        Batch& operator=(const Batch&) = delete;

    private:
        ParameterMailbox& mailbox;
    };

    // Calls set(index, value) for each pending value, in the order of indices.
    // Returns whether there were any. Audio side.
    template <class Set>
    bool deliver(Set&& set) {
        if (batches.load(std::memory_order_acquire) != 0) return false;
        bool any = false;
        posted.forEach([&](int32_t index) {
            Cell cell = cells[index].load(std::memory_order_acquire);
            if (!cell.waits) return;
            any = true;
            delivering = index;
            set(index, cell.value);
            delivering = -1;
            // Only now, so that until then nobody mistakes the engine's old value for a change. A newer one
            // that came meanwhile is in the next delivery.
            cells[index].compare_exchange_strong(cell, {cell.value, 0}, std::memory_order_relaxed);
        });
        return any;
    }

    // The engine has set a parameter, by itself or because of a delivery. Audio side.
    void engineSet(int32_t index) {
        if (index != delivering) changed.add(index);
    }
    // Reads back the values that the engine has changed by itself: read(index) returns its value. Calls
    // notify(index) for each that is new. One thread at a time, not the audio side.
    template <class Read, class Notify>
    void fetchChanges(Read&& read, Notify&& notify) {
        changed.forEach([&](int32_t index) {
            Cell cell = cells[index].load(std::memory_order_relaxed);
            if (cell.waits) return;  // a pending value wins
            const float value = read(index);
            if (value != cell.value && cells[index].compare_exchange_strong(cell, {value, 0})) notify(index);
        });
    }

private:
    struct alignas(8) Cell {
        float value = 0.0f;
        uint32_t waits = 0;  // to be delivered: 0 or 1
    };

    // A set of indices that one thread adds to while another empties it.
    class IndexSet {
    public:
        explicit IndexSet(int32_t count)
            : wordCount((count + 63) / 64), words(new std::atomic<uint64_t>[size_t(wordCount)]()) {}
        void add(int32_t index) {
            words[index / 64].fetch_or(uint64_t(1) << index % 64, std::memory_order_release);
        }
        template <class Visit>
        void forEach(Visit&& visit) {
            for (int32_t word = 0; word < wordCount; ++word) {
                if (words[word].load(std::memory_order_relaxed) == 0) continue;
                uint64_t bits = words[word].exchange(0, std::memory_order_acquire);  // pairs with add
                for (; bits != 0; bits &= bits - 1) visit(64 * word + std::countr_zero(bits));
            }
        }

    private:
        const int32_t wordCount;
        const std::unique_ptr<std::atomic<uint64_t>[]> words;
    };

    const std::unique_ptr<std::atomic<Cell>[]> cells;
    IndexSet posted;
    IndexSet changed;
    std::atomic<int32_t> batches = 0;
    int32_t delivering = -1;  // audio side
};

}  // namespace Zel
