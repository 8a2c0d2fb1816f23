#include "engine/effects/dynamics/Maximizer.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/maths/WideSimd.h"
#include "engine/effects/dynamics/DynamicsLaws.h"
#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeFloat thresholdType{-40.0f, 0.0f, "%.1f", "dB"};
const kxParameterTypeFloat ceilingType{-20.0f, 0.0f, "%.1f", "dB FS"};
const kxParameterTypeFloat limiterThresholdType{-12.0f, 36.0f, "%.1f", "dB"};
const kxParameterTypeFloat limiterCeilingType{-24.0f, 0.0f, "%.1f", "dB"};
const kxParameterTypeSquared lookAheadType{0.0f, 20.0f, "%.1f", "ms"};
const kxParameterTypeExp releaseType{0.01f, 10.0f, "s"};
const kxParameterTypeString kneeType{"Hard|Soft"};
const kxParameterTypeExp lowMonoType{10.0f, 1000.0f, "Hz"};

constexpr int32_t parts = 8;               // of the look-ahead
constexpr int32_t crossfadeLength = 1000;  // samples; a new delay may wait as long for its turn
constexpr float settledLookAhead = 0.35f;

int32_t partLength(float lookAhead, float sampleRate) {
    return std::max(1, int32_t(0.02f * sampleRate * lookAhead * lookAhead) / parts);
}

}  // namespace

const kxParameterInfo Maximizer::parameters[] = {
    {Threshold, "Threshold", 0, 0.5f, "Threshold", &thresholdType},
    {Ceiling, "Ceiling", 0, 0.75f, "Ceiling", &ceilingType},
    {LookAhead, "LookAhead", 0, 0.0f, "LookAhead", &lookAheadType},
    {Release, "Release", 0, 0.5f, "Release", &releaseType},
    {Knee, "Knee", 0, 0.0f, "Knee", &kneeType, nullptr, ParameterFlags::character},
    {LowMono, "LowMono", 0, 0.0f, "LF Mono", &lowMonoType},
};
const kxParameterInfo Maximizer::limiterThreshold{Threshold, "Threshold", 0,
                                                  0.5f,      "Threshold", &limiterThresholdType};
const kxParameterInfo Maximizer::limiterCeiling{Ceiling, "Ceiling", 0, 0.75f, "Ceiling", &limiterCeilingType};

Maximizer::Maximizer(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Maximizer::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    const int32_t length = context->blockSize + int32_t(0.022f * sampleRate);
    delayLeft.prepare(length);
    delayRight.prepare(length);
    gains.resize(size_t(context->blockSize));
    inputLoudness.prepare(sampleRate);
    outputLoudness.prepare(sampleRate);
    tailLength = inputLoudness.getLength();
    peakDecay = followerCoefficient(std::exp(-8.4f), sampleRate);
    side[0] = side[1] = 0.0f;

    parametersWait = false;
    reapplyParameters();
    delay = nextDelay = wantedDelay;
    fade = 0.0f;
    peakGain.reset();
    rest();
    return true;
}

void Maximizer::rest() {
    snapSmoothers(driveGain, ceiling);
    peakGain.rest();
    levels.clear();
    inputLoudness.clear();
    outputLoudness.clear();
    reduction.clear();
}

void Maximizer::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Threshold:
        case Ceiling:
            updateLevels();
            break;
        case LookAhead: {
            const int32_t length = partLength(value, sampleRate);
            if (parts * length != wantedDelay || looksAhead != (value >= 0.1f))
                peakGain.startGuard(2 * crossfadeLength + 2 * parts * partLength(1.0f, sampleRate));
            if (value >= 0.1f && !looksAhead) peakGain.startAhead();
            looksAhead = value >= 0.1f;
            wantedDelay = parts * length;
            peakGain.setLength(length);
            break;
        }
        case Release:
            peakGain.setRelease(followerCoefficient(std::exp(4.5f * value - 4.5f), sampleRate));
            break;
        case Knee:
            peakGain.setKnee(kneeType.toPlain(value));
            break;
        case LowMono: {
            const float hz = value < 0.01f ? 1.0f : lowMonoType.toPlain(value);
            lowMonoCoefficient = onePoleCoefficient(hz / sampleRate);
            break;
        }
    }
}

void Maximizer::updateLevels() {
    const float threshold = getParameter(Threshold), top = getParameter(Ceiling);
    if (limiterMode) {
        driveGain.set(decibelsToGain(limiterThresholdType.toPlain(threshold)));
        ceiling.set(decibelsToGain(limiterCeilingType.toPlain(top) - 0.1f));
    } else {
        driveGain.set(std::exp((1.0f - threshold) * 4.60517f));
        ceiling.set(std::exp((1.0f - top) * -2.3026f) * 0.99f);
    }
}

// The gain

void Maximizer::PeakGain::reset() {
    reductions.fill(0.0f);
    length = nextLength;
    position = 0;
    peak = previousSum = 0.0f;
    gain = guardGain = 1.0f;
    guardedSamples = 0;
}

