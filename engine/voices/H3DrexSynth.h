#pragma once

#include <initializer_list>
#include <memory>
#include <span>
#include <vector>

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/midi/NoteStack.h"
#include "engine/parameters/SteppedTypes.h"
#include "engine/voices/Declick.h"
#include "engine/voices/H3DREXVoiceManagedInterface.h"
#include "engine/voices/Suspension.h"
#include "engine/voices/UnisonVoiceManager.h"

namespace Zel::H3M {

namespace Property {
// Set, without data, by any thread while audio runs. In between, an H3DrexSynth is silent and only collects
// parameter values; resuming prepares it with them.
inline constexpr uint32_t suspend = code("opbs");
inline constexpr uint32_t resume = code("opas");
}  // namespace Property

// The frame of instruments that own their voices. It manages polyphony, mono legato, repeated notes, the
// pedal and stealing. The instrument renders into buffers of the frame's own, so its filters and gains never
// touch what other parts of the patch have rendered.
//
// An instrument calls useVoices and useParameters in its constructor; H3DrexSynthDemo is the smallest one.
// Unless a function says otherwise, it is for the audio thread.
class H3DrexSynth : public H3DREXVoiceManagedInterface {
public:
    // The most frames that renderVoices and postProcess are asked for: the size of all work buffers.
    static constexpr int32_t longestSlice = 256;
    static const kxParameterTypeString polyphonyChoices;  // see applyPolyphonyChoice

    // Message thread, audio stopped. An instrument calls this first, then derives what depends on the sample
    // rate, clears its state, and calls applyAllParameters.
    bool prepare(H3ProcessContext* context) override;
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    void idle() override;  // message thread

    void setParameter(int32_t index, float value) final;
    bool handleEvent(const H3Event& event) final;
    void notify(uint32_t flags, double value) final;
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) final;
    void stealVoice(int32_t urgency, bool hard) final;
    void releaseVoices() final;

    // What voices decide their glide by, beside H3NoteOn::overlaps.
    int64_t getSamplesSinceNoteOn() const { return samplesSinceNoteOn; }  // while one starts: the one before
    bool hasLastNoteCutAVoice() const { return voiceCutForNote; }

protected:
    // What a key does to a voice that still plays the same key.
    enum class RepeatedNotes : int32_t { PileUp, Steal, Retrigger };

    // voiceTag: the weight of a voice, as reported to the observer.
    H3DrexSynth(kxDSP_Parent* owner, H3ProcessContext* context, int32_t voiceTag);

    // For the constructor. Voices and table outlive the frame's use of them. With mostUnisonVoices above 0,
    // each note plays a group of voices. Buttons are switches that idle turns off again.
    template <class Voices>
    void useVoices(Voices& voices, int32_t mostUnisonVoices = 0) {
        for (H3DrexSynthVoiceBase& voice : voices) voicePool.add(voice);
        if (mostUnisonVoices > 0) unison = std::make_unique<UnisonVoiceManager>(voicePool, mostUnisonVoices);
    }
    void useParameters(std::span<const kxParameterInfo> table, std::initializer_list<int32_t> buttons = {});

    // Puts a stored value to use. It may be called before the first prepare, and again with the same value.
    virtual void applyParameter(int32_t index, float value) = 0;
    // Follows applyParameter when an edit took the value across 0.5: never while a document is loaded or
    // prepare applies all values. Whatever changes stored data belongs here.
    virtual void onSwitch(int32_t index, bool on) {}

    void render(const AudioSlice& slice) override;
    // Adds to the buffers and returns whether any voice sounded.
    virtual bool renderVoices(float* left, float* right, int32_t frames);
    // Works in place on the sum of the voices, which is all zeros unless hasSound. Returns whether there is
    // sound afterwards.
    virtual bool postProcess(float* left, float* right, int32_t frames, bool hasSound) { return hasSound; }
    // The instrument's output level, which moves without a click. Where it applies is for postProcess to say.
    void setVolume(float gain);
    void applyVolume(float* left, float* right, int32_t frames, bool hasSound);

    bool play(const H3Event& event) override;
    virtual void onNoteOn(const H3NoteOn& note);
    virtual bool getSustain() const { return sustain; }
    virtual void setSustain(bool down);
    virtual void onController(uint8_t controller, uint8_t value) = 0;  // all but 64, 120, 121 and 123
    virtual void onPitchBend(const H3Event& event) = 0;
    virtual void onAllSoundOff() {}
    virtual void onAllNotesOff() {}
    virtual void onResetAllControllers() {}
    virtual void onPolyPressure(uint8_t key, uint8_t pressure) {}
    virtual void onChannelPressure(uint8_t pressure) {}
    virtual void onTempoChanged() {}
    virtual void onTransportStarted() {}

