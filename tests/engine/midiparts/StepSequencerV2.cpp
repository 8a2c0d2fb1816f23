#include "engine/midiparts/StepSequencerV2.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include "engine/parameters/kxParameterType.h"
#include "tests/engine/patch/PatchFixture.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

using S = SequencerSettings;

// Records the events that it receives, and when.
struct Recorder final : kxDSP {
    using kxDSP::kxDSP;

    struct Note {
        int64_t time;
        int key;
        int velocity;  // 0: the note ends
        bool operator==(const Note&) const = default;
    };

    bool handleEvent(const H3Event& event) override {
        const EventKind kind = event.kind();
        if (kind == EventKind::Controller) controllers.push_back(event.key);
        if (kind != EventKind::NoteOn && kind != EventKind::NoteOff) return true;
        EXPECT_EQ(event.gain, 1.0f);
        notes.push_back({time, event.key, kind == EventKind::NoteOn ? event.velocity : 0});
        return true;
    }
    void process(float**, float**, int32_t frames, int32_t*, int32_t offset) override {
        EXPECT_EQ(offset, blockOffset + int32_t(time - blockStart));
        time += frames;
    }
    const void* getProperty(uint32_t property, int32_t* size) override {
        *size = 4;
        return property == code("acct") && takesTracks ? &time : nullptr;
    }
    bool setProperty(uint32_t property, const void* data, int32_t size) override {
        if (property == code("pSeq"))
            sequencer = data;
        else if (size == 4)
            tracks[property] = *static_cast<const float*>(data);
        else if (size == 1)
            isLegato = *static_cast<const uint8_t*>(data);
        return false;
    }

    std::vector<Note> notes;
    std::vector<int> controllers;
    std::map<uint32_t, float> tracks = {{code("SqGt"), -1.0f}, {code("SqNt"), -1.0f}, {code("SqVl"), -1.0f},
                                        {code("SqC1"), -1.0f}, {code("SqC2"), -1.0f}, {code("SC1s"), -1.0f},
                                        {code("SC2s"), -1.0f}};
    const void* sequencer = nullptr;
    bool isLegato = false;
    bool takesTracks = false;
    int64_t time = 0;
    int64_t blockStart = 0;
    int32_t blockOffset = 0;
};

// A sequencer above one instrument, at 120 beats a minute and 24000 samples a beat.
struct Sequence {
    H3ProcessContext context;
    H3Patch patch{nullptr, &context, nullptr, nullptr, nullptr};
    H3PartTree tree;
    StepSequencerV2* sequencer;
    Recorder* instrument;

    explicit Sequence(bool takesTracks = false) {
        context.setSampleRate(48000.0f);
        sequencer = new StepSequencerV2(&patch, &context);
        instrument = new Recorder(&patch, &context);
        instrument->takesTracks = takesTracks;
        instrument->notes.reserve(1000);
        instrument->controllers.reserve(100);
        for (kxDSP* dsp : {static_cast<kxDSP*>(sequencer), static_cast<kxDSP*>(instrument)}) {
            auto slot = std::make_shared<H3PartSlot>();
            slot->dsp.reset(dsp);
            slot->kind = dsp == sequencer ? DspKind::MidiPart : DspKind::Instrument;
            slot->receivesEvents = true;
            slot->state = H3PartSlot::State::Playing;
            tree.push_back({slot, dsp == sequencer ? 1 : 0});
        }
        sequencer->prepare(&context);
        sequencer->setProperty(Property::partEntry, tree.data(), sizeof tree[0]);
        set(S::On, 1.0f);
    }

    void set(int32_t parameter, float value) { sequencer->setParameter(parameter, value); }
    void choose(int32_t parameter, int32_t step) { set(parameter, typeOf(parameter)->fromStep(step)); }
    const kxParameterType* typeOf(int32_t parameter) const {
        return sequencer->getParameterInfo(parameter)->type;
    }
    void press(int key, int velocity = 100) { sequencer->handleEvent(H3Event::noteOn(key, velocity)); }
    void release(int key) { sequencer->handleEvent(H3Event::noteOff(key)); }
    void movePedal(int value) { sequencer->handleEvent(H3Event::controller(Controller::sustain, value)); }