void Maximizer::PeakGain::rest() {
    ramp = 1.0f;
    step = 0.0f;
    release = releaseTarget;
}

// Goes on from the gain that the limiter has without looking ahead.
void Maximizer::PeakGain::startAhead() {
    reductions.fill(gain - 1.0f);
    ramp = gain;
    step = 0.0f;
}

float Maximizer::PeakGain::nextAhead(float a, float b) {
    // It recovers after the wave has crossed zero only: that keeps the bass clean.
    const float sum = a + b;
    if (sum * previousSum < 0.0f) release = releaseTarget;
    previousSum = sum;

    peak = std::max({peak, std::fabs(a), std::fabs(b)});
    if (++position >= length) endPart();
    ramp += step;
    if (gain > ramp) {
        release = 0.0f;
        gain = ramp;
    } else {
        gain += (ramp - gain) * release;
    }
    return gain;
}

// Spreads what this part's peak needs over the parts before it.
void Maximizer::PeakGain::endPart() {
    constexpr float weights[] = {0.055393588f, 0.19825074f, 0.39358607f, 0.606414f,
                                 0.8017492f,   0.9446064f,  1.0f};
    const float wanted = peak + knee;
    const float change = wanted > 1.0f ? 1.0f / wanted - 1.0f : 0.0f;
    for (size_t i = 0; i < std::size(weights); ++i)
        reductions[i] = std::min(change * weights[i], reductions[i + 1]);
    reductions.back() = change;
    position = 0;
    peak = 0.0f;
    length = nextLength;
    step = (1.0f + reductions[0] - ramp) / float(length);
}

float Maximizer::PeakGain::nextAtOnce(float now) {
    const float target = 1.0f / std::max(now + knee, 1.0f);
    // A branch keeps the comparison out of the dependency chain, where std::min would lengthen it.
    if (gain <= target) [[likely]]
        return gain += (target - gain) * release;
    release = releaseTarget;
    return gain = target;
}

float Maximizer::PeakGain::nextGuard(float now) {
    guardGain += (1.001f - guardGain) * releaseTarget;  // aims past 1, so that it arrives
    if (guardedSamples == 0) return guardGain = std::min(guardGain, 1.0f);
    --guardedSamples;
    return guardGain = std::min(guardGain, 1.0f / std::max(now + knee, 1.0f));
}

// The sound

void Maximizer::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (parametersWait.exchange(false, std::memory_order_acquire)) reapplyParameters();
    if (!updateTail(frames, *flags)) {
        rest();
        return;
    }
    runWithWidestSimd(
        [&](auto) { maximize(in[0] + offset, in[1] + offset, out[0] + offset, out[1] + offset, frames); });
}

void Maximizer::maximize(const float* inLeft, const float* inRight, float* outLeft, float* outRight,
                         int32_t frames) {
    const float meteredGain = limiterMode ? driveGain.get() : 1.0f;
    levels.addInput(inLeft, inRight, frames, meteredGain);
    inputLoudness.addBlock(inLeft, inRight, frames, meteredGain);

    beginSmoothers(smoothingCoefficient, driveGain, ceiling);
    drive(inLeft, inRight, outLeft, outRight, frames);
    if (looksAhead)
        lookAhead(outLeft, outRight, frames);
    else
        holdPeaks(outLeft, outRight, frames);

    const bool isSteady = delay == wantedDelay && nextDelay == wantedDelay && !peakGain.isGuarding();
    reduction.add(isSteady ? limit(outLeft, outRight, frames)
                           : limitWhileDelayChanges(outLeft, outRight, frames));
    levels.addOutput(outLeft, outRight, frames);
    outputLoudness.addBlock(outLeft, outRight, frames);
}

// Both write the delayed sound with its gain, and return the lowest gain.
float Maximizer::limit(float* outLeft, float* outRight, int32_t frames) {
    delayLeft.readRun(delay + frames - 1, outLeft, frames);
    delayRight.readRun(delay + frames - 1, outRight, frames);
    PeakGain limiter = peakGain;  // copies stay in registers
    BlockSmoother top = ceiling;
    float lowest = 1.0f, position = fade;
    for (int32_t i = 0; i < frames; ++i) {
        const float limited = looksAhead ? gains[size_t(i)] : limiter.nextAtOnce(gains[size_t(i)]);
        lowest = std::min(lowest, limited);
        const float gain = limited * top.next();
        outLeft[i] *= gain;
        outRight[i] *= gain;
        position += 1.0f / crossfadeLength;
        if (position >= 1.0f) [[unlikely]]
            position -= 1.0f;
    }
    peakGain = limiter;
    ceiling = top;
    fade = position;
    return lowest;
}

