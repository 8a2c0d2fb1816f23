#include "engine/effects/reverb/SpringTank.h"

#include <cmath>
#include <cstring>

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

namespace {
constexpr float lengths[] = {0.0331f, 0.0377f, 0.0413f, 0.0359f};  // seconds, there and back, at half size
constexpr float signs[] = {1.0f, -1.0f, 1.0f, -1.0f};              // of the reflections
constexpr float chirpFrequency = 4400.0f;                          // Hz, the highest that chirps
}  // namespace

void SpringTank::prepare(float newSampleRate) {
    sampleRate = newSampleRate;
    stretch =
        std::clamp(int32_t(0.5f * sampleRate / chirpFrequency + 0.5f), groupSize, historyLength - groupSize);
    for (Spring& spring : springs) {
        spring.ring.prepare(int32_t(0.08f * sampleRate));
        spring.dull = 0.0f;
        spring.in = spring.out = Float4{};
    }
    ways.prepare(sampleRate);
    split = onePoleCoefficient(2500.0f / sampleRate);
    std::memset(histories, 0, sizeof histories);
    position = filled = 0;
}

void SpringTank::settle() {
    ways.settle();
    bend.snap();
    for (Spring& spring : springs) snapSmoothers(spring.gain, spring.highGain);
}

void SpringTank::set(float seconds, float highRatio, float size, float tension) {
    const float newBend = 0.8f - 0.5f * tension;
    bend.set(newBend);
    // What the lows need for the stages, and the group that is collected meanwhile.
    const float stages = float(stageCount * stretch) * (1.0f - newBend) / (1.0f + newBend) + groupSize;
    for (int i = 0; i < springCount; ++i) {
        const float way = lengths[i] * (0.5f + size);
        ways.set(size_t(i), std::max(int32_t(way * sampleRate - stages), 1) - 1);
        const float gain = std::pow(10.0f, -3.0f * way / seconds);
        springs[i].gain.set(signs[i] * gain);
        springs[i].highGain.set(std::pow(gain, 1.0f / highRatio - 1.0f));
    }
}

void SpringTank::disperse() {
    const Float4 a = broadcast(bend.get());
    const int32_t past = (position - stretch) & (historyLength - 1);
    Float4 x[springCount];
    for (int i = 0; i < springCount; ++i) x[i] = springs[i].in + broadcast(1e-15f);
    for (auto& stage : histories) {
        for (int i = 0; i < springCount; ++i) {
            const Float4 before = loadFloat4(stage[i] + past);
            const Float4 now = x[i] - a * before;
            storeFloat4(stage[i] + position, now);
            if (position == 0) storeFloat4(stage[i] + historyLength, now);
            x[i] = a * now + before;
        }
    }
    for (int i = 0; i < springCount; ++i) springs[i].out = x[i];
    position = (position + groupSize) & (historyLength - 1);
}

void SpringTank::process(float* left, float* right, int32_t frames, float glideSpeed) {
    bend.begin(glideSpeed);
    bend.advance(frames);
    for (Spring& spring : springs) beginSmoothers(glideSpeed, spring.gain, spring.highGain);
    for (int32_t i = 0; i < frames; ++i) {
        const float in[] = {left[i], left[i], right[i], right[i]};
        float out[springCount];
        for (int k = 0; k < springCount; ++k) {
            Spring& spring = springs[k];
            const float back = ways.read(size_t(k), spring.ring);
            spring.dull += (back - spring.dull) * split;
            out[k] = spring.out[filled];
            spring.ring.push(out[k]);
            spring.in[filled] =
                in[k] + spring.gain.next() * (spring.dull + spring.highGain.next() * (back - spring.dull));
        }
        ways.next();
        if (++filled == groupSize) {
            disperse();
            filled = 0;
        }
        left[i] = out[0] + out[1];
        right[i] = out[2] + out[3];
    }
}

}  // namespace Zel::H3M
