#pragma once

#include <vector>

#include "engine/voices/VoiceManager.h"

namespace Zel::H3M {

// Plays each note on several voices. What it hands out are groups, which pass everything on to their members
// and give each its unisonIndex. Audio thread, once it is constructed.
class UnisonVoiceManager final : public VoiceManager {
public:
    // The pool holds the instrument's real voices; there are as many groups.
    UnisonVoiceManager(VoiceManager& memberPool, int32_t mostMembers);

    // When the pool runs out, a group gets fewer members than unisonCount, possibly none.
    Voice* allocate() override;
    void releaseVoice(Voice* voice) override;

    void setUnisonCount(int32_t count);  // for the notes to come
    int32_t getUnisonCount() const { return unisonCount; }

private:
    class UnisonVoice final : public H3DrexSynthVoiceBase {
    public:
        UnisonVoice(VoiceManager& pool, int32_t mostMembers);

        void takeMembers(int32_t count);
        void returnMembers();

        bool render(float* left, float* right, int32_t frames) override;
        float getLevel() const override;
        bool isAttacking() const override;
        bool isStealable() const override;
        void setSustain(bool down) override;

    private:
        void noteOn(const H3NoteOn& newNote) override;
        void retrigger(const H3NoteOn& newNote) override;
        void legatoNoteOn(const H3NoteOn& newNote) override;
        void returnToNote(const H3NoteOn& heldNote) override;
        void noteOff() override;
        void fastRelease() override;
        void onCut() override;

        VoiceManager& pool;
        std::vector<Voice*> members;  // never grows beyond what was reserved
    };

    std::vector<UnisonVoice> groups;
    const int32_t mostMembers;
    int32_t unisonCount = 1;
};

}  // namespace Zel::H3M
