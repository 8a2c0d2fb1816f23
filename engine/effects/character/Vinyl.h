#pragma once

#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/character/RecordSurface.h"

namespace Zel::H3M {

// Plays the sound from a record: it gets thicker, and rumble, crackle and pops join it. They fade out once
// the sound has been silent for a while.
class Vinyl final : public H3Effect {
public:
    Vinyl(kxDSP_Parent* owner, H3ProcessContext* context);

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // audio
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Drive,
        Freq,
        Reso,
        Saturation,
        Wide,
        Noise,
        Density,
        Tone,
        Pops,
        Hold,
        Release,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    void followInput(float level);
    void makeNoise(float noise[2]);
    float thicken(TwoPole<>& filter, float x) const;

    BlockSmoother drive, shape, rightSign;
    BlockSmoother coefficient, damping;
    TwoPole<> filters[2];

    float noiseLevel = 0.0f;
    float openness = 0.0f;  // of the noise: its level, and what is left of it in silence
    float release = 0.0f;
    int32_t holdSamples = 0, silentSamples = 0;

    bool hasChanged = false;
    RecordSurface surface;
    float longestPause = 1.0f, clickProbability = 0.0f;
    float rumbleLevel = 0.0f, rumbleCoefficient = 0.0f;
    TwoPole<> rumble;

    float toneCoefficient = 0.0f, toneDamping = 0.7f, toneDepth = 0.0f;
    float popCoefficient = 0.0f;  // each pop sounds a little different
    TwoPole<> tones[2];
};

}  // namespace Zel::H3M