    // Renders blocks of uneven sizes.
    void run(int64_t frames) {
        float samples[2][512] = {};
        float* buffers[] = {samples[0], samples[1]};
        do {
            const auto block = int32_t(std::min<int64_t>(frames, 211 + instrument->time % 300));
            instrument->blockStart = instrument->time;
            instrument->blockOffset = 1;
            int32_t flags = 0;
            RealtimeGuard guard;
            sequencer->process(buffers, buffers, block, &flags, 1);
            EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
            context.advance(block);
            frames -= block;
        } while (frames > 0);
    }

    std::vector<int64_t> starts() const {
        std::vector<int64_t> times;
        for (const auto& note : instrument->notes)
            if (note.velocity > 0) times.push_back(note.time);
        return times;
    }
    std::vector<int> keys() const {
        std::vector<int> played;
        for (const auto& note : instrument->notes)
            if (note.velocity > 0) played.push_back(note.key);
        return played;
    }
    std::vector<int> sounding() const {
        std::vector<int> held;
        for (const auto& note : instrument->notes) {
            if (note.velocity > 0)
                held.push_back(note.key);
            else
                std::erase(held, note.key);
        }
        return held;
    }
};

using Notes = std::vector<Recorder::Note>;
using Keys = std::vector<int>;
using Times = std::vector<int64_t>;

}  // namespace

TEST(StepSequencerV2, KeepsTimeToTheSample) {
    Sequence straight;
    straight.press(60);
    straight.run(20000);
    EXPECT_EQ(straight.instrument->notes, (Notes{{0, 60, 100},
                                                 {3031, 60, 0},
                                                 {6001, 60, 100},
                                                 {9031, 60, 0},
                                                 {12001, 60, 100},
                                                 {15031, 60, 0},
                                                 {18001, 60, 100}}));

    Sequence swung;
    swung.set(S::Swing, 1.0f);
    swung.press(60);
    swung.run(33000);
    EXPECT_EQ(swung.starts(), (Times{0, 8001, 12001, 20001, 24001, 32001}));

    Sequence full;
    full.set(S::Gate, 1.0f);
    full.press(60);
    full.run(7000);
    EXPECT_EQ(full.instrument->notes, (Notes{{0, 60, 100}, {5999, 60, 0}, {6001, 60, 100}}));
}

TEST(StepSequencerV2, FollowsTheSong) {
    Sequence sequence;
    sequence.choose(S::Sync, 4);  // starts over with each quarter
    for (int i = 0; i < 16; ++i) sequence.choose(S::NoteA + i, i);
    sequence.context.playing = true;
    for (const double position : {8.3, -8.7}) {
        sequence.instrument->notes.clear();
        sequence.instrument->time = 0;
        sequence.context.position = position;
        sequence.press(60);
        sequence.run(6000);
        sequence.release(60);
        sequence.run(12000);
        EXPECT_EQ(sequence.keys(), Keys{62}) << position;
        EXPECT_NEAR(double(sequence.starts()[0]), 4800.0, 2.0) << position;
    }
    sequence.context.position = 8.999;
    for (int i = 0; i < 10000; ++i) {  // the host jumps around
        sequence.press(60);
        sequence.run(100);
        sequence.context.position += i % 7 * 0.37 - 1.0;
    }
}

TEST(StepSequencerV2, TiesJoinedSteps) {
    Sequence sequence;
    sequence.set(S::StepJoin, 1.0f);
    sequence.set(S::StepJoin + 1, 1.0f);
    sequence.choose(S::NoteA + 2, 7);
    sequence.press(60);
    sequence.run(17000);
    EXPECT_EQ(sequence.instrument->notes,
              (Notes{{0, 60, 100}, {12001, 67, 100}, {12001, 60, 0}, {15031, 67, 0}}));
}

