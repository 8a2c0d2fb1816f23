#pragma once

#include "engine/instruments/common/ClassicInstrument.h"
#include "engine/midi/NoteStack.h"

namespace Zel::H3M {

struct ClassicPolyVoice : H3Voice {
    float pressure = 0.0f;  // 0 to 1, squared
};

// The keyboard of AnaloguePoly and MiniClone: held notes, the sustain pedal, pressure, and the return to an
// older key in the mono modes. Its voices derive from ClassicPolyVoice.
class ClassicPolySynth : public ClassicInstrument {
public:
    using ClassicInstrument::ClassicInstrument;

    void releaseVoices() override;  // audio thread

protected:
    bool play(const H3Event& event) final;
    virtual bool isMonophonic() const = 0;
    virtual void noteOn(const H3Event& note) = 0;  // also pushes it on heldNotes
    virtual void returnToNote(H3Voice& voice, const H3Event& note) = 0;
    virtual void releaseVoice(H3Voice& voice) = 0;
    virtual void fadeOutVoice(H3Voice& voice) = 0;  // within a few milliseconds
    virtual void bend(const H3Event& event) = 0;
    virtual void control(uint8_t controller, uint8_t value) = 0;  // called for all, after the shared handling

    NoteStack heldNotes;

private:
    void noteOff(const H3Event& event);
    void endNote(H3Voice& voice);
    void setPedal(bool down);
    void setPressure(uint8_t key, uint8_t pressure);
    void controlKeyboard(uint8_t controller, uint8_t value);

    bool pedalDown = false;
};

}  // namespace Zel::H3M
