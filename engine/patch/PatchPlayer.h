#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "engine/core/kxDSP.h"
#include "engine/midi/FadedRange.h"
#include "engine/midi/HeldNotes.h"
#include "engine/modulation/ModulatorParams.h"
#include "engine/patch/H3PatchSettings.h"
#include "engine/patch/H3SendAndOutput.h"
#include "engine/patch/PatchEdition.h"
#include "engine/patch/PatchParameter.h"
#include "engine/util/Handover.h"
#include "engine/voices/Declick.h"
#include "engine/voices/PatchVoices.h"

namespace Zel::H3M {

class H3StreamManager;

// The audio side of a patch: how it plays MIDI and renders its parts, and what its parameters do.
//
// It plays one PatchEdition, which never changes. When a call begins, it adopts the one that H3Patch
// published last on the message thread. Whoever calls while no audio runs, as when a patch is loaded or
// prepared, is the audio side. Unless a function says otherwise, it is for the audio side.
class PatchPlayer : public kxDSP {
public:
    H3VoiceManager* getVoicePool() const { return voices.getPool(); }    // any
    H3StreamManager* getStreamManager() const { return streamManager; }  // any
    PatchVoices& getVoices() { return voices; }                          // of all its parts
    HeldNotes& getHeldNotes() { return heldNotes; }
    ModulatorParams& getModulatorParams(bool second) { return modulators[second]; }  // LFO 1 or 2
    bool isAnySoloed() const { return anySoloed.load(std::memory_order_relaxed); }   // an instrument is; any

    bool prepare(H3ProcessContext* context) override;

    // Handles the host's MIDI: false when it is for another channel or bus.
    bool handleEvent(const MidiRecord& record);
    bool handleEventForBus(const MidiRecord& record, int32_t bus);
    using kxDSP::handleEvent;
    void setBendOverride(int32_t up, int32_t down, bool on);  // semitones, in place of the patch's own ranges
    void notify(uint32_t flags, double value) override;
    // Which patches an instance renders first within a block: those that play into the sends and the Master
    // effects come before these.
    enum class Turn : uint8_t { Ordinary, SendEffects, MasterEffects };
    Turn beginBlock();  // what is edited later takes effect in the next block
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override;
    // Renders one node of the part tree in place, fading the part when it gets muted or unmuted. MIDI parts
    // call it for the parts below them.
    void processPart(float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                     const H3PartTreeEntry& entry);
    void releaseVoices() override;

    // Parameters of the patch (see PatchParameter) and of its parts.

    void setParameter(int32_t index, float value) override;
    float getParameter(int32_t index) const override;  // as it was set, without what assignments add; any
    void setChildParameter(kxDSP* child, int32_t index, float value) override;
    void setBendRange(BendDirection direction, int32_t semitones) override;
    // The index is a parameter or a PartSwitch.
    void setPartParameter(H3PartSlot& slot, int32_t index, float value);
    void setPartParameterByIndex(int32_t part, int32_t index, float value);
    // Sends a control's new value to all that it is assigned to; negative values are releases.
    void applySource(H3AssignControl source, float value);

protected:
    PatchPlayer(kxDSP_Parent* owner, H3ProcessContext* context, H3VoiceManager* voicePool,
                H3StreamManager* streamManager);
    ~PatchPlayer() override;

    // For H3Patch, on the message thread.
    int32_t getEventCount() const { return eventCount.load(std::memory_order_relaxed); }
    void copyHeldNotes(HeldNotes& copy) const;
    struct Peaks {
        float left, right, centre;
    };
    Peaks takePeaks();  // since they were last taken
    // Whether the patch has a bend range of its own, which parts that are prepared leave alone.
    bool isBendRangeChosen() const { return bendRangeChosen.load(std::memory_order_relaxed); }
    int32_t stepOf(int32_t index) const;  // of a parameter, with what assignments add; any
    // Parts get a pointer to them, and read them while they play.
    const H3PatchSettings& getSettings() const { return settings; }
    // Applies at once what was published. While no audio runs.
    void adoptNow() { AudioCall call(*this); }

private:
    // Held by each call. The outermost one adopts what was published.
    class AudioCall {
    public:
        explicit AudioCall(PatchPlayer& player) : player(player) {
            if (player.callDepth++ == 0) player.adoptPendingTree();
        }
        ~AudioCall() { --player.callDepth; }

