#pragma once

#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/instruments/common/AnalogueLfo.h"
#include "engine/instruments/common/LaneSmoother.h"
#include "engine/instruments/common/Portamento.h"
#include "engine/instruments/common/SvfStage.h"
#include "engine/modulation/LinearEnvelope.h"
#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M::SH101 {

// The instrument's parameters as its voice needs them.
struct VoiceSettings {
    enum Glide : int32_t { GlideAll, GlideLegato, GlideOff };
    enum Trigger : int32_t { TriggerLfo, TriggerGate, TriggerEveryKey };

    float transposeSemitones = 0.0f;
    float pitchRatio = 1.0f;  // of transposition and range
    int32_t glideMode = GlideOff;
    float glideSeconds = 0.01f;

    float sawLevel = 0.0f, pulseLevel = 0.0f, subLevel = 0.0f, noiseLevel = 0.0f;
    float subRatio = 0.5f, subWidth = 0.5f;
    float lfoToPitch = 0.0f;  // 1 is three octaves
    float pwmManual = 0.0f, pwmLfo = 0.0f, pwmEnv = 0.0f;

    Float4 filterKnobs{};  // cutoff and resonance
    float envToCutoff = 0.0f, lfoToCutoff = 0.0f, filterKeyTrack = 0.0f;

    bool vcaFollowsEnvelope = true;
    int32_t trigger = TriggerGate;
    LinearEnvelopeSettings envelope;
    float gateAttackFactor = 0.0f, gateReleaseFactor = 0.0f;  // per sample

    float bendSemitones = 0.0f;
    float bendRatio = 1.0f;
};

// What the instrument shares with its voice, which writes the glide source and restarts the LFO.
struct SharedState {
    const H3DrexSynth& synth;
    VoiceSettings settings{};
    GlideSource glideSource{};
    AnalogueLfo lfo{AnalogueLfo::Polarity::SquareStartsHigh};
    float lfoValues[H3DrexSynth::longestSlice] = {};  // of the present chunk
    float noise[H3DrexSynth::longestSlice] = {};
};

// The amplifier's gate, with its edges rounded exponentially.
class GateAmplifier {
public:
    void open(float from, float newFactor) { aim(from, 1.0f, newFactor); }
    void close(float newFactor) { aim(getLevel(), 0.0f, newFactor); }
    float getLevel() const { return target > 0.0f ? 1.0f - distance : distance; }
    void step() { distance = (distance + 1e-24f) * factor; }
    bool isClosed() const { return target == 0.0f && distance < 1e-6f; }

private:
    void aim(float from, float newTarget, float newFactor) {
        target = newTarget;
        distance = std::abs(target - from);
        factor = newFactor;
    }

    float target = 0.0f, distance = 0.0f, factor = 0.0f;
};

// Saw, pulse, sub-oscillator and noise through a resonant low-pass, with one envelope.
class Voice final : public H3DrexSynthVoiceBase {
public:
    explicit Voice(SharedState& shared) : shared(shared) {}

    bool render(float* left, float* right, int32_t frames) override;
    float getLevel() const override { return level; }

    LinearEnvelope& getEnvelope() { return envelope; }  // for settings that change while it sounds
    // While the LFO triggers the envelope: at the start of each cycle, and in its middle.
    void lfoGateOn();
    void lfoGateOff();

private:
    void noteOn(const H3NoteOn& newNote) override;
    void retrigger(const H3NoteOn& newNote) override;
    void legatoNoteOn(const H3NoteOn& newNote) override;
    void returnToNote(const H3NoteOn& heldNote) override;
    void noteOff() override;
    void fastRelease() override;

    float getSampleRate() const { return shared.synth.getContext()->sampleRate; }
    void changeKey(const H3NoteOn& newNote, bool isLegato);
    void updateControls();
    float nextOscillatorSample(float cyclesPerSample, float pulseWidth);
    void tuneFilter(float cutoff, float resonance);
    float filter(float x);

    SharedState& shared;
    float hz = 440.0f;
    float level = 0.0f;
    Portamento glide;
    float phase = 0.0f;  // of saw and pulse
    float subPhase = 0.0f;

    ControlTick controlTick{64};
    LaneSmoother filterKnobs;
    SvfTuning tuning;
    float tunedCutoff = -1.0f, tunedResonance = -1.0f;
    SvfStage stages[2];
    float feedback = 0.0f;

    LinearEnvelope envelope{std::nullopt, 1e-5f};
    GateAmplifier gateAmplifier;
};

}  // namespace Zel::H3M::SH101
