#pragma once

#include <span>

#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/instruments/common/LaneSmoother.h"
#include "engine/instruments/common/Portamento.h"
#include "engine/instruments/j106/J106Filters.h"
#include "engine/modulation/LinearEnvelope.h"
#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M::J106 {

// The instrument's parameters as its voices need them. Amounts are 0 to 1 unless they say otherwise.
struct VoiceSettings {
    enum Glide : int32_t { GlideOff, GlideLegato, GlideAll };
    enum Vca : int32_t { VcaEnv1, VcaEnv2, VcaGate };

    float analogueness = 0.0f;
    int32_t glideMode = GlideOff;
    float glideSeconds = 0.01f;

    // One lane plays in SINGLE mode; four are detuned copies or the notes of a chord.
    Float4 laneRatios = broadcast(1.0f);
    Float4 laneGains{};
    float sawLevel = 0.0f, pulseLevel = 0.0f, subLevel = 0.0f, noiseLevel = 0.0f;
    float lfoToPitch = 0.0f;  // octaves, with the mod wheel's share
    float pwmManual = 0.0f, pwmLfoDepth = 0.0f, pwmEnv[2] = {};

    Float4 filterTargets{};  // cutoff and resonance
    float filterKeyTrack = 0.0f;
    float filterEnvAmount = 0.0f;  // -1 to 1
    float lfoToFilter = 0.0f;      // with the mod wheel's share
    float bendToFilter = 0.0f;
    float filterVelocity = 0.0f;
    float saturationKnee = 1.0f;
    float filterDrive = 1.0f;  // the gain into the filter, which is undone behind it

    int32_t vcaMode = VcaEnv1;
    float vcaVelocity = 0.0f;
    float gateReleaseFactor = 0.0f;  // per sample
    LinearEnvelopeSettings envelopes[2];
    int32_t lfoDelaySamples = 0, lfoRampSamples = 0;

    float bendRaw = 0.0f;  // the wheel, -1 to 1
    float bendSemitones = 0.0f;
    float bendRatio = 1.0f;
};

// One frame of up to four voices before their filters, a voice in each SIMD lane.
struct FilterInput {
    Float4 mix{};
    Float4 drive = broadcast(1.0f);
    Float4 cutoff{};  // cycles per sample
    Float4 resonance{};
    Float4 amplitude{};
};

// What all voices of an instrument have in common. The voices write only the glide source and the work
// buffer.
struct SharedState {
    const H3DrexSynth& synth;
    VoiceSettings settings{};
    GlideSource glideSource{};
    float lfo[H3DrexSynth::longestSlice] = {};  // of the present slice
    float noise[H3DrexSynth::longestSlice] = {};
    FilterInput workBuffer[H3DrexSynth::longestSlice] = {};
};

// One note: saw, pulse and sub-oscillator on up to four lanes, noise, a resonant low-pass and an amplifier.
class Voice final : public H3DrexSynthVoiceBase {
public:
    explicit Voice(SharedState& shared) : shared(shared) {}

    // Renders up to four voices of one instrument for little more than their oscillators cost, and marks
    // those that have finished.
    static constexpr size_t mostTogether = 4;
    static void renderTogether(std::span<Voice* const> voices, float* left, float* right, int32_t frames);

    bool render(float* left, float* right, int32_t frames) override;
    float getLevel() const override { return level; }
    bool isAttacking() const override { return envelopes[0].getStage() == LinearEnvelope::Attack; }

    // For settings that have changed while it sounds.
    LinearEnvelope& getEnvelope(int32_t number) { return envelopes[number]; }
    void updateLfoDelay();
    void updateLfoRamp();

private:
    void noteOn(const H3NoteOn& newNote) override;
    void retrigger(const H3NoteOn& newNote) override;
    void legatoNoteOn(const H3NoteOn& newNote) override { changeKey(newNote, true); }
    void returnToNote(const H3NoteOn& heldNote) override { changeKey(heldNote, true); }
    void noteOff() override;
    void fastRelease() override;

    float getSampleRate() const { return shared.synth.getContext()->sampleRate; }
    void changeKey(const H3NoteOn& newNote, bool isLegato);
    void startGlide(int32_t key, bool isLegato);
    void startEnvelopes(bool fromCurrent);
    void updateControls();
    float nextLfoFade();
    float nextOscillatorSample(float cyclesPerSample, float pulseWidth);
    void renderFilterInput(size_t lane, int32_t frames);
    float getVolume() const;
    void endSlice(float output, float amplitude);

    SharedState& shared;
    float velocity = 0.0f;  // 0 to 1
    float hz = 440.0f;
    float level = 1.0f;
    Portamento glide;
    Float4 phases{};  // of saw and pulse
    Float4 subPhases{};

    ControlTick controlTick{64};
    LaneSmoother filterKnobs;
    float drive = 1.0f, driveTarget = 1.0f;
    J106VoiceFilter::State filterState;

    LinearEnvelope envelopes[2];
    float gateLevel = 1.0f;
    float gateDecay = 1.0f;  // per sample

    int32_t lfoDelay = 0;  // samples, as the countdown was started
    int32_t lfoCountdown = 0;
    float lfoFade = 1.0f, lfoFadeStep = 0.0f;
};

}  // namespace Zel::H3M::J106
