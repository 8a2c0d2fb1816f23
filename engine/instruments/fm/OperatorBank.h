#pragma once

#include <cstdint>
#include <span>

#include "engine/blocks/smoothing/LinearRamp.h"
#include "engine/instruments/fm/CarrierDecimator.h"

namespace Zel::H3M {

// A way to wire four operators: which of them modulate whose phase, and which are carriers.
struct FmAlgorithm {
    uint8_t modulators[4];         // of each operator: a bit for each that modulates it, always higher ones
    uint8_t carriers;              // a bit for each carrier; none of them modulates another operator
    float carrierGain;             // keeps the loudness with several carriers
    uint8_t order[3] = {1, 2, 3};  // in which modulators get their room
};
inline constexpr int32_t fmAlgorithmCount = 8;
extern const FmAlgorithm fmAlgorithms[fmAlgorithmCount];

// The four sine operators of one FM voice. Their owner updates frequencies and gains at each control tick;
// gains are ramped in between. Modulation makes partials that are higher than a sample rate can hold, so the
// operators can be computed in several steps for each frame. Audio.
class OperatorBank {
public:
    static constexpr int32_t operatorCount = 4;
    static constexpr int32_t longestChunk = CarrierDecimator::longestChunk;  // frames
    static constexpr int32_t topOperator = 3;  // no other modulates it; it may modulate itself
    static constexpr size_t mostVoices = 16;   // of one call of render
    // What each carrier puts out in one chunk. Silent ones leave their row as it was.
    using Sound = float[operatorCount][longestChunk];

    // How many steps for each frame make about 192 kHz.
    static int32_t stepsAt(float sampleRate) {
        return sampleRate < 64000.0f ? 4 : sampleRate < 128000.0f ? 2 : 1;
    }

    void setFrequency(int32_t index, float cyclesPerStep) {  // below 0.5
        operators[index].increment = uint32_t(cyclesPerStep * oneCycle);
    }
    // Whether the partials need all steps. Feedback always gets them, since its sound depends on the step.
    void setNeedsSteps(bool needed) { needsSteps = needed; }
    // The gain to arrive at in this many frames, from 0 to 1; 0 frames jump there. An operator of gain 1
    // modulates others by two cycles either way.
    void setGain(int32_t index, float gain, int32_t frames) { operators[index].gain.aim(gain, frames); }
    // The top operator's feedback: 1 is as far as it stays a tone at full gain.
    void setFeedback(float amount, int32_t frames) {
        // From 0.32 on it breaks into a squeal at a third of the rate.
        constexpr float most = 0.28f * oneCycle;
        feedback.aim(0.5f * amount * most, frames);
    }

    // To be called once a new note has its frequencies and gains. Renders what makes up for the decimators'
    // latency, so that the note sounds at once.
    void start(const FmAlgorithm& algorithm, int32_t steps);
    // All begin a cycle, as in a new note: after a change of their ratios they would stay out of step. Clicks
    // while they are heard.
    void align() {
        for (Operator& op : operators) op.phase = 0;
    }
    // Renders voices side by side, which is much faster than one by one, above all with feedback.
    static void render(std::span<OperatorBank* const> banks, const FmAlgorithm& algorithm, int32_t steps,
                       int32_t frames, Sound* sounds);
    // Whether the operator put out anything in the last chunk.
    bool sounded(int32_t index) const { return soundedBits >> index & 1; }

private:
    static constexpr float oneCycle = 0x1p32f;  // in phase units

    struct Operator {
        uint32_t phase = 0;  // 2^32 to a cycle
        uint32_t increment = 0;
        LinearRamp gain;
    };

    using Wave = CarrierDecimator::Wave;

    template <class Vector>
    struct FeedbackLanes;
    template <class Vector, int32_t steps>
    static void renderFeedback(std::span<OperatorBank* const> banks, bool isCarrier, int32_t frames,
                               Wave* waves);
    template <class Vector, size_t vectorCount, int32_t steps>
    static void renderSideBySide(OperatorBank* const* banks, size_t count, bool isCarrier, int32_t frames,
                                 Wave* const* waves);
    template <int32_t steps>
    void renderVoice(const FmAlgorithm& algorithm, int32_t frames, Wave& top, Sound& sound);
    template <int32_t steps>
    void renderCarrier(int32_t index, Wave& wave, int32_t rows, int32_t frames, bool begins, float* output);
    template <int32_t steps>
    static void renderWave(const Operator& op, int32_t rows, int32_t frames, const Wave* const* modulators,
                           Wave& wave);
    void advance(int32_t steps, int32_t frames);
    static float cyclesOf(uint32_t phase) { return float(int32_t(phase)) * (1.0f / oneCycle); }

    Operator operators[operatorCount];
    CarrierDecimator decimators[operatorCount];
    LinearRamp feedback;     // phase units for a sum of two outputs of 1
    float previous[2] = {};  // last outputs of the top operator, newest first
    uint8_t soundedBits = 0;
    bool hasFeedback = false;
    bool needsSteps = true;
};

}  // namespace Zel::H3M
