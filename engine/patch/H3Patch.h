#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "engine/patch/PatchPlayer.h"
#include "engine/patch/kxParameterTypeMacroKnobDisplay.h"

namespace Zel::H3M {

class content;
class H3Instance;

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
// This class is its message side: it keeps the part list, the assignments, names, texts and documents, and
// publishes a PatchEdition after each edit. PatchPlayer, its base, plays that on the audio side. What is
// declared here is for the message thread.
class H3Patch final : public PatchPlayer {
public:
    // The owner is the instance. What the patch shares with others outlives it.
    H3Patch(kxDSP_Parent* owner, H3ProcessContext* context, content* contentManager,
            H3VoiceManager* voicePool, H3StreamManager* streamManager);
    ~H3Patch() override;

    // The patch that a part's owner belongs to; null when there is none.
    static H3Patch* fromOwner(kxDSP_Parent* owner) {
        int32_t size = 0;
        return owner ? static_cast<H3Patch*>(const_cast<void*>(owner->getProperty(Property::patch, &size)))
                     : nullptr;
    }

    content* getContentManager() const { return contentManager; }
    H3Instance* getInstance() const;  // null when the owner isn't an instance

    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    void idle() override;

    // Parameters of the patch and of its parts. The audio side sets what is posted when its next call begins.

    void postParameter(int32_t index, float value);
    void postPartParameter(int32_t part, int32_t index, float value);
    float getLatestParameter(int32_t index) const override;
    float getPartParameter(int32_t part, int32_t index) const;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;
    const kxParameterInfo* getPartParameterInfo(int32_t part, int32_t index) const;

    // Assignments.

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

    // The part list, in the order of the tree.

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

    // The whole patch as a document.

    std::string getState();
    // Loads into a patch without parts that isn't playing yet.
    bool setState(std::string_view text);
    // Applies the patch's own values except mixer settings. Parts and assignments stay.
    bool setStateKeepingParts(std::string_view text);

private:
    friend class PatchReader;
    friend class PatchWriter;

    // Editing.
    const H3PartTree& getParts() const { return *editions.latest().parts; }
    std::shared_ptr<H3PartSlot> getSlot(int32_t part) const;  // the patch's own for -1, null beyond the list
    void publish(PatchEdition next);
    void publishNewPart(int32_t part, H3PartTree parts, H3Assignments assignments);
    void leaveEmptyKeyswitch();
    bool showsTarget(int32_t knob) const;

    // Documents.
    float getSavedValue(const H3PartSlot& slot, int32_t index) const;
    float getPresentValue(const H3PartSlot& slot, int32_t index) const;  // without what was posted
    bool isMoved(const H3PartSlot& slot, int32_t index) const;           // by Relative assignments
    // A part that isn't in the tree: to be added to it, or to ask what the values of another one mean. It has
    // no object if the type is unknown.
    std::shared_ptr<H3PartSlot> createPart(std::string_view type);
    // A copy of a part in which all that was posted is set: values may change others, and what these mean.
    std::shared_ptr<H3PartSlot> copyWithPostedValues(const H3PartSlot& slot);
    std::shared_ptr<H3PartSlot> buildPart(std::string_view text, bool keepActive, H3Assignments& assignments);
    bool readIntoPart(int32_t part, std::string_view text, bool fromDefaults, bool takeName,
                      bool withAssignments);

    content* const contentManager;
    bool stateChanged = false;                                                // since it was last asked for
    std::string texts[PatchParameter::UiRef + 1 - PatchParameter::Mod1Name];  // of the data parameters
    std::map<H3AssignControl, std::string> sourceNames;

    // Last results of getProperty.
    std::string stateText;
    HeldNotes shownNotes;
    union {
        int32_t integers[2];
        float floats[2];
        bool flag;
    } propertyResult = {};

    // Records of knobs that show their target's value.
    const kxParameterTypeMacroKnobDisplay knobDisplays[6] = {{*this, 0}, {*this, 1}, {*this, 2},
                                                             {*this, 3}, {*this, 4}, {*this, 5}};
    kxParameterInfo knobInfos[6];
};

}  // namespace Zel::H3M
