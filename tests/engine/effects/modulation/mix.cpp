#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

TEST(ModulationEffects, LeaveTheSoundAloneWithoutMix) {
    for (const char* type :
         {"Chorus", "MultiChorus", "Ensemble", "Phaser", "VintagePhaser", "Flanger", "VintageFlanger",
          "TalkBox", "DimensionChorus", "VintageChorus", "RotarySpeaker"}) {
        auto effect = makeEffect(type, {{"Mix", 0.0f}});
        const Stereo input = noiseSignal(4096);
        const Stereo output = effect.render(input);
        for (size_t i = 0; i < input.size(); ++i) {
            ASSERT_NEAR(output.left[i], input.left[i], 2e-6f) << type;
            ASSERT_NEAR(output.right[i], input.right[i], 2e-6f) << type;
        }
    }
}
