// Every effect of the registry through whatever a session may do to it. A new type
// is covered the day it is registered.
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <random>
#include <span>
#include <thread>

#include "engine/core/Log.h"
#include "engine/core/Noise.h"
#include "engine/parameters/kxParameterType.h"
#include "engine/registry/DspRegistry.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

constexpr std::string_view addToTheSoundThatIsThere[] = {"AudioInput", "ConvolutionLeslie", "Metronome",
                                                         "Oscilloscope", "SurroundTester"};
// For this one EndsItsTailAndForgetsNaNsWhenReset expects the opposite, that tailIsOver() is still
// false.
constexpr std::string_view neverFallSilent[] = {"SurroundTester"};

bool contains(std::span<const std::string_view> effects, std::string_view effect) {
    return std::ranges::find(effects, effect) != effects.end();
}

// The input stays below -6 dB, and no effect makes it louder than +40 dB but those that are there for it.
float loudestOf(std::string_view effect) {
    // Levels are absolute sample values, not gains. For ParametricEQ, 4 * 18 + 20 = 92 dB is a
    // factor of about 39800, which turns an input of 0.5 into about 19900, just below 2e4.
    constexpr struct {
        std::string_view name;
        float level;
    } louder[] = {
        {"ParametricEQ", 2e4f},  // four bands of 18 dB that can overlap, and 20 dB behind them
        {"SurroundParametricEQ", 2e4f},
        {"Vocoder", 1e3f},       // up to 54 dB for highs that are both in the voice and the carrier
        {"SynthMultiV2", 1e3f},  // four bands of 15 dB that can overlap, and 21 dB before them
        {"ThreeBandEQ", 1e3f},   // three bands of 15 dB and 20 dB behind them
        {"Vinyl", 1e3f},         // its drive squares what a resonance has raised
    };
    for (const auto& [name, level] : louder)
        if (name == effect) return level;
    return 100.0f;
}

std::vector<const char*> effectNames() {
    std::vector<const char*> names;
    for (const DspTypeEntry& entry : dspTypeList())
        if ((entry.kind == DspKind::Effect || entry.kind == DspKind::EventEffect) &&
            std::string_view(entry.name) != "H3Part")
            names.push_back(entry.name);
    return names;
}

// The first character goes to the highest byte, so "imtl" becomes 0x696D746C. Four characters are
// read without looking for an end, so the text must not be shorter.
uint32_t codeOf(const char* text) {
    return uint32_t(text[0]) << 24 | uint32_t(text[1]) << 16 | uint32_t(text[2]) << 8 | uint32_t(text[3]);
}

// gtest makes a new fixture for each test and effect, so nothing carries over but globals such as
// the white noise state, which the comparing tests set themselves. Debug text is dropped while a
// test runs.
class Torture : public testing::TestWithParam<const char*> {
protected:
    Torture() {
        h3SetDebugSink([](const char*) {});
    }
    ~Torture() override { h3SetDebugSink(nullptr); }

    void expectSound(const Surround& output, const std::string& when) const;
    void shake(EffectOnBench& effect, std::minstd_rand& random, int rounds, const std::string& where) const;

private:
    const float loudest = loudestOf(GetParam());
};
class TortureThreads : public Torture {};

void Torture::expectSound(const Surround& output, const std::string& when) const {
    for (const std::vector<float>& channel : output) {
        for (const float sample : channel) {
            // A failed ASSERT leaves only this method, at the first bad sample, so a broken block
            // is reported once and not for each sample. Callers that go on afterwards have to ask
            // HasFatalFailure().
            ASSERT_TRUE(std::isfinite(sample)) << when;
            ASSERT_LT(std::fabs(sample), loudest) << when;
        }
    }
}

