#pragma once

#include "engine/blocks/drums/DrumFilter.h"
#include "engine/blocks/drums/NoiseBandPlayer.h"
#include "engine/instruments/drums/models/DrumShapes.h"

namespace Zel::H3M {

struct ThreeToneParams {
    float frequencies[3];  // Hz
    float attackTime;      // seconds
    float levels[3], decays[3];
    float drive;
    float lowCutoff, highCutoff;  // of the low-pass and the high-pass
    float noiseAmount;
    float fadeIncrement;
    float flamDelay;  // seconds by which the first tone is late
    float frequencyScale;
};

// Short pitched percussion, such as a rim shot or a cowbell: three decaying sines that are clipped and
// filtered. Audio.
class ThreeToneModel {
public:
    void setup(float period, const ThreeToneParams& params, std::span<const int16_t> noiseBand,
               float pitchRatio);
    void wrapPhases();  // before each block
    float render();
    bool isRunning() const { return running; }  // all tones have passed their attack

private:
    struct Tone {
        float next(float speed);

        float phase, increment, level, decay;
        float amplitude;
    };

    ThreeToneParams params;
    float period;
    Tone tones[3];
    float elapsed;  // seconds
    bool running;
    DrumFadeIn fade;
    float previousDrive;
    NoiseBandPlayer noiseBand;
    DrumFilter lowPass, highPass;
};

}  // namespace Zel::H3M
