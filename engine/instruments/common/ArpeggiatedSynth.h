#pragma once

#include "engine/midi/Arp.h"
#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M {

// An instrument with an arpeggiator. All keys go into it; while it is on, they play nothing themselves. The
// sustain pedal sets the instrument's hold parameter, which holds the arpeggio or else sustains the voices.
class ArpeggiatedSynth : public H3DrexSynth, private Midi::MidiProcessorHandler {
public:
    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

protected:
    ArpeggiatedSynth(kxDSP_Parent* owner, H3ProcessContext* context, int32_t voiceTag, int32_t holdParameter);

    // Audio thread, as all below.
    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) final;
    virtual void generateNotes(int32_t frames);  // those of the next slice
    bool getSustain() const final { return !arp.isEnabled() && H3DrexSynth::getSustain(); }
    void setSustain(bool down) final { setAndApply(holdParameter, down ? 1.0f : 0.0f); }

    void applyArpeggiatorOn(bool on);  // on: it takes over, and whatever the keys were playing stops
    void applyHold(bool on);
    static float gateOf(float value) { return 0.98f * value + 0.01f; }
    Midi::MidiProcessorHandler& getHandler() { return *this; }

    Midi::Arp arp{*this};

private:
    void noteOn(int32_t note, int32_t velocity, int32_t offset) final;
    void noteOff(int32_t note, int32_t offset) final;
    const H3ProcessContext& getProcessContext() const final { return *context; }
    void generate(const H3Event& event);
    void playGenerated(const H3Event& event);

    const int32_t holdParameter;
    EventQueue generatedNotes;  // with offsets from the next slice
};

}  // namespace Zel::H3M
