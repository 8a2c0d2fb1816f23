#include "engine/instruments/classic/TestSynth.h"

#include <gtest/gtest.h>

#include "tests/support/Signals.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

struct TestSynthInPatch : testing::Test {
    TestSynthInPatch() : patch(host.addPatch(R"(<H3Patch><H3Part Type="TestSynth"/></H3Patch>)")) {
        synth = patch->getPartDsp(0);
    }
    float play(int32_t frames = 1000) {
        Stereo sound(frames);
        host.render(sound.left.data(), sound.right.data(), frames);
        return peakOf(std::span(sound.left).last(200));
    }
    int32_t voices() { return patch->getVoices().getVoiceCount(); }

    EngineHost host;
    H3Patch* patch;
    kxDSP* synth = nullptr;
};

}  // namespace

TEST_F(TestSynthInPatch, HoldsItsNotesUntilTheyEnd) {
    play();
    for (const H3Event end : {H3Event{0x20, 60}, H3Event{0x80, 60}, H3Event{0x90, 60, 0}, H3Event{0x40, 123},
                              H3Event{0xB0, 120}}) {
        EXPECT_TRUE(synth->handleEvent({0x10, 60, 100}));
        EXPECT_GT(play(), 0.38f);
        EXPECT_TRUE(synth->handleEvent({0x20, 61}));
        EXPECT_TRUE(synth->handleEvent({0x40, 1, 127}));
        EXPECT_GT(play(), 0.38f);
        EXPECT_TRUE(synth->handleEvent(end));
        EXPECT_LT(play(), 0.001f) << int(end.status);
        play();
        EXPECT_EQ(voices(), 0);
    }
    EXPECT_FALSE(synth->handleEvent({0x11, 60, 100})) << "another channel";
    EXPECT_FALSE(synth->handleEvent({0x50, 60}));
}

TEST_F(TestSynthInPatch, StaysWithinBoundsHoweverHighTheNote) {
    synth->handleEvent({.status = 0x10, .key = 127, .velocity = 100, .transpose = 84});
    EXPECT_LE(play(), 0.4f);
}

TEST_F(TestSynthInPatch, CountsItsBlocks) {
    for (int i = 0; i < 3; ++i) play(200);
    int32_t size = 0;
    EXPECT_EQ(*static_cast<const int32_t*>(synth->getProperty(TestSynth::renderedBlocks, &size)), 3);
    EXPECT_EQ(size, 4);
}
