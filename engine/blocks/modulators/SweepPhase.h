#pragma once

#include "engine/blocks/modulators/SongTime.h"

namespace Zel::H3M {

// The phase of a slow sweep. It runs from -1 to 1 in a cycle, so that its magnitude
// is a triangle from 0 to 1 and back.
class SweepPhase {
public:
    void reset() { phase = 0.0f; }
    void advance(float step) { phase = wrapOnce(phase + step); }
    void skip(double distance) { phase = float(wrap(phase + distance + 1.0, 2.0) - 1.0); }  // of any length
    float get() const { return phase; }
    float shifted(float offset) const { return wrapOnce(phase + offset); }  // offset -2 to 2

    // A sweep that is locked to the song doesn't jump with it: add this for each second to its steps, and it
    // locks to the song's phase within a quarter of a second or so.
    float pullToSong(const H3ProcessContext& context, float cyclesPerBeat, float offsetInCycles) const {
        return phaseBehind(phase, atSong(context, cyclesPerBeat, offsetInCycles)) * 4.0f;
    }
    void jumpToSong(const H3ProcessContext& context, float cyclesPerBeat, float offsetInCycles) {
        phase = atSong(context, cyclesPerBeat, offsetInCycles);
    }

private:
    static float wrapOnce(float p) { return p > 1.0f ? p - 2.0f : p < -1.0f ? p + 2.0f : p; }
    static float atSong(const H3ProcessContext& context, float cyclesPerBeat, float offsetInCycles) {
        return 2.0f * songPhase(context, cyclesPerBeat, offsetInCycles) - 1.0f;
    }

    float phase = 0.0f;
};

// Bends a triangle from 0 to 1 towards a sine.
constexpr float smoothTriangle(float t) {
    return t * t * (3.0f - 2.0f * t);
}

}  // namespace Zel::H3M
