#pragma once

#include <optional>

#include "engine/blocks/filters/VoiceLadderFilter.h"
#include "engine/blocks/oscillators/NoiseColourFilter.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/instruments/fmbass/Oscillator.h"
#include "engine/voices/H3DrexSynthVoiceBase.h"

namespace Zel::H3M::FMBass {

// Pitches are natural logarithms of the frequency ratio to key 84.
inline constexpr float pitchPerSemitone = 0.057762265f;

// What the player and the song do, as the instrument keeps it for its voices.
struct Performance {
    float modWheel = 0.0f;
    float expression = 1.0f;
    float bendSemitones = 0.0f;
    double tempo = 120.0;
    double songPosition = 0.0;  // beats, at the start of the slice
    double beatsPerSample = 0.0;
    Lfo sharedLfo;                    // runs freely
    std::optional<float> lastPitch;   // of the latest start; the voices write it
    std::optional<float> glideStart;  // lastPitch before the note that is starting, for all its unison voices
};

// One voice of the FM bass: oscillator and noise through a ladder filter for each channel. Audio thread.
class Voice final : public H3DrexSynthVoiceBase {
public:
    Voice(const Settings& settings, Performance& performance)
        : settings(settings), performance(performance), oscillator(settings) {}

    bool render(float* left, float* right, int32_t frames) override;
    float getLevel() const override { return float(gate) + ampEnvelope.getLevel(); }
    bool isAttacking() const override { return ampEnvelope.isAttacking(); }

private:
    enum Gain : int32_t { Sub, Fundamental, Octave, Master, gainCount };
    struct StereoSample {
        float left, right;
    };

    void noteOn(const H3NoteOn& newNote) override;
    void retrigger(const H3NoteOn& newNote) override { noteOn(newNote); }
    void legatoNoteOn(const H3NoteOn& newNote) override;
    void returnToNote(const H3NoteOn& heldNote) override { legatoNoteOn(heldNote); }
    void noteOff() override;
    void fastRelease() override { ampEnvelope.releaseAt(settings.fastCoefficient); }

    void aimPitch(const H3NoteOn& newNote);
    void startModulators(bool isFirstKey);
    void startFilters();
    std::array<float, gainCount> gainTargets() const;
    std::array<float, gainCount> gainIncrements();
    StereoSample panGains() const;
    float hzOf(float totalPitch);
    void tuneFilters(float cutoffShare, float lfoValue);
    StereoSample nextNoise();

    const Settings& settings;
    Performance& performance;

    size_t unisonSlot = 0;  // 0 without unison
    float pitchTarget = 0.0f;
    double pitch = 0.0;  // a float would stop short of the target in a slow glide
    float cachedPitch = 0.0f, cachedHz = 0.0f;
    float velocityLinear = 1.0f;
    float ampVelocityFactor = 1.0f;
    std::array<float, gainCount> gains{};

    ControlTick controlTick;
    Lfo lfo;
    RandomModulator random;
    float randomValue = 0.0f;
    PitchEnvelope pitchEnvelope;
    EnvelopeState fmEnvelope, ampEnvelope, amShapeEnvelope, distortionEnvelope, filterEnvelope, noiseEnvelope;

    Oscillator oscillator;
    NoiseColourFilter noiseLeft, noiseRight;
    bool isNoiseStereo = false;
    BasicVoiceLadder<Float4> ladder;        // left and right
    float cutoff = 0.0f, resonance = 0.0f;  // smoothed, 0 to 1
    float resonanceCoefficient = 0.0f;
    float tunedLogHz = 0.0f, tunedResonance = 0.0f;  // of the ladder
};

}  // namespace Zel::H3M::FMBass
