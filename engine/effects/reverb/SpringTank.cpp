#include "engine/effects/reverb/SpringTank.h"

#include <cmath>
#include <cstring>

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/WideSimd.h"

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
    turn = 0;
    std::memset(states, 0, sizeof states);
    std::memset(beforePickup, 0, sizeof beforePickup);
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

// Takes as many frames as Floats holds through one group of stages. place: of the first frame's states.
template <class Floats>
void SpringTank::passGroup(Float4* sound, int32_t place, float coefficient) {
    Floats x, before;
    std::memcpy(&x, sound, sizeof x);
    for (auto& stage : states) {
        std::memcpy(&before, stage + place, sizeof before);
        const Floats now = x - coefficient * before;
        x = coefficient * now + before;
        std::memcpy(stage + place, &now, sizeof now);
    }
    std::memcpy(sound, &x, sizeof x);
}

// A frame waits for its own previous stage, and for the round before it. So the rounds go through the groups
// as a wavefront, each one group behind the round before it: in one step no frame waits for another, and
// adjacent frames have adjacent states.
void SpringTank::disperse(Float4* sound, int32_t frames) {
    const float coefficient = bend.get();
    const int32_t span = groupCount * stretch;  // frames that are in the groups at once
    runWithWidestSimd([&]<class Vector>(Vector) {
        constexpr int32_t atOnce = Vector::width / springCount;
        // The front is the first frame of the round that is in the last group.
        for (int32_t front = stretch - turn - span; front < frames; front += stretch) {
            const int32_t end = std::min(front + span, frames);
            int32_t i = std::max(front, 0);
            for (; i + atOnce <= end; i += atOnce)
                passGroup<typename Vector::Floats>(sound + i, i - front, coefficient);
            if (i < end) passGroup<Float4>(sound + i, i - front, coefficient);
        }
    });
    turn = (turn + frames) % stretch;
}

void SpringTank::processPiece(float* left, float* right, int32_t frames) {
    Float4 sound[pickupDelay + longestPiece];
    std::copy_n(beforePickup, pickupDelay, sound);
    reflect(left, right, sound + pickupDelay, frames);
    disperse(sound + pickupDelay, frames);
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

void SpringTank::process(float* left, float* right, int32_t frames, float smoothingSpeed) {
    bend.begin(smoothingSpeed);
    bend.advance(frames);
    for (Spring& spring : springs) beginSmoothers(smoothingSpeed, spring.gain, spring.highGain);
    for (int32_t done = 0; done < frames;) {
        const int32_t count = std::min({frames - done, ways.getLongestRun(), longestPiece});
        processPiece(left + done, right + done, count);
        done += count;
    }
}

}  // namespace Zel::H3M
