#pragma once

#include <atomic>
#include <bit>
#include <cstdint>
#include <memory>
#include <optional>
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
    std::optional<float> getPosted(int32_t index) const {
        const Cell cell = cells[index].load(std::memory_order_acquire);  // pairs with the release in deliver
        return cell.place == Settled ? std::nullopt : std::optional(cell.value);
    }
    void post(int32_t index, float value) {
        Cell cell = cells[index].load(std::memory_order_relaxed);
        while (!cells[index].compare_exchange_weak(cell, {value, Posted, cell.state})) continue;
        posted.add(index);
    }
    // A value that a choice brings with it, as an effect its defaults. One that is set together with the
    // choice wins, in whichever order they come. Returns whether the value is new. Any thread.
    bool postDefault(int32_t index, float value) {
        Cell cell = cells[index].load(std::memory_order_relaxed);
        do {
            if (cell.place == Posted) return false;
        } while (!cells[index].compare_exchange_weak(cell, {value, Default, cell.state}));
        posted.add(index);
        return value != cell.value;
    }

    // A state with a value for each. isNewer(index, value of the state): whether what was posted last is
    // newer than the state, and follows it. It is asked again if another value comes meanwhile. One thread at
    // a time, not the audio side.
    template <class IsNewer>
    void postState(std::vector<float> values, IsNewer&& isNewer) {
        const auto number = uint16_t(states.latest().number + 1);
        for (int32_t index = 0; index < int32_t(values.size()); ++index) {
            const float value = values[size_t(index)];
            Cell cell = cells[index].load(std::memory_order_acquire), next;
            do {
                next = {value, InState, number};
                if (isNewer(index, value)) next = {cell.value, Posted, number};
            } while (!cells[index].compare_exchange_weak(cell, next));
            if (next.place == Posted) posted.add(index);
        }
        states.collect();
        states.publish(std::make_unique<const State>(State{number, std::move(values)}));
    }

    // Calls set(index, value) for each pending value, in the order of indices, first for those of a state.
    // Returns whether there were any. Audio side.
    template <class Set>
    bool deliver(Set&& set) {
        bool any = false;
        const auto deliverValue = [&](int32_t index, Cell cell) {
            any = true;
            delivering = index;
            set(index, cell.value);
            delivering = -1;
            // Only now, so that until then nobody mistakes the engine's old value for a change. A newer one
            // that came meanwhile is in the next delivery. release: pairs with the acquire in fetchChanges
            cells[index].compare_exchange_strong(cell, {cell.value, Settled, cell.state},
                                                 std::memory_order_release);
        };
        states.adopt([&](const State&) {
            const auto& [number, values] = states.get();
            for (int32_t index = 0; index < int32_t(values.size()); ++index)
                deliverValue(index, {values[size_t(index)], InState, number});
        });
        posted.forEach([&](int32_t index) {
            const Cell cell = cells[index].load(std::memory_order_acquire);
            if (cell.place != Posted && cell.place != Default) return;
            if (cell.state == states.get().number)
                deliverValue(index, cell);
            else
                posted.add(index);  // the state that it follows comes with the next delivery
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
            Cell cell = cells[index].load(std::memory_order_acquire);
            if (cell.place != Settled) return;  // a pending value wins
            const float value = read(index);
            if (value != cell.value &&
                cells[index].compare_exchange_strong(cell, {value, Settled, cell.state}))
                notify(index);
        });
    }

private:
    // Where a value is: all but the first are to be delivered.
    enum Place : uint16_t { Settled, Posted, Default, InState };
    struct alignas(8) Cell {
        float value = 0.0f;
        Place place = Settled;
        uint16_t state = 0;  // number of the one that it is from, or follows
    };
    struct State {
        uint16_t number = 0;
        std::vector<float> values;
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
    H3M::Handover<const State> states{std::make_unique<const State>()};
    int32_t delivering = -1;  // audio side
};

}  // namespace Zel
