#pragma once

#include <cstdint>
#include <vector>

#include "engine/midi/MidiProcessorHandler.h"

namespace Zel::H3M::Midi {

struct StepSequencerStep {
    static constexpr int32_t tie = 128;  // the note before it sounds on
    static constexpr int32_t none = 129;

    int32_t note = none;  // 0 to 127, or one of the two above
    uint8_t velocity = 64;
    bool active = true;
};

struct StepSequencerLane {
    std::vector<StepSequencerStep> steps;
    int32_t transpose = 0;         // semitones
    int32_t soundingNote = -1;     // as it was sent
    int32_t deferredNoteOff = -1;  // a legato note, which ends after the next step's notes have begun
};

// The step sequencer inside an instrument: a pattern of notes on parallel lanes, in steps of whole samples.
// Its owner keeps the pattern in parameters and copies it here. Audio thread, once it is constructed.
class StepSequencer {
public:
    static constexpr float legato = 1.0f;  // as a gate

    StepSequencer(MidiProcessorHandler& handler, int32_t stepCount, int32_t laneCount);

    // Once per block while it plays, before the block is rendered.
    void process(int32_t frames);
    // The current step restarts or, when it follows the host, the song's step does on the next beat.
    void resync() { resyncPending = true; }
    void releaseAll(int32_t offset);
    void reset();  // keeps pattern and step, and sends no note-off

    void setFollowsHostTransport(bool follows);
    bool isFollowingHostTransport() const { return followsHostTransport; }
    // Goes to the first step that begins at or after the song's position. Returns it as counted from the
    // start of the song, which is negative in a pre-roll.
    int64_t moveToSongPosition();

    int32_t getCurrentStep() const { return currentStep; }
    void setCurrentStep(int32_t step);
    void rewind();
    void advanceStep();

    std::vector<StepSequencerLane> lanes;
    std::vector<float> gates;  // for each step, the share of it that its notes last
    bool fixedGateEnabled = true;
    float fixedGate = 0.5f;
    int32_t numSteps;        // that are played
    bool recording = false;  // steps go on to the end of the lanes, whatever numSteps is
    int32_t samplesPerStep = 2000;
    // A legato step on a key that sounds already ends its note: for instruments that would add a voice.
    bool endsRepeatedNotes = false;
    float swing = 0.0f;  // 0 to 0.5: lengthens even steps and shortens odd ones

private:
    int32_t nextStep() const;
    int32_t stepInPattern(int64_t songStep) const;
    int64_t phaseLength() const;
    void findPosition();
    void startStep(int32_t offset);
    void endGate(int32_t offset);
    void endNote(int32_t& note, int32_t offset);

    MidiProcessorHandler& handler;
    bool followsHostTransport = true;
    bool resyncPending = false;
    int32_t currentStep = 0;  // moves on when a gate ends
    bool oddStep = false;
    bool gateOpen = false;
    int64_t elapsed = 0;      // samples since the last step began
    int64_t waitSamples = 0;  // for the beat
    int32_t lastEventOffset = 0;
};

}  // namespace Zel::H3M::Midi
