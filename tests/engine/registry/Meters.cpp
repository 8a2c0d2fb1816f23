// What an editor reads from the effects while they play.
#include <gtest/gtest.h>

#include "engine/core/Codes.h"
#include "tests/engine/registry/EveryEffect.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

// A full-scale sine on the left, and one 20 dB lower on the right.
Stereo leaningLeft(double hz) {
    Stereo sound = sineWave(hz, 8192, 1.0f);
    for (float& sample : sound.right) sample *= 0.1f;
    return sound;
}

bool hasMeter(EffectOnBench& effect, uint32_t meter) {
    int32_t size = 0;
    // A null pointer means that the effect has no such property. Its size doesn't matter here.
    return effect->getProperty(meter, &size) != nullptr;
}

}  // namespace

TEST(Meters, OfTheInputShowEachSideAndFallInSilence) {
    for (const char* name : everyEffect()) {
        auto effect = makeEffect(name);
        if (!hasMeter(effect, code("imtl")) || !hasMeter(effect, code("imtr"))) continue;
        effect.render(leaningLeft(1000.0));
        const float left = effect.meter(code("imtl"));
        EXPECT_NEAR(left, 1.0f, 0.02f) << name;
        // The side that is 20 dB lower must read 0.2 lower, so swapped or mixed sides fail.
        EXPECT_NEAR(effect.meter(code("imtr")), 0.8f, 0.02f) << name;
        effect.renderSilence(8192);
        // This reading is thrown away. The one that counts comes after another 8192 silent samples
        // and must be at least 0.05 below the first, such as under 0.95 after 1.0.
        effect.meter(code("imtl"));
        effect.renderSilence(8192);
        EXPECT_LT(effect.meter(code("imtl")), left - 0.05f) << name;
    }
}

TEST(Meters, MoveWithWhatTheyWatch) {
    const std::pair<const char*, uint32_t> cases[] = {
        {"DeEsser", 5},
        {"DeEsserPro", code("envF")},
        {"DeEsserPro", code("rmet")},
        {"Dyn3Compressor", code("iRMt")},
        {"Dyn3Compressor", code("RMmt")},
        {"Dyn3Compressor", code("rmet")},
        {"NoiseGate", code("gmet")},
        {"SoftClipper", code("rmet")},
        {"SynthMulti", code("envF")},
        {"SynthMultiV2", code("omtl")},
        {"Chorus", code("lfo ")},
        {"VintageChorus", code("lfo ")},
        {"Pumper", code("cPos")},
    };
    for (const auto& [name, meter] : cases) {
        auto effect = makeEffect(name);
        effect.renderSilence(8192);
        // The value in silence is the reference for the ten readings below.
        const float before = effect.meter(meter);
        float movement = 0.0f;
        for (int reading = 0; reading < 10; ++reading) {
            effect.render(leaningLeft(10000.0));
            // The largest distance counts, in either direction: some meters fall when the sound
            // comes, and one that swings may be back near its start at a single reading.
            movement = std::max(movement, std::abs(effect.meter(meter) - before));
        }
        // The meter is printed in hexadecimal, in which the four letters of a code can be read as
        // bytes.
        EXPECT_GT(movement, 0.005f) << name << " " << std::hex << meter;
    }
}
