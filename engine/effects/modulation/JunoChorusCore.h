#pragma once

#include <cstdint>
#include <vector>

#include "engine/blocks/filters/RcLowpass.h"

namespace Zel::H3M {

// A bucket-brigade chorus: one short delay line with a mono input, read by two taps that move in opposite
// directions. Audio thread, but for prepare.
class JunoChorusCore {
public:
    void prepare(float sampleRate);  // clears it; call settle when the settings have been made

    // Neither is off; both together make a fast, shallow vibrato.
    void setMode(bool chorusOne, bool chorusTwo);
    void setMix(float newMix) { mix = newMix; }
    void setNoise(bool on) { noiseOn = on; }
    void settle();  // jumps to the settings, which are otherwise approached smoothly

    bool isOn() const { return mode != 0; }
    bool addsNoise() const { return noiseOn && isOn(); }
    bool isBypassed() const { return !isOn() && wet == 0.0f; }

    // Both buffers hold the mono input, and keep it while the chorus is bypassed. noise: `frames` values of
    // full scale; it is read only while addsNoise.
    void process(float* left, float* right, int32_t frames, const float* noise);
    // In its place while the input is silent. The first overwrites the buffers.
    void processNoiseOnly(float* left, float* right, int32_t frames, const float* noise);
    void processSilence(int32_t frames);

private:
    struct Sweep {
        float shortest = 0.0f;  // delays in samples
        float longest = 0.0f;
        float depth = 0.0f;
    };
    struct Taps {
        float left, right;
    };

    void write(float x);
    float readTap(float position) const;
    Taps readTaps();
    void advance() { writePosition = writePosition + 1 < int32_t(line.size()) ? writePosition + 1 : 0; }
    float wetTarget() const { return isOn() ? mix : 0.0f; }

    float sampleRate = 44100.0f;
    int32_t mode = 0;
    float mix = 0.5f;
    bool noiseOn = false;

    float wet = 0.0f;
    Sweep sweep, targetSweep;
    float lfoPhase = 0.0f;  // -1 to 1
    float lfoIncrement = 0.0f;
    std::vector<float> line;
    int32_t writePosition = 0;
    RcLowpass inputFilters[2], leftFilters[2], rightFilters[2];
};

}  // namespace Zel::H3M
