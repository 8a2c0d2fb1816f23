#pragma once

#include <atomic>
#include <cstdint>
#include <string>

#include "engine/midi/HeldNotes.h"
#include "engine/midi/NoteStack.h"
#include "engine/midiparts/H3MidiPart.h"
#include "engine/midiparts/SequencerPreset.h"
#include "engine/midiparts/SequencerSettings.h"
#include "engine/util/LatestValue.h"

namespace Zel::H3M {

struct H3PartSlot;

// Plays the held keys as a rhythm of up to sixteen steps on the instruments below it. The first of them, if
// it asks for it, also receives the gate, note and velocity of the steps and two control tracks.
class StepSequencerV2 final : public H3MidiPart {
public:
    StepSequencerV2(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;
    void releaseVoices() override;
    void setMute(bool muted) override;
    bool handleEvent(const H3Event& event) override;
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override;
    void setParameter(int32_t index, float value) override;
    // Presets change the sequence at any time.
    bool hasDynamicParameterInfo(int32_t index) const override;

    // Message thread, except for Property::partEntry.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    void idle() override;

    // For the instrument that is played. Audio.
    float getPosition() const { return float(position); }  // beats
    bool isPlaying() const { return state == State::Playing; }

private:
    enum class State : uint8_t {
        Idle,
        Playing,
        Finishing,  // no key is held any more, and the step plays to its end
    };

    // Keys. The first three return whether the event stops here.
    bool pressKey(const H3Event& event);
    bool releaseKey(const H3Event& event);
    bool movePedal(bool down);
    void start();
    void startOver();
    void leaveStep();

    // Steps
    void tick();
    int32_t samplesToNextEvent(bool starts);
    double songPosition() const;
    const SequencerStep& getStep() const { return settings.steps[stepIndex]; }
    void playStep();
    bool playNotes(const SequencerStep& step, int32_t velocity);
    bool playMono(const SequencerStep& step, int32_t velocity);

    // Notes
    bool startNote(int32_t note, int32_t velocity);
    void endNote(int32_t note);
    void releaseStepNotes();
    void sendAllNotesOff();
    void clearRun();
    void finish();
    void reset();

    // The instrument that follows the steps
    void findTarget();
    void linkTarget();
    void leaveTarget();
    void report(uint32_t track, float value);
    void sendLegato(bool on);

    // Presets
    void takeRequests();
    void loadPreset();  // message thread, as are the next two
    void storePreset(int32_t slot);
    std::string getPresetPath(int32_t choice) const;

    SequencerSettings settings;

    NoteStack noteStack;
    HeldNotes_withSustain heldKeys;
    bool pedalDown = false;

    State state = State::Idle;
    int32_t stepIndex = 0;
    int32_t countdown = 0;    // samples to the next start or end of a step
    double position = 0.0;    // beats since the sequence started
    float swing = 0.0f;       // of the present pair of steps
    bool stepSounds = false;  // the next event ends the step
    bool restartPending = false;
    H3Event base{.key = 48, .velocity = 100};  // the note that drives the sequence
    int32_t transposeDelta = 0;                // semitones from the key before
    int32_t lastTranspose = 0;                 // semitones, of the step that plays
    HeldNotes soundingNotes;
    bool notesSent = false;

    const H3PartSlot* target = nullptr;
    bool targetLinked = false;  // it knows this sequencer, and is there

    bool recalling = false;               // a preset is being applied
    std::atomic<bool> loading = false;    // a host sets many parameters, which don't make the preset "Custom"
    std::atomic<int32_t> shownStep = -1;  // for editors: the one that plays; audio writes
    std::atomic<bool> presetWanted = false;  // by the audio side: load the chosen one
    std::atomic<bool> hasContentRoot = false;

    // What the message thread asks of the audio side.
    std::atomic<bool> hasRequests = false;
    std::atomic<int32_t> storedChoice = 0;  // the preset that has just been stored, 0 for none
    std::atomic<uint32_t> resetGroups = 0;  // one bit for each group of parameters
    struct LoadedPreset {
        int32_t choice = 0;
        SequencerPreset preset;
    };
    LatestValue<LoadedPreset> loadedPreset;

    // Message thread.
    std::string contentRoot;
    std::string presetFolder;
    int32_t propertyResult = 0;
};

}  // namespace Zel::H3M
