// Every knob and switch of every effect, moved in one go while a low sound plays.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <string_view>

#include "engine/core/Noise.h"
#include "engine/parameters/kxParameterType.h"
#include "tests/engine/registry/EveryEffect.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

// Renders and the ranges given to highestJump are counted in multiples of this length, so the two
// have to change together.
constexpr size_t block = 512;

constexpr struct {
    std::string_view effect;
    const char* reason;
} excepted[] = {
    {"GrainCloud", "its grains play again what changed in the feedback"},
    {"Metronome", "it clicks for a living"},
    {"SurroundTester", "it plays noise"},
    {"TranceGate", "its gate opens as fast as it is told to"},
    {"VintageFilter", "it rings when it is thrown open"},
    {"Vinyl", "it crackles"},
    {"VinylNoise", "it crackles"},
};

class LowSound {
public:
    Stereo next(size_t frames) {
        Stereo sound(frames);
        // The time runs on from call to call, so consecutive pieces join without a seam. If it
        // began at zero each time, the test would find a jump of its own making at every join.
        for (size_t i = 0; i < frames; ++i, ++time) {
            const double turn = 2.0 * std::numbers::pi * double(time) / 44100.0;
            // The sound swells over 4410 samples, a tenth of a second at 44100 Hz, so its start is
            // no click either.
            const double fadeIn = std::min(double(time) / 4410.0, 1.0);
            sound.left[i] = float(fadeIn * 0.2 * (std::sin(110.0 * turn) + std::sin(277.0 * turn)));
            sound.right[i] = float(fadeIn * 0.2 * (std::sin(110.0 * turn) + std::sin(440.0 * turn)));
        }
        return sound;
    }

private:
    size_t time = 0;
};

// The height of the highest jump from one sample to the next, as far as a smooth low sound doesn't explain
// it.
float highestJump(const std::vector<float>& x, size_t begin, size_t end) {
    // The fourth difference of a slow sine is almost nothing: at 440 Hz it is about 0.000015 of
    // the amplitude. A sudden step stays visible in it.
    float highest = 0.0f;
    // Each result looks back four samples, so the first four of a vector can't be judged
    // themselves. A caller who cares about a seam must put four earlier samples in front.
    for (size_t i = std::max<size_t>(begin, 4); i < end; ++i)
        highest = std::max(highest,
                           std::fabs(x[i] - 4.0f * x[i - 1] + 6.0f * x[i - 2] - 4.0f * x[i - 3] + x[i - 4]));
    // A step of height 1 gives the differences 1, -3, 3, -1, so a third of the largest is the
    // height of the step.
    return highest / 3.0f;
}

class Clicks : public testing::TestWithParam<const char*> {};

}  // namespace

TEST_P(Clicks, DontComeFromKnobsAndSwitches) {
    for (const auto& [name, reason] : excepted)
        if (name == GetParam()) GTEST_SKIP() << reason;
    // The noise generator keeps its state between tests, so a fixed start makes each effect's run
    // repeatable.
    setWhiteNoiseState(1);
    EffectOnBench effect(GetParam());
    LowSound sound;
    Stereo previous = effect.render(sound.next(20 * block));
    float before = 0.0f;
    for (int32_t index = 0; index < effect->getParameterCount(false); ++index) {
        const kxParameterInfo* info = effect->getParameterInfo(index);
        if (!info->type) continue;
        const float usual = effect->getParameter(index);
        // Both ends are visited before the usual value, which leaves the parameter as it was found
        // before the next one is tried.
        for (const float value : {1.0f, 0.0f, usual}) {
            effect.setParameter(index, value);
            Stereo output = effect.render(sound.next(8 * block));
            // A switch clicks between two blocks.
            output.left.insert(output.left.begin(), previous.left.end() - 4, previous.left.end());
            output.right.insert(output.right.begin(), previous.right.end() - 4, previous.right.end());
            // The last four samples are now in front of the new ones, so highestJump starts at the
            // first sample after the change. Only the end of this copy is used in the next turn.
            previous = output;
            for (const auto* side : {&output.left, &output.right}) {
                // The second half of the output, and that of the output before the change, tell
                // how rough the effect is at rest. An effect that makes harsh sounds anyway gets
                // more room: with a rest of 0.01 the limit is 0.08.
                const float rest = std::max(before, highestJump(*side, 4 * block, 8 * block));
                EXPECT_LT(highestJump(*side, 0, 4 * block), 0.06f + 2.0f * rest)
                    << info->key << " to " << value;
            }
            before = std::max(highestJump(output.left, 4 * block, 8 * block),
                              highestJump(output.right, 4 * block, 8 * block));
        }
    }
}

// Under a held bass, which hides nothing.
TEST(HeldBass, DoesNotClickWhenItsEffectIsChanged) {
    const struct {
        const char *effect, *key;
        float from, to;
        EffectOnBench::Settings settings = {};
    } cases[] = {
        {"AmpSimulator", "Bass", 0.0f, 1.0f},
        {"ParametricEQ", "LowCutFreq", 0.2f, 0.5f, {{"LowCutIn", 1.0f}, {"LowCutType", 0.0f}}},
        {"ParametricEQ", "HighCutFreq", 0.1f, 0.3f, {{"HighCutIn", 1.0f}, {"HighCutType", 0.0f}}},
        {"Phaser", "Poles", 0.0f, 1.0f},
        {"Phaser", "Poles", 0.33f, 0.67f},
        {"VintagePhaser", "Model", 0.0f, 1.0f},
        {"VintagePhaser", "Model", 0.67f, 1.0f},
    };
    // A period of 55 Hz lasts about 801.8 samples, so 8192 samples are about 10.22 periods and
    // each change comes about a fifth of a period later in the wave than the last.
    constexpr size_t rounds = 20, length = 8192;  // the changes meet the wave at many phases
    for (const auto& [type, key, from, to, settings] : cases) {
        EffectOnBench effect(type, settings, 44100.0f, 64);
        const Stereo bass = sineWave(55.0, rounds * length, 0.5f);
        std::vector<float> sound;
        for (size_t round = 0; round < rounds; ++round) {
            effect.set(key, round % 2 == 0 ? from : to);
            const auto start = bass.left.begin() + ptrdiff_t(round * length);
            Stereo part;
            part.left.assign(start, start + length);
            part.right = part.left;
            part = effect.render(part);
            sound.insert(sound.end(), part.left.begin(), part.left.end());
        }
        // The first round is left out, since it holds the start of the sound. The change to the
        // second value comes right at this beginning, and the pieces are joined, so the jumps
        // between rounds count.
        EXPECT_LT(highestJump(sound, length, sound.size()), 0.003f) << type << ", " << key;
    }
}

INSTANTIATE_TEST_SUITE_P(Effects, Clicks, testing::ValuesIn(everyEffect()),
                         [](const auto& name) { return std::string(name.param); });
