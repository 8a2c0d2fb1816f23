#pragma once

#include "engine/instruments/common/ArpeggiatedSynth.h"
#include "engine/midi/StepSequencer.h"
#include "engine/parameters/SpecialParameterDisplay.h"

namespace Zel::H3M {

// The note of a step: "C0" to "G10", "Tie", "None".
class ParameterTypeStringStepSeqNote : public kxParameterTypeString {
public:
    ParameterTypeStringStepSeqNote();
};

// Where an instrument's table keeps the pattern. Notes and velocities run lane by lane.
struct PatternParameters {
    static constexpr int32_t absent = -1;

    int32_t stepCount;
    int32_t laneCount;
    int32_t currentStep;    // counts from 1
    int32_t playbackSteps;  // the pattern's length
    int32_t firstNote;
    int32_t firstGate;
    int32_t firstVelocity = absent;
    int32_t firstActive = absent;  // a switch for each step of the first lane
};

// An instrument with a step sequencer beside its arpeggiator. The pattern lives in parameters, so it is saved
// with the patch; every edit goes through them. Audio thread, but for prepare.
class SequencedSynth : public ArpeggiatedSynth {
public:
    static const ParameterTypeStringStepSeqNote stepNoteType;
    static const SpecialParameterDisplay<kxParameterTypePercent, 1> stepGateType;
    static constexpr float defaultGate = 0.99999f;  // the longest that isn't legato

    bool prepare(H3ProcessContext* context) override;

protected:
    SequencedSynth(kxDSP_Parent* owner, H3ProcessContext* context, int32_t voiceTag, int32_t holdParameter,
                   const PatternParameters& pattern);

    void generateNotes(int32_t frames) override;
    void onTransportStarted() final;
    virtual void onPatternAligned(int64_t songStep) {}  // the transport has started at this step of the song

    void applyPatternParameter(int32_t index, float value);  // ignores all others
    void applySwing(float value) { sequencer.swing = arp.swing = 0.5f * value; }
    void setStepRate(float stepsPerSecond);  // of both

    void clearPattern();
    void shiftPatternLeft() { rotatePattern(1); }
    void shiftPatternRight() { rotatePattern(sequencer.numSteps - 1); }
    void rewindPattern();

    bool isRecording() const { return sequencerOn && sequencer.recording; }
    void recordNote(int32_t lane, int32_t note, int32_t velocity);  // into the current step
    void finishRecordedStep();
    // The first recording after a clear or a prepare sets the pattern's length.
    void endRecording();

    Midi::StepSequencer sequencer;
    bool sequencerOn = false;

private:
    void rotatePattern(int32_t stepsLeft);
    void showCurrentStep();

    const PatternParameters pattern;
    bool stopRequested = false;  // the pattern was edited under its sounding notes
    bool setLengthOnRecordStop = true;
    bool hasRecorded = false;
};

}  // namespace Zel::H3M
