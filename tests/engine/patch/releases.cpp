/*
 * Plays random sequences of notes, pedal moves, mutes, sequencer edits and part changes, and
 * checks that no instrument is left with a sounding note. PatchReleases::act takes one random step
 * and returns a short text of it, while Listener stands in for an instrument and keeps the state
 * of its keys. At the end the test releases the keys in held and then the pedal, and renders and
 * idles long enough for pending work to finish before it looks at the listeners. The seed fixes
 * each sequence, and the collected story is printed when one fails.
 */
#include <map>
#include <random>
#include <set>
#include <string>
#include <utility>

#include "engine/midiparts/SequencerSettings.h"
#include "tests/engine/patch/PatchFixture.h"

using namespace Zel::H3M;

namespace {

// Knows which of its notes sound. Events wait for their sample, as in most instruments.
struct Listener final : kxDSP {
    using kxDSP::kxDSP;

    // releaseVoices doesn't touch the pedal, so a reset has to lift it here. Otherwise the keys of
    // later notes would stay in the map after their release.
    bool prepare(H3ProcessContext* newContext) override {
        releaseVoices();
        pedal = false;
        return kxDSP::prepare(newContext);
    }
    // Waiting events go too, or a note-on that was queued before the release would start to sound
    // after it.
    void releaseVoices() override {
        keys.clear();
        waiting.clear();
    }
    void process(float**, float**, int32_t, int32_t*, int32_t) override {
        // The queue is emptied before its events are handled, and each offset becomes 0. An event
        // that kept an offset of 20 would be queued again by handleEvent and never take effect.
        for (H3Event event : std::exchange(waiting, {})) {
            event.offset = 0;
            handleEvent(event);
        }
    }
    bool handleEvent(const H3Event& event) override {
        if (event.offset > 0) {
            waiting.push_back(event);
            return true;
        }
        if (event.kind() == EventKind::NoteOn) keys[event.key] = true;
        // A release only marks the key as up, and the last step decides whether it goes. The check
        // for contains keeps a note-off without a note from adding an entry.
        if (event.kind() == EventKind::NoteOff && keys.contains(event.key)) keys[event.key] = false;
        if (event.kind() == EventKind::Controller && event.key == Controller::sustain)
            pedal = event.velocity >= 64;
        if (event.kind() == EventKind::Controller && event.key == Controller::allNotesOff) {
            keys.clear();
            pedal = false;
        }
        // This runs after each event that takes effect, so lifting the pedal also ends earlier
        // releases. Key 40 down, pedal down, key 40 up leaves 40 as false; a pedal value of 0 then
        // erases it.
        if (!pedal) std::erase_if(keys, [](const auto& key) { return !key.second; });
        return true;
    }
    std::map<uint8_t, bool> keys;  // that sound, and whether they are down
    bool pedal = false;
    std::vector<H3Event> waiting;
};

constexpr const char* sequencer = "<H3Part Type='StepSequencerV2'><SeqOn>1</SeqOn></H3Part>";
constexpr const char* instrument = "<H3Part Type='Listener'/>";

struct PatchReleases : PatchFixture {
    // One thing that a player or an editor may do. Returns what it was.
    std::string act() {
        using S = SequencerSettings;
        constexpr int32_t settings[] = {S::On, S::NotesOn, S::Loop, S::Poly, S::NumSteps};
        const auto key = uint8_t(40 + pick(4));
        const int32_t part = pick(patch->getPartCount());
        const auto on = float(pick(2));
        const int32_t action = pick(10);
        switch (action) {
            case 0:
            // Cases 0 and 1 share this, so notes start more often than they are released. A key
            // that is already held is not played again, which keeps one note-off enough for each
            // key.
            case 1:
                if (held.insert(key).second) play(0x90, key, 100);
                break;
            case 2:
                if (held.erase(key)) play(0x80, key, 0);
                break;
            case 3:
                play(0xB0, 64, on > 0.0f ? 127 : 0);
                break;
            case 4:
                // Renders 1 to 100 blocks, as pick gives 0 to 99 and the loop includes 0. The next
                // event then counts from the start of a new block.
                for (int32_t block = pick(100); block >= 0; --block) render();
                now = 0;
                patch->idle();
                break;
            case 5:
                patch->postPartParameter(part, pick(2) ? PartSwitch::mute : PartSwitch::solo, on);
                break;
            case 6:
                // Part 0 is the sequencer at first, but insertions and removals may put an
                // instrument in its place.
                patch->postPartParameter(0, settings[pick(5)], on);
                break;
            case 7:
                patch->insertPart(part, on > 0.0f ? instrument : sequencer, true);
                break;
            case 8:
                // One part has to remain, since pick divides by the part count.
                if (patch->getPartCount() > 1) patch->removePart(part);
                break;
            case 9:
                // play keeps to bus 0 and the first channel, so this can cut the patch off from
                // the note-offs of keys that are still held.
                patch->postParameter(on > 0.0f ? PatchParameter::MidiBus : PatchParameter::MidiChannel,
                                     float(pick(2)) / 8.0f);
                break;
        }
        return std::to_string(action) + "(" + std::to_string(key) + " " + std::to_string(part) + " " +
               std::to_string(int(on)) + ") ";
    }
    void play(uint8_t status, uint8_t data1, uint8_t data2) {
        // Offsets never fall within a block, so events arrive in order. Once the last sample is
        // reached, further events share it.
        now = std::min(now + pick(10), blockSize - 1);
        patch->handleEventForBus(MidiRecord::at(now, status, data1, data2), 0);
    }
    int32_t pick(int32_t count) { return int32_t(random() % uint32_t(count)); }

    std::mt19937 random;
    std::set<uint8_t> held;
    int32_t now = 0;  // samples into the block
};

}  // namespace

TEST_F(PatchReleases, EndEveryNoteWhateverChangedMeanwhile) {
    addDspType("Listener", create<Listener>, DspKind::Instrument);
    // Stops after the first seed that fails, so that only one story has to be followed.
    for (uint32_t seed = 0; seed < 2000 && !HasFailure(); ++seed) {
        random.seed(seed);
        startOver();
        now = 0;
        load(std::string(instrument) + instrument);
        patch->insertPart(0, sequencer, true);
        std::string story;
        for (int32_t step = 0; step < 40; ++step) story += act();
        for (const uint8_t key : held) play(0x80, key, 0);
        held.clear();
        play(0xB0, 64, 0);
        // idle runs at blocks 0, 30 and so on up to 270. Resets of muted parts need it as well as
        // the rendering.
        for (int32_t block = 0; block < 300; ++block) {
            render();
            if (block % 30 == 0) patch->idle();
        }
        for (int32_t part = 0; part < patch->getPartCount(); ++part) {
            // The cast gives null for sequencers, which have no keys to check.
            const auto* listener = dynamic_cast<Listener*>(patch->getPartDsp(part));
            if (!listener) continue;
            EXPECT_TRUE(listener->keys.empty()) << "part " << part << ": " << story;
            EXPECT_FALSE(listener->pedal) << "part " << part << ": " << story;
        }
    }
}
