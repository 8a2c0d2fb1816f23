/*
 * Measures early reflections and several reverb tanks at a fixed rate. Two of them have a settled
 * and a fading row, which share one function and differ in a setting that is repeated before each
 * block. Each reverb is prepared once and keeps its state between blocks, so the sound of earlier
 * blocks can still ring in later ones.
 */
#include "benchmarks/Row.h"
#include "engine/blocks/reverb/AnimatedReverbTank.h"
#include "engine/blocks/reverb/DJReverbTank.h"
#include "engine/blocks/reverb/EarlyReflections.h"
#include "engine/blocks/reverb/ReverbTank.h"
#include "engine/blocks/reverb/SurroundReverbTank.h"

using namespace Zel::H3M;

namespace {

constexpr float rate = 48000;

void earlyReflections(Measurement& row, bool fading) {
    EarlyReflections reflections;
    reflections.prepare(rate);
    reflections.setDeferred(false);
    reflections.setType(5);
    reflections.setDeferred(true);
    // Separate output, long enough for the longest block of 512 frames.
    std::array<float, 512> early[2];
    row.play([&](float* left, float* right, int32_t frames) {
        if (fading) reflections.setSpread(1);
        reflections.process({left, right}, {early[0].data(), early[1].data()}, frames);
        // Adding the first output sample of a block lets the result reach the checksum at almost
        // no cost. The later samples of the block are not covered directly.
        left[0] += early[0][0];
        right[0] += early[1][0];
    });
}
const Row settledReflections("blocks/EarlyReflections, stereo",
                             [](Measurement& row) { earlyReflections(row, false); });
const Row fadingReflections("blocks/EarlyReflections, stereo fading",
                            [](Measurement& row) { earlyReflections(row, true); });

void reverbTank(Measurement& row, bool fading) {
    ReverbTank tank;
    tank.prepare(rate);
    row.play([&](float* left, float* right, int32_t frames) {
        // Made once a block, so it counts eight times as often for each frame in blocks of 64 as
        // in blocks of 512.
        if (fading) tank.setRoomSize(1);
        tank.process(left, right, frames);
    });
}
const Row settledTank("blocks/ReverbTank, stereo", [](Measurement& row) { reverbTank(row, false); });
const Row fadingTank("blocks/ReverbTank, stereo fading", [](Measurement& row) { reverbTank(row, true); });

const Row surroundReverbTank("blocks/SurroundReverbTank, five channels", [](Measurement& row) {
    SurroundReverbTank tank;
    tank.prepare(rate);
    // The channels beyond stereo start silent and are not refilled between blocks. They stay out
    // of the checksum, which sees left and right.
    std::array<float, 512> others[3] = {};
    row.play([&](float* left, float* right, int32_t frames) {
        tank.process({left, right, others[0].data(), others[1].data(), others[2].data()}, frames);
    });
});

const Row animatedReverbTank("blocks/AnimatedReverbTank, stereo", [](Measurement& row) {
    AnimatedReverbTank tank;
    tank.prepare(rate);
    tank.setMode(8);
    tank.setModulation(0.5f, 0.004f);
    row.play([&](float* left, float* right, int32_t frames) { tank.process(left, right, frames); });
});

const Row djReverbTank("blocks/DJReverbTank, stereo", [](Measurement& row) {
    DJReverbTank tank;
    tank.prepare(rate);
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) tank.processStereo(left[i], right[i]);
    });
});

}  // namespace
