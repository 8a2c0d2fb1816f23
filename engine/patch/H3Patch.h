#pragma once

#include <atomic>
#include <cstdint>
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
#include "engine/voices/PatchVoices.h"

namespace Zel::H3M {

class content;
class H3Instance;
class H3StreamManager;
class H3XmlNode;

// One playable sound: instruments, effects and MIDI parts in a tree, with their routing, zones and LFOs.
//
// The audio side plays one PatchEdition and never sees it change. The message thread edits by publishing the next one,
// which the audio side takes over when its next call begins. Whoever calls while no audio runs, as when a patch is
// loaded or prepared, is the audio side.
class H3Patch : public kxDSP {
public:
    // The owner is the instance. What the patch shares with others outlives it.
    H3Patch(kxDSP_Parent* owner, H3ProcessContext* context, content* contentManager, H3VoiceManager* voicePool,
            H3StreamManager* streamManager);
    ~H3Patch() override;

    // The patch that a part's owner is; null when it is none.
    static H3Patch* fromOwner(kxDSP_Parent* owner) {
        int32_t size = 0;
        return owner ? static_cast<H3Patch*>(const_cast<void*>(owner->getProperty(Property::patch, &size)))
                     : nullptr;
    }

    content* getContentManager() const { return contentManager; }
    H3VoiceManager* getVoicePool() const { return voices.getPool(); }
    H3StreamManager* getStreamManager() const { return streamManager; }
    H3Instance* getInstance() const;                    // null when the owner is none
    PatchVoices& getVoices() { return voices; }         // of all its parts; audio
    HeldNotes& getHeldNotes() { return heldNotes; }     // audio
    ModulatorParams& getModulatorParams(bool second) { return modulators[second]; }  // LFO 1 or 2
    bool isAnySoloed() const { return anySoloed; }      // an instrument is; audio

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // message thread
    const void* getProperty(uint32_t code, int32_t* size) override;            // message thread
    bool prepare(H3ProcessContext* context) override;
    void idle() override;

    // Playing. Audio.

    // Takes the host's MIDI: false when it is for another channel or bus.
    bool handleEvent(const MidiRecord& record);
    bool handleEventForBus(const MidiRecord& record, int32_t bus);
    using kxDSP::handleEvent;
    void setBendOverride(int32_t up, int32_t down, bool on);  // semitones, in place of the patch's own ranges
    void notify(uint32_t flags, double value) override;
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override;
    // Renders one place of the part tree in place, fading the part when it gets muted or unmuted. MIDI parts call it for
    // the parts below them.
    void processPart(float** buffers, int32_t frames, int32_t* flags, int32_t offset, const H3PartTreeEntry& entry);
    void releaseVoices() override;

    // Parameters of the patch (see PatchParameter) and of its parts. Those who set them are on the audio side.

    void setParameter(int32_t index, float value) override;
    float getParameter(int32_t index) const override;  // as it was set, without what assignments add; any
    const kxParameterInfo* getParameterInfo(int32_t index) const override;  // message thread
    void setChildParameter(kxDSP* child, int32_t index, float value) override;
    // The index is a parameter or a PartSwitch.
    void setPartParameter(H3PartSlot& slot, int32_t index, float value);
    void setPartParameterByIndex(int32_t part, int32_t index, float value);
    float getPartParameter(int32_t part, int32_t index) const;  // message thread
    const kxParameterInfo* getPartParameterInfo(int32_t part, int32_t index) const;  // message thread
    void setKeyswitchStartNote(int32_t note);
    // For the message thread: the value is set when the audio side makes its next call.
    void postParameter(int32_t index, float value);
    void postPartParameter(int32_t part, int32_t index, float value);

    // Assignments. Message thread, except where noted.

    // Sends a control's new value to all that it is assigned to; negative values are releases. Audio.
    void applySource(H3AssignControl source, float value);
    const H3Assignments& getAssignments() const { return *editions.latest().assignments; }
    // Links a control to a parameter or PartSwitch of a part, or of the patch for part -1. In the place of another
    // assignment it keeps that one's range.
    void addAssignment(H3AssignControl source, int32_t part, int32_t destination, H3AssignMode mode,
                       const H3Assignment* replaced, float min, float max);
    void removeAssignment(const H3Assignment* assignment);
    void removePartAssignments(int32_t part);
    // Controllers, knobs and keyswitches can have names.
    void setSourceName(H3AssignControl source, std::string_view name);
    const std::string& getSourceName(H3AssignControl source) const;
    ShortText describeKnobTarget(int32_t knob) const;  // the value text of what a smart knob leads to

    // The part list, in the order of the tree. Message thread.

    int32_t getPartCount() const { return int32_t(getParts().size()); }
    const char* getPartType(int32_t part) const;  // null beyond the list
    const char* getPartName(int32_t part) const;  // null for none
    void renamePart(int32_t part, const char* name);
    int32_t getDescendantCount(int32_t part) const;
    void setDescendantCount(int32_t part, int32_t count);
    kxDSP* getPartDsp(int32_t part) const;     // null beyond the list
    int32_t findPart(const kxDSP* dsp) const;  // -1 for none
    // Whether the audio side has yet to take over the latest list.
    bool arePartsPending() const { return editions.isPending(); }

