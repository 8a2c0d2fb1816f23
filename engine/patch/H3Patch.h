#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "engine/core/kxDSP.h"
#include "engine/midi/FadedRange.h"
#include "engine/midi/HeldNotes.h"
#include "engine/modulation/ModulatorParams.h"
#include "engine/patch/H3PatchSettings.h"
#include "engine/patch/H3SendAndOutput.h"
#include "engine/patch/PatchEdition.h"
#include "engine/patch/PatchParameter.h"
#include "engine/patch/kxParameterTypeMacroKnobDisplay.h"
#include "engine/util/Handover.h"
#include "engine/voices/Declick.h"
#include "engine/voices/PatchVoices.h"

namespace Zel::H3M {

class content;
class H3Instance;
class H3StreamManager;

// Numbered properties that a patch provides beside its data parameters.
namespace PatchProperty {
enum : uint32_t {
    EventCount = 130,  // int32
    Meter,             // float, 0..1; reading a meter resets it
    StereoMeter,       // 2 floats
    HeldNotes,         // HeldNotes, as of this call
    Voices,            // int32 playing, int32 most, 0 for any number
    Status,            // 3 int32
    AnySoloed,         // bool
    StateChanged,      // reported once after each edit
};
}

// One playable sound: instruments, effects and MIDI parts in a tree, with their routing, zones and LFOs.
//
// The audio side plays one PatchEdition and never sees it change. The message thread edits by publishing the
// next one, which the audio side adopts when its next call begins. Whoever calls while no audio runs, as when
// a patch is loaded or prepared, is the audio side.
class H3Patch : public kxDSP {
public:
    // The owner is the instance. What the patch shares with others outlives it.
    H3Patch(kxDSP_Parent* owner, H3ProcessContext* context, content* contentManager,
            H3VoiceManager* voicePool, H3StreamManager* streamManager);
    ~H3Patch() override;

    // A part's owner as a patch; null when it isn't one.
    static H3Patch* fromOwner(kxDSP_Parent* owner) {
        int32_t size = 0;
        return owner ? static_cast<H3Patch*>(const_cast<void*>(owner->getProperty(Property::patch, &size)))
                     : nullptr;
    }

    content* getContentManager() const { return contentManager; }
    H3VoiceManager* getVoicePool() const { return voices.getPool(); }
    H3StreamManager* getStreamManager() const { return streamManager; }
    H3Instance* getInstance() const;                 // null when the owner isn't an instance
    PatchVoices& getVoices() { return voices; }      // of all its parts; audio
    HeldNotes& getHeldNotes() { return heldNotes; }  // audio
    ModulatorParams& getModulatorParams(bool second) { return modulators[second]; }  // LFO 1 or 2
    bool isAnySoloed() const { return anySoloed; }  // an instrument is; audio

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // message thread
    const void* getProperty(uint32_t code, int32_t* size) override;            // message thread
    bool prepare(H3ProcessContext* context) override;
    void idle() override;

    // Playing. Audio.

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

    // Parameters of the patch (see PatchParameter) and of its parts. They are set on the audio side.

    void setParameter(int32_t index, float value) override;
    float getParameter(int32_t index) const override;  // as it was set, without what assignments add; any
    float getLatestParameter(int32_t index) const;     // what was posted counts as set; message thread
    const kxParameterInfo* getParameterInfo(int32_t index) const override;  // message thread
    void setChildParameter(kxDSP* child, int32_t index, float value) override;
    void setBendRange(BendDirection direction, int32_t semitones) override;
    // The index is a parameter or a PartSwitch.
    void setPartParameter(H3PartSlot& slot, int32_t index, float value);
    void setPartParameterByIndex(int32_t part, int32_t index, float value);
    float getPartParameter(int32_t part, int32_t index) const;                       // message thread
    const kxParameterInfo* getPartParameterInfo(int32_t part, int32_t index) const;  // message thread
    // For the message thread: the value is set when the audio side makes its next call.
    void postParameter(int32_t index, float value);
    void postPartParameter(int32_t part, int32_t index, float value);

    // Assignments. Message thread, except where noted.

    // Sends a control's new value to all that it is assigned to; negative values are releases. Audio.
    void applySource(H3AssignControl source, float value);
    const H3Assignments& getAssignments() const { return *editions.latest().assignments; }
    // Links a control to a parameter or PartSwitch of a part, or of the patch for part -1. In the place of
    // another assignment it keeps that one's range.
    void addAssignment(H3AssignControl source, int32_t part, int32_t destination, H3AssignMode mode,
                       const H3Assignment* replaced, float min, float max);
    void removeAssignment(const H3Assignment* assignment);
    void removePartAssignments(int32_t part);
    // Controllers, knobs and keyswitches can have names.
    void setSourceName(H3AssignControl source, std::string_view name);
    std::string_view getSourceName(H3AssignControl source) const;
    const H3Assignment* getKnobTarget(int32_t knob) const;  // the first that a smart knob leads to, or null

    // The part list, in the order of the tree. Message thread.

    int32_t getPartCount() const { return int32_t(getParts().size()); }
    const char* getPartType(int32_t part) const;  // null beyond the list
    const char* getPartName(int32_t part) const;  // null for none
    void renamePart(int32_t part, const char* name);
    int32_t getDescendantCount(int32_t part) const;
    void setDescendantCount(int32_t part, int32_t count);
    kxDSP* getPartDsp(int32_t part) const;     // null beyond the list
    int32_t findPart(const kxDSP* dsp) const;  // -1 for none

