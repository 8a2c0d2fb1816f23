#pragma once

#include <atomic>
#include <cstdint>

#include "engine/core/kxDSP.h"
#include "engine/voices/AudioSlice.h"
#include "engine/voices/EventQueue.h"

namespace Zel::H3M {

// The base of all instruments. It keeps each event until the block has reached its sample, so an instrument
// only says what an event does now, and renders what lies between two of them.
//
// An instrument that overrides prepare or releaseVoices calls these here too: they forget what waits.
class Instrument : public kxDSP {
public:
    using kxDSP::kxDSP;

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Audio.
    void releaseVoices() override;
    // Events of one call of process or of later ones, by their offset.
    bool handleEvent(const H3Event& event) override;
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override;

protected:
    // At the event's sample. A note-on is the engine's own, and always has a velocity. Returns whether the
    // event meant anything.
    virtual bool play(const H3Event& event) = 0;
    // For a note-on, while it plays: whether it joins keys that were held before, as "Legato" glides ask.
    // Keys of the same sample are a chord, in which none joins the others. heldKeys: with the new one.
    bool joinsHeldKeys(int32_t heldKeys);
    // Whether a note-off cuts its note short.
    static constexpr bool isHardNoteOff(const H3Event& event) {
        return (event.status & 0xF0) == 0x80 && event.velocity == 0x80;
    }
    // Of a pitch bend, without the patch's detuning that H3Event::bendSemitones adds.
    static constexpr float wheelSemitones(const H3Event& event) {
        return float(event.bend > 0.0f ? event.key : event.velocity) * event.bend;
    }
    // Changes one of the instrument's own parameters by way of its owner, which keeps the values that it
    // saves.
    void setOwnParameter(int32_t index, float value);
    // Adds the sound of the slice to the outputs. The context has the song's position at its start.
    virtual void render(const AudioSlice& slice) = 0;
    // For what is done once a block, after its last slice.
    virtual void finish(const AudioSlice& block) {}

    // Settings that are computed from many parameters. A preset brings hundreds of values at once, so a
    // change only marks them, and they are read again as a whole before the next event or slice.
    void markSettingsStale() { areSettingsStale.store(true, std::memory_order_release); }  // any thread
    void refreshSettings() {
        // acquire: pairs with the release in markSettingsStale
        if (areSettingsStale.load(std::memory_order_relaxed) &&
            areSettingsStale.exchange(false, std::memory_order_acquire))
            updateSettings();
    }
    virtual void updateSettings() {}

private:
    bool playNow(const H3Event& event);

    EventQueue events;
    int64_t framesSinceNoteOn = 0;
    bool chordJoins = false;  // the keys of the latest note-on's sample
    std::atomic<bool> areSettingsStale = true;
};

}  // namespace Zel::H3M
