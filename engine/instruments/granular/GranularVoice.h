/*
 * Ties a key to sound: note events change the pitch and the modulation, and rendering reads both.
 * Each voice owns its modulation, scheduler and filter, but shares one SharedState by reference,
 * which must therefore outlive it. The amplitude envelope sits inside the modulation handler, so
 * the voice's level and attack state are asked for there. That envelope moves at the sample rate,
 * while the rest of the modulation moves in ticks.
 */
#pragma once

#include "engine/instruments/common/ColouredNoise.h"
#include "engine/instruments/granular/GrainScheduler.h"
#include "engine/instruments/granular/MorphingStateVariableFilter.h"
#include "engine/voices/H3DrexSynthVoiceBase.h"

namespace Zel::H3M::Granular {

// A sine that modulates its own phase: towards a saw below the middle of its shape, towards a square above.
class FeedbackOscillator {
public:
    void start(float sampleRate);
    void setShape(float newShape);  // 0 to 1
    float next(float cyclesPerSample);

private:
    float phase = 0.0f, output = 0.0f, feedback = 0.0f;
    float feedbackCoefficient = 0.75f;
    float shape = 0.5f, depth = 0.0f;
};

// One voice of the granular synthesizer: grains, noise and oscillator through the filter. Audio thread.
class Voice final : public H3DrexSynthVoiceBase {
public:
    explicit Voice(SharedState& shared) : shared(shared), modulation(shared), scheduler(shared) {}

    bool render(float* left, float* right, int32_t frames) override;
    // An open gate adds a whole 1: at an envelope level of 0.3 a held voice reports 1.3 and a
    // released one 0.3.
    float getLevel() const override { return float(gate) + modulation.ampEnvelope().getLevel(); }
    bool isAttacking() const override { return modulation.ampEnvelope().isAttacking(); }

    void setAftertouch(float pressure) { modulation.setAftertouch(pressure); }
    void endGrains() { scheduler.clear(); }

private:
    enum Glide : int32_t { NoGlide, LegatoGlide, AlwaysGlide };
    struct Smoothed {
        float cutoffHz, resonance, filterMode, position, oscillatorLevel;
    };

    void noteOn(const H3NoteOn& newNote) override;
    void retrigger(const H3NoteOn&) override {}
    // Playing legato and falling back to a key that is still held take the same path.
    void legatoNoteOn(const H3NoteOn& newNote) override { returnToNote(newNote); }
    void returnToNote(const H3NoteOn& heldNote) override;
    // Releases all envelopes of the voice, not just the amplitude one.
    void noteOff() override { modulation.keyUp(); }
    void fastRelease() override;

    void changeKey(const H3NoteOn& newNote);
    void startGlide(bool glides);
    Smoothed smoothingTargets() const;
    void smooth();
    void finishTick();
    GrainScheduler::Origin grainOrigin() const;
    void renderChunk(float* left, float* right, int32_t frames);

    SharedState& shared;
    ModulationTargetHandler modulation;
    int32_t tickCountdown = 0;
    Smoothed smoothed{};
    float hz = 440.0f;
    Portamento portamento;

    GrainScheduler scheduler;
    ColouredNoise noise;
    FeedbackOscillator oscillator;
    MorphingStateVariableFilter filter;
};

}  // namespace Zel::H3M::Granular