    // A part as a document of its own. A text that isn't one, or names an unknown type, is rejected and
    // changes nothing.
    std::string getPartState(int32_t part, bool writeAll);
    bool setPartState(int32_t part, std::string_view text, bool takeName, bool withAssignments);
    bool setPartValues(int32_t part, std::string_view text);  // changes only what the document names
    // keepActive: the document's assignments work at once.
    bool insertPart(int32_t part, std::string_view text, bool keepActive);  // before that one, or at the end
    bool replacePart(int32_t part, std::string_view text, bool keepActive);
    bool removePart(int32_t part);

    // The whole patch as a document. Message thread.

    std::string getState();
    // Loads into a patch without parts that isn't playing yet.
    bool setState(std::string_view text);
    // Applies the patch's own values except mixer settings. Parts and assignments stay.
    bool setStateKeepingParts(std::string_view text);

private:
    friend class PatchReader;
    friend class PatchWriter;

    // Held by each call on the audio side. The outermost one adopts what was published.
    class AudioCall {
    public:
        explicit AudioCall(H3Patch& patch) : patch(patch) {
            if (patch.callDepth++ == 0) patch.adoptPendingTree();
        }
        ~AudioCall() { --patch.callDepth; }

    private:
        H3Patch& patch;
    };

    struct Gain {
        float current = 1.0f;
        float target = 1.0f;
    };

    // Editing. Message thread.
    const H3PartTree& getParts() const { return *editions.latest().parts; }
    std::shared_ptr<H3PartSlot> getSlot(int32_t part) const;  // the patch's own for -1, null beyond the list
    void publish(PatchEdition next);
    void leaveEmptyKeyswitch();

    // Documents. Message thread.
    float getSavedValue(const H3PartSlot& slot, int32_t index) const;
    float getPresentValue(const H3PartSlot& slot, int32_t index) const;  // without what was posted
    bool isMoved(const H3PartSlot& slot, int32_t index) const;           // by Relative assignments
    // A part that isn't in the tree: to be added to it, or to ask what the values of another one mean. It has
    // no object if the type is unknown.
    std::shared_ptr<H3PartSlot> createPart(std::string_view type);
    // A copy of a part in which all that was posted is set: values may change others, and what these mean.
    std::shared_ptr<H3PartSlot> copyWithPostedValues(const H3PartSlot& slot);
    std::shared_ptr<H3PartSlot> buildPart(std::string_view text, bool keepActive, H3Assignments& assignments);
    void publishNewPart(int32_t part, H3PartTree parts, H3Assignments assignments);
    bool readIntoPart(int32_t part, std::string_view text, bool fromDefaults, bool takeName,
                      bool withAssignments);

    // Adopting editions. Audio.
    const H3PartTree& playing() const { return *editions.get().parts; }
    void adoptPendingTree();
    void adoptParts(const H3PartTree& previous);
    void takeBackParts();
    void setLateValues(H3PartSlot& slot);
    void syncNewParts();

    // Events. Audio.
    void setKeyHeld(int32_t key, bool on);
    void releaseKeys();
    void sendToParts(const H3Event& event);
    void sendNoteOn(uint8_t key, uint8_t velocity, int32_t offset);
    void sendBend(int32_t offset);

    // Rendering. Audio.
    float** openAuxBus(int32_t frames, int32_t offset, int32_t* channels);
    void render(H3PartSlot& slot, float** buffers, int32_t frames, int32_t* flags, int32_t offset);
    void renderFading(H3PartSlot& slot, float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                      float end);
    void giveToMessageThread(H3PartSlot& slot);
    void bridgeCut(float** buffers, int32_t frames, int32_t* flags, int32_t offset);

    // Parameters. Audio.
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
    bool showsTarget(int32_t knob) const;  // message thread
    void applyOffset(const H3Assignment& assignment);
    float withOffsets(const H3PartSlot& slot, int32_t index, float base) const;

    enum AuxRole : int32_t { None, Master, FirstSend };  // whose effects the patch renders

    content* const contentManager;
    H3StreamManager* const streamManager;
    PatchVoices voices;
    H3SendAndOutput output;
    ModulatorParams modulators[2];
    H3PatchSettings settings;  // the audio side writes, parts read

    // Audio.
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

    // The audio side writes, any thread reads.
    std::atomic<bool> anySoloed = false;
    std::atomic<bool> isBendRangeChosen = false;  // parts that are reset leave it alone
    std::atomic<int32_t> eventCount = 0;
    std::atomic<uint64_t> heldKeys[2] = {};  // a bit for each key in heldNotes
    std::atomic<float> peaks[3] = {};        // left, right, centre since they were last read

    // Message thread.
    HeldNotes shownNotes;                                                     // a copy of heldNotes
    bool stateChanged = false;                                                // since it was last asked for
    std::string texts[PatchParameter::UiRef + 1 - PatchParameter::Mod1Name];  // of the data parameters
    std::map<H3AssignControl, std::string> sourceNames;
    std::string stateText;  // last results of getProperty
    union {
        int32_t integers[2];
        float floats[2];
    } propertyResult = {};

    // Records of knobs that show their target's value.
    const kxParameterTypeMacroKnobDisplay knobDisplays[6] = {{*this, 0}, {*this, 1}, {*this, 2},
                                                             {*this, 3}, {*this, 4}, {*this, 5}};
    kxParameterInfo knobInfos[6];

    const std::shared_ptr<H3PartSlot> own;  // the patch's own parameters, a target beside its parts
    Handover<PatchEdition> editions;        // last: parts use the others until they are gone
};

}  // namespace Zel::H3M
