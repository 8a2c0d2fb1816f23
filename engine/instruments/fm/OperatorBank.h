#pragma once

#include <cstdint>
#include <span>

#include "engine/blocks/smoothing/LinearRamp.h"

namespace Zel::H3M {

// A way to wire four operators: which of them modulate whose phase, and which are carriers.
struct FmAlgorithm {
    uint8_t modulators[4];  // of each operator: a bit for each that modulates it, always higher ones
    uint8_t carriers;       // a bit for each carrier
    float carrierGain;      // keeps the loudness with several carriers
};
inline constexpr int32_t fmAlgorithmCount = 8;
extern const FmAlgorithm fmAlgorithms[fmAlgorithmCount];

// The four sine operators of one FM voice. Their owner updates frequencies and gains at each control tick;
// gains are ramped in between. Audio.
class OperatorBank {
public:
    static constexpr int32_t operatorCount = 4;
    static constexpr int32_t longestChunk = 32;  // frames
    static constexpr int32_t topOperator = 3;    // no other modulates it; it may modulate itself
    static constexpr size_t mostVoices = 16;     // of one call of render
    // What each operator puts out in one chunk. Silent operators leave their row as it was.
    using Sound = float[operatorCount][longestChunk];

    void setFrequency(int32_t index, float cyclesPerSample) {  // below 0.5
        operators[index].increment = uint32_t(cyclesPerSample * oneCycle);
    }
    // The gain to arrive at in this many frames, from 0 to 1; 0 frames jump there. An operator of gain 1
    // modulates others by two cycles either way.
    void setGain(int32_t index, float gain, int32_t frames) { operators[index].gain.aim(gain, frames); }
    // The top operator's feedback: 1 is as far as it stays a tone at full gain.
    void setFeedback(float amount, int32_t frames) {
        constexpr float most =
            0.28f * oneCycle;  // from 0.32 on it breaks into a squeal at a third of the rate
        feedback.aim(0.5f * amount * most, frames);
    }

    // Renders voices side by side, which is much faster than one by one, above all with feedback.
    static void render(std::span<OperatorBank* const> banks, const FmAlgorithm& algorithm, int32_t frames,
                       Sound* sounds);
    // Whether the operator put out anything in the last chunk.
    bool sounded(int32_t index) const { return soundedBits >> index & 1; }

private:
    static constexpr float oneCycle = 0x1p32f;  // in phase units

    struct Operator {
        uint32_t phase = 0;  // 2^32 to a cycle
        uint32_t increment = 0;
        LinearRamp gain;
    };

    template <class Vector>
    struct FeedbackLanes;
    template <class Vector>
    static void renderFeedback(std::span<OperatorBank* const> banks, int32_t frames, Sound* sounds);
    template <class Vector, size_t vectorCount>
    static void renderSideBySide(OperatorBank* const* banks, size_t count, int32_t frames,
                                 float* const* outputs);
    void renderWithoutFeedback(int32_t index, const FmAlgorithm& algorithm, int32_t frames, Sound& sound);
    void advance(int32_t frames);
    static float cyclesOf(uint32_t phase) { return float(int32_t(phase)) * (1.0f / oneCycle); }
    static void renderOperator(const Operator& op, int32_t frames, float* output);
    static void renderOperator(const Operator& op, int32_t frames, const float* modulation, float* output);

    Operator operators[operatorCount];
    LinearRamp feedback;     // phase units for a sum of two outputs of 1
    float previous[2] = {};  // last outputs of the top operator, newest first
    uint8_t soundedBits = 0;
};

}  // namespace Zel::H3M
