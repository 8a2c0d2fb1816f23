#pragma once

#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// A stack of saws or squares that drift apart in pitch and level, each on one side of the stereo field. How
// many there are is settled when the note starts.
class PolyOscillatorModel final : public OscillatorModel {
public:
    void setSquare(bool on) { square = on; }  // before start; saws otherwise

    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float& left, float& right) override;

private:
    static constexpr int mostVoices = 6;

    struct Voice {
        float position = 0.0f;  // in the stack, about -1 to 1
        float detuning = 1.0f;  // factor on the pitch that doesn't move
        float ratio = 1.0f;     // of its octave and its place in the chord

        // The drift runs in segments: from a start value, both 0 to 1, by a step.
        float driftStart = 0.0f;
        float driftStep = 1.0f;
        float driftPhase = 1.0f;
        float driftRate = 0.0f;  // factor

        float fade = 0.5f;  // hides the jumps of a stepped drift
        float lastSpread = 0.0f;
        float fadeDelay = 0.0f;  // holds the fade back after its kind has changed

        float phase = 0.0f;
        float pending = 0.0f;  // correction carried to the next sample
        float increment = 0.01f;
        float level = 0.0f;
        bool high = true;  // of a square
    };

    void startVoices(float parameter);
    void drift(Voice& voice, float spread);
    void updateVoice(Voice& voice, float spread, float noteIncrement);
    static float nextSaw(Voice& voice);
    static float nextSquare(Voice& voice);

    Voice voices[mostVoices];
    int voiceCount = 2;
    bool square = false;
    float sampleRate = 44100.0f;
    ControlTick clock{4};
    float levelCoefficient = 1.0f;
    float incrementCoefficient = 1.0f;
    float outputCoefficient = 1.0f;
    float driftIncrement = 0.0f;  // each control tick
    float detuneDepth = 0.0f;
    float spreadControl = 0.0f;  // below 1 the drift is continuous, from there stepped
    float normalisation = 1.0f;
    BlockSmoother outputLevel;
    bool first = true;
};

}  // namespace Zel::H3M
