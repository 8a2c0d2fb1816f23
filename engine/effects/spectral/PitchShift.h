#pragma once

#include "engine/blocks/spectral/OverlapFFT.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Shifts a sound by up to an octave in the frequency domain: softer and blurrier than a PitchShifter, but the
// same for chords and noises. It processes the left channel only, with a latency of one frame of 2048
// samples.
class PitchShift final : public H3Effect, private OverlapFFT {
public:
    PitchShift(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override { ratio = targetRatio; }

    enum Parameter : int32_t { Shift, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    static constexpr int32_t frameSize = 2048;
    static constexpr int32_t binCount = frameSize / 2;

    struct Bin {
        float magnitude = 0.0f;
        float frequency = 0.0f;     // as it sounds, in bins
        float phase = 0.0f;         // of the last frame, radians
        float shiftedPhase = 0.0f;  // of the sound that this bin plays
    };

    void processSpectrum(float* spectrum, int32_t points) override;
    void analyse(const float* spectrum);

    Bin bins[binCount];
    bool isFirstFrame = true;
    float ratio = 1.0f, targetRatio = 1.0f;
};

}  // namespace Zel::H3M
