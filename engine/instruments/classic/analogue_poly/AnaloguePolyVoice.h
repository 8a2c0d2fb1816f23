#pragma once

#include <array>
#include <optional>

#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/instruments/classic/analogue_poly/PolyDoubler.h"
#include "engine/instruments/classic/analogue_poly/PolyModulators.h"
#include "engine/instruments/classic/analogue_poly/PolyOscillators.h"
#include "engine/instruments/classic/analogue_poly/PolyStages.h"
#include "engine/instruments/common/ClassicPolySynth.h"

namespace Zel::H3M {

// One note of AnaloguePoly. Once a millisecond its modulators set the oscillators and the stages behind them
// (PolyVoiceControl.cpp); between these ticks it renders (PolyVoiceAudio.cpp). Audio thread.
class AnaloguePolyVoice : public ClassicPolyVoice {
public:
    // What all voices read of their instrument.
    struct Shared {
        Poly::Settings settings;
        const H3ProcessContext* context = nullptr;
        Poly::LfoClock clocks[2];
        float bend = 0.0f;  // a pitch
        float modWheel = 0.0f;
        float volume = 1.0f;
    };

    // An empty ring leaves the voice without doubling.
    void start(const H3Event& note, const Shared& shared, std::optional<float> glideFrom,
               std::span<float> ring);
    void glideTo(const H3Event& note, const Shared& shared);
    void retrigger(const H3Event& note, const Shared& shared);
    void release();
    void fadeOut(const Shared& shared);
    void followSong(const Shared& shared);

    // Adds to both channels, and returns whether the voice still sounds.
    bool render(const Shared& shared, float* left, float* right, int32_t frames);

    float getPitch() const { return pitch; }  // from middle C
    const float* getRing() const { return doubler.getRing(); }

private:
    using Modulation = std::array<float, Poly::Target::count>;
    static constexpr int32_t copyCount = AnaloguePolyQuadOscillator::copyCount;
    static constexpr int32_t longestRun = 64;

    struct Tuning {
        float osc1[copyCount] = {};  // this and the next: cycles per sample
        float osc2 = 0.0f;
        float cutoffRatio = 1.0f;
    };

    // Values of the instrument, as far as the voice has followed them.
    struct Smoothed {
        struct {
            float pitch, shape, envelopeToShape;
        } oscillators[2];
        float subShape;
        float cutoff, envelopeToCutoff, keytrack;
        float lfoDepths[2], modDepth;
        float level, width;
    };

    // Never 0, because the oscillators divide by it.
    static float clampIncrement(float increment) { return std::clamp(increment, 1e-9f, 0.15f); }
    static float clampShape(float shape) { return std::clamp(shape, -1.0f, 1.99f); }

    float levelTarget(const Shared& shared) const;
    void startModulators(const Shared& shared);
    void smooth(const Shared& shared, float share);
    void tick(const Shared& shared);
    Modulation modulate(const Shared& shared);
    void tune(const Poly::Settings& settings, const Modulation& modulation);
    void shapeWaves(const Modulation& modulation);
    void aimLevels(const Poly::Settings& settings, const Modulation& modulation, float share);

    float nextMix(const Poly::Settings& settings, float noise, const float* increments1, float increment2);
    Tuning modulateAtAudioRate(const Poly::Settings& settings);
    void renderRun(const Poly::Settings& settings, float* left, float* right, int32_t frames);

    // Control.
    ControlTick ticks;
    bool isFirstTick = true;
    bool tunesAtNextTick = true;
    float targetPitch = 0.0f, pitch = 0.0f, bend = 0.0f;
    float velocity = 0.0f;        // curved, 0 to 1
    float cutoffVelocity = 0.0f;  // -5 to 0
    float zoneGain = 1.0f;
    Smoothed smoothed = {};
    Poly::Envelope filterEnvelope, ampEnvelope;
    Poly::Envelope3 envelope3;
    Poly::Lfo lfos[2];

    // Audio.
    AnaloguePolyQuadOscillator osc1;
    AnaloguePolyOscillator sub;
    AnaloguePolySyncOscillator osc2;
    int32_t osc1Copies = 1;
    Tuning tuning;
    bool hearsSub = true;
    float osc1Shape = 0.0f;
    float lastOsc1 = 0.0f, lastOsc2 = 0.0f, lastSource = 0.0f;  // for modulation at audio rate
    Float4 levels{}, levelSteps{};  // of oscillator 1, oscillator 2, their product and the sub-oscillator
    Poly::VoiceEq eq;
    Poly::DriveStage drive;
    Poly::VariableSlopeFilter filter;
    Poly::Amplifier amplifier;
    Poly::Doubler doubler;
    float pan = 0.5f;  // 1 is all dry, 0 all doubled
};

}  // namespace Zel::H3M
