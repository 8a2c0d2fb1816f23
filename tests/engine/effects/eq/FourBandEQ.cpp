#include "engine/effects/eq/FourBandEQ.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

#include "engine/core/Codes.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/Response.h"

using namespace Zel::H3M;

namespace {

struct Bench {
    explicit Bench(std::vector<std::pair<int32_t, float>> settings, float sampleRate = 48000.0f) {
        context.setSampleRate(sampleRate);
        context.blockSize = 512;
        eq.prepare(&context);
        eq.setParameter(FourBandEQ::LowCut, 0.0f);
        eq.setParameter(FourBandEQ::HighCut, 1.0f);
        for (const auto& [index, value] : settings) eq.setParameter(index, value);
        eq.prepare(nullptr);
    }
    int32_t process(float* left, float* right, int32_t frames, int32_t flags = 0) {
        float* buffers[] = {left, right};
        RealtimeGuard guard;
        eq.process(buffers, buffers, frames, &flags, 0);
        EXPECT_EQ(guard.violations(), 0);
        return flags;
    }
    double gainInDbAt(double hz) {
        return inDb(gainAt(hz / context.sampleRate, [&](float x) {
            float right = x;
            process(&x, &right, 1);
            return x;
        }));
    }

    H3ProcessContext context;
    kxDSP_Parent owner;
    FourBandEQ eq{&owner, &context};
};

}  // namespace

TEST(FourBandEQ, BandsReachTheirGains) {
    const struct {
        const char* name;
        std::vector<std::pair<int32_t, float>> settings;
        double lowDb, midDb, highDb;  // at 30 Hz, 800 Hz and 15 kHz, where the open high cut takes 1 dB
    } cases[] = {
        {"flat", {}, -0.5, 0, -1.0},
        {"low boost", {{FourBandEQ::LowGain, 1.0f}}, 14.5, 2.3, -1.0},
        {"mid boost", {{FourBandEQ::MidGain, 1.0f}}, -0.5, 15, -1.0},
        {"high mid cut", {{FourBandEQ::HiMidGain, 0.0f}}, -0.5, -15, -1.0},
        {"high cut", {{FourBandEQ::HighGain, 0.0f}}, -0.5, -0.7, -16},
        {"output", {{FourBandEQ::Output, 1.0f}}, 19.5, 20, 19},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        Bench bench(test.settings);
        EXPECT_NEAR(bench.gainInDbAt(30), test.lowDb, 1.0);
        EXPECT_NEAR(bench.gainInDbAt(800), test.midDb, 0.5);
        EXPECT_NEAR(bench.gainInDbAt(15000), test.highDb, 1.5);
    }
}

TEST(FourBandEQ, StaysInBoundsWhileEverythingMoves) {
    for (const float sampleRate : {22050.0f, 48000.0f, 192000.0f}) {
        Bench bench({}, sampleRate);
        std::vector<float> left(512), right(512);
        uint32_t noise = 1;
        for (int i = 0; i < 400; ++i) {
            for (int32_t index = 0; index < FourBandEQ::Output; ++index) {
                noise = noise * 1664525u + 1013904223u;
                bench.eq.setParameter(index, noise >> 31 ? 1.0f : 0.0f);
            }
            for (int k = 0; k < 512; ++k) left[k] = right[k] = k % 64 < 32 ? 1.0f : -1.0f;
            bench.process(left.data(), right.data(), 512);
            for (const float y : left) ASSERT_LT(std::abs(y), 200.0f) << sampleRate;
        }
    }
}

TEST(FourBandEQ, RestsAfterItsTail) {
    Bench bench({});
    std::vector<float> left(512, 1.0f), right(512, 1.0f);
    bench.process(left.data(), right.data(), 512);
    int32_t blocks = 0;
    while (!(bench.process(left.data(), right.data(), 512, ProcessFlag::inputSilent) &
             ProcessFlag::outputSilent)) {
        ASSERT_LT(++blocks, 100);
    }
    EXPECT_NEAR(blocks * 512, 9600, 512);
}
