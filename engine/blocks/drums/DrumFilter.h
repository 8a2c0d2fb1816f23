#pragma once

#include <cstdint>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// A resonant filter of four stages for drum voices. It saturates gently, and an envelope that starts with the
// hit moves its cutoff.
class DrumFilter {
public:
    enum Output : int32_t { FourPole, ThreePole, TwoPole, OnePole, Bandpass, Highpass };

    struct Settings {
        float sampleRate = 44100.0f;
        int32_t output = FourPole;
        float cutoff = 1.0f;         // 0 to 1: 13 Hz to 40 kHz, as far as the sample rate allows
        float resonance = 0.0f;      // 0 to 1, where it self-oscillates
        float envelopeDecay = 0.0f;  // 0 to 1: 2.5 ms to 7.4 s
        float envelopeDepth = 0.0f;  // of the cutoff's logarithm
        bool mono = false;           // the right output copies the left
        float mix = 1.0f;            // 0 dry, 1 filtered
    };
    struct Coefficients {
        float stage = 0.0f;
        float feedback = 0.0f;
    };

    void setup(const Settings& settings);  // starts a hit
    // Applies the envelope to the cutoff; callers do this every few samples, or once.
    Coefficients updateCoefficients();
    void setCoefficients(Coefficients newCoefficients) { coefficients = newCoefficients; }

    Float4 process(Float4 frame, bool stepEnvelope);  // left and right in the first two SIMD lanes
    void processStereo(float& left, float& right, bool stepEnvelope) {
        const Float4 frame = process(Float4{left, right}, stepEnvelope);
        left = frame[0];
        right = frame[1];
    }
    void processSingle(float& sample, bool stepEnvelope) {
        sample = process(Float4{sample}, stepEnvelope)[0];
    }
    float getEnvelope() const { return envelope; }  // 1 falling to 0

private:
    static constexpr float inputGain = 0.31663677f;  // e^-1.15

    Float4 filter(Float4 x);

    Float4 stages[4] = {};  // first to last
    Float4 previous = {};
    Coefficients coefficients;
    int32_t output = FourPole;
    bool mono = false;
    float mix = 1.0f;
    float logCutoff = 0.0f;  // as a fraction of the sample rate
    float resonance = 0.0f;
    float envelope = 0.0f;
    float envelopeCoefficient = 1.0f;
    float envelopeDepth = 0.0f;
    bool starting = true;
    float offset = 1e-8f;  // keeps denormals out
};

inline Float4 DrumFilter::filter(Float4 x) {
    x = clampLanes(x - stages[3] * coefficients.feedback, -2.0f, 2.0f);
    x -= x * x * x / 12.0f;
    Float4 before = previous, now = x;
    for (Float4& stage : stages) {
        const Float4 last = stage;
        stage += coefficients.stage * (before + now - 2.0f * stage);
        before = last;
        now = stage;
    }
    previous = x;
    if (output == Highpass) return stages[0] - x;
    return output == Bandpass ? stages[3] - stages[1] : stages[3 - output];
}

inline Float4 DrumFilter::process(Float4 frame, bool stepEnvelope) {
    if (stepEnvelope) envelope += ((starting ? 0.5f : 0.0f) - envelope) * envelopeCoefficient;
    if (envelope < 1e-8f) envelope = 0.0f;
    starting = false;
    frame = (1.0f - mix) * frame + mix * filter(frame * inputGain + offset + 1e-8f);
    offset = -offset;
    return mono ? broadcast(frame[0]) : frame;
}

}  // namespace Zel::H3M
