// Every instrument of the registry through whatever a session may do to it. A new type
// is covered the day it is registered.
#include <gtest/gtest.h>

#include <random>

#include "engine/core/Noise.h"
#include "engine/registry/DspRegistry.h"
#include "engine/voices/H3DREXVoiceManagedInterface.h"
#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

namespace {

std::vector<const char*> instrumentNames() {
    std::vector<const char*> names;
    for (const DspTypeEntry& entry : dspTypeList())
        if (entry.kind == DspKind::Instrument) names.push_back(entry.name);
    return names;
}

class InstrumentTorture : public testing::TestWithParam<const char*> {
protected:
    // Gives 0 to limit - 1. The limit must be at least 1, because the distribution needs a range
    // that isn't empty.
    int32_t below(int32_t limit) { return std::uniform_int_distribution<int32_t>(0, limit - 1)(random); }
    float anywhere() { return std::uniform_real_distribution<float>(0.0f, 1.0f)(random); }

    void play(InstrumentOnBench& bench, int32_t blockSize) {
        // Velocities run from 1 to 127, since MIDI takes a note-on with velocity 0 for a note-off.
        // The last argument goes up to twice the block, so with blocks of 64 it is 0 to 127 and
        // may lie beyond the next block.
        for (int i = below(6); i > 0; --i) bench.noteOn(below(128), 1 + below(127), below(blockSize * 2));
        for (int i = below(6); i > 0; --i) bench.noteOff(below(128), below(blockSize * 2));
        using namespace Controller;
        // Sustain stands here three times, so a third of the draws move the pedal. The number
        // drawn below must match the length of this list.
        constexpr int32_t controllers[] = {modWheel, volume,      expression,          sustain,    sustain,
                                           sustain,  allSoundOff, resetAllControllers, allNotesOff};
        bench.control(controllers[below(9)], below(128));
        bench.bend(24.0f * anywhere() - 12.0f);
        bench.send(H3Event::channelPressure(below(128)));
        bench.send(H3Event::polyPressure(below(128), below(128)));
        // A stopped clock and an absurdly fast one are among the tempos, since code that divides
        // by the tempo or counts beats may break on them.
        constexpr double tempos[] = {120.0, 20.0, 999.0, 0.0, 1e7};
        bench.host.context.setTempo(tempos[below(5)]);
        bench.notify(Transport::jumped | Transport::tempoChanged |
                     (below(2) ? Transport::started : Transport::stopped));
    }
    void turn(InstrumentOnBench& bench, int round) {
        // With no parameters the loop doesn't run, as below(0) would have no valid range. In every
        // third round values are only 0 or 1, because random ones in between hardly ever hit the
        // ends.
        const int32_t count = bench.dsp->getParameterCount(false);
        for (int i = 0; i < 20 && count > 0; ++i)
            bench.setParameter(below(count), round % 3 == 0 ? float(below(2)) : anywhere());
    }

    // GoogleTest makes a new fixture for each test, so each one draws the same sequence from the
    // start.
    std::minstd_rand random{7};
};

void expectSound(const Stereo& sound, const std::string& when) {
    // A failed ASSERT leaves only this function, so a caller that wants to stop has to ask
    // HasFatalFailure. The limit lies far above full scale and catches only a sound that runs
    // away.
    for (const auto* side : {&sound.left, &sound.right}) {
        ASSERT_TRUE(allFinite(*side)) << when;
        ASSERT_LT(peakOf(*side), 1000.0f) << when;
    }
}

}  // namespace

