#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

#include "engine/core/H3Event.h"

namespace Zel::H3M {

// Events that wait for their sample. Those of the same sample keep the order of their arrival. None is lost:
// when there is no room, the oldest leaves early. Audio.
class EventQueue {
public:
    bool isEmpty() const { return first == last; }
    void clear() { first = last = 0; }

    // play(event) is called for what leaves early.
    template <class Play>
    void push(const H3Event& event, Play&& play) {
        if (last == events.size()) makeRoom(play);
        const auto begin = events.begin() + ptrdiff_t(first), end = events.begin() + ptrdiff_t(last);
        const auto place =
            std::upper_bound(begin, end, event.offset,
                             [](int32_t offset, const H3Event& other) { return offset < other.offset; });
        std::move_backward(place, end, end + 1);
        *place = event;
        ++last;
    }

    // Calls render(start, frames) for the frames between two events, and play(event) at each event's sample.
    template <class Render, class Play>
    void run(int32_t frames, Render&& render, Play&& play) {
        int32_t done = 0;
        while (done < frames) {
            const int32_t next = isEmpty() ? frames : std::min(events[first].offset, frames);
            if (next > done) {
                render(done, next - done);
                done = next;
            } else {
                playNext(play);
            }
        }
        for (size_t i = first; i < last; ++i) events[i].offset -= frames;
    }

private:
    template <class Play>
    void playNext(Play& play) {
        H3Event event = events[first++];
        if (isEmpty()) clear();
        event.offset = 0;
        play(event);
    }

    template <class Play>
    void makeRoom(Play& play) {
        if (first == 0) playNext(play);
        std::move(events.begin() + ptrdiff_t(first), events.end(), events.begin());
        last -= std::exchange(first, 0);
    }

    std::array<H3Event, 128> events;  // sorted by offset, from `first` to before `last`
    size_t first = 0;
    size_t last = 0;
};

}  // namespace Zel::H3M
