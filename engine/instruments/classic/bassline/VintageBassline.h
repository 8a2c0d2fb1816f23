#pragma once

#include "engine/instruments/classic/bassline/BasslineVoice.h"
#include "engine/instruments/common/ClassicInstrument.h"
#include "engine/midi/NoteStack.h"

namespace Zel::H3M {

// A monophonic bass synthesizer for acid lines: a detached key starts the envelopes, an overlapping one
// glides. Its voice is its own, not one of the pool, but it is reported to the observer like those.
class VintageBassline final : public ClassicInstrument {
public:
    VintageBassline(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Audio thread.
    void releaseVoices() override;
    void setParameter(int32_t index, float value) override;
    void stealVoice(int32_t urgency, bool hard) override;
    using ClassicInstrument::stealVoice;

private:
    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;

    void applyBendRange();
    void noteOn(const H3Event& event);
    void noteOff(uint8_t key);
    void control(uint8_t controller, uint8_t value);
    void report(bool sounding);

    Bassline::Settings settings;
    Bassline::Controllers controllers;
    Bassline::Voice voice;
    NoteStack heldNotes;
    bool isReported = false;  // as started, and not yet as ended
};

}  // namespace Zel::H3M
