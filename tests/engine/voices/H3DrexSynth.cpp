/*
 * Plays event sequences into a synth whose voices put out a constant 1 and log each call they get,
 * so that a test can compare a short text and count voices by the height of the output. Events go
 * in through handleEvent and are dispatched while a block is rendered. The helpers perform and
 * hear drive that cycle, and comesToRest shows whether a note was left hanging. Stealing, repeated
 * keys, the sustain pedal, unison groups, queue overflow and suspension are each covered this way,
 * the last also with a second thread.
 */
#include "engine/voices/H3DrexSynth.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

#include "engine/parameters/ContinuousTypes.h"

using namespace Zel::H3M;

namespace {

const kxParameterTypePercent levelType;
const kxParameterInfo table[] = {{0, "Level", 0, 1.0f, "Level", &levelType}};

// Puts out 1 for each voice, ends 100 samples after a release, and records the calls that it gets.
class Probe final : public H3DrexSynth {
public:
    struct Voice final : H3DrexSynthVoiceBase {
        explicit Voice(std::string& log) : log(log) {}
        void write(const char* what, const H3NoteOn& about) {
            // Appends one apostrophe for each step of the unison index: key 60 gives "on60 " for
            // the first member and "on60' " for the second.
            log += what + std::to_string(about.key) + std::string(about.unisonIndex, '\'') + " ";
        }
        // The huge tail keeps the voice sounding until noteOff or fastRelease cuts it to 100
        // samples.
        void noteOn(const H3NoteOn& next) override { write("on", next), tail = INT32_MAX; }
        void retrigger(const H3NoteOn& next) override { write("again", next), tail = INT32_MAX; }
        void legatoNoteOn(const H3NoteOn& next) override { write("legato", next); }
        void returnToNote(const H3NoteOn& held) override { write("back", held); }
        void noteOff() override { write("off", note), tail = 100; }
        void fastRelease() override { write("fade", note), tail = 100; }
        float getLevel() const override { return note.velocity; }
        bool render(float* left, float* right, int32_t frames) override {
            // Adds to the buffer instead of overwriting it, so two sounding voices give 2.
            for (int32_t i = 0; i < frames && tail > 0; ++i, --tail) left[i] += 1.0f;
            // The level from which a fade starts when this voice is cut off.
            lastLeft = 1.0f;
            return tail > 0;
        }
        std::string& log;
        int32_t tail = 0;
    };
    struct Counter : kxObserver {
        explicit Counter(int32_t& open) : open(open) {}
        int32_t notify(kxDSP*, int32_t code, int32_t, float, void* data, int32_t) override {
            if (code == ObserverCode::mayVoiceStart) *static_cast<int32_t*>(data) = 1;
            // Starts minus ends, which has to be back at 0 when all is quiet.
            open += (code == ObserverCode::voiceStarted) - (code == ObserverCode::voiceEnded);
            return 0;
        }
        int32_t& open;
    };

    explicit Probe(int32_t polyphonyStep, int32_t unisonCount = 0)
        : H3DrexSynth(nullptr, &timing, 7), voices(6, Voice(log)) {
        useVoices(voices, unisonCount);
        useParameters(table);
        setObserver(std::make_unique<Counter>(openVoices));
        if (unisonCount > 0) setUnisonCount(unisonCount);
        applyPolyphonyChoice(polyphonyStep);
        prepare(nullptr);
    }
    bool prepare(H3ProcessContext* newContext) override {
        H3DrexSynth::prepare(newContext);
        applyAllParameters();
        return true;
    }
    std::vector<float> hear(int32_t frames = 8) {
        // The buffers must start at 0 because the voices add to them.
        std::vector<float> left(size_t(frames), 0.0f), right = left;
        float* outputs[] = {left.data(), right.data()};
        int32_t flags = 0;
        process(nullptr, outputs, frames, &flags, 0);
        return left;
    }
    // Each event in a block of its own. Returns the calls that the voices got.
    std::string perform(std::initializer_list<H3Event> events) {
        for (const H3Event& event : events) handleEvent(event), hear();
        // Hands over the log and empties it. Calls made before perform, for instance by
        // setPolyphony, are part of the next result, and an empty list renders no block and just
        // collects them.
        return std::exchange(log, "");
    }
    bool comesToRest() {
        // 512 samples outlast the tail of 100, so a voice that still sounds afterwards never got
        // its release.
        hear(512);
        return hear()[0] == 0.0f && openVoices == 0;
    }