    // Called by the thread that suspends and resumes. `saved` are the values to come, which the instrument
    // may change; getParameter still has those from before.
    virtual void onSuspend() {}
    virtual void onRestoreParameters(std::span<float> saved) {}
    virtual void onResume() {}

    // Stored values, by their present types.
    int32_t stepOf(int32_t index) const { return typeOf(index).toStep(getParameter(index)); }
    float plainOf(int32_t index) const { return typeOf(index).toPlain(getParameter(index)); }
    bool isOn(int32_t index) const { return getParameter(index) > 0.5f; }
    // How the instrument sets its own parameters.
    void setAndApply(int32_t index, float value);
    void setAndApplyStep(int32_t index, int32_t step) { setAndApply(index, typeOf(index).fromStep(step)); }
    void applyAllParameters();
    void passBendRange(BendDirection direction, int32_t semitones);  // to the patch, once prepared

    // Fades out released voices beyond the limit; held ones play on.
    void setPolyphony(int32_t notes);
    // Step 0 is mono legato, 1 mono, 2 to 7 that many voices, 8 is 32. Each unison voice counts.
    void applyPolyphonyChoice(int32_t step);
    void setUnisonCount(int32_t count) { unison->setUnisonCount(count); }
    void setNotePriority(int32_t mode) { noteStack.setMode(mode); }

    bool hasActiveVoices() const { return !notes().active().empty(); }
    // Visits the instrument's own active voices, never unison groups.
    template <class Voice, class Function>
    void forEachVoice(Function visit) {
        for (H3DrexSynthVoiceBase* voice : voicePool.active()) visit(static_cast<Voice&>(*voice));
    }
    void stopVoices();  // at once; forgets the held keys

    // Notes that no key plays come this way too. They need the observer's permission, which the first
    // returns.
    bool startNote(const H3NoteOn& note);
    void endNote(uint8_t key);

    RepeatedNotes repeatedNotes = RepeatedNotes::PileUp;

private:
    const kxParameterType& typeOf(int32_t index) const { return *getParameterInfo(index)->type; }
    const VoiceManager& notes() const { return unison ? *unison : voicePool; }
    VoiceManager& notes() { return unison ? *unison : voicePool; }

    static constexpr float suspensionDecay = 0.89f;  // of the last output, per sample

    void dropVoices();
    void suspend();
    void resume();
    void applyDeferredValues();
    bool addSuspensionTail(float* left, float* right, int32_t frames);
    void renderChunk(const AudioSlice& slice);

    bool pressKey(const H3Event& event);
    void releaseKey(uint8_t key);
    void control(uint8_t controller, uint8_t value);

    bool continueMonoVoice(const H3NoteOn& note);
    bool restartKey(const H3NoteOn& note);
    H3DrexSynthVoiceBase* findOldest(uint8_t key);  // that isn't fading out; null when there is none
    void fadeOutOneVoice();
    void stopVoice(H3DrexSynthVoiceBase& voice);
    void restartVoice(H3DrexSynthVoiceBase& voice, const H3NoteOn& note);
    void collectFinishedVoices();
    void report(int32_t observerCode, int32_t times = 1);

    const int32_t voiceTag;
    VoiceManager voicePool;
    std::unique_ptr<UnisonVoiceManager> unison;
    size_t polyphony = 1;  // fading voices count too; at 1 a released voice returns to a held key
    bool legato = true;
    bool sustain = false;
    NoteStack noteStack;
    int64_t nextVoiceSerial = 0;
    int64_t samplesSinceNoteOn = 0;
    bool voiceCutForNote = false;
    bool hasFreshVoice = false;  // started since the last slice

    float scratch[2][longestSlice] = {};
    float lastOutput[2] = {};
    BlockSmoother volume;
    Declick declick;
    float declickCoefficient = Declick::defaultDecay;

    std::vector<int32_t> buttons;
    bool isPrepared = false;
    bool isApplyingAll = false;
    std::atomic<bool> isLoadingDocument = false;  // orders nothing; `resume` reads it on its own thread
    Suspension suspension;
    int32_t deferredBendRanges[2] = {-1, -1};  // semitones, for the patch: it isn't suspended
};

}  // namespace Zel::H3M
