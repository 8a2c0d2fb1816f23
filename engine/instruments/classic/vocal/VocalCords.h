#pragma once

#include "engine/instruments/classic/vocal/VocalCordsVoice.h"
#include "engine/midi/NoteStack.h"
#include "engine/voices/H3VoiceUser.h"
#include "engine/voices/Instrument.h"

namespace Zel::H3M {

// Sung notes, solo or as a choir: each scoops up to its pitch and wavers around it. It is the source of a
// voice, without vowels, and ignores the patch's transposition.
class VocalCords final : public Instrument, public H3VoiceUser {
public:
    VocalCords(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Audio thread.
    void releaseVoices() override;
    void setParameter(int32_t index, float value) override;

private:
    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;
    void updateSettings() override;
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
