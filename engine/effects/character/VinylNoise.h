#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/character/RecordSurface.h"

namespace Zel::H3M {

// The noise of a record and its player: crackles, clicks, pops, rumble, hiss and mains hum. It comes with the
// sound, and can follow its loudness or duck under it.
class VinylNoise final : public H3Effect {
public:
    enum Parameter : int32_t {
        NoiseDepth,
        NoiseVary,
        NoiseCrackleVol,
        NoiseClickVol,
        NoiseCrackleRate,
        NoisePopsVol,
        NoiseRumbleVol,
        NoiseWhiteNoise,
        NoiseTone,
        NoiseStereo,
        NoiseHumVol,
        NoiseEnvFollow,
        NoiseRelease,
        publicCount,
        NoiseDepthOffset = publicCount,  // scales NoiseDepth
        parameterCount
    };

    VinylNoise(kxDSP_Parent* owner, H3ProcessContext* context);

    // "redu" and "red2" keep the noise closed to all but loud sounds for some seconds. Audio.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override { level = levelTarget; }

    static const kxParameterInfo parameters[parameterCount];

    void designFilters();
    void varyTone();
    void varyRate();
    void followInput(float left, float right);
    void addClicks(float random, float noise[2]);
    void addPops(float random, float noise[2]);
    float makeRumble();
    float makeHum();
    void makeNoise(float noise[2]);

    bool hasChanged = false;
    float level = 0.0f, levelTarget = 0.0f;  // the square of the depth
    float levelCoefficient = 0.0f;
    float openLevel = 0.0f;  // what the input lets through of it
    float followedGain = 1.0f;
    float crackleVolume = 0.0f, clickVolume = 0.0f, popsVolume = 0.0f;
    float rumbleVolume = 0.0f, hissVolume = 0.0f, humVolume = 0.0f;

    DcBlocker inputDc;
    float envelope = 0.0f, slowEnvelope = 0.0f, envelopeCoefficient = 0.0f;
    float gate = 0.0f, release = 0.0f;
    bool isOpen = false;
    float caution = 1.0f, cautionCoefficient = 0.0f;  // lifts the threshold of the gate

    ControlTick toneTick, rateTick;
    RecordSurface surface;
    bool hasCrackles = false;
    float turnSeconds = 1.0f, longestPause = 1.0f, clickProbability = 0.0f, popGain = 0.0f, popDepth = 0.0f;
    float texture = 0.0f;  // level of the noise that rumble and clicks are made of

    Biquad rumbleFilter, clickFilter;
    DcBlocker rumbleDc;
    DelayRing clicks;  // each one comes back from the neighbouring groove
    int32_t clickDelay = 0;
    float hiss[2] = {}, hissCoefficient = 0.0f;

    float heldPops[2] = {};
    int32_t heldSamples = 0, popSamples = 1;  // loud pops last longer than a sample
    Biquad popBody, needleBody;
    float popTones[2] = {}, popToneCoefficient = 0.0f;

    float humPhase = 0.0f;
    DcBlocker humBuzz;
    Biquad highShelf, lowShelf;
};

}  // namespace Zel::H3M
