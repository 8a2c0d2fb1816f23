#pragma once

#include "engine/core/kxDSP.h"
#include "engine/instruments/classic/vocal/VocalCordsVoice.h"
#include "engine/midi/NoteStack.h"
#include "engine/voices/H3VoiceUser.h"

namespace Zel::H3M {

// Sung notes, solo or as a choir: each scoops up to its pitch and wavers around it. It is the source of a
// voice, without vowels, and ignores the patch's transposition.
class VocalCords final : public kxDSP, public H3VoiceUser {
public:
    VocalCords(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Audio thread.
    void releaseVoices() override { freeAllVoices(); }
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override;
    bool handleEvent(const H3Event& event) override;
    void setParameter(int32_t index, float value) override;

private:
    void updateSettings();
    bool isMono() const;
    void noteOn(const H3Event& event);
    void noteOff(const H3Event& event);
    void control(uint8_t controller, uint8_t value);
    void setPedal(bool down);

    VocalCordsSettings settings;
    NoteStack heldNotes;  // in mono mode
    bool pedalDown = false;
};

}  // namespace Zel::H3M