TEST(StepSequencerV2, StartsOverAfterItStoppedInAJoinedStep) {
    for (const int32_t poly : {S::Mono, S::PolySequence, S::PolyPlay}) {
        Sequence sequence;
        sequence.choose(S::Poly, poly);
        for (int i = 0; i < 16; ++i) sequence.set(S::StepJoin + i, 1.0f);
        sequence.run(1);
        for (int i = 0; i < 2; ++i) {
            sequence.press(60);
            sequence.run(100);
            EXPECT_EQ(sequence.sounding(), Keys{60}) << poly;
            sequence.release(60);
            sequence.run(6000);
            EXPECT_EQ(sequence.sounding(), Keys{}) << poly;
        }
    }
}

TEST(StepSequencerV2, PlaysWhileKeysOrThePedalAreDown) {
    Sequence sequence;
    sequence.press(60);
    sequence.run(100);
    sequence.movePedal(127);
    sequence.release(60);
    sequence.run(12000);
    EXPECT_EQ(sequence.starts().size(), 3u);
    sequence.movePedal(0);
    sequence.run(24000);
    EXPECT_EQ(sequence.starts().size(), 3u);
    EXPECT_EQ(sequence.sounding(), Keys{});

    sequence.press(60);
    sequence.press(64);
    sequence.release(64);
    sequence.run(100);
    EXPECT_EQ(sequence.sounding(), Keys{60});
    sequence.sequencer->handleEvent(
        H3Event::controller(Controller::allNotesOff));  // the host's all notes off
    sequence.run(24000);
    EXPECT_EQ(sequence.starts().size(), 4u);

    for (const uint8_t endsAll : {121, 123}) {
        sequence.movePedal(127);
        sequence.sequencer->handleEvent(H3Event::controller(endsAll));
        const size_t before = sequence.starts().size();
        sequence.press(60);
        sequence.run(100);
        sequence.release(60);
        sequence.run(24000);
        EXPECT_EQ(sequence.starts().size(), before + 1)
            << "the pedal is up after controller " << int(endsAll);
    }
}

TEST(StepSequencerV2, RestartsByItsKey) {
    Sequence sequence;
    for (int i = 0; i < 16; ++i) sequence.choose(S::NoteA + i, i);
    sequence.press(24);
    sequence.press(60);
    sequence.run(12100);
    sequence.press(24);
    sequence.run(6000);
    EXPECT_EQ(sequence.keys(), (Keys{60, 61, 62, 60}));
}

TEST(StepSequencerV2, StopsAtTheEndWithoutLoop) {
    Sequence sequence;
    sequence.set(S::Loop, 0.0f);
    sequence.choose(S::NumSteps, 3);
    sequence.press(60);
    sequence.run(48000);
    EXPECT_EQ(sequence.starts().size(), 3u);
    EXPECT_EQ(sequence.sounding(), Keys{});
    EXPECT_EQ(sequence.instrument->controllers.back(), 123);
}

TEST(StepSequencerV2, PlaysChords) {
    Sequence sequence;
    sequence.choose(S::Poly, S::PolySequence);
    sequence.run(1);
    sequence.choose(S::NoteB, 25 + 4);
    sequence.choose(S::NoteC, 25 + 7);
    sequence.set(S::StepOn + 1, 0.0f);
    sequence.press(60);
    sequence.run(100);
    EXPECT_EQ(sequence.sounding(), (Keys{60, 64, 67}));
    sequence.run(6000);
    EXPECT_EQ(sequence.sounding(), Keys{});

    sequence.choose(S::Poly, S::PolyPlay);
    sequence.run(1);
    sequence.choose(S::NoteA, 12);
    for (int key : {60, 65, 120}) sequence.press(key);
    sequence.run(100);
    EXPECT_EQ(sequence.sounding(), (Keys{72, 77}));
}

TEST(StepSequencerV2, PlaysAStepForEachKey) {
    Sequence sequence;
    sequence.set(S::Grid, 1.0f);
    sequence.run(1);
    for (int i = 0; i < 16; ++i) sequence.choose(S::NoteA + i, i);
    sequence.set(S::StepJoin + 1, 1.0f);
    sequence.choose(S::NumSteps, 4);
    for (int i = 0; i < 4; ++i) {
        sequence.press(60);
        sequence.run(10000);
        EXPECT_EQ(sequence.sounding().size(), 1u);
        sequence.release(60);
        EXPECT_EQ(sequence.sounding().size(), 0u);
    }
    EXPECT_EQ(sequence.keys(), (Keys{60, 61, 63, 60}));
}

