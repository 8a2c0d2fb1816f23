#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

// A note that starts hard and dies away.
Stereo note() {
    Stereo note = sineWave(2500.0, 22050, 0.2f);
    for (size_t i = 0; i < note.size(); ++i)
        note.left[i] = note.right[i] *= float(std::exp(-double(i) / 4000.0));
    return note;
}

struct Energy {
    float attack, end;
};
Energy play(const char* parameter, float value) {
    auto transient = makeEffect("Transient", {{parameter, value}});
    transient.render(Stereo(44100));
    const Stereo output = transient.render(note());
    const std::span samples = output.left;
    return {rmsOf(samples.first(400)), rmsOf(samples.subspan(12000, 4000))};
}

}  // namespace

TEST(Transient, ShapesAttacksAndEndsApart) {
    const Energy plain = play("Attack", 0.5f);
    EXPECT_GT(play("Attack", 1.0f).attack, plain.attack * 1.3f);
    EXPECT_LT(play("Attack", 0.0f).attack, plain.attack * 0.8f);
    EXPECT_GT(play("Sustain", 1.0f).end, plain.end * 1.3f);
    EXPECT_LT(play("Sustain", 0.0f).end, plain.end * 0.8f);
}

TEST(Transient, ChangesNothingInTheMiddleAndLimitsAtFullScale) {
    auto transient = makeEffect("Transient");
    const Stereo input = noiseSignal(4096);
    EXPECT_EQ(transient.render(input).left, input.left);
    transient.set("Output", 1.0f);
    EXPECT_EQ(peakOf(transient.render(noiseSignal(44100)).left), 1.0f);
    EXPECT_LT(transient.meter(code("lmet")), -0.05f);
}

// Its detectors once were tuned differently by the first prepare than by any later one.
TEST(Transient, SoundsTheSameHoweverOftenItWasPrepared) {
    auto once = makeEffect("Transient", {{"Attack", 1.0f}, {"Sustain", 0.0f}});
    auto twice = makeEffect("Transient", {{"Attack", 1.0f}, {"Sustain", 0.0f}});
    twice->prepare(nullptr);
    EXPECT_EQ(once.render(note()).left, twice.render(note()).left);
}
