#pragma once

#include <algorithm>
#include <string>
#include <utility>

#include "engine/midi/MidiProcessorHandler.h"

// Writes down generated notes as "+60@0 -60@500", with their times in samples. 48 kHz, 120 beats per minute.
class NoteLog final : public Zel::H3M::Midi::MidiProcessorHandler {
public:
    NoteLog() { context.setSampleRate(48000.0f); }

    // Runs an arpeggiator or a sequencer, and returns what it has played since the last call.
    template <class Player>
    std::string run(Player& player, int32_t frames, int32_t blockSize = 512) {
        keys.clear();
        for (int32_t count; frames > 0; frames -= count) {
            player.process(count = std::min(frames, blockSize));
            time += count;
            context.advance(count);
        }
        return std::exchange(events, "");
    }

    void noteOn(int32_t note, int32_t, int32_t offset) override {
        write("+", note, offset);
        keys += (keys.empty() ? "" : " ") + std::to_string(note);
    }
    void noteOff(int32_t note, int32_t offset) override { write("-", note, offset); }
    const Zel::H3M::H3ProcessContext& getProcessContext() const override { return context; }

    Zel::H3M::H3ProcessContext context;
    std::string keys;  // that the last run has started

private:
    void write(const char* sign, int32_t note, int32_t offset) {
        events +=
            (events.empty() ? "" : " ") + (sign + std::to_string(note)) + "@" + std::to_string(time + offset);
    }

    std::string events;
    int32_t time = 0;
};
