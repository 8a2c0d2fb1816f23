#pragma once

#include <cstdint>
#include <new>
#include <type_traits>

#include "engine/voices/AudioSlice.h"
#include "engine/voices/Declick.h"
#include "engine/voices/H3Voice.h"
#include "engine/voices/H3VoiceManager.h"

namespace Zel::H3M {

class PatchVoices;

// An instrument's share of the voice pool: a base beside Instrument. The instrument also overrides
// releaseVoices and calls freeAllVoices there. Audio.
class H3VoiceUser {
public:
    H3VoiceUser() = default;
    virtual ~H3VoiceUser() { freeAllVoices(); }
    H3VoiceUser(const H3VoiceUser&) = delete;

    // What a voice last put out when it is cut off goes into target, or
    // without one into the user's own declick.

    // The pool steals the voice for another note.
    virtual void voiceReclaimed(H3Voice* voice, Declick* target);
    // Makes room for another note: cuts the voice off. Instruments may let it fade instead, and free it when
    // it is silent.
    virtual void stealVoice(H3Voice* voice, Declick* target) { stealReleasingVoice(voice, target); }
    // Cuts the voice off in any case, also one that fades already.
    virtual void stealReleasingVoice(H3Voice* voice, Declick* target);

protected:
    // In the constructor: without a patch it gets no voices.
    void setPatch(PatchVoices* newPatch) { patch = newPatch; }
    void setMaxVoices(int32_t voices) { limit = voices; }  // 0: as many as the patch and the pool allow
    void setVoiceNumberOffset(int32_t offset) { voiceNumberOffset = offset; }

    // A new voice at the head of the list. Null when the pool has none.
    template <class Voice>
    Voice* allocateVoice(int32_t muteGroup, Declick* target) {
        static_assert(std::is_base_of_v<H3Voice, Voice> && std::is_trivially_destructible_v<Voice>);
        static_assert(sizeof(Voice) <= H3VoiceManager::voiceSize &&
                      alignof(Voice) <= H3VoiceManager::voiceAlignment);
        constexpr auto construct = [](void* slot) -> H3Voice* { return new (slot) Voice; };
        return static_cast<Voice*>(allocate(muteGroup, target, construct));
    }
    void freeVoice(H3Voice* voice);
    void freeAllVoices();

    // Calls visit(voice) for each voice, newest first. It may free the one that it is called for.
    template <class Voice, class Visit>
    void forEachVoice(Visit&& visit) {
        for (H3Voice *voice = voices, *next; voice; voice = next) {
            next = voice->userNext;
            visit(*static_cast<Voice*>(voice));
        }
    }

    // Lets what was cut off fade, in the output itself.
    void applyDeclick(const AudioSlice& slice, float decay = Declick::defaultDecay) {
        if (declick.apply(slice.left(), slice.right(), slice.frames, decay)) slice.setSounding();
    }

    H3Voice* voices = nullptr;  // newest first
    int32_t count = 0;
    int32_t limit = 0;
    int32_t voiceNumberOffset = 1;  // added to the patch's priority
    Declick declick;

private:
    H3Voice* allocate(int32_t muteGroup, Declick* target, H3VoiceManager::Construct construct);
    void unlink(H3Voice* voice);

    PatchVoices* patch = nullptr;
};

}  // namespace Zel::H3M
