#pragma once

#include <algorithm>
#include <cmath>
#include <span>

namespace Zel::H3M::Poly {

// A slightly flat copy of a voice. Its read head falls behind, and every four periods of the note it
// crossfades to one that is two periods newer. Audio thread.
class Doubler {
public:
    static size_t ringLength(float sampleRate) {
        return size_t(10000.0f * std::max(sampleRate / 96000.0f, 1.0f));
    }

    // Without a ring there is no doubling.
    void start(std::span<float> newRing, float newSpeed) {
        ring = newRing;
        speed = newSpeed;
        std::ranges::fill(ring, 0.0f);
    }
    void setNote(float semitonesFromMiddleC, float sampleRate) {
        const float shortest = 500.0f * sampleRate / 44100.0f;
        longestDelay = sampleRate * 4.0f / (27.5f * std::exp2((semitonesFromMiddleC + 51.0f) / 12.0f));
        while (longestDelay < shortest) longestDelay *= 2.0f;
        while (longestDelay > 8.0f * shortest) longestDelay *= 0.5f;
        crossfadeStep = 4.0f / sampleRate;
    }
    const float* getRing() const { return ring.data(); }

    float process(float x) {
        if (ring.empty()) return x;
        ring[written] = x;
        if (++written == ring.size()) written = 0;
        if (!isCrossfading && wrapped(double(written + ring.size()) - head) >= longestDelay) {
            nextHead = wrapped(head + 0.5 * longestDelay);
            crossfade = 0.0f;
            isCrossfading = true;
        }
        const float present = read(head);
        if (!isCrossfading) return present;
        const float mixed = present + (read(nextHead) - present) * crossfade;
        crossfade += crossfadeStep;
        if (crossfade >= 1.0f) {
            head = nextHead;
            isCrossfading = false;
        }
        return mixed;
    }

private:
    double wrapped(double position) const {
        return position >= double(ring.size()) ? position - double(ring.size()) : position;
    }
    float read(double& position) const {
        position = wrapped(position + speed);
        const auto index = size_t(int32_t(position));
        const float older = ring[(index > 0 ? index : ring.size()) - 1];
        return older + (ring[index] - older) * float(position - double(int32_t(index)));
    }

    std::span<float> ring;  // the instrument's
    size_t written = 0;     // where the next sample goes
    double speed = 1.0;
    double head = 0.0, nextHead = 0.0;
    float longestDelay = 0.0f;  // samples
    bool isCrossfading = false;
    float crossfade = 0.0f;
    float crossfadeStep = 0.0f;
};

}  // namespace Zel::H3M::Poly