    using H3DrexSynth::RepeatedNotes, H3DrexSynth::repeatedNotes, H3DrexSynth::setPolyphony;
    std::string log;
    int32_t openVoices = 0;
    // No parameter value in these tests is negative, so -1 means that nothing has been applied
    // yet.
    float applied = -1.0f, bend = 0.0f;

private:
    void applyParameter(int32_t, float value) override { applied = value; }
    void onController(uint8_t, uint8_t value) override { log += "cc" + std::to_string(value) + " "; }
    void onPitchBend(const H3Event& event) override { bend = event.bend; }

    H3ProcessContext timing;
    std::vector<Voice> voices;
};

constexpr int32_t legato = 0, mono = 1, poly = 8;
H3Event on(int32_t key, int32_t velocity = 100) {
    return H3Event::noteOn(key, velocity);
}
H3Event off(int32_t key) {
    return H3Event::noteOff(key);
}
H3Event pedal(bool down) {
    return H3Event::controller(Controller::sustain, down ? 127 : 0);
}

}  // namespace

TEST(H3DrexSynth, DispatchesEventsAtTheirSamplesAcrossBlocks) {
    Probe synth(poly);
    synth.handleEvent(H3Event::controller(1, 5, 300));
    synth.handleEvent(H3Event::noteOn(60, 100, 300));
    synth.handleEvent(H3Event::noteOn(62, 100, 600));
    // The note at sample 600 falls into the second block at 600 - 512 = 88, where the sum of the
    // two voices rises to 2.
    const std::vector<float> first = synth.hear(512), second = synth.hear(512);
    EXPECT_EQ(synth.log, "cc5 on60 on62 ");
    EXPECT_EQ(std::ranges::find(first, 1.0f) - first.begin(), 300);
    EXPECT_EQ(std::ranges::find(second, 2.0f) - second.begin(), 88);
}

TEST(H3DrexSynth, PlaysMonoLinesAndReturnsToHeldKeys) {
    EXPECT_EQ(Probe(legato).perform({on(60), on(62), off(62), off(60)}), "on60 legato62 back60 off60 ");
    // In mono the second key fades the first voice and starts another, while letting go of it
    // moves the sounding voice back to the held key without a new start.
    EXPECT_EQ(Probe(mono).perform({on(60), on(62), off(62), off(60)}), "on60 fade60 on62 back60 off60 ");

    Probe synth(legato);
    synth.perform({on(60)});
    synth.handleEvent(H3Event::noteOff(60, 3));
    synth.handleEvent(H3Event::noteOn(62, 100, 5));
    EXPECT_EQ(synth.perform({}), "") << "a key that comes later is no held key";
}

TEST(H3DrexSynth, StealsReleasedVoicesFirstThenTheQuietest) {
    Probe synth(3);
    synth.perform({on(60, 90), on(62, 50), on(64, 127), off(64)});
    // Key 64 was the loudest but is already released, so it goes first. Of the held keys 60, 62
    // and 65, with velocities 90, 50 and 100, the quietest is 62.
    EXPECT_EQ(synth.perform({on(65), on(67)}), "fade64 on65 fade62 on67 ");
    synth.perform({off(60)});
    synth.setPolyphony(1);
    EXPECT_EQ(synth.perform({}), "fade60 ") << "held voices play on";
    // Five voices sound here: 65 and 67 are held, while 60, 62 and 64 are still within their tails
    // of 100 samples. The stolen one is replaced by a fade that begins at its last output of 1, so
    // the sum does not jump.
    synth.stealVoice(4, true);
    EXPECT_EQ(synth.hear()[0], 5.0f) << "the stolen voice's last output fades";
}

TEST(H3DrexSynth, TreatsARepeatedKeyAsItsModeSays) {
    using enum Probe::RepeatedNotes;
    for (const auto& [mode, expected] : {std::pair{PileUp, "on60 on60 off60 off60 "},
                                         {Steal, "on60 fade60 on60 off60 "},
                                         {Retrigger, "on60 again60 off60 "}}) {
        Probe synth(poly);
        synth.repeatedNotes = mode;
        // One key-up has to end both piled-up voices. In the steal mode the first voice was
        // already faded and gets no second release, and a retrigger keeps to a single voice
        // throughout.
        EXPECT_EQ(synth.perform({on(60), on(60), off(60)}), expected);
        EXPECT_TRUE(synth.comesToRest());
    }
}

TEST(H3DrexSynth, ReleasesEachVoiceOnce) {
    // Only 62 waits for the pedal: 60 ended before it went down, and 64 is still held when it
    // comes up. The second press and lift must not release 62 again.
    EXPECT_EQ(Probe(poly).perform({on(60), off(60), pedal(true), on(62), off(62), on(64), pedal(false),
                                   pedal(true), pedal(false)}),
              "on60 off60 on62 on64 off62 ");
    EXPECT_EQ(Probe(poly, 2).perform({pedal(true), on(60), off(60), pedal(false)}),
              "on60 on60' off60 off60' ");
}