TEST(StepSequencerV2, LetsEverythingThroughWhileItIsOff) {
    Sequence sequence;
    sequence.set(S::On, 0.0f);
    sequence.run(1);
    sequence.press(60, 77);
    sequence.movePedal(127);
    sequence.release(60);
    EXPECT_EQ(sequence.instrument->notes, (Notes{{1, 60, 77}, {1, 60, 0}}));
    EXPECT_EQ(sequence.instrument->controllers.back(), 64);
}

TEST(StepSequencerV2, LeadsAnInstrumentThatAsksForIt) {
    Sequence sequence(true);
    Recorder& instrument = *sequence.instrument;
    EXPECT_EQ(instrument.sequencer, sequence.sequencer);
    EXPECT_NEAR(instrument.tracks[code("SC1s")], 1000.0f, 0.01f);
    sequence.choose(S::NoteA, -12);
    sequence.set(S::StepVelo, 1.0f);
    sequence.set(S::Ctrl1, 0.25f);
    sequence.press(60);
    sequence.run(100);
    EXPECT_EQ(instrument.tracks[code("SqGt")], 1.0f);
    EXPECT_EQ(instrument.tracks[code("SqNt")], 0.25f);
    EXPECT_EQ(instrument.tracks[code("SqVl")], 1.0f);
    EXPECT_EQ(instrument.tracks[code("SqC1")], 0.25f);
    sequence.press(62);
    EXPECT_TRUE(instrument.isLegato);
    sequence.run(3000);
    EXPECT_EQ(instrument.tracks[code("SqGt")], 0.0f);

    sequence.sequencer->releaseVoices();  // as before it is deleted
    EXPECT_EQ(instrument.sequencer, nullptr);
    EXPECT_EQ(sequence.sounding(), Keys{});
}

TEST(SequencerSettings, DescribesItsParameters) {
    const kxParameterInfo* table = S::getTable();
    const struct {
        int32_t index;
        const char* key;
        const char* name;
        float value;
        const char* text;
    } cases[] = {
        {4, "SeqGrid", "Grid", 0.27f, "1/16"},
        {10, "SeqRestartKey", "Restart Key", 0.273f, "C0"},
        {22, "GlobalRes7", "-", 0.0f, "-"},
        {24, "SeqNumSteps", "Num Steps", 1.0f, "16"},
        {41, "SeqNote1a", "Note 1-1 ", 0.5f, "0"},
        {104, "SeqNote16d", "Note 16-4", 0.0f, "--"},
        {105, "SeqVelo1", "Velo1", 0.5f, "50"},
        {152, "SeqCtrl116", "Ctrl1 16", 0.5f, "50"},
        {200, "SeqNoteGate16", "Note Gate 16", 0.5f, "0"},
        {201, "SeqPreset", "Preset", 0.0f, "Custom"},
        {218, "Rsrvd16", "-", 0.5f, "-"},
        {228, "GRsrvd10", "-", 1.0f, "-"},
    };
    for (const auto& [index, key, name, value, text] : cases) {
        EXPECT_EQ(table[index].index, index);
        EXPECT_STREQ(table[index].key, key);
        EXPECT_STREQ(table[index].name, name);
        EXPECT_EQ(table[index].defaultValue, value) << key;
        EXPECT_EQ(table[index].type->formatValue(value), text) << key;
    }
}

TEST(SequencerSettings, CorrectsNotesIntoTheScale) {
    S settings;
    settings.set(S::ScaleCorr, 1.0f);
    settings.root = 3;  // C
    EXPECT_EQ(settings.scaleCorrect(61), 62);
    EXPECT_EQ(settings.scaleCorrect(63), 64);
    EXPECT_EQ(settings.scaleCorrect(-23), -10);  // far below the keyboard
    settings.scale = 11;                         // minor triad
    EXPECT_EQ(settings.scaleCorrect(71), 72);
    EXPECT_EQ(settings.scaleCorrect(127), 127);
}

