#include "engine/effects/distortion/DistortionTubeStage.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {
// Goes up like a sine from 0 to 1, and folds back beyond. x is 0 or more.
float fold(float x) {
    const float phase = 0.25f * x + 0.5f;
    return phase < 1e6f ? polySineAt(phase - std::floor(phase)) : 0.0f;
}
float mixed(float from, float to, float amount) {
    return from + amount * (to - from);
}
}  // namespace

void DistortionTubeStage::setSoftness(float newSoftness) {
    softness = newSoftness;
    updateKnee();
}

void DistortionTubeStage::moveBias(float coefficient) {
    bias += (wantedBias - bias) * coefficient;
    updateKnee();
}

void DistortionTubeStage::settleDc(float blend) {
    float silence[2] = {};
    shape(silence, blend, false);
    for (int i = 0; i < 2; ++i) sides[i].dc = silence[i];
}

void DistortionTubeStage::updateKnee() {
    const float knee = softness < 0.01f ? 0.0001f : softness * softness;
    const float inputGain = (1.0f + 2.0f * knee) / (1.0f + std::fabs(bias));
    clipper.setup(inputGain, inputGain, knee);
}

void DistortionTubeStage::setLowPass(float hz, float q, float sampleRate, bool isNeeded, bool reset) {
    hasLowPass = isNeeded;
    lowPass.setLowpass(hz, q, 1.0f, sampleRate, reset);
}

void DistortionTubeStage::updateStageGains(float depth) {
    const float amount = depth * drive, cube = 1200.0f * amount * amount * amount;
    const bool isWrapped = mode == Wrapped;
    const float driven = isWrapped ? 50.0f * amount + 1.0f : cube + 1.0f;
    float gain = 1.0f / driven;
    if (gain < threshold) gain = threshold * std::pow(gain / threshold, 1.0f / compensation);
    targetGains = Float4{driven, isWrapped ? driven : 1.157625f * cube + 1.0f, gain * volume};
}

void DistortionTubeStage::clear() {
    sides[0] = sides[1] = {};
    levels[0] = levels[1] = 0.0f;
}

// Shapes the integral of the signal, so that lows distort most, and differentiates it again.
float DistortionTubeStage::integrate(Side& side, float x, float amount) const {
    side.sum = (side.sum + x) * leak;
    const float rest = (1.0f - amount) * (1.0f - amount);
    const float height = 2.0f + 198.0f * rest * rest, t = std::fabs(side.sum) / height;
    float bent = 1.0f;
    if (t <= 1.0f) {
        bent = fold(t);
        bent = mixed(bent, fold(bent), softness);
    }
    const float y = std::copysign(bent * height, side.sum);
    const float step = y - side.last;
    side.last = y;
    return step * (1.0f + 2.0f * std::max(amount - 0.5f, 0.0f));
}

// Shapes the derivative of the signal, so that highs distort most, and integrates it again.
float DistortionTubeStage::differentiate(Side& side, float x, float amount) const {
    side.low += (x - side.low) * dcCoefficient;
    const float high = x - side.low, step = high - side.last;
    side.last = high;
    const float rest = (1.0f - amount) * (1.0f - amount);
    const float height = 0.001f + 0.999f * rest, t = std::fabs(step) / height;
    const float bent = t <= 1.0f ? mixed(fold(t), t, softness) : 1.0f;
    const float sum = side.sum + std::copysign(bent * height, step);
    side.smoothSum += (sum - side.smoothSum) * dcCoefficient;
    side.sum = sum * leak;
    return sum - side.smoothSum + side.low;
}

template <class Curve>
void DistortionTubeStage::shapeSides(float (&samples)[2], bool oversample, Curve curve) {
    for (int i = 0; i < 2; ++i) {
        Side& side = sides[i];
        const float x = samples[i];
        if (oversample) {
            const float between = curve(side, 0.5f * (side.previous + x), i == 1);
            samples[i] = 0.5f * (between + curve(side, x, i == 1));
        } else {
            samples[i] = curve(side, x, i == 1);
        }
        side.previous = x;
    }
}

void DistortionTubeStage::shape(float (&samples)[2], float blend, bool oversample) {
    const float amount = drive * blend, fade = std::min(5.0f * blend, 1.0f);
    const float gain = gains[Drive], level = gains[Output];
    switch (mode) {
        case BiTube:
            return shapeSides(samples, oversample, [&](Side&, float x, bool) {
                return mixed(x, clipper.process((x + bias) * gain) * level, fade);
            });
        case Sine: {
            const float rightGain = isRightDriven ? gains[RightDrive] : gain;
            return shapeSides(samples, oversample, [&](Side&, float x, bool isRight) {
                const float now = isRight ? rightGain : gain;
                return mixed(x, std::copysign(level, x) * fold(std::fabs(now * x)),
                             std::min(now - 1.0f, 1.0f));
            });
        }
        case Vinyl:
            return shapeSides(samples, oversample, [&](Side&, float x, bool) {
                const float a = std::fabs(x);
                const float bent = (1.0f - softness * softness) * (4.0f * a * a - a) + a;
                return mixed(x, std::clamp(bent, -1.0f, 1.0f) * volume, amount);
            });
        case Integrate:
            return shapeSides(samples, oversample, [&](Side& side, float x, bool) {
                return mixed(x, integrate(side, x, amount) * volume, fade);
            });
        case Differentiate:
            return shapeSides(samples, oversample, [&](Side& side, float x, bool) {
                return differentiate(side, x, amount) * volume;
            });
        case UniTube: {
            const float width = 3.9f * amount * amount + 0.1f, rest = fold(0.5f);
            return shapeSides(samples, oversample, [&](Side&, float x, bool) {
                const float at = 0.5f * width * x + 0.5f;
                const float bent = at > 1.0f ? 1.0f : at >= 0.0f ? fold(at) : at;
                return mixed(x, 2.0f * volume * (bent - rest) / width, fade);
            });
        }
        case Wrapped:
            return shapeSides(samples, oversample, [&](Side&, float x, bool isRight) {
                const float at = std::fabs(gain * x) + 1.0f;
                const float period = isRight && isRightDriven && at > 2.0f ? 1.95f : 2.0f;
                const float wrapped = at - period * std::floor(at / period) - 1.0f;
                return mixed(x, std::copysign(1.0f, x) * wrapped * level, fade);
            });
        case Diodes:
            return shapeSides(samples, oversample, [&](Side&, float x, bool isRight) {
                return std::copysign(levels[isRight], x);
            });
    }
}

}  // namespace Zel::H3M
