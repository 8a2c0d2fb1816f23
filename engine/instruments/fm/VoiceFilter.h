#pragma once

#include <cstdint>
#include <span>

#include "engine/blocks/smoothing/LinearRamp.h"

namespace Zel::H3M {

// The resonant filter of a voice. Its tuning is common to all channels of the voice, and the channels of
// several voices run in SIMD lanes. Audio.
class VoiceFilter {
public:
    enum Mode : int32_t { Off, Lowpass, SteepLowpass, Bandpass, Highpass };

    // The filter's state of one channel.
    struct Memory {
        float band[2] = {};  // of each stage
        float low[2] = {};
    };
    struct Channel {
        float* samples;  // filtered in place
        Memory* memory;
        const VoiceFilter* filter;
    };

    // frequency: in cycles per sample, below 0.5; resonance from 0 to 1. Reached in this many frames.
    void tune(Mode mode, float frequency, float resonance, int32_t frames);
    // To be called for each filter after its channels have been processed.
    void advance(int32_t frames);

    static void process(std::span<const Channel> channels, Mode mode, int32_t frames);

private:
    // The steep mode has a flat stage before the one that resonates.
    enum : int32_t { Ringing, Flat, stageCount };

    template <class Floats>
    struct Lanes;
    template <Mode mode>
    static void processAll(std::span<const Channel> channels, int32_t frames);
    template <class Vector, Mode mode>
    static void processSideBySide(std::span<const Channel> channels, int32_t frames);

    LinearRamp tuning;  // of both stages
    LinearRamp dampings[stageCount];
    LinearRamp edges[stageCount];  // a low-pass's gain at half the sample rate
    float tunedFrequency = 0.0f;   // saves the tangent while the cutoff rests
};

}  // namespace Zel::H3M