TEST(H3DrexSynth, LosesNoEndWhenItsQueueOverflows) {
    Probe synth(poly);
    synth.perform({pedal(true)});
    // Together with the controllers and bends below, this puts over 700 events in front of a
    // single block. Losing one key-up or the final pedal lift would leave a voice sounding.
    for (int32_t i = 0; i < 200; ++i) synth.handleEvent(on(i % 100));  // more than there are voices, too
    for (int32_t i = 0; i < 200; ++i) synth.handleEvent(H3Event::controller(1, i % 100));
    // The last bend is 200 / 200 = 1, the value that has to survive of them all.
    for (int32_t i = 0; i <= 200; ++i) synth.handleEvent(H3Event::pitchBend(float(i) / 200.0f, 2, 2));
    // Even keys end by a note-on with velocity 0, odd ones by a real note-off. Keys 100 to 127
    // never started, so their ends must do no harm.
    for (int32_t key = 127; key >= 0; --key) synth.handleEvent(key % 2 ? off(key) : on(key, 0));
    synth.handleEvent(pedal(false));
    EXPECT_TRUE(synth.comesToRest());
    EXPECT_EQ(synth.bend, 1.0f);
}

TEST(H3DrexSynth, EndsAllNotesTwiceInOneBlock) {
    Probe synth(poly);
    synth.handleEvent(H3Event::controller(Controller::allNotesOff, 0, 0));
    synth.handleEvent(H3Event::noteOn(60, 100, 10));
    // If this were merged with the equal event at sample 0, the note from sample 10 would never
    // end.
    synth.handleEvent(H3Event::controller(Controller::allNotesOff, 0, 20));
    EXPECT_TRUE(synth.comesToRest());
}

TEST(H3DrexSynth, GetsTheMembersOfStoppedUnisonGroupsBack) {
    Probe synth(poly, 2);
    synth.perform({on(60), on(62), on(64), H3Event::controller(Controller::allSoundOff)});
    // Six voices make three groups of two, so three keys start and the fourth finds nothing free.
    // A group that had kept its members after the stop would show up as a missing start.
    EXPECT_EQ(synth.perform({on(65), on(67), on(69), on(71)}), "on65 on65' on67 on67' on69 on69' ");
    synth.prepare(nullptr);
    EXPECT_EQ(synth.perform({on(60)}), "on60 on60' ");
}

TEST(H3DrexSynth, FadesAndDefersValuesWhileSuspended) {
    Probe synth(poly);
    EXPECT_TRUE(synth.setProperty(Property::resume, nullptr, 0));
    EXPECT_EQ(synth.getParameter(0), 1.0f) << "a resume alone changes nothing";
    synth.perform({on(60)});
    synth.setProperty(Property::suspend, nullptr, 0);
    synth.setParameter(0, 0.25f);
    // Each sample is 0.89 times the one before, also across blocks of one sample: 1, 0.89, 0.7921.
    EXPECT_NEAR(synth.hear(1)[0], 0.89f, 1e-6f);
    EXPECT_NEAR(synth.hear(1)[0], 0.89f * 0.89f, 1e-6f);
    // The value set during the suspension waits, and the default stays applied until the resume
    // delivers it.
    EXPECT_EQ(synth.applied, 1.0f);
    synth.setProperty(Property::resume, nullptr, 0);
    EXPECT_EQ(synth.applied, 0.25f);
    EXPECT_EQ(synth.hear()[0], 0.0f);
}

TEST(H3DrexSynthThreads, KeepsTheLastValueWhileAnotherThreadSuspendsIt) {
    Probe synth(poly);
    std::atomic<bool> done = false;
    std::thread borrower([&] {
        for (int32_t round = 0; round < 300; ++round)
            for (const uint32_t code : {Property::suspend, Property::resume})
                synth.setProperty(code, nullptr, 0);
        done = true;
    });
    float value = 0.0f;
    // The first round runs in any case, so a value has been set even if the other thread finishes
    // at once.
    for (int32_t round = 0; round == 0 || !done; ++round) {
        synth.setParameter(0, value = float(round % 100) * 0.01f);
        synth.handleEvent(on(60));
        synth.hear(64);
    }
    // The other thread's last call is a resume, so after the join the synth is no longer
    // suspended, and one more block is enough to apply a value that was still waiting.
    borrower.join();
    synth.hear();
    EXPECT_EQ(synth.applied, value);
}
