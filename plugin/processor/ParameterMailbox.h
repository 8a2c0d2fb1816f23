#pragma once

#include <atomic>
#include <bit>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "engine/util/Handover.h"

namespace Zel {

// Passes parameter values from the host, the editor and loaded states to the engine, where only the audio
// side may set them. A state arrives whole, and what was posted after it follows: the values of an effect
// only mean something together with its choice. Of each parameter only the newest value is kept.
class ParameterMailbox {
public:
    explicit ParameterMailbox(int32_t count)
        : cells(new std::atomic<Cell>[size_t(count)]()), posted(count), changed(count) {}
    void initialise(int32_t index, float value) { cells[index] = Cell{value, Settled}; }

    // Any thread.
    float get(int32_t index) const { return cells[index].load(std::memory_order_relaxed).value; }
    void post(int32_t index, float value) {
        cells[index].store({value, Posted}, std::memory_order_release);
        posted.add(index);
    }
    // A value that a choice brings with it, as an effect its defaults. One that is set together with the
    // choice wins, in whichever order they come. Returns whether the value is new. Any thread.
    bool postDefault(int32_t index, float value) {
        Cell cell = cells[index].load(std::memory_order_relaxed);
        do {
            if (cell.place == Posted) return false;
        } while (!cells[index].compare_exchange_weak(cell, {value, Default}));
        posted.add(index);
        return value != cell.value;
    }

    // A state with a value for each. isNewer(index, value of the state): whether what was posted last is
    // newer than the state, and follows it. One thread at a time, not the audio side.
    template <class IsNewer>
    void postState(std::vector<float> values, IsNewer&& isNewer) {
        statesBeingPosted.fetch_add(1, std::memory_order_acq_rel);
        for (int32_t index = 0; index < int32_t(values.size()); ++index) {
            if (isNewer(index, values[size_t(index)]))
                post(index, get(index));
            else
                cells[index].store({values[size_t(index)], InState}, std::memory_order_release);
        }
        states.collect();
        states.publish(std::make_unique<const std::vector<float>>(std::move(values)));
        statesBeingPosted.fetch_sub(1, std::memory_order_release);  // pairs with the acquire in deliver
    }

    // Calls set(index, value) for each pending value, in the order of indices, first for those of a state.
    // Returns whether there were any. Audio side.
    template <class Set>
    bool deliver(Set&& set) {
        if (statesBeingPosted.load(std::memory_order_acquire) != 0) return false;
        bool any = false;
        const auto deliverValue = [&](int32_t index, Cell cell) {
            any = true;
            delivering = index;
            set(index, cell.value);
            delivering = -1;
            // Only now, so that until then nobody mistakes the engine's old value for a change. A newer one
            // that came meanwhile is in the next delivery.
            cells[index].compare_exchange_strong(cell, {cell.value, Settled}, std::memory_order_relaxed);
        };
        states.adopt([&](const auto&) {
            const std::vector<float>& state = states.get();
            for (int32_t index = 0; index < int32_t(state.size()); ++index)
                deliverValue(index, {state[size_t(index)], InState});
        });
        posted.forEach([&](int32_t index) {
            const Cell cell = cells[index].load(std::memory_order_acquire);
            if (cell.place == Posted || cell.place == Default) deliverValue(index, cell);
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
            if (cell.place != Settled) return;  // a pending value wins
            const float value = read(index);
            if (value != cell.value && cells[index].compare_exchange_strong(cell, {value, Settled}))
                notify(index);
        });
    }

private:
    // Where a value is: all but the first are to be delivered.
    enum Place : uint32_t { Settled, Posted, Default, InState };
    struct alignas(8) Cell {
        float value = 0.0f;
        Place place = Settled;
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
    H3M::Handover<const std::vector<float>> states{std::make_unique<const std::vector<float>>()};
    std::atomic<int32_t> statesBeingPosted = 0;
    int32_t delivering = -1;  // audio side
};

}  // namespace Zel