// Steps through extremes and random values of all parameters while noise runs through the effect, with pauses
// at random.
void Torture::shake(EffectOnBench& effect, std::minstd_rand& random, int rounds,
                    const std::string& where) const {
    std::uniform_real_distribution<float> anywhere(0.0f, 1.0f);
    // At 1e7 beats per minute a beat lasts 6 microseconds, about 0.3 samples at 48 kHz, and the
    // same rounds have the shortest bar, an eighth of a beat.
    constexpr double tempos[] = {120.0, 20.0, 999.0, 0.0, 1e7};
    const int32_t count = effect->getParameterCount(false);
    for (int round = 0; round < rounds; ++round) {
        const int way = round % 4;
        for (int32_t index = 0; index < count; ++index)
            effect.setParameter(index, way == 0 ? 0.0f : way == 1 ? 1.0f : anywhere(random));
        effect.context.setTempo(tempos[round % 5]);
        effect.context.beatsPerBar = round % 5 == 4 ? 0.125 : 4.0;
        effect.context.position = round % 3 == 2 ? -8.0 : double(anywhere(random)) * 1000.0;
        effect.context.playing = round % 2;
        // The context is filled in before this call, so that the effect finds the new tempo, bar
        // and position when it is told of the change.
        effect.notify(Transport::jumped | Transport::tempoChanged | Transport::meterChanged, 1.0);
        // 5 * round is taken modulo 60 first, so keys run from 36 to 91 in steps of 5. A round
        // releases the key of the one before: round 2 starts 46 and ends 41. Round 0 releases 31,
        // which was never started, and every fourth round sends allNotesOff instead.
        effect.send(H3Event::noteOn(36 + 5 * round % 60, 100));
        effect.send(round % 4 == 3 ? H3Event::controller(Controller::allNotesOff)
                                   : H3Event::noteOff(36 + 5 * (round - 1) % 60));
        // Eight blocks, but at most 4096 frames: 8 frames for blocks of 1, one block for blocks of
        // 4096.
        const size_t frames = size_t(std::min(effect.context.blockSize * 8, 4096));
        const std::string when = where + ", round " + std::to_string(round);
        expectSound(effect.render(surroundNoise(frames, 0.5f, uint32_t(round + 1))), when);
        if (random() % 4 == 0) {  // a pause, sometimes so long that the effect rests
            expectSound(effect.render(surroundNoise(frames, 0.0f)), when + " in a pause");
            for (auto blocks = random() % 40; blocks > 0; --blocks) effect.tailIsOver();
        }
        if (round % 8 == 7) effect->prepare(nullptr);
        effect->idle();
        if (HasFatalFailure()) return;
    }
}

}  // namespace

TEST_P(Torture, StaysFiniteAtEveryRateBlockAndSetting) {
    // The fixed seed makes failures repeatable. The generator runs on through all rates and block
    // sizes, so the combinations get different values.
    std::minstd_rand random(7);
    for (const float rate : {22050.0f, 44100.0f, 48000.0f, 192000.0f, 11025.0f}) {
        for (const int32_t block : {1, 7, 64, 512, 4096}) {
            EffectOnBench effect(GetParam(), {}, rate, block);
            shake(effect, random, block < 64 ? 8 : 24,
                  std::to_string(int(rate)) + " Hz, blocks of " + std::to_string(block));
            if (HasFatalFailure()) return;
        }
    }
}

// In a call, headsets play at 8 or 16 kHz. These filters' highest frequencies are far above Nyquist then.
TEST(LowSampleRates, LeaveFiltersStable) {
    const auto expectStable = [](std::string_view effect, EffectOnBench::Settings settings) {
        for (const float rate : {8000.0f, 11025.0f, 16000.0f}) {
            EffectOnBench bench(effect, settings, rate);
            EXPECT_LT(peakOf(bench.render(noiseSignal(16384)).left), 100.0f) << effect << ", " << rate;
        }
    };
    expectStable("AmpSimulator", {{"CabModel", 0.0f}, {"MidFreq", 1.0f}, {"Treble", 1.0f}});
    expectStable("FuzzWah", {{"MinFreq", 1.0f}, {"MaxFreq", 1.0f}, {"MinReso", 0.0f}, {"MaxReso", 0.0f}});
    expectStable("GraphicEQ", {});
    expectStable("SynthMultiV2", {{"EQOn", 1.0f}, {"EQLowGain", 0.0f}, {"EQLowFreq", 1.0f}});
    expectStable("ThreeBandEQ", {{"HighGain", 0.0f}, {"HighFreq", 1.0f}});
    expectStable("Vinyl", {{"Tone", 1.0f}});
}

TEST_P(Torture, SoundsTheSameInPlaceAndFromBufferToBuffer) {
    if (contains(addToTheSoundThatIsThere, GetParam())) GTEST_SKIP() << "it adds to what is in the output";
    // The input never gets this loud, so a channel that is still full of it was not written.
    constexpr float untouched = 9.0f;
    Surround inPlace = surroundNoise(4096), separate;
    separate.fill(std::vector<float>(4096, untouched));
    for (Surround* output : {&inPlace, &separate}) {
        // Both runs need the same start. The white noise state lies outside the effect, so it is
        // set again before each one is constructed, and inPlace and input have to begin with the
        // same noise.
        setWhiteNoiseState(1);
        EffectOnBench effect(GetParam());
        Surround input = surroundNoise(4096);
        for (size_t start = 0; start < 4096; start += 512) {
            ChannelBuffers in(output == &inPlace ? inPlace : input, start, 512), out(*output, start, 512);
            int32_t flags = ProcessFlag::sixChannels;
            effect->process(in, out, 512, &flags, 0);
        }
    }
    for (size_t channel = 0; channel < separate.size(); ++channel) {
        // Channels 0 and 1 are always compared. Another one counts only if the effect wrote to it,
        // because an unwritten channel holds the input in one run and 9 in the other.
        const bool isUsed = channel < 2 || separate[channel] != std::vector<float>(4096, untouched);
        EXPECT_TRUE(!isUsed || inPlace[channel] == separate[channel]) << "channel " << channel;
    }
}

