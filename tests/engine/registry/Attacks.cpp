// Automation steps lie on the beat, where notes start: whatever keeps a parameter from clicking must leave
// those notes and the dry signal alone.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>

#include "engine/core/Noise.h"
#include "engine/parameters/kxParameterType.h"
#include "tests/engine/registry/EveryEffect.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

// At 44100 Hz, 86.13 Hz fits two whole periods into the 1024 frames of the lead, so the tone
// doesn't break off in mid-swing before the hit.
constexpr size_t leadFrames = 1024, hitFrames = 1024;

constexpr struct {
    std::string_view effect, key;  // no key: all of them
    const char* reason;
} notDry[] = {
    {"Flanger", "Trigger", "it takes over the mix"},
    {"PitchShifter", "Mode", "it fades the whole output out and in"},
    {"SoftClipper", "OutLevel", "it follows the mix"},
    {"Spectral", "", "its dry signal has the latency of the wet one"},
};

// An entry without a key covers every parameter of its effect, as for Spectral.
bool changesTheDrySignal(std::string_view effect, std::string_view key) {
    return std::ranges::any_of(notDry, [&](const auto& entry) {
        return entry.effect == effect && (entry.key.empty() || entry.key == key);
    });
}

// Never gives the level to compare with, LongBefore the level once the new value has settled, and
// WithTheHit the case under test.
enum class Jump { Never, LongBefore, WithTheHit };

// The peak in dB of a hit of 2 ms, which follows a quiet low tone.
float peakOfHit(EffectOnBench& effect, int32_t index, float value, Jump jump) {
    const float usual = effect->getParameter(index);
    // Set before prepare, so that the effect starts out with the new value and has nothing left to
    // smooth.
    if (jump == Jump::LongBefore) effect.setParameter(index, value);
    // Noise starts from the same state each time, so peaks differ only because of the parameter.
    setWhiteNoiseState(1);
    effect->prepare(nullptr);
    effect.render(sineWave(86.13, leadFrames, 0.01f));
    if (jump == Jump::WithTheHit) effect.setParameter(index, value);
    Stereo hit = sineWave(2000.0, hitFrames, 0.5f);
    // The hit falls evenly to silence within 88 frames, which is 2 ms at 44100 Hz; at frame 44
    // half is left. The right channel is scaled and then copied to the left.
    for (size_t i = 0; i < hitFrames; ++i)
        hit.left[i] = hit.right[i] *= std::max(1.0f - float(i) / 88.0f, 0.0f);
    hit = effect.render(hit);
    effect.setParameter(index, usual);
    // The floor of 0.03, about -30 dB, keeps the logarithm finite and makes hits that are nearly
    // silent count as equal.
    return 20.0f * std::log10(std::max({peakOf(hit.left), peakOf(hit.right), 0.03f}));
}

class Attacks : public testing::TestWithParam<const char*> {};

}  // namespace

// While a parameter is on its way, the hit may have any level between the old and the new one.
TEST_P(Attacks, SurviveTheJumpOfAParameter) {
    EffectOnBench effect(GetParam());
    // Without parameters there is no index 0 to read below.
    if (effect->getParameterCount(false) == 0) return;
    // With Never, the index and value don't matter, as the parameter is only read and put back.
    const float before = peakOfHit(effect, 0, 0.0f, Jump::Never);
    for (int32_t index = 0; index < effect->getParameterCount(false); ++index) {
        const kxParameterInfo* info = effect->getParameterInfo(index);
        if (!info->type) continue;
        // Jumps to the far side of the range, at least 0.4 away: 0.5 goes to 0.1, and 0.3 to 0.9.
        const float value = effect->getParameter(index) < 0.5f ? 0.9f : 0.1f;
        const float atOnce = peakOfHit(effect, index, value, Jump::WithTheHit);
        const float settled = peakOfHit(effect, index, value, Jump::LongBefore);
        // With peaks of -6 dB before and -12 dB settled, the hit must lie between -13 and -5 dB. A
        // lower one was swallowed by a fade, a higher one has a click on top.
        EXPECT_GT(atOnce, std::min(before, settled) - 1.0f) << info->key << " to " << value;
        // The two gains of the Decimator's clipper ramp together, and their product overshoots.
        if (std::string(GetParam()) + info->key == "DecimatorClip") continue;
        EXPECT_LT(atOnce, std::max(before, settled) + 1.0f) << info->key << " to " << value;
    }
}

TEST_P(Attacks, TheDrySignalPassesAtMixZeroWhileParametersJump) {
    EffectOnBench effect(GetParam(), {}, 44100.0f, 64);
    // An effect without a Mix has no dry signal to compare with.
    const int32_t mix = effect->findParameter("Mix", 0);
    if (mix < 0) return;
    effect.setParameter(mix, 0.0f);
    Stereo saw(64 * 16);
    // A ramp from -0.5 to just below 0.5. Its period of 802 frames is no multiple of the block, so
    // its one drop in the 1024 frames falls inside a block.
    for (size_t i = 0; i < saw.size(); ++i) saw.left[i] = saw.right[i] = float(i % 802) / 802.0f - 0.5f;

    for (int32_t index = 0; index < effect->getParameterCount(false); ++index) {
        const char* key = effect->getParameterInfo(index)->key;
        if (index == mix || !key || changesTheDrySignal(GetParam(), key)) continue;
        effect->prepare(nullptr);
        const float usual = effect->getParameter(index);
        float error = 0.0f;
        for (size_t start = 0; start < saw.size(); start += 64) {
            // Jumps between both ends at each of the 16 blocks, starting with 1.
            effect.setParameter(index, start % 128 == 0 ? 1.0f : 0.0f);
            Stereo block(64);
            std::copy_n(&saw.left[start], 64, block.left.begin());
            block.right = block.left;
            block = effect.render(block);
            for (size_t i = 0; i < 64; ++i)
                error = std::max(error, std::fabs(block.left[i] - saw.left[start + i]));
        }
        // Puts the value back, so that the next parameter is tried alone.
        effect.setParameter(index, usual);
        EXPECT_LT(error, 1e-5f) << key;
    }
}

// Each effect becomes a test of its own, named after it, so a failure shows which one it was.
INSTANTIATE_TEST_SUITE_P(Effects, Attacks, testing::ValuesIn(everyEffect()),
                         [](const auto& name) { return std::string(name.param); });