TEST(StepSequencerV2, StoresAndRecallsPresets) {
    const TemporaryFolder folder;
    const std::string root = folder.path("");
    Sequence sequence;
    const auto sendProperty = [&](uint32_t property, int32_t number) {
        sequence.sequencer->setProperty(property, &number, 4);
    };
    const auto presetName = [&] {
        return sequence.typeOf(S::Preset)->formatValue(sequence.sequencer->getParameter(S::Preset));
    };

    sequence.set(S::StepVelo + 3, 0.125f);
    sendProperty(1001, 1);
    sequence.run(1);
    EXPECT_EQ(presetName(), "Custom") << "there is nowhere to store it";

    sequence.sequencer->setProperty(1000, root.data(), int32_t(root.size()));
    sequence.sequencer->setProperty(1003, "Mine", 4);
    sendProperty(1001, 1);
    sendProperty(1001, 8);
    sequence.run(1);
    EXPECT_EQ(presetName(), "User B");

    sequence.set(S::StepVelo + 3, 0.75f);
    EXPECT_EQ(presetName(), "Custom");
    sequence.choose(S::Preset, 10);
    sequence.sequencer->idle();
    sequence.run(1);
    EXPECT_EQ(sequence.sequencer->getParameter(S::StepVelo + 3), 0.125f);
    EXPECT_EQ(presetName(), "User B");

    sendProperty(1002, 6);
    sequence.run(1);
    EXPECT_EQ(sequence.sequencer->getParameter(S::StepVelo + 3), 0.5f);
    EXPECT_EQ(presetName(), "Custom");

    sequence.choose(S::Preset, 10);
    sequence.sequencer->setProperty(code("prpr"), nullptr, 0);
    sequence.set(S::StepVelo, 0.1f);
    EXPECT_EQ(presetName(), "User B") << "while a host loads";
}

TEST(SequencerPreset, TakesWhatItUnderstands) {
    const auto preset = SequencerPreset::fromText(
        "Param 0: 0.5\nParam 1: 2\r\nParam 2: -0.5\nParam 3: -1\nParam 4: nan\nParam 178: 0.6\nParam -1: "
        "0.5\n"
        "Param 99999999999: 0.5\nParam 5 0.5\nparam 6: 0.5\n\nParam 7:");
    EXPECT_EQ(preset.values[0], 0.5f);
    EXPECT_EQ(preset.values[1], 1.0f);
    EXPECT_EQ(preset.values[2], 0.0f);
    EXPECT_EQ(std::count(preset.values.begin(), preset.values.end(), SequencerPreset::missing),
              SequencerPreset::size - 3);
    EXPECT_EQ(preset.toText(), "Param 0: 0.500000\nParam 1: 1.000000\nParam 2: 0.000000\n");
}

namespace {

struct StepSequencerInPatch : PatchFixture {
    StepSequencerInPatch() {
        load("<H3Part Type='StepSequencerV2' Children='1'><SeqOn>1</SeqOn></H3Part><H3Part Type='Probe'/>");
    }
};

}  // namespace

TEST_F(StepSequencerInPatch, PlaysWhatIsBelowItUntilItIsMutedOrRemoved) {
    Probe& probe = part(1);
    for (const bool remove : {false, true}) {
        patch->setParameter(PatchParameter::Transpose, 0.0f);
        probe.eventCount = 0;
        probe.events = {};
        send(0x90, 60, 100);
        render();
        ASSERT_EQ(probe.eventCount, 1);
        EXPECT_EQ(probe.lastEvent().kind(), EventKind::NoteOn);
        EXPECT_NE(probe.lastEvent().transpose, 0);
        if (remove)
            patch->removePart(0);
        else
            patch->setPartParameterByIndex(0, PartSwitch::mute, 1.0f);
        render();
        EXPECT_EQ(probe.events[1].kind(), EventKind::NoteOff);
        EXPECT_EQ(probe.events[1].key, 60);

        patch->idle();
        patch->setPartParameterByIndex(0, PartSwitch::mute, 0.0f);
        render();
        render();
    }
}

