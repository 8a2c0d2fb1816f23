#pragma once

#include <cstdint>

#include "engine/core/kxDSP.h"
#include "engine/patch/H3PartSlot.h"
#include "engine/patch/H3PatchSettings.h"

namespace Zel::H3M {

class content;
class H3Instance;
class H3StreamManager;
class H3VoiceManager;
class HeldNotes;
class ModulatorParams;
class PatchVoices;

// One playable sound: instruments, effects and MIDI parts in a tree, with their routing, zones and LFOs.
class H3Patch : public kxDSP {
public:
    // The owner is the instance. What the patch shares with others outlives it.
    H3Patch(kxDSP_Parent* owner, H3ProcessContext* context, content* contentManager,
            H3VoiceManager* voicePool, H3StreamManager* streamManager);
    ~H3Patch() override;

    // The patch that a part's owner is; null when it is none.
    static H3Patch* fromOwner(kxDSP_Parent* owner) {
        int32_t size = 0;
        return owner ? static_cast<H3Patch*>(const_cast<void*>(owner->getProperty(Property::patch, &size)))
                     : nullptr;
    }

    content* getContentManager() const { return contentManager; }
    H3VoiceManager* getVoicePool() const { return voicePool; }
    H3StreamManager* getStreamManager() const { return streamManager; }
    H3Instance* getInstance() const;  // null when the owner is none
    PatchVoices& getVoices();         // the voices that this patch plays; audio
    HeldNotes& getHeldNotes();
    ModulatorParams& getModulatorParams(bool second);  // LFO 1 or 2
    bool isAnySoloed() const { return anySoloed; }     // an instrument is; audio

    // Takes the host's MIDI: false when it is for another channel. Audio.
    bool handleEvent(const MidiRecord& record);
    bool handleEventForBus(const MidiRecord& record, int32_t bus);
    using kxDSP::handleEvent;
    // Renders one place of the part tree in place, fading the part when it gets muted or unmuted. MIDI parts
    // call it for the parts below them. Audio.
    void processPart(float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                     const H3PartTreeEntry& entry);

    // Sets a parameter of the patch or, by its number in the list, of a part. Takes effect when the audio
    // side makes its next call. Message thread.
    void postParameter(int32_t index, float value);
    void postPartParameter(int32_t part, int32_t index, float value);

    // The part list, in the order of the tree. Message thread.
    int32_t getPartCount() const;
    kxDSP* getPartDsp(int32_t part) const;     // null beyond the list
    int32_t findPart(const kxDSP* dsp) const;  // -1 for none
    bool arePartsPending() const;              // the audio side has yet to take over the latest list

private:
    content* const contentManager;
    H3VoiceManager* const voicePool;
    H3StreamManager* const streamManager;
    bool anySoloed = false;
};

}  // namespace Zel::H3M