TEST_P(InstrumentTorture, StaysFiniteAndEndsItsNotes) {
    for (const float rate : {11025.0f, 48000.0f, 192000.0f}) {
        for (const int32_t block : {1, 7, 64, 1024}) {
            auto bench = InstrumentOnBench::withContent(GetParam(), rate);
            // The block size has to be in the context before prepare, which is where an instrument
            // can fit its buffers to it.
            bench.host.context.blockSize = block;
            bench.dsp->prepare(&bench.host.context);
            bench.idle();
            const std::string where = std::to_string(int(rate)) + " Hz, blocks of " + std::to_string(block);
            // This note sounds before any parameter is touched, so even an instrument that falls
            // silent under random values has a chance to be heard.
            bench.noteOn(60);
            float loudest = peakOf(bench.render(2048, block).left);  // random values may well silence it
            for (int round = 0; round < 60; ++round) {
                play(bench, block);
                turn(bench, round);
                if (round % 10 == 1) bench.noteOn(60);  // some instruments play only a few keys
                const Stereo sound = bench.render(2048, block);
                expectSound(sound, where + ", round " + std::to_string(round));
                loudest = std::max(loudest, peakOf(sound.left));
                if (HasFatalFailure()) return;
                if (round % 3 == 0) bench.idle();
                // After rounds 19, 39 and 59 the voices are released and the instrument is
                // prepared again in the middle of its life.
                if (round % 20 == 19) {
                    bench.dsp->releaseVoices();
                    bench.dsp->prepare(nullptr);
                }
            }
            EXPECT_GT(loudest, 0.0f) << "nothing played at " << where;
            // Random settings may include a very long release, so the defaults return before the
            // notes are timed.
            for (int32_t index = 0; index < bench.dsp->getParameterCount(false); ++index)
                bench.setParameter(index, bench.dsp->getParameterInfo(index)->defaultValue);
            // The pedal may still be down from the random controllers and would hold notes after
            // their keys are up. The random note-offs missed many keys, so all 128 are let go.
            bench.control(Controller::sustain, 0);
            for (int32_t key = 0; key < 128; ++key) bench.noteOff(key);
            // The notes get up to 40 quarters of a second, ten seconds in all, and the loop ends
            // early once both counts are zero.
            for (int quarter = 0; quarter < 40 && bench.voices() + bench.reportedVoices() > 0; ++quarter) {
                bench.render(size_t(rate) / 4, block);
                bench.idle();
            }
            EXPECT_EQ(bench.reportedVoices(), 0) << "voices never report their end at " << where;
            EXPECT_EQ(bench.voices(), 0) << "notes hang at " << where;
        }
    }
}

TEST_P(InstrumentTorture, EndsItsNotesAfterKeysWereRepeatedAndVoicesStolen) {
    auto bench = InstrumentOnBench::withContent(GetParam());
    bench.idle();
    bench.patch->setParameter(PatchParameter::MaxPoly,
                              PatchParameter::table[PatchParameter::MaxPoly].type->fromStep(2));
    // This is null for an instrument without managed voices, which then goes through the test
    // without stealing.
    auto* const managed = dynamic_cast<H3DREXVoiceManagedInterface*>(bench.dsp);
    for (int32_t round = 0; round < 24; ++round) {
        // Each key is struck twice in a row without a release: 48, 48, 49, 49 and so on up to 59.
        // With so few voices allowed, new notes soon need the place of old ones.
        bench.noteOn(48 + round / 2);
        expectSound(bench.render(512), "round " + std::to_string(round));
        // Rounds 4, 9, 14 and 19 steal, and the flag takes turns between true and false.
        if (managed && round % 5 == 4)
            expectRealtime("stealVoice", [&] { managed->stealVoice(3, round % 2 == 0); });
    }
    bench.control(Controller::allNotesOff, 0);
    for (int quarter = 0; quarter < 40 && bench.voices() + bench.reportedVoices() > 0; ++quarter)
        expectSound(bench.render(12000), "in the release");
    EXPECT_EQ(bench.reportedVoices(), 0);
    EXPECT_EQ(bench.voices(), 0);
}

TEST_P(InstrumentTorture, SoundsLikeANewOneAfterAChangeOfSampleRate) {
    auto used = InstrumentOnBench::withContent(GetParam()),
         fresh = InstrumentOnBench::withContent(GetParam(), 96000.0f);
    // This one was built at the default rate and learns of the new one only now, while the other
    // was built at 96000 Hz. Whatever still depends on the old rate after prepare shows up as a
    // difference.
    used.host.context.setSampleRate(96000.0f);
    Stereo outputs[2];
    for (InstrumentOnBench* bench : {&used, &fresh}) {
        if (bench == &fresh)
            for (int32_t index = 0; index < fresh.dsp->getParameterCount(false); ++index)
                fresh.setParameter(index, fresh.dsp->getParameter(index));
        bench->dsp->prepare(&bench->host.context);
        bench->idle();
        // Both must draw the same noise, so the shared generator is set back before each of them
        // plays.
        setWhiteNoiseState(1);
        for (const int32_t key : {36, 60}) bench->noteOn(key);
        outputs[bench == &fresh] = bench->render(48000);
    }
    // The samples are compared exactly, without a tolerance, over half a second at 96000 Hz.
    EXPECT_TRUE(outputs[0].left == outputs[1].left && outputs[0].right == outputs[1].right);
}

// With no instrument in the registry the list of values is empty, and GoogleTest would count a
// suite without instances as a failure.
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(InstrumentTorture);
INSTANTIATE_TEST_SUITE_P(Instruments, InstrumentTorture, testing::ValuesIn(instrumentNames()),
                         [](const auto& name) { return std::string(name.param); });
