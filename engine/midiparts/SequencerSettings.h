#pragma once

#include <cstdint>

#include "engine/core/kxParameterInfo.h"

namespace Zel::H3M {

struct SequencerStep {
    static constexpr int32_t noNote = -25;

    bool on = true;
    bool join = false;                               // its notes go on through the next step
    int32_t notes[4] = {0, noNote, noNote, noNote};  // semitones from the key that drives the sequence
    int32_t velocity = 63;
    int32_t noteMode = 0;
    float controls[2] = {0.5f, 0.5f};  // 0..1
    float gate = 0.0f;                 // -1..1, added to the sequence's own
};

// What the parameters of the step sequencer mean.
struct SequencerSettings {
    enum Parameter : int32_t {
        On,
        NotesOn,
        Ctrl1On,
        Ctrl2On,
        Grid,
        Gate,
        Swing,
        Sync,
        Velo,
        Loop,
        RestartKey,
        ScaleCorr,
        Scale,
        Root,
        Ctrl1Smooth,
        Ctrl2Smooth,
        GlobalReserved,
        Poly = 23,
        NumSteps,
        // Sixteen of each
        StepOn,
        NoteA = StepOn + 16,
        NoteB = NoteA + 16,
        NoteC = NoteB + 16,
        NoteD = NoteC + 16,
        StepVelo = NoteD + 16,
        StepJoin = StepVelo + 16,
        Ctrl1 = StepJoin + 16,
        Ctrl2 = Ctrl1 + 16,
        NoteMode = Ctrl2 + 16,
        NoteGate = NoteMode + 16,
        Preset = NoteGate + 16,
        Factory,
        Reserved,
        MoreReserved = Reserved + 16,
        parameterCount = MoreReserved + 10,
    };
    // The sequence itself, which presets describe.
    static constexpr int32_t firstOfSequence = Poly;
    static constexpr int32_t endOfSequence = Preset;

    enum SyncMode : int32_t { Free, Retrigger, FirstSynced };  // from FirstSynced on it follows the song
    enum VelocityMode : int32_t { Constant, FromStep, FromKey, Average };
    enum PolyMode : int32_t { Mono, PolySequence, PolyPlay };
    enum RandomMode : int32_t { Normal, RandomOffset, RandomOnOff };  // of a step's notes

    static const kxParameterInfo* getTable();

    void set(int32_t parameter, float value);
    bool followsSong() const { return syncMode >= FirstSynced; }
    // The nearest note of the chosen scale.
    int32_t scaleCorrect(int32_t note) const;

    bool on = false;
    bool notesOn = true;
    bool controlOn[2] = {true, true};
    float stepLength = 0.25f;  // beats
    bool stepsByKey = false;   // each key press plays one step, in place of a rhythm
    float gate = 0.505f;       // of a step's length
    float swing = 0.0f;        // 0..1
    int32_t syncMode = Free;
    float syncLength = 0.0f;  // beats
    int32_t velocityMode = Constant;
    bool loop = true;
    int32_t restartKey = 24;  // -12 for none
    bool correctsScale = false;
    int32_t scale = 0;
    int32_t root = 0;                         // from A
    float smoothing[2] = {1000.0f, 1000.0f};  // Hz, of the control tracks
    int32_t polyMode = Mono;
    int32_t stepCount = 16;
    SequencerStep steps[16];

private:
    void setStep(SequencerStep& step, int32_t row, float value, int32_t choice);
};

}  // namespace Zel::H3M
