/*
 * Uses an instrument that writes a diary of the calls its base class makes, and compares that text
 * with the expected order. A block is cut into slices at the events due within it: render up to an
 * event, play it, go on rendering, then finish once for the whole block. Events beyond the block
 * stay queued with their offsets reduced, and stale settings are read before the next event or
 * slice.
 */
#include "engine/voices/Instrument.h"

#include <gtest/gtest.h>

#include <string>

using namespace Zel::H3M;

namespace {

// Records what it is asked for.
class Diary final : public Instrument {
public:
    explicit Diary(H3ProcessContext* context) : Instrument(nullptr, context) {}

    std::string run(int32_t frames) {
        float left[64] = {}, right[64] = {};
        float* outputs[] = {left, right};
        int32_t flags = ProcessFlag::outputSilent;
        process(outputs, outputs, frames, &flags, 0);
        return take();
    }
    std::string take() { return std::exchange(log, {}); }
    using Instrument::markSettingsStale;

    double positionOfLastEvent = 0.0;  // samples

private:
    bool play(const H3Event& event) override {
        EXPECT_EQ(event.offset, 0);
        log += (event.kind() == EventKind::NoteOff ? "off " : "play ") + std::to_string(event.key) + ", ";
        // The context counts in beats, so dividing by beats per sample gives the sample at which
        // the event was played.
        positionOfLastEvent = context->position / context->beatsPerSample;
        return true;
    }
    void render(const AudioSlice& slice) override {
        log += "render " + std::to_string(slice.frames) + ", ";
        EXPECT_EQ(slice.offset, slice.played);
    }
    void finish(const AudioSlice& block) override { log += "finish " + std::to_string(block.frames); }
    void updateSettings() override { log += "settings, "; }

    std::string log;
};

H3Event event(int32_t number, int32_t offset) {
    return H3Event::controller(number, 0, offset);
}

struct Instruments : testing::Test {
    Instruments() {
        context.setSampleRate(48000.0f);
        // Gets the first block over with, and run empties the log, so each test starts with a
        // blank diary.
        diary.run(1);
    }
    H3ProcessContext context;
    Diary diary{&context};
};

}  // namespace

TEST_F(Instruments, PlayEventsAtTheirSampleAndInTheirOrder) {
    // The block in the fixture's constructor has already moved the position on.
    context.position = 0.0;
    diary.handleEvent(event(2, 100));
    diary.handleEvent(event(1, 10));
    diary.handleEvent(event(3, 100));
    EXPECT_EQ(diary.run(64), "render 10, play 1, render 54, finish 64");
    EXPECT_NEAR(diary.positionOfLastEvent, 10.0, 1e-6);
    EXPECT_DOUBLE_EQ(context.position, 64 * context.beatsPerSample);
    // An empty block renders nothing, does not finish and leaves the waiting events where they
    // are.
    EXPECT_EQ(diary.run(0), "");
    // 100 - 64 = 36 samples remain for events 2 and 3, which share a sample and keep their order
    // of arrival.
    EXPECT_EQ(diary.run(64), "render 36, play 2, play 3, render 28, finish 64");
}

TEST_F(Instruments, PlayAtOnceWhatIsDueUnlessOthersWait) {
    diary.handleEvent(event(1, 0));
    EXPECT_EQ(diary.take(), "play 1, ");
    diary.handleEvent(event(2, 5));
    diary.handleEvent(event(3, 0));
    // Event 3 arrived last but is due first, so it overtakes event 2.
    EXPECT_EQ(diary.run(8), "play 3, render 5, play 2, render 3, finish 8");
}

TEST_F(Instruments, LoseNoEventHoweverManyThereAre) {
    std::string expected;
    for (int32_t i = 0; i < 300; ++i) diary.handleEvent(event(i % 128, 20));
    for (int32_t i = 0; i < 300; ++i) expected += "play " + std::to_string(i % 128) + ", ";
    // Some events may be played early, before the block. The two calls may run in either order:
    // whichever comes first takes the log so far, and the joined text is the same.
    std::string heard = diary.take() + diary.run(64);
    // Where the first slice stands among the events is left open, so its 11 characters are cut out
    // before the comparison.
    heard.erase(heard.find("render 20, "), 11);
    EXPECT_EQ(heard, expected + "render 44, finish 64");
}

TEST_F(Instruments, ForgetWhatWaitsWhenTheyAreReset) {
    diary.handleEvent(event(1, 5));
    diary.releaseVoices();
    diary.handleEvent(event(2, 5));
    diary.prepare(nullptr);
    EXPECT_EQ(diary.run(8), "render 8, finish 8");
}

TEST_F(Instruments, ReadTheirSettingsOnceBeforeTheNextEventOrSlice) {
    diary.markSettingsStale();
    // Marking twice must still lead to a single read.
    diary.markSettingsStale();
    diary.handleEvent(event(1, 0));
    EXPECT_EQ(diary.take(), "settings, play 1, ");
    diary.markSettingsStale();
    EXPECT_EQ(diary.run(8), "settings, render 8, finish 8");
}

TEST_F(Instruments, TakeANoteOnWithoutVelocityForItsEnd) {
    diary.handleEvent(H3Event::noteOn(60, 0));
    // 0x90 is the raw MIDI status of a note-on, and the velocity is left at its default.
    diary.handleEvent({.status = 0x90, .key = 61});
    EXPECT_EQ(diary.take(), "off 60, off 61, ");
}