    private:
        PatchPlayer& player;
    };

    struct Gain {
        float current = 1.0f;
        float target = 1.0f;
    };

    // Adopting editions.
    const H3PartTree& playing() const { return *editions.get().parts; }
    void adoptPendingTree();
    void adoptParts(const H3PartTree& previous);
    void takeBackParts();
    void setLateValues(H3PartSlot& slot);
    void syncNewParts();

    // Events.
    void setKeyHeld(int32_t key, bool on);
    void releaseKeys();
    void sendToParts(const H3Event& event);
    void sendNoteOn(uint8_t key, uint8_t velocity, int32_t offset);
    void sendBend(int32_t offset);

    // Rendering.
    float** openAuxBus(int32_t frames, int32_t offset, int32_t* channels);
    void render(H3PartSlot& slot, float** buffers, int32_t frames, int32_t* flags, int32_t offset);
    void renderFading(H3PartSlot& slot, float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                      float end);
    void giveToMessageThread(H3PartSlot& slot);
    void bridgeCut(float** buffers, int32_t frames, int32_t* flags, int32_t offset);

    // Parameters.
    void set(H3PartSlot& slot, int32_t index, float value);
    void setOwnParameter(int32_t index, float value);
    void applyParameter(int32_t index, float value);
    void applyLfoParameter(int32_t lfo, int32_t parameter, float value);
    void turnKnob(int32_t knob, float value);
    void updateMute();
    void updateLevel();
    void updateSend(int32_t send);
    void updateTuning();
    void updateAuxRole();
    void claimMasterAux(bool claim);
    void applyOffset(const H3Assignment& assignment);
    float withOffsets(const H3PartSlot& slot, int32_t index, float base) const;

    enum AuxRole : int32_t { None, Master, FirstSend };  // whose effects the patch renders

    H3StreamManager* const streamManager;
    PatchVoices voices;
    H3SendAndOutput output;
    ModulatorParams modulators[2];
    H3PatchSettings settings;

    HeldNotes heldNotes;
    FadedRange keyZone;
    FadedRange velocityZone;
    int32_t midiChannel = 0;  // 0 all, 1 to 16
    int32_t midiBus = 0;
    int32_t transpose = 0;          // semitones
    float finePitch = 0.0f;         // semitones
    float bend = 0.0f;              // -1..1
    int32_t bendRange[2] = {2, 2};  // semitones up and down
    bool keepsBendRange = false;    // while parts are prepared, which pass theirs on
    int32_t overrideRange[2] = {2, 2};
    bool bendOverride = false;
    bool muted = false;
    bool soloSafe = false;
    bool bypassed = false;  // no effects in this block
    bool soloSeen = false;  // in this block
    int32_t auxRole = None;
    bool holdsMasterAux = false;
    Gain auxSend;
    float fadeStep = 0.0f;  // of a crossfade, for each sample
    Declick cut;            // where a part was taken out while it sounded
    bool cutDue = false;    // one has just been taken out
    float lastOutput[2] = {};

    int32_t callDepth = 0;
    uint32_t treeNumber = 0;      // counts the part trees that were adopted
    uint32_t runningKnobs = 0;    // a bit for each whose assignments are being followed
    bool runsKnobs = false;       // off until all parameters have been applied
    bool transportKnown = false;  // the patch has been notified of it
    bool partsAway = false;       // the message thread is resetting some
    bool partsJoin = false;       // some haven't been notified of the transport yet
    bool bendDue = false;         // parts haven't been sent the present bend yet
    bool notesEndDue = false;     // notes are held that no note-off can reach any more
    int32_t latestOffset = 0;     // of the events for the next block: what ends notes has to come after them

    // Any thread reads these.
    std::atomic<bool> anySoloed = false;
    std::atomic<bool> bendRangeChosen = false;
    std::atomic<int32_t> eventCount = 0;
    std::atomic<uint64_t> heldKeys[2] = {};  // a bit for each key in heldNotes
    std::atomic<float> peaks[3] = {};        // left, right, centre since they were last taken

protected:
    const std::shared_ptr<H3PartSlot> own;  // the patch's own parameters, a target beside its parts
    Handover<PatchEdition> editions;        // last: parts use the others until they are gone
};

}  // namespace Zel::H3M
