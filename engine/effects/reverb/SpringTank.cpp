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
    stretch = std::clamp(int32_t(0.5f * sampleRate / chirpFrequency + 0.5f), shortestStretch, longestStretch);
    for (Spring& spring : springs) spring.ring.prepare(int32_t(0.08f * sampleRate));
    ways.prepare(sampleRate);
    split = onePoleCoefficient(2500.0f / sampleRate);
    dull = Float4{};
    std::memset(states, 0, sizeof states);
    std::memset(beforePickup, 0, sizeof beforePickup);
    turn = 0;
}

void SpringTank::settle() {
    ways.settle();
    bend.snap();
    for (Spring& spring : springs) snapSmoothers(spring.gain, spring.highGain);
}

void SpringTank::set(float seconds, float highRatio, float size, float tension) {
    const float newBend = 0.8f - 0.5f * tension;
    bend.set(newBend);
    // What the lows need for the stages, and the way to the pickup.
    const float stages = float(stageCount * stretch) * (1.0f - newBend) / (1.0f + newBend) + pickupDelay;
    for (int i = 0; i < springCount; ++i) {
        const float way = lengths[i] * (0.5f + size);
        ways.set(size_t(i), std::max(int32_t(way * sampleRate - stages), 1) - 1);
        const float gain = std::pow(10.0f, -3.0f * way / seconds);
        springs[i].gain.set(signs[i] * gain);
        springs[i].highGain.set(std::pow(gain, 1.0f / highRatio - 1.0f));
    }
}

// What goes into the stages: the input, and what comes back along the springs.
void SpringTank::reflect(const float* left, const float* right, Float4* sound, int32_t frames) {
    float backs[springCount][longestPiece];
    for (size_t k = 0; k < springCount; ++k) ways.readAhead(k, springs[k].ring, backs[k], frames);
    float gains[springCount][longestPiece], highGains[springCount][longestPiece];
    for (int k = 0; k < springCount; ++k) {
        springs[k].gain.fill(gains[k], frames);
        springs[k].highGain.fill(highGains[k], frames);
    }
    const float coefficient = split;
    Float4 low = dull;
    for (int32_t i = 0; i < frames; ++i) {
        const auto frameOf = [i](const auto& rows) {
            return Float4{rows[0][i], rows[1][i], rows[2][i], rows[3][i]};
        };
        const Float4 in{left[i], left[i], right[i], right[i]}, back = frameOf(backs);
        low += (back - low) * coefficient;
        sound[i] = in + frameOf(gains) * (low + frameOf(highGains) * (back - low)) + 1e-15f;  // no denormals
    }
    dull = low;
}

// Several frames go through a stage before the next one: a single frame would leave the processor waiting for
// each result.
template <int32_t frames>
void SpringTank::disperse(Float4* sound) {
    const Float4 a = broadcast(bend.get());
    Float4 x[frames];
    Float4* rows[frames];
    for (int32_t i = 0; i < frames; ++i) {
        x[i] = sound[i];
        rows[i] = states[turn];
        if (++turn == stretch) turn = 0;
    }
    for (int32_t stage = 0; stage < stageCount; ++stage) {
        for (int32_t i = 0; i < frames; ++i) {
            const Float4 before = rows[i][stage], now = x[i] - a * before;
            rows[i][stage] = now;
            x[i] = a * now + before;
        }
    }
    std::copy_n(x, frames, sound);
}

void SpringTank::processPiece(float* left, float* right, int32_t frames) {
    Float4 sound[pickupDelay + longestPiece];
    std::copy_n(beforePickup, pickupDelay, sound);
    reflect(left, right, sound + pickupDelay, frames);
    int32_t done = 0;
    for (; done + 8 <= frames; done += 8) disperse<8>(sound + pickupDelay + done);
    for (; done + 2 <= frames; done += 2) disperse<2>(sound + pickupDelay + done);
    if (done < frames) disperse<1>(sound + pickupDelay + done);
    std::copy_n(sound + frames, pickupDelay, beforePickup);

    float outs[springCount][longestPiece];
    for (int32_t i = 0; i < frames; ++i)
        for (int k = 0; k < springCount; ++k) outs[k][i] = sound[i][k];
    for (int k = 0; k < springCount; ++k) springs[k].ring.pushRun(outs[k], frames);
    ways.advance(frames);
    for (int32_t i = 0; i < frames; ++i) {
        left[i] = outs[0][i] + outs[1][i];
        right[i] = outs[2][i] + outs[3][i];
    }
}

void SpringTank::process(float* left, float* right, int32_t frames, float glideSpeed) {
    bend.begin(glideSpeed);
    bend.advance(frames);
    for (Spring& spring : springs) beginSmoothers(glideSpeed, spring.gain, spring.highGain);
    const int32_t piece = std::min(ways.getLongestRun(), longestPiece);
    for (int32_t done = 0; done < frames; done += piece)
        processPiece(left + done, right + done, std::min(frames - done, piece));
}

}  // namespace Zel::H3M
