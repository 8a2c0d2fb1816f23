#pragma once

#include <array>

#include "engine/blocks/filters/Biquad.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"
#include "engine/effects/common/Seam.h"

namespace Zel::H3M {

// Silences what is only noise. While it is open, it can also take away the
// highs that the sound doesn't reach.
class NoiseGate final : public H3Effect {
public:
    NoiseGate(kxDSP_Parent* owner, H3ProcessContext* context);

    // Level meters and "gmet", the strongest reduction in dB / 100. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Thresh,
        Attack,
        Hold,
        Release,
        Depth,
        DenoiseFilter,
        DenoiseFilterThresh,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    // Finds the highest octave in which there is sound, and closes a low-pass above it.
    class Denoiser {
    public:
        void prepare(float sampleRate);
        void setThreshold(float amplitude) { threshold = currentThreshold = amplitude; }
        void clear();  // its state
        void rest();   // opens it
        void process(float& left, float& right, float gain);

    private:
        static constexpr size_t bandCount = 6;
        struct NoiseGateBand {
            Biquad highpass;
            float envelope = 0.0f;
            float rise = 0.0f, fall = 0.0f;  // factors of the old value
        };
        float findCutoff(float x);
        void follow(float cutoff);
        void updatePole();

        std::array<NoiseGateBand, bandCount> bands;  // from the highest down
        float threshold = 0.0f, currentThreshold = 0.0f;
        float sampleRate = 44100.0f;
        float cutoff = 0.0f, targetCutoff = 0.0f;  // Hz
        float smoothing = 0.0f, fastSmoothing = 0.0f, slowSmoothing = 0.0f;
        float pole = 0.0f;  // of the low-pass
        float low[2] = {};  // its states
    };

    float nextGain(float level);

    float closedThreshold = 0.0f, openThreshold = 0.0f;  // what opens it, and what keeps it open
    float threshold = 0.0f;                              // the one of them that counts
    float floor = 0.0f;
    float attackStep = 1.0f;
    float releaseFactor = 0.0f;
    int32_t holdLength = 0;
    int32_t holdCounter = 0;  // samples; -1 when the gate may close
    float gain = 1.0f;

    bool denoises = false, denoised = false;  // as set, and in the last block
    Denoiser denoiser;
    Seam seam;  // between with and without it

    LevelMeters levels;
    ReductionMeter reduction;
};

}  // namespace Zel::H3M
