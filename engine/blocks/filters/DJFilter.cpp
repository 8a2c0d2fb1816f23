#include "engine/blocks/filters/DJFilter.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "engine/blocks/maths/ConstantMaths.h"

namespace Zel::H3M {

namespace {

constinit const std::array<float, 128> cutoffs = [] {  // Hz
    std::array<float, 128> table{};
    for (int i = 0; i < 127; ++i) {  // 60 to 18222
        table[size_t(i)] = float(int32_t(60.0 * ConstantMaths::powerOf2(i * 0.06544843728793728) + 0.5));
    }
    table[127] = 20000.0f;
    return table;
}();

float cutoffAt(float position) {
    return cutoffs[size_t(position * 127.0f + 0.5f)];
}

}  // namespace

float StereoBiquadSection::setPoles(float a, float q) {
    const float scale = 1.0f / (a / q + 1.0f + a * a);
    a1 = -2.0f * (a * a - 1.0f) * scale;
    a2 = -(1.0f - a / q + a * a) * scale;
    return scale;
}

void StereoBiquadSection::setLowpass(float cyclesPerSample, float q) {
    const float a = std::tan(std::numbers::pi_v<float> * cyclesPerSample);
    b0 = b2 = a * a * setPoles(a, q);
    b1 = 2.0f * b0;
}

void StereoBiquadSection::setHighpass(float cyclesPerSample, float q) {
    const float a = std::tan(std::numbers::pi_v<float> * cyclesPerSample);
    b0 = b2 = setPoles(a, q);
    b1 = -2.0f * b0;
}

void DJFilter::prepare(float newSampleRate) {
    *this = DJFilter();
    sampleRate = newSampleRate;
    for (SnappingSmoother* smoother : {&mix, &level, &crossfade}) smoother->setSampleRate(sampleRate);
    design();
}

void DJFilter::setPosition(float knob) {
    bypassed = knob >= 0.495f && knob <= 0.505f;
    if (!bypassed) {
        // The two channels share the steps: a sweep takes 0.1 s.
        const auto sweep = int32_t(0.2f * sampleRate);
        lowpassSide = knob < 0.5f;
        if (lowpassSide) {
            lowpassPosition.aim(2.0f * knob, sweep);
        } else {
            highpassPosition.aim((std::min(knob, 0.992f) - 0.5f) * 2.0f, sweep);
        }
        crossfade.setTarget(lowpassSide ? 0.0f : 1.0f);
    }
    mix.setTarget(bypassed ? 0.0f : 1.0f);
    updateLevel();
}

void DJFilter::setResonance(float x) {
    q = 0.7f + float(int32_t(x * 15.0f + 0.5f)) * (2.3f / 15.0f);
    design();
}

void DJFilter::setBypassed(bool on) {
    bypassed = on;
    mix.setTarget(bypassed ? 0.0f : 1.0f);
    updateLevel();
}

void DJFilter::setKeepLevelAtEnds(bool on) {
    keepLevelAtEnds = on;
    updateLevel();
}

void DJFilter::updateLevel() {
    const bool closed = lowpassSide && lowpassCutoff == cutoffs[0];
    level.setTarget(closed && !bypassed && !keepLevelAtEnds ? 0.0f : 1.0f);
}

void DJFilter::design() {
    const auto fraction = [this](float cutoff) { return std::min(cutoff / sampleRate, 0.499f); };
    lowpass.setLowpass(fraction(lowpassCutoff), q);
    highpass.setHighpass(fraction(highpassCutoff), q);
}

bool DJFilter::advance(Position& position) {
    if (position.framesLeft < 0) return false;
    position.ramp.moveTo(position.framesLeft--);
    const float newLowpass = cutoffAt(lowpassPosition.ramp.value),
                newHighpass = cutoffAt(highpassPosition.ramp.value);
    if (newLowpass != lowpassCutoff || newHighpass != highpassCutoff) {
        lowpassCutoff = newLowpass;
        highpassCutoff = newHighpass;
        design();
        updateLevel();
    }
    return true;
}

float DJFilter::filter(float x, int channel) {
    if (crossfade.isSettled()) {
        advance(lowpassSide ? lowpassPosition : highpassPosition);
        return (lowpassSide ? lowpass : highpass).process(x, channel);
    }
    if (!advance(lowpassPosition)) advance(highpassPosition);
    const float low = lowpass.process(x, channel), high = highpass.process(x, channel);
    crossfade.tick();
    return low + crossfade.getValue() * (high - low);
}

void DJFilter::process(float* const* in, float* const* out, int32_t count) {
    if (bypassed && mix.isSettled() && level.isSettled()) {
        for (int channel = 0; channel < 2; ++channel) {
            if (out[channel] != in[channel]) std::copy_n(in[channel], count, out[channel]);
        }
        return;
    }
    for (int32_t i = 0; i < count; ++i) {
        const float left = in[0][i], right = in[1][i];
        const float filteredLeft = filter(left, 0), filteredRight = filter(right, 1);
        mix.tick();
        level.tick();
        out[0][i] = level.getValue() * (mix.getValue() * (filteredLeft - left) + left);
        out[1][i] = level.getValue() * (mix.getValue() * (filteredRight - right) + right);
    }
}

}  // namespace Zel::H3M