    // A part as a document of its own. These refuse, changing nothing, what isn't one or names an unknown type.
    std::string getPartState(int32_t part, bool writeAll) const;
    bool setPartState(int32_t part, std::string_view text, bool takeName, bool withAssignments);
    bool setPartValues(int32_t part, std::string_view text);  // changes only what the document names
    // keepActive: the document's assignments work at once.
    bool insertPart(int32_t part, std::string_view text, bool keepActive);  // before that one, or at the end
    bool replacePart(int32_t part, std::string_view text, bool keepActive);
    bool removePart(int32_t part);

    // The whole patch as a document. Message thread.

    std::string getState() const;
    // Loads into a patch without parts that isn't playing yet.
    bool setState(std::string_view text);
    // Takes over the values of the patch itself, but neither its mixer settings nor its parts and assignments.
    bool setStateKeepingParts(std::string_view text);

private:
    class AudioCall;
    class MessageWork;
    struct Gain {
        float current = 1.0f;
        float target = 1.0f;
    };

    // Editing. Message thread.
    const H3PartTree& getParts() const { return *editions.latest().parts; }
    const std::shared_ptr<H3PartSlot>& getSlot(int32_t part) const;  // the patch's own for -1, null beyond the list
    void publish(PatchEdition next);
    void post(const std::shared_ptr<H3PartSlot>& slot, int32_t index, float value);
    void notifyEditor(H3PartSlot& slot, const H3Assignment& assignment, uint8_t added);
    void leaveEmptyKeyswitch();
    std::shared_ptr<H3PartSlot> createPart(const H3XmlNode& element, bool keepActive, H3Assignments& assignments);

    // Documents. Message thread. With posted, values are collected there instead of being set.
    void writeParameters(H3XmlNode& parent, const H3PartSlot& slot, bool writeAll) const;
    void writeAssignments(H3XmlNode& parent, const H3PartSlot& slot) const;
    float getSavedValue(const H3PartSlot& slot, int32_t index) const;
    bool applyElement(H3PartSlot& slot, const H3XmlNode& element, int32_t& hint, std::vector<PostedValue>* posted);
    void readAssignment(const H3XmlNode& element, H3PartSlot& target, bool deactivate, H3Assignments& assignments);
    void readSystemElement(const H3XmlNode& element);

    // Audio.
    const H3PartTree& playing() const { return *editions.get().parts; }
    void beginAudioCall();
    void takeOverParts(const H3PartTree& previous);
    void takeBackParts();
    void greetParts();
    void sendBend(int32_t offset);
    void sendNoteOn(const H3Event& event);
    void set(H3PartSlot& slot, int32_t index, float value);
    void setOwnParameter(int32_t index, float value);
    void applyParameter(int32_t index, float value);
    void applyLfoParameter(int32_t lfo, int32_t parameter, float value);
    void updateMute();
    void updateLevel();
    void updateTuning();
    void setAuxRole(int32_t role);
    float withOffsets(const H3PartSlot& slot, int32_t index, float base) const;
    void setAgain(const H3Assignments& assignments);
    float** openAuxBus(int32_t frames, int32_t offset, int32_t* flags);
    void renderFading(float** buffers, int32_t frames, int32_t* flags, int32_t offset, H3PartSlot& slot, bool muted);

    content* const contentManager;
    H3StreamManager* const streamManager;
    H3PatchSettings settings;  // audio writes, parts read

    // Audio.
    int32_t callDepth = 0;
    H3SendAndOutput output;
    ModulatorParams modulators[2];
    HeldNotes heldNotes;
    FadedRange keyZone;
    FadedRange velocityZone;
    int32_t midiChannel = 0;  // 0 all, 1 to 16
    int32_t midiBus = 0;
    int32_t transpose = 0;    // semitones
    float finePitch = 0.0f;   // semitones
    float bend = 0.0f;        // -1..1
    int32_t bendRange[2] = {2, 2};          // semitones up and down
    int32_t bendOverrideRange[2] = {2, 2};
    bool bendOverride = false;
    bool bendDue = false;     // parts have yet to hear of the present bend
    bool partsAway = false;   // some are being reset by the message thread
    bool partsJoin = false;   // some have yet to hear of the transport
    bool runsKnobs = false;   // off until all parameters have been applied
    uint32_t runningKnobs = 0;  // bit for each whose assignments are being followed
    bool muted = false;
    bool soloSafe = false;
    bool effectsBypassed = false;
    bool soloSeen = false;    // in this block
    int32_t auxRole = 0;      // 0 none, 1 master, 2 to 5 send 1 to 4
    bool holdsMasterAux = false;
    Gain auxSend;
    float fadeStep = 0.0f;    // of a crossfade, for each sample
    uint32_t treeNumber = 0;

    std::atomic<bool> anySoloed = false;           // audio writes
    std::atomic<int32_t> eventCount = 0;           // audio writes
    std::atomic<float> peaks[3] = {};              // left, right, centre since they were last read
    std::atomic<bool> stateChanged = false;        // since it was last asked for

    // Message thread.
    std::string texts[PatchParameter::UiRef + 1 - PatchParameter::Mod1Name];
    std::string sourceNames[132 + 6 + 32];
    std::string stateText;  // last answer to Property::patchState
    union {
        int32_t integers[2];
        float floats[2];
    } answer = {};
    kxParameterInfo knobInfos[6];  // with the displays below
    kxParameterInfo rateInfos[2][2];  // of each LFO, free and synced

    PatchVoices voices;
    const std::shared_ptr<H3PartSlot> own;  // the patch's own parameters, as a target beside its parts
    Handover<PatchEdition> editions;        // last: parts give back what they hold when they die
};

}  // namespace Zel::H3M