TEST_F(StepSequencerInPatch, EndsANoteThatStartedWhileItWasMuted) {
    patch->setPartParameterByIndex(0, PartSwitch::mute, 1.0f);
    render();
    send(0x90, 60, 100);
    patch->idle();
    patch->setPartParameterByIndex(0, PartSwitch::mute, 0.0f);
    render();
    part(1).eventCount = 0;
    send(0x90, 60, 100);
    send(0x80, 60, 0);
    EXPECT_EQ(part(1).eventCount, 1);
    EXPECT_EQ(part(1).lastEvent().kind(), EventKind::NoteOff);
}

TEST_F(StepSequencerInPatch, KnowsItsPartsWhenItIsPreparedWhileItIsMuted) {
    patch->setPartParameterByIndex(0, PartSwitch::mute, 1.0f);
    render();
    patch->removePart(1);
    patch->insertPart(1, "<H3Part Type='Probe'/>", true);
    render();
    patch->prepare(nullptr);
    patch->setPartParameterByIndex(0, PartSwitch::mute, 0.0f);
    render();
    send(0xB0, 1, 100);
    EXPECT_EQ(part(1).lastEvent().key, 1);
}

TEST_F(StepSequencerInPatch, LeavesNoNoteInAPartThatItPlaysNoMore) {
    send(0x90, 60, 100);
    render();
    patch->setDescendantCount(0, 0);
    render();
    EXPECT_EQ(part(1).lastEvent().key, 123);
}

using StepSequencerThreads = StepSequencerInPatch;

TEST_F(StepSequencerThreads, TakePresetsAndEditsWhileTheyPlay) {
    const TemporaryFolder folder;
    const std::string root = folder.path("");
    std::atomic<bool> isPlaying = true;
    std::thread audio([&] {
        for (int i = 0; isPlaying; ++i) {
            send(i % 100 < 50 ? 0x90 : 0x80, uint8_t(40 + i % 7), 100);
            render();
        }
    });
    for (int32_t i = 0; i < 300; ++i) {
        kxDSP& sequencer = *patch->getPartDsp(0);
        const int32_t number = i % 8;
        int32_t size = 0;
        sequencer.setProperty(1000, root.data(), int32_t(root.size()));
        sequencer.setProperty(i % 3 ? 1001 : 1002, &number, sizeof number);
        sequencer.getProperty(1101, &size);
        patch->postPartParameter(0, S::Preset, float(i % 17) / 16.0f);
        patch->postPartParameter(0, PartSwitch::mute, i % 20 < 3 ? 1.0f : 0.0f);
        if (i % 10 == 0) patch->removePart(1);
        if (i % 10 == 1) patch->insertPart(1, "<H3Part Type='Probe'/>", true);
        if (i % 50 == 0)
            patch->replacePart(0, "<H3Part Type='StepSequencerV2'><SeqOn>1</SeqOn></H3Part>", true);
        patch->idle();
    }
    isPlaying = false;
    audio.join();
    EXPECT_STREQ(patch->getPartType(0), "StepSequencerV2");
}

TEST_F(StepSequencerInPatch, IsSavedWithItsSequence) {
    patch->setPartParameterByIndex(0, S::Grid, 11.0f / 15.0f);  // the second "3/8"
    patch->setPartParameterByIndex(0, S::NoteA + 5, 0.75f);
    patch->setPartParameterByIndex(0, S::NumSteps, 0.2f);
    const std::string state = patch->getState();
    startOver();
    ASSERT_TRUE(patch->setState(state));
    EXPECT_EQ(patch->getPartParameter(0, S::Grid), 11.0f / 15.0f);
    EXPECT_EQ(patch->getPartParameter(0, S::NoteA + 5), 0.75f);
    EXPECT_EQ(patch->getPartParameter(0, S::NumSteps), 0.2f);
}
