#include "engine/effects/modulation/JunoChorusCore.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

namespace {

constexpr float lfoHz[] = {0.0f, 0.513f, 0.863f, 9.75f};  // by mode
constexpr float shortestSeconds = 0.00166f;
constexpr float longestSeconds = 0.00535f;
constexpr float noiseLevel = 0.0005f;

void approach(float& value, float target, float share) {
    value += (target - value) * share;
}

void snap(float& value, float target) {
    if (std::abs(target - value) < 1e-6f) value = target;
}

}  // namespace

void JunoChorusCore::prepare(float newSampleRate) {
    sampleRate = newSampleRate;
    for (RcLowpass* filters : {inputFilters, leftFilters, rightFilters})
        for (int32_t i = 0; i < 2; ++i) filters[i].prepare(20000.0f / sampleRate);
    line.assign(size_t(longestSeconds * sampleRate + 16.0f), 0.0f);
    writePosition = 0;
    lfoPhase = lfoIncrement = 0.0f;
    sweep = targetSweep = {};
}

void JunoChorusCore::setMode(bool chorusOne, bool chorusTwo) {
    mode = (chorusTwo ? 2 : 0) + (chorusOne ? 1 : 0);
    if (mode == 0) return;
    lfoIncrement = 2.0f * lfoHz[mode] / sampleRate;
    const float shortest = sampleRate * shortestSeconds, longest = sampleRate * longestSeconds;
    targetSweep =
        mode == 3 ? Sweep{0.5f * shortest, 0.681f * longest, 0.25f} : Sweep{shortest, longest, 1.0f};
}

void JunoChorusCore::settle() {
    sweep = targetSweep;
    wet = wetTarget();
}

inline void JunoChorusCore::write(float x) {
    lfoPhase += lfoIncrement;
    if (lfoPhase >= 1.0f) lfoPhase -= 2.0f;
    const float saturated = x * (x * x + 27.0f) / (9.0f * x * x + 27.0f);
    line[size_t(writePosition)] = inputFilters[1].process(inputFilters[0].process(saturated));
}

// position: 0 to 1, from the shortest delay to the longest.
inline float JunoChorusCore::readTap(float position) const {
    const auto length = int32_t(line.size());
    float at = float(writePosition) - (sweep.shortest + (sweep.longest - sweep.shortest) * position);
    if (at < 0.0f) at += float(length);
    const auto whole = int32_t(at);
    const int32_t first = whole < length ? whole : 0, second = first + 1 < length ? first + 1 : 0;
    return line[size_t(first)] + (line[size_t(second)] - line[size_t(first)]) * (at - float(whole));
}

inline JunoChorusCore::Taps JunoChorusCore::readTaps() {
    const float swing = (3.0f - std::abs(lfoPhase)) * std::abs(lfoPhase) * 0.5f;
    return {leftFilters[1].process(leftFilters[0].process(readTap(sweep.depth * swing))),
            rightFilters[1].process(rightFilters[0].process(readTap(sweep.depth * (1.0f - swing))))};
}

void JunoChorusCore::process(float* left, float* right, int32_t frames, const float* noise) {
    const float sweepShare = 10.0f / sampleRate, wetShare = 100.0f / sampleRate, wanted = wetTarget();
    const bool bypassed = isBypassed(), noisy = addsNoise();
    for (int32_t i = 0; i < frames; ++i) {
        const float x = noisy ? left[i] + noiseLevel * noise[i] : left[i];
        write(x);  // also while bypassed, so that the chorus starts with recent input
        if (!bypassed) {
            const Taps taps = readTaps();
            approach(wet, wanted, wetShare);
            const float dry = 1.0f - wet, gain = 1.75f - 0.75f * dry * dry * dry;
            left[i] = ((taps.left - x) * wet + x) * gain;
            right[i] = ((taps.right - x) * wet + x) * gain;
            approach(sweep.depth, targetSweep.depth, sweepShare);
        }
        advance();
        approach(sweep.shortest, targetSweep.shortest, sweepShare);
        approach(sweep.longest, targetSweep.longest, sweepShare);
    }
    if (bypassed)
        for (RcLowpass* filter : {leftFilters, leftFilters + 1, rightFilters, rightFilters + 1})
            filter->clear();
    snap(wet, wanted);
    snap(sweep.shortest, targetSweep.shortest);
    snap(sweep.longest, targetSweep.longest);
    snap(sweep.depth, targetSweep.depth);
}

void JunoChorusCore::processNoiseOnly(float* left, float* right, int32_t frames, const float* noise) {
    settle();
    for (int32_t i = 0; i < frames; ++i) {
        const float x = noiseLevel * noise[i];
        write(x);
        const Taps taps = readTaps();
        advance();
        left[i] = (taps.left - x) * wet + x;
        right[i] = (taps.right - x) * wet + x;
    }
}

void JunoChorusCore::processSilence(int32_t frames) {
    const auto length = int32_t(line.size());
    while (frames > 0) {
        const int32_t count = std::min(frames, length - writePosition);
        std::fill_n(line.begin() + writePosition, count, 0.0f);
        writePosition = (writePosition + count) % length;
        frames -= count;
    }
}

}  // namespace Zel::H3M
