#pragma once

#include <algorithm>
#include <array>
#include <bit>

#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// A stereo compressor. Other effects also own one and drive it sample by sample: construct it with the effect
// as owner, prepare it, set its parameters by index, then call one of the process...Sample functions. Those
// don't track silence: the owner decides when to call them.
class Compressor final : public H3Effect {
public:
    enum Parameter : int32_t {
        Mode,
        Knee,
        Threshold,
        Ratio,
        Attack,
        Release,
        LowSens,
        HighSens,
        Output,
        Punch,
        Adapt,
        AdaptRate,
        parameterCount
    };

    Compressor(kxDSP_Parent* owner, H3ProcessContext* context);

    // "KNEE" or 13: the curve, 17 output levels in dB around the threshold for inputs from -18 to 30 dB in
    // steps of 3. "metr": the lowest gain since the last read. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

    // Audio, in place.
    void processStereoSample(float& left, float& right) {
        const float total = nextGain(std::max(left * left, right * right)) * outputGain;
        left *= total;
        right *= total;
    }
    float processSample(float x) { return x * nextGain(x * x) * outputGain; }
    // Detects on the key input instead.
    void processStereoSampleKeyed(float& left, float& right, float keyLeft, float keyRight) {
        const float reduction = nextGain(std::max(keyLeft * keyLeft, keyRight * keyRight));
        meter.add(reduction);
        const float total = reduction * nextOutputGain();
        left *= total;
        right *= total;
    }
    // Sets the make-up gain; the parameter Output has no effect from then on.
    void setOutputGain(float gain) {
        outputGain = gain;
        hasExternalOutputGain = true;
    }

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    static const kxParameterInfo parameters[parameterCount];

    using Curve = std::array<float, 17>;
    static Curve kneeCurve(float knee, float ratio);

    // The sidechain filter of one channel: more or less of the lows and highs.
    struct SensFilter {
        float low = 0.0f, high = 0.0f;

        float process(float x, const Compressor& settings) {
            x += 1e-8f;
            low += (x - low) * settings.lowSensCoefficient;
            high += (x - high) * settings.highSensCoefficient;
            return x + settings.lowSensGain * low + settings.highSensGain * (x - high);
        }
    };

    void setMode(int32_t mode);
    void updateThreshold();
    void updateGainTable();
    void updateSensFilter();

    float nextGain(float inputPower) {
        power += (inputPower - power) * powerCoefficient;
        average += (power * adaptAmount + 1e-8f - average) * adaptCoefficient;
        envelope = power > envelope ? power : envelope + (average - envelope) * fallCoefficient;
        const float wanted = gainAtLevel(envelope * thresholdScale * (feedsBack ? gain : 1.0f));
        gain += (wanted - gain) * (gain > wanted ? attackCoefficient : releaseCoefficient);
        return gain;
    }
    // Reads the table by the exponent of the level, and interpolates quadratically between entries.
    float gainAtLevel(float level) const {
        if (level <= 2.0f) return 1.0f;
        const auto bits = std::bit_cast<uint32_t>(level);
        const size_t entry = std::min((bits >> 23) - 128u, 30u);
        const float t = 2.0f - std::bit_cast<float>((bits & 0x007FFFFFu) | 0x3F800000u);
        return gainTable[entry + 1] + (gainTable[entry] - gainTable[entry + 1]) * (t * t + t) * 0.5f;
    }
    float nextOutputGain() {
        return smoothedOutputGain += (outputGain - smoothedOutputGain) * smoothingCoefficient;
    }

    std::array<float, 32> gainTable{};  // for levels of 2, 4, 8, ...; the threshold is at 128
    float thresholdScale = 1.0f;        // from power to level
    bool feedsBack = false;             // an opto cell detects after the gain reduction

    float powerCoefficient = 1.0f;
    float fallCoefficient = 1.0f;  // of the envelope
    float adaptAmount = 0.0f;
    float adaptCoefficient = 0.0f;
    float attackCoefficient = 1.0f, releaseCoefficient = 1.0f;
    float power = 0.0f;
    float average = 0.0f;  // the envelope falls towards it
    float envelope = 0.0f;
    float gain = 1.0f;

    bool hasSensFilter = false;
    float lowSensGain = 0.0f, highSensGain = 0.0f;
    float lowSensCoefficient = 0.0f, highSensCoefficient = 0.0f;
    SensFilter left, right;

    float outputGain = 1.0f, smoothedOutputGain = 1.0f;
    bool hasExternalOutputGain = false;

    LowestGainMeter meter;
    Curve shownCurve{};  // message thread
};

}  // namespace Zel::H3M
