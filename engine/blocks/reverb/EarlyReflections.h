#pragma once

#include <array>

#include "engine/blocks/reverb/ReflectionTapLine.h"
#include "engine/blocks/smoothing/ChangeRamp.h"

namespace Zel::H3M {

// The first echoes of a room, before its reverb tail: what tells the ear how big it is. A changed room comes
// in by a short crossfade, and what changes meanwhile follows in the next one.
template <int channels>
class ReflectionsOf {
public:
    using Channels = std::array<float*, channels>;
    static constexpr int32_t shortLines = 24000, longLines = 80000;  // samples at 48 kHz

    ReflectionsOf() { prepare(44100.0f); }

    // Message thread; resets all settings.
    void prepare(float newSampleRate, int32_t lineLength = shortLines);

    void reset();               // silence; the settings stay
    void setDeferred(bool on);  // off: settings act at once, without a crossfade

    // audio
    void setType(int32_t newType);    // 1 to 15, else no reflections
    void setSpread(float newSpread);  // 0..1, scales the room
    void setPreDelay(float x);        // 0..1, up to 249 ms, of all that comes out
    void setReverbDelay(float x);     // the same, of the reverb feed alone

    // Replaces the signal by what feeds the reverb tail. Reflections are written only while they are active.
    void process(const Channels& signal, const Channels& reflections, int32_t count);  // audio
    bool areActive() const { return active; }

private:
    void change();
    void applyPattern();
    int32_t delaySamples(float x) const;

    std::array<ReflectionTapLine, channels> lines;
    ChangeRamp crossfade;  // share of the room of before
    DeferredChanges changes;
    float sampleRate = 44100.0f;  // 32000 or more
    float spread = 1.0f;
    int32_t type = 0;
    int32_t preDelay = 0;     // samples
    int32_t reverbDelay = 0;  // samples
    bool active = true;
};

using EarlyReflections = ReflectionsOf<2>;          // left, right
using SurroundEarlyReflections = ReflectionsOf<5>;  // left, right, centre, left and right behind

}  // namespace Zel::H3M
