#include <gtest/gtest.h>

#include <cmath>

#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"
#include "engine/effects/common/Seam.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

class Plain : public H3Effect {
public:
    using H3Effect::H3Effect;
    void render(float**, float**, int32_t, int32_t*, int32_t) override { sounds = true; }
    void rest(int32_t) override { sounds = false; }
    bool sounds = false;
};

}  // namespace

TEST(Effect, SoundsOnForItsTailAfterTheInputFellSilent) {
    H3ProcessContext context;
    context.blockSize = 512;
    Plain effect(nullptr, &context);
    int32_t flags = 0;
    effect.process(nullptr, nullptr, 512, &flags, 0);
    EXPECT_TRUE(effect.sounds);
    flags = ProcessFlag::inputSilent;
    int blocks = -1;
    for (; effect.sounds; ++blocks) effect.process(nullptr, nullptr, 512, &flags, 0);
    EXPECT_EQ(blocks, 18);
    EXPECT_TRUE(flags & ProcessFlag::outputSilent);
}

TEST(Effect, ScalesItsMeters) {
    EXPECT_FLOAT_EQ(H3Effect::gainToMeter(0.1f), 0.8f);
    EXPECT_EQ(H3Effect::gainToMeter(0.0f), 0.0f);
    PeakMeter meter;
    meter.add(1.0f);
    int32_t size = 0;
    EXPECT_FLOAT_EQ(*meter.read(&size), 1.0f);
    EXPECT_NEAR(*meter.read(&size), 0.93979f, 1e-5f);
}

TEST(RmsWindow, IsNeverNegativeAfterALoudPassage) {
    RmsWindow window;
    window.prepare(44100.0f);
    for (int i = 0; i < 40000; ++i) window.add(0.3f);
    EXPECT_NEAR(std::sqrt(window.add(0.3f)), 0.3f, 1e-5f);
    for (int i = 0; i < 40000; ++i) EXPECT_GE(window.add(1e-5f), 0.0f);
}

TEST(Seam, JoinsTwoSoundsWithoutAStepAndWithoutAPeak) {
    Seam seam;
    seam.prepare(44100.0f);
    float last = 0.0f;
    for (int i = 0; i < 2048; ++i) {
        if (i == 1024 || i == 1040) seam.cut();
        const float x = std::sin(float(i) * (i < 1024 ? 0.03f : i < 1040 ? 0.05f : 0.04f));
        const float y = seam.apply(x);
        EXPECT_LE(std::fabs(y), 1.0f) << i;
        EXPECT_NEAR(y, last, 0.08f) << i;
        last = y;
    }
    EXPECT_EQ(seam.apply(0.5f), 0.5f);
}

TEST(Seam, LeavesAnOnsetAlone) {
    Seam seam;
    seam.prepare(44100.0f);
    for (int i = 0; i < 1000; ++i) seam.apply(0.01f * std::sin(0.03f * float(i)));
    seam.cut();
    EXPECT_NEAR(seam.apply(0.5f), 0.5f, 0.021f);
}

TEST(Effect, NotifiesItsObserverOfDependentParameters) {
    struct Recorder : kxObserver {
        std::string keys;
        int32_t notify(kxDSP* sender, int32_t code, int32_t index, float, void*, int32_t) override {
            if (code == ObserverCode::parameterChanged)
                keys.append(sender->getParameterInfo(index)->key).append(" ");
            return 0;
        }
    };
    const char* const cases[][3] = {{"KillEQ", "Low", "Low LowGain "},
                                    {"KillEQ", "Output", "Output LowGain MidGain HighGain "},
                                    {"KillEQ", "FreqOffset", "FreqOffset LowFreq HighFreq "},
                                    {"StereoWidth", "Width", "Width Low Mid High "}};
    for (const auto& [type, key, expected] : cases) {
        EffectOnBench effect(type);
        auto recorder = std::make_unique<Recorder>();
        const std::string& keys = recorder->keys;
        effect->setObserver(std::move(recorder));
        effect->setParameter(effect->findParameter(key, 0), 1.0f);
        EXPECT_EQ(keys, expected);
    }
}
