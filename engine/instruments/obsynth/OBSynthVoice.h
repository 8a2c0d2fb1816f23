#pragma once

#include <span>

#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/blocks/smoothing/LinearRamp.h"
#include "engine/instruments/common/LaneSmoother.h"
#include "engine/instruments/common/Portamento.h"
#include "engine/instruments/obsynth/MorphingFilter.h"
#include "engine/instruments/obsynth/OscillatorBank.h"
#include "engine/instruments/obsynth/VoiceSettings.h"
#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M::OBSynth {

inline constexpr int32_t mostUnisonVoices = 8;
inline constexpr int32_t longestOversampledSlice = 4 * H3DrexSynth::longestSlice;

// What each new voice takes from those before it.
class VoiceSpread {
public:
    float random();                          // 0 to 1
    float nextSpreadPosition(int32_t mode);  // -1 to 1

    float lastPanTarget = 0.5f;

private:
    uint32_t mixed = 1895102548u, sum = 3790205095u;
    size_t panCounter = 0;
};

// One sample of up to four voices behind their mixers, a voice in each SIMD lane.
struct Unfiltered {
    MorphingFilter::Input filter;
    Float4 envelope;
    Float4 pan;  // 0 left, 1 right
};

// What all voices of an instrument have in common. The voices write the spread and the glide source.
struct SharedState {
    const H3DrexSynth& synth;
    VoiceSettings settings{};
    float pitchBendSemitones = 0.0f;
    float bendRatio = 1.0f;
    VoiceSpread spread{};
    GlideSource glideSource{};
    float globalLfo[longestOversampledSlice] = {};  // of the present slice
    Unfiltered workBuffer[longestOversampledSlice] = {};
};

// One voice, at the oversampled rate: two oscillators that modulate each other, a sub-oscillator and noise
// through a morphing filter, with three envelopes and an LFO of its own.
class Voice final : public H3DrexSynthVoiceBase {
public:
    Voice(SharedState& shared, size_t calibrationSlot)
        : shared(shared), settings(shared.settings), calibrationSlot(calibrationSlot) {}

    static constexpr size_t mostTogether = 4;

    // Adds the sound of up to four voices at once, which is what renderVoices of the instrument does first:
    // for render, only the end of a note is left.
    static void renderTogether(std::span<Voice* const> voices, float* left, float* right, int32_t frames);
    bool render(float*, float*, int32_t) override { return !envelopes[0].isFinished(); }
    float getLevel() const override { return level; }
    bool isAttacking() const override { return envelopes[0].isAttacking(); }

    void setAftertouch(uint8_t pressure) { aftertouch = float(pressure) / 127.0f; }
    // For settings that have changed while it sounds.
    void reloadEnvelope(int32_t number) { isEnvelopeStale[number] = true; }  // at the next control update
    void updateLfo();
    void updateLevelScaling();
    void updateFilterScaling();
    void updateKeyPan();
    void updatePanSpread() { aimPan(std::max(panStepsLeft, 0)); }

private:
    // One sample of the sources that all routes share.
    struct Sources {
        float env3, globalLfo, voiceLfo;
    };
    struct SliceValues;

    void noteOn(const H3NoteOn& newNote) override;
    void retrigger(const H3NoteOn& newNote) override;
    void legatoNoteOn(const H3NoteOn& newNote) override { retrigger(newNote); }
    void returnToNote(const H3NoteOn& heldNote) override { retrigger(heldNote); }
    void noteOff() override;
    void fastRelease() override;

    float calibration(int32_t row) const;
    float scaledByVelocity(float amount) const {
        return 1.0f + amount * (amount < 0.0f ? velocity : velocity - 1.0f);
    }
    float keyFromCentre() const { return 2.0f * float(key) / 127.0f - 1.0f; }
    void changeKey(const H3NoteOn& newNote, bool isLegato);
    void startGlide(bool isLegato);
    void startPan(int32_t samples);
    void aimPan(int32_t steps);
    CurveEnvelope::Settings envelopeSettings(int32_t number) const;
    void updateControls();

    SliceValues prepareSlice() const;
    Float4 modulation(const Sources& sources, int32_t firstTarget) const;
    Float4 nextDrift();
    Float4 nextIncrements(Float4 pitchModulation, const SliceValues& slice);
    OscillatorBank::Waves nextWaves(const Sources& sources, const SliceValues& slice) const;
    float nextMix(const Sources& sources, float noise, Float4 laneIncrements, const SliceValues& slice);
    void setFilterInput(MorphingFilter::Input& input, size_t lane, float x, const Sources& sources,
                        float env2, float noise, const SliceValues& slice);
    float nextPan();
    static void renderGroup(std::span<Voice* const> voices, float* left, float* right, int32_t frames);
    void renderUpToFilter(size_t lane, int32_t frames);
    void endSlice(float left, float right);

    SharedState& shared;
    const VoiceSettings& settings;
    const size_t calibrationSlot;

    int32_t key = 0;
    float velocity = 0.0f;  // 0 to 1
    float aftertouch = 0.0f;
    float modWheel = 0.0f;  // smoothed
    float level = 1.0f;
    ControlTick controlTick{64};
    CurveEnvelope envelopes[3];
    RisingCurve envelopeCurves[3];  // stay for the whole note
    bool isEnvelopeStale[3] = {};
    LfoState lfo;

    float hz = 440.0f;
    Portamento glide;
    float unisonDetune = 0.0f;  // pitches are in units of 48 semitones
    Float4 velocityPitches{};
    Float4 pitches{};
    Float4 pitchRatios{1.0f, 1.0f, 0.5f, 1.0f};  // by Lane; kept while the pitches stay
    LaneSmoother increments;                     // cycles per sample before any modulation, by Lane
    float driftX = 1.0f, driftY = 1.0f, driftZ = 1.0f, driftStep = 0.0f;

    OscillatorBank oscillators;
    Float4 lastOutputs{};  // the sources of cross-modulation
    Float4 levelScale{};
    LaneSmoother levels;

    Float4 filterScale{}, filterOffset{};
    LaneSmoother filterKnobs;
    MorphingFilter::State filterState;
    float dither = 1e-24f;  // against denormals

    float panPosition = 0.0f;  // -1 to 1, before the spread
    LinearRamp panRamp;        // 0 to 1
    int32_t panStepsLeft = -1;
    float keyPan = 0.0f;
};

}  // namespace Zel::H3M::OBSynth
