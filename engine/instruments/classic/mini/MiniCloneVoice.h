#pragma once

#include "engine/blocks/smoothing/ChangeRamp.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/blocks/smoothing/LinearRamp.h"
#include "engine/instruments/classic/mini/MiniCloneOscillators.h"
#include "engine/instruments/classic/mini/MiniFilters.h"
#include "engine/instruments/common/ClassicPolySynth.h"
#include "engine/instruments/common/ColouredNoise.h"
#include "engine/instruments/common/LaneSmoother.h"
#include "engine/instruments/common/Portamento.h"

namespace Zel::H3M {

// One note of MiniClone: three oscillators, noise and its own output in a mixer, a ladder filter and an
// amplifier. Audio thread.
class MiniCloneVoice : public ClassicPolyVoice {
public:
    // What all voices read of their instrument.
    struct Shared {
        Mini::Settings settings;
        float bendSemitones = 0.0f;
    };

    // unisonOffset: semitones at full Unison Detune. A source without a frequency means no glide.
    void start(const H3Event& note, const Mini::Settings& settings, const GlideSource& from,
               float unisonOffset);
    void glideTo(const H3Event& note, const Mini::Settings& settings);
    void startEnvelopes(const Mini::Settings& settings);  // from 0; what they cut off fades
    void release();
    void fadeOut(float seconds, float sampleRate);
    // row: one of the envelopes' parameters, which has changed.
    void updateEnvelope(int32_t row, const Mini::Settings& settings);

    // Adds to both channels, and returns whether the voice still sounds. lfo: a value for each frame.
    bool render(const Shared& shared, const float* lfo, float* left, float* right, int32_t frames);

    // Where a later note glides from.
    GlideSource getDestination(const Mini::Settings& settings) const {
        return {key, hz(settings), float(key)};
    }

private:
    static constexpr int32_t controlSamples = 64;

    // The signals that are rendered ahead, for the frames up to the next control tick.
    struct Run {
        int32_t frames = 0;
        const float* lfo = nullptr;
        float noise[controlSamples], ampEnvelope[controlSamples], filterEnvelope[controlSamples];
    };

    float pitch(const Mini::Settings& settings) const {
        return float(key) + settings.unisonDetune * unisonOffset;
    }
    float hz(const Mini::Settings& settings) const;
    void setNote(const H3Event& note, const Mini::Settings& settings, const GlideSource& from);
    void aimAtKnobs(const Mini::Settings& settings);
    float nextModulation(const Mini::Settings& settings) const;
    float mix(Float4 waves, Float4 volumeValues, Float4 outputValues) const;
    float crossfadeFilters(float x, float cutoff, float resonance);
    void renderRun(const Shared& shared, const Run& run, float* left, float* right);

    ControlTick ticks{controlSamples};
    float unisonOffset = 0.0f;
    Portamento glide;
    float sources[Mini::Source::count] = {};  // as of the previous sample
    LinearEnvelope ampEnvelope{0.95f, 1e-4f}, filterEnvelope{0.95f, 1e-4f};
    LinearRamp cutOff;  // what a restart has cut off the amplifier's envelope
    LaneSmoother volumes, filterKnobs, outputKnobs;
    Float4 filterTargets{};

    MiniCloneOscillators oscillators;
    Granular::ColouredNoise noise;
    Mini::ModernLadder modernLadder;
    Mini::ClassicLadder classicLadder;
    bool isClassicFilter = false;
    ChangeRamp formerFilter;  // how much of the other ladder is still heard
    float dcInput = 0.0f, dcOutput = 0.0f;
    float ampModulation = 0.0f, ampModulationShare = 0.0f;  // smoothed
    float output = 0.0f;                                    // the last one, before the volume
};

}  // namespace Zel::H3M
