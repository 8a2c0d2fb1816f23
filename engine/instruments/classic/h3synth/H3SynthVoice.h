#pragma once

#include "engine/core/H3Event.h"
#include "engine/instruments/classic/VoiceLaws.h"
#include "engine/instruments/classic/h3synth/H3SynthLadder.h"
#include "engine/instruments/classic/h3synth/H3SynthState.h"
#include "engine/modulation/ModMatrixSlot.h"
#include "engine/modulation/ModulatorState.h"
#include "engine/voices/H3Voice.h"

namespace Zel::H3M {

// The control side of one note of an H3Synth: two envelopes, four LFOs, glide and the modulation slots. The
// instruments derive voices that add the sound source. Audio thread.
class H3SynthVoice : public H3Voice {
public:
    static constexpr int32_t heldBySostenuto = 3;  // a state
    static constexpr int32_t noVelocity = -1;      // of a release that no key caused

    // What the instrument knows of the notes before this one.
    struct Start {
        const float* glideFrom;  // a pitch; null without glide
        bool isOnlyNote;
        bool alternate;
    };

    void begin(const H3Event& note, const H3SynthState& synth, const Start& start);
    void retarget(const H3Event& note, bool glide);  // legato: only the pitch changes
    void release(int32_t velocity);
    void stop();  // fades out within Voice Mute Fadeout

    void refresh();  // once a block
    void updateControl();
    // Counts rendered frames, at most samplesToControl.
    void advance(int32_t frames) {
        samplesToControl -= frames;
        gain.left += gainStep.left * float(frames);
        gain.right += gainStep.right * float(frames);
    }

    float getPitchTarget() const { return pitchTarget; }
    bool isAttacking() const {  // or has yet to begin it
        return isWaiting || ampEnvelope.getStage() == EnvelopeStage::Attack;
    }
    bool hasEnded() const { return ampEnvelope.hasEnded(); }

    float polyPressure = 0.0f;
    float sourceGain = 1.0f;  // of the sound source, set before the voice begins

    // For rendering.
    int32_t samplesToControl = 0;
    bool isWaiting = true;  // until the first control update, which the start delay puts off
    float cyclesPerSample = 0.0f;
    float detune = 0.0f;
    H3SynthLadder::Tuning tuning;
    H3SynthLadder::State ladders[2];
    VoiceLaws::PannedGain gain;
    VoiceLaws::PannedGain gainStep;  // per sample
    float amp = 0.0f;                // after a control update: the gain of both sides together

private:
    static constexpr int32_t patchSlots = 2;

    void startEnvelopes();
    void releaseModulators();
    void rebuildSlots();
    void modulate();
    VoiceLaws::PannedGain finishGain();
    int32_t delaySamples() const;
    const float* getSource(int32_t code) const;  // null for none
    float* getDestination(int32_t code);

    const H3SynthState* synth = nullptr;
    EnvelopeState filterEnvelope;
    EnvelopeState ampEnvelope;
    ModulatorState lfos[4];
    ModMatrixSlot slots[patchSlots + ModMatrix::rowCount];
    int32_t slotCount = 0;
    uint32_t seenRoutingChanges = 0;

    // Pitches and cutoffs are natural logarithms, relative to key 60.
    float pitchTarget = 0.0f;
    float glidedPitch = 0.0f;
    float velocityCutoff = 0.0f;
    float noteGain = 1.0f;

    // Sources of modulation.
    float lfoOutputs[4] = {};
    float filterEnvelopeOutput = 0.0f;
    float ampEnvelopeOutput = 0.0f;
    float legato = 0.0f;
    float velocity = 0.0f;
    float offVelocity = 0.5f;
    float keyPitch = 0.0f;
    float alternate = 0.0f;
    float random = 0.0f;

    // Destinations, beside detune, amp and the envelopes' times.
    float pitch = 0.0f;
    float cutoff = 0.0f;
    float resonance = 0.0f;
    float pan = 0.5f;
    float delay = 0.0f;
    float lfoRates[4] = {};  // logarithms of factors; those of the patch's LFOs stay 0
    float buses[2] = {};
    float sink = 0.0f;
};

}  // namespace Zel::H3M