TEST_P(Torture, ResetsWhenPreparedAgain) {
    if (GetParam() == std::string_view("Vinyl")) GTEST_SKIP() << "the next pop sounds like the last one";
    EffectOnBench effect(GetParam()), fresh(GetParam());
    effect.render(noiseSignal(22050));
    effect->prepare(nullptr);
    Stereo outputs[2];
    for (EffectOnBench* bench : {&effect, &fresh}) {
        bench->context.position = 0.0;
        setWhiteNoiseState(1);
        outputs[bench == &fresh] = bench->render(noiseSignal(22050));
    }
    EXPECT_TRUE(outputs[0].left == outputs[1].left && outputs[0].right == outputs[1].right);
}

// A DAW changes the rate of a plug-in that is open. Whatever depends on it is derived again from the
// parameters.
TEST_P(Torture, SoundsLikeANewOneAfterAChangeOfSampleRate) {
    EffectOnBench effect(GetParam()), fresh(GetParam(), {}, 96000.0f);
    effect.context.setSampleRate(96000.0f);
    Stereo outputs[2];
    for (EffectOnBench* bench : {&effect, &fresh}) {
        // Writing each parameter's own value back makes the new effect derive its state from the
        // parameters too, as the other one has to after the change. What its constructor set up
        // could differ in the last bits.
        if (bench == &fresh)
            for (int32_t index = 0; index < fresh->getParameterCount(true); ++index)
                fresh.setParameter(index, fresh->getParameter(index));
        setWhiteNoiseState(1);  // records begin anywhere in their turn
        (*bench)->prepare(&bench->context);
        outputs[bench == &fresh] = bench->render(noiseSignal(22050));
    }
    EXPECT_TRUE(outputs[0].left == outputs[1].left && outputs[0].right == outputs[1].right);
}

TEST_P(Torture, EndsItsTailAndForgetsNaNsWhenReset) {
    EffectOnBench effect(GetParam());
    effect.render(noiseSignal(8192));
    const bool ends = !contains(neverFallSilent, GetParam());
    // The limit is 44100 * 60 / 512 = 5167 blocks, a minute at 44.1 kHz. For an effect that never
    // falls silent the loop is not entered.
    int blocks = 0;
    while (ends && !effect.tailIsOver() && blocks < 44100 * 60 / 512) ++blocks;
    // tailIsOver() is called once more here, so a tail that has ended must also stay ended.
    EXPECT_EQ(effect.tailIsOver(), ends) << "still sounding after a minute of silence";

    Surround garbage;
    garbage.fill(std::vector<float>(512, NAN));
    effect.render(garbage);
    effect->prepare(nullptr);
    expectSound(effect.render(surroundNoise(4096)), "after NaNs and a reset");

    int32_t flags = 0;
    // With no frames and null channels, the effect must not follow a pointer before it has looked
    // at the frame count. Returning without a crash is all that is asked.
    float* nothing[8] = {};
    effect->process(nothing, nothing, 0, &flags, 0);
}

// An editor reads values, texts, meters and curves all the time.
TEST_P(TortureThreads, PlaysWhileAnEditorReads) {
    EffectOnBench effect(GetParam());
    std::atomic<bool> playing = true;
    std::thread editor([&] {
        constexpr const char* meters[] = {"imtl", "imtr", "omtl", "omtr", "iRMt",
                                          "RMmt", "rmet", "lmet", "gmet", "envF"};
        // The condition comes last so that the editor reads at least once, even if playing ends
        // before this thread starts.
        do {
            int32_t size = 0;
            for (uint32_t property = 0; property < 32; ++property) effect->getProperty(property, &size);
            for (const char* meter : meters) effect->getProperty(codeOf(meter), &size);
            for (int32_t index = 0; index < effect->getParameterCount(true); ++index) {
                const kxParameterType* type = effect->getParameterInfo(index)->type;
                if (type) type->formatText(effect->getParameter(index));
            }
        } while (playing);
    });
    std::minstd_rand random(3);
    std::uniform_real_distribution<float> anywhere(0.0f, 1.0f);
    for (int round = 0; round < 16; ++round) {
        for (int32_t index = 0; index < effect->getParameterCount(false); ++index)
            effect.setParameter(index, anywhere(random));
        effect.render(noiseSignal(2048));
    }
    // The flag has to fall before join(), which would otherwise wait for ever, and the thread must
    // be joined before effect is destroyed, as it holds a reference to it.
    playing = false;
    editor.join();
}

// gtest reports a parameterized suite that gets no tests as a failure. These two lines make it
// accept an empty list from effectNames().
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(Torture);
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(TortureThreads);
const auto nameOf = [](const auto& name) { return std::string(name.param); };
// gtest calls effectNames() when it is initialized, not during static initialization, so types
// that are registered by then are included.
INSTANTIATE_TEST_SUITE_P(Effects, Torture, testing::ValuesIn(effectNames()), nameOf);
INSTANTIATE_TEST_SUITE_P(Effects, TortureThreads, testing::ValuesIn(effectNames()), nameOf);