float Maximizer::limitWhileDelayChanges(float* outLeft, float* outRight, int32_t frames) {
    float lowest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        const int32_t age = frames - 1 - i;  // the whole block is in the delay line already
        const float from = *delayLeft.at(delay + age), to = *delayLeft.at(nextDelay + age);
        const float fromRight = *delayRight.at(delay + age), toRight = *delayRight.at(nextDelay + age);
        const float left = from + (to - from) * fade, right = fromRight + (toRight - fromRight) * fade;
        float limited = looksAhead ? gains[size_t(i)] : peakGain.nextAtOnce(gains[size_t(i)]);
        if (peakGain.isGuarding())
            limited = std::min(limited, peakGain.nextGuard(std::max(std::fabs(left), std::fabs(right))));
        lowest = std::min(lowest, limited);
        const float gain = limited * ceiling.next();
        outLeft[i] = left * gain;
        outRight[i] = right * gain;
        fade += 1.0f / crossfadeLength;
        if (fade >= 1.0f) {
            fade -= 1.0f;
            delay = nextDelay;
            nextDelay = wantedDelay;
        }
    }
    return lowest;
}

// Writes the limiter's input to left and right, and to the delay lines.
void Maximizer::drive(const float* inLeft, const float* inRight, float* left, float* right, int32_t frames) {
    const float scale = limiterMode ? 0.5f : 1.0f, coefficient = lowMonoCoefficient;
    float first = side[0], second = side[1];
    driveGain.fill(gains.data(), frames);
    for (int32_t i = 0; i < frames; ++i) {
        const float l = inLeft[i] * gains[size_t(i)], r = inRight[i] * gains[size_t(i)];
        const float middle = l + r, difference = l - r;
        first += (difference + 1e-8f - first) * coefficient;
        const float high = difference - (second + first);
        second += high * coefficient;
        left[i] = (middle + high) * scale;
        right[i] = (middle - high) * scale;
    }
    side[0] = first;
    side[1] = second;
    delayLeft.pushRun(left, frames);
    delayRight.pushRun(right, frames);
}

void Maximizer::lookAhead(const float* left, const float* right, int32_t frames) {
    PeakGain limiter = peakGain;  // a copy stays in registers
    for (int32_t i = 0; i < frames; ++i) gains[size_t(i)] = limiter.nextAhead(left[i], right[i]);
    peakGain = limiter;
}

// Lets peaks begin early, as far as this block reaches back. The recursion is bound by latency, so it runs
// through four sections side by side; then each section's first peak is carried back as far as it is the
// highest.
void Maximizer::holdPeaks(const float* left, const float* right, int32_t frames) {
    float* const peaks = gains.data();
    for (int32_t i = 0; i < frames; ++i) peaks[i] = std::max(std::fabs(left[i]), std::fabs(right[i]));

    constexpr int32_t sections = 4;
    const int32_t length = frames / sections;  // the last section takes the remainder too
    const auto decayed = [decay = peakDecay](float peak) { return peak + (1e-8f - peak) * decay; };
    float held[sections] = {};
    const auto hold = [&](int32_t section, int32_t i) {
        float& peak = peaks[section * length + i];
        peak = held[section] = std::max(peak, decayed(held[section]));
    };
    for (int32_t i = length + frames % sections - 1; i >= length; --i) hold(sections - 1, i);
    for (int32_t i = length - 1; i >= 0; --i)
        for (int32_t section = 0; section < sections; ++section) hold(section, i);

    for (int32_t section = sections - 1; section > 0; --section)
        for (int32_t i = section * length; i > 0 && decayed(peaks[i]) > peaks[i - 1]; --i)
            peaks[i - 1] = decayed(peaks[i]);
}

// Properties

void Maximizer::setFromOutside(int32_t index, float value) {
    storeParameter(index, value);
    notifyObserver(ObserverCode::parameterChanged, index, value);
    parametersWait.store(true, std::memory_order_release);  // pairs with the exchange in process
}

void Maximizer::settleLatency() {
    if (!latencySettled) setFromOutside(LookAhead, settledLookAhead);
    latencySettled = true;
}

bool Maximizer::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property == code("LAH5") && !latencySettled) {
        settleLatency();
        return true;
    }
    if (property == code("limt") && !limiterMode) {
        limiterMode = true;
        setFromOutside(Threshold, 0.25f);
        setFromOutside(Ceiling, 1.0f);
        return true;
    }
    return false;
}

const kxParameterInfo* Maximizer::getParameterInfo(int32_t index) const {
    if (limiterMode && index == Threshold) return &limiterThreshold;
    if (limiterMode && index == Ceiling) return &limiterCeiling;
    return H3Effect::getParameterInfo(index);
}

const void* Maximizer::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("ltcy"):
            settleLatency();
            latency = parts * partLength(getParameter(LookAhead), sampleRate);
            *size = sizeof latency;
            return &latency;
        case code("iRMt"):
            return inputLoudness.read(size);
        case code("RMmt"):
            return outputLoudness.read(size);
        case code("rmet"):
            return reduction.readDecibels(size);
        default:
            return levels.getProperty(property, size);
    }
}

}  // namespace Zel::H3M
