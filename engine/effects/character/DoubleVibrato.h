#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/character/DriftingLfo.h"
#include "engine/effects/common/Seam.h"
#include "engine/effects/dynamics/Compressor.h"

namespace Zel::H3M {

// The pitch of a tape that runs unevenly: flutters fast, wows slowly, and neither steadily. Other effects
// also own one, prepare it, set its parameters by index and drive it block by block or sample by sample.
class DoubleVibrato final : public H3Effect {
public:
    enum Parameter : int32_t {
        VibDepth,
        VibVary,
        VibFlutterRate,
        VibDrift,
        VibStereo,
        VibWowRate,
        VibXMod,
        VibXModType,
        VibMix,
        VibWowFluttBal,
        publicCount,
        VibDepthOffset = publicCount,  // scales VibDepth
        parameterCount
    };

    DoubleVibrato(kxDSP_Parent* owner, H3ProcessContext* context);

    // "exfr" gives VibFlutterRate the range from 0.2 to 20.2 Hz. Before prepare.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

    // Audio, in place: a plain vibrato that moves both sides alike, at steady speeds.
    void processStereoSample(float& left, float& right);
    void processStereoSampleOneLfo(float& left, float& right);  // the fast one only

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override { settle(); }

    static const kxParameterInfo parameters[parameterCount];

    // Interpolates from target to target, easing at both ends.
    class SoftRamp {
    public:
        void snapTo(float value) {
            *this = SoftRamp();
            current = value;
        }
        bool isDue() { return --countdown <= 0; }
        void aim(float target, int32_t samples) {
            countdown = period = samples;
            step = (target - current) / float(samples);
        }
        float next() {
            const float t = float(countdown) / float(period);
            return current += step * std::min(4.0f * t, 4.0f - 4.0f * t);
        }

        float current = 0.0f;

    private:
        float step = 0.0f;
        int32_t countdown = 1, period = 1;
    };

    void settle();
    void updateDelays(float depthNow);
    void wander();
    void crossModulate(const float* dry, const float* wet, float* added);
    void playSample(float& left, float& right, bool withSlow);

    bool hasExternalRange = false;
    DriftingLfo fast{1.0f}, slow{4.0f};
    float lfoSmoothing = 1.0f;
    BlockSmoother balance;  // 0 fast, 1 slow
    float depthTarget = 0.0f, vary = 0.0f;
    SoftRamp depth, varied;
    float fastDelay = 0.0f, slowDelay = 0.0f;  // samples, at the top of the LFOs
    DelayRing lines[2];

    BlockSmoother mix, vibratoGain, productGain;
    BlockSmoother bypass;  // small depths fade to the input, which has no delay
    float dcCoefficient = 0.0f;
    float productDc[2] = {};
    Compressor compressor;  // of the product
    Seam seam;              // between the difference and the product
    bool isProduct = true;
};

}  // namespace Zel::H3M
