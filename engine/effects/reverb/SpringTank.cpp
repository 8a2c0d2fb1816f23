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

// The frames that share the allpasses of one turn, or of two adjacent turns where Floats holds two frames. A
// few stages at a time go through all of them, with their states in registers.
template <class Floats>
void SpringTank::disperseTurns(Float4* sound, int32_t first, int32_t frames) {
    constexpr int32_t atOnce = 4;
    static_assert(stageCount % atOnce == 0);
    const float a = bend.get();
    const int32_t stride = stretch;
    for (int32_t stage = 0; stage < stageCount; stage += atOnce) {
        Floats state[atOnce];
        for (int32_t k = 0; k < atOnce; ++k)
            std::memcpy(&state[k], &states[stage + k][first], sizeof(Floats));
        for (int32_t i = first; i < frames; i += stride) {
            Floats x;
            std::memcpy(&x, sound + i, sizeof x);
            for (Floats& before : state) {
                const Floats now = x - a * before;
                x = a * now + before;
                before = now;
            }
            std::memcpy(sound + i, &x, sizeof x);
        }
        for (int32_t k = 0; k < atOnce; ++k)
            std::memcpy(&states[stage + k][first], &state[k], sizeof(Floats));
    }
}

void SpringTank::disperse(Float4* sound, int32_t frames) {
    const int32_t nextTurn = frames % stretch;  // the turns before it have one frame more than the others
    runWithWidestSimd([&]<class Vector>(Vector) {
        for (int32_t turn = 0; turn < stretch; ++turn) {
            if (Vector::width == 8 && turn + 1 < stretch && turn + 1 != nextTurn)
                disperseTurns<typename Vector::Floats>(sound, turn++, frames);
            else
                disperseTurns<Float4>(sound, turn, frames);
        }
    });
    for (auto& turns : states) {
        Float4 before[longestStretch];
        for (int32_t turn = 0; turn < stretch; ++turn) before[turn] = turns[turn];
        for (int32_t turn = 0, from = nextTurn; turn < stretch;
             ++turn, from = from + 1 < stretch ? from + 1 : 0)
            turns[turn] = before[from];
    }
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
    const int32_t piece = std::min(ways.getLongestRun(), longestPiece);
    for (int32_t done = 0; done < frames; done += piece)
        processPiece(left + done, right + done, std::min(frames - done, piece));
}

}  // namespace Zel::H3M
