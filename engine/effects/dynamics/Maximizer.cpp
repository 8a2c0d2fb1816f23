#include "engine/effects/dynamics/Maximizer.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/maths/WideSimd.h"
#include "engine/effects/dynamics/DynamicsLaws.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeFloat limiterThresholdType{-12.0f, 36.0f, "%.1f", "dB"};
const kxParameterTypeFloat limiterCeilingType{-24.0f, 0.0f, "%.1f", "dB"};
const kxParameterTypeSquared lookAheadType{0.0f, 20.0f, "%.1f", "ms"};
const kxParameterTypeString kneeType{"Hard|Soft"};

constexpr int32_t crossfadeLength = 1000;  // samples; a new delay may wait as long for its turn
constexpr float settledLookAhead = 0.35f;

}  // namespace

const kxParameterInfo Maximizer::parameters[] = {
    {Threshold, "Threshold", 0, 0.5f, "Threshold", &SharedTypes::threshold},
    {Ceiling, "Ceiling", 0, 0.75f, "Ceiling", &SharedTypes::ceiling},
    {LookAhead, "LookAhead", 0, 0.0f, "LookAhead", &lookAheadType},
    {Release, "Release", 0, 0.5f, "Release", &SharedTypes::longTime},
    {Knee, "Knee", 0, 0.0f, "Knee", &kneeType, nullptr, ParameterFlags::character},
    {LowMono, "LowMono", 0, 0.0f, "LF Mono", &SharedTypes::lowCut},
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
    side[0] = side[1] = 0.0f;

    parametersWait = false;
    reapplyParameters();
    peakGain.reset(int32_t(0.03f * sampleRate));
    rest(0);
    return true;
}

void Maximizer::rest(int32_t) {
    applyWaitingParameters();
    snapSmoothers(driveGain, ceiling);
    peakGain.rest();
    delay = nextDelay = wantedDelay;
    fade = 0.0f;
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
            const int32_t length = getPartLength(value);
            if (parts * length != wantedDelay)
                peakGain.startGuard(2 * crossfadeLength + 2 * parts * getPartLength(1.0f));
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
            const float hz = value < 0.01f ? 1.0f : SharedTypes::lowCut.toPlain(value);
            lowMonoCoefficient = onePoleCoefficient(hz / sampleRate);
            break;
        }
    }
}

// Of the look-ahead that is set, in samples.
int32_t Maximizer::getPartLength(float lookAheadValue) const {
    return std::max(1, int32_t(0.02f * sampleRate * lookAheadValue * lookAheadValue) / parts);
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

void Maximizer::PeakGain::reset(int32_t newLongestHalfWave) {
    longestHalfWave = newLongestHalfWave;
    sinceCrossing = 0;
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

// It recovers after the wave has crossed zero only: that keeps the bass clean.
inline void Maximizer::PeakGain::listenForCrossing(float sum) {
    const bool canRecover =
        sum * previousSum < 0.0f || sinceCrossing > longestHalfWave;  // no wave is so slow
    release = canRecover ? releaseTarget : release;
    sinceCrossing = canRecover ? 0 : sinceCrossing + 1;
    previousSum = sum;
}

inline float Maximizer::PeakGain::follow(float wanted) {
    const float recovered = gain + (wanted - gain) * release;
    release = gain > wanted ? 0.0f : release;
    return gain = gain > wanted ? wanted : recovered;
}

float Maximizer::PeakGain::changeFor(float loudest) const {
    return 1.0f / std::max(loudest + knee, 1.0f) - 1.0f;
}

float Maximizer::PeakGain::decide(const float* left, const float* right, float* gains, int32_t frames) {
    if (length == 1 && nextLength == 1) return decideShort(left, right, gains, frames);
    float lowest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        listenForCrossing(left[i] + right[i]);
        peak = std::max({peak, std::fabs(left[i]), std::fabs(right[i])});
        if (++position >= length) endPart();
        ramp += step;
        gains[i] = follow(ramp);
        lowest = std::min(lowest, gain);
    }
    return lowest;
}

// Spreads what this part's peak needs over the parts before it.
void Maximizer::PeakGain::endPart() {
    const float change = changeFor(peak);
    for (size_t i = 0; i + 1 < reductions.size(); ++i)
        reductions[i] = std::min(change * weights[i], reductions[i + 1]);
    reductions.back() = change;
    position = 0;
    peak = 0.0f;
    length = nextLength;
    step = (1.0f + reductions[0] - ramp) / float(length);
}

// The same for parts of one sample, of which a run is decided at once.
float Maximizer::PeakGain::decideShort(const float* left, const float* right, float* gains, int32_t frames) {
    float changes[parts - 1 + longestRun] = {};  // those before this run are in reductions
    float* const now = changes + parts - 1;
    for (int32_t i = 0; i < frames; ++i)
        now[i] = changeFor(std::max(std::fabs(left[i]), std::fabs(right[i])));
    std::fill_n(gains, frames, 1.0f);
    for (int32_t k = 0; k < parts; ++k)
        for (int32_t i = 0; i < frames; ++i)
            gains[i] = std::min(gains[i], 1.0f + now[i - k] * weights[size_t(k)]);
    for (int32_t i = 0; i < std::min(frames, parts - 1); ++i)
        gains[i] = std::min(gains[i], 1.0f + reductions[size_t(i + 1)]);
    for (int32_t i = 0; i < parts; ++i) {
        float& reduction = reductions[size_t(i)];
        reduction = i + frames < parts ? reductions[size_t(i + frames)] : 0.0f;
        for (int32_t k = 0; k < std::min(frames, parts - i); ++k)
            reduction = std::min(reduction, now[frames - 1 - k] * weights[size_t(i + k)]);
    }
    ramp = gains[frames - 1];
    step = 0.0f;

    float sums[1 + longestRun] = {previousSum}, recoveries[longestRun];  // 0 leaves the release as it is
    for (int32_t i = 0; i < frames; ++i) sums[i + 1] = left[i] + right[i];
    for (int32_t i = 0; i < frames; ++i) recoveries[i] = sums[i] * sums[i + 1] < 0.0f ? releaseTarget : 0.0f;
    previousSum = sums[frames];
    sinceCrossing =
        std::any_of(recoveries, recoveries + frames, std::identity()) ? 0 : sinceCrossing + frames;
    if (sinceCrossing > longestHalfWave) recoveries[0] = releaseTarget;

    // As follow does, but in vectors, which have no branches: noise would have them mispredicted all the
    // time.
    Float4 current = broadcast(gain), speed = broadcast(release), lowest = broadcast(1.0f);
    for (int32_t i = 0; i < frames; ++i) {
        const Float4 wanted = broadcast(gains[i]), recovery = broadcast(recoveries[i]);
        speed = recovery > speed ? recovery : speed;
        const Float4 recovered = current + (wanted - current) * speed;
        speed = current > wanted ? Float4{} : speed;
        current = recovered < wanted ? recovered : wanted;
        lowest = current < lowest ? current : lowest;
        gains[i] = current[0];
    }
    gain = current[0];
    release = speed[0];
    return lowest[0];
}

float Maximizer::PeakGain::nextGuard(float now) {
    guardGain += (1.001f - guardGain) * releaseTarget;  // aims past 1, so that it arrives
    if (guardedSamples == 0) return guardGain = std::min(guardGain, 1.0f);
    --guardedSamples;
    return guardGain = std::min(guardGain, 1.0f / std::max(now + knee, 1.0f));
}

// The sound

void Maximizer::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    applyWaitingParameters();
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
    float lowest = decideGains(outLeft, outRight, frames);

    const bool isSteady = delay == wantedDelay && nextDelay == wantedDelay && !peakGain.isGuarding();
    if (isSteady)
        limit(outLeft, outRight, frames);
    else
        lowest = limitWhileDelayChanges(outLeft, outRight, frames);
    reduction.add(lowest);
    levels.addOutput(outLeft, outRight, frames);
    outputLoudness.addBlock(outLeft, outRight, frames);
}

// Both write the delayed sound with its gain.
void Maximizer::limit(float* outLeft, float* outRight, int32_t frames) {
    delayLeft.readRun(delay + frames - 1, outLeft, frames);
    delayRight.readRun(delay + frames - 1, outRight, frames);
    for (int32_t i = 0; i < frames; ++i) {
        const float gain = gains[size_t(i)] * ceiling.at(i);
        outLeft[i] *= gain;
        outRight[i] *= gain;
    }
    ceiling.advance(frames);
}

// Returns the lowest gain.
float Maximizer::limitWhileDelayChanges(float* outLeft, float* outRight, int32_t frames) {
    float lowest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        const int32_t age = frames - 1 - i;  // the whole block is in the delay line already
        const float from = *delayLeft.at(delay + age), to = *delayLeft.at(nextDelay + age);
        const float fromRight = *delayRight.at(delay + age), toRight = *delayRight.at(nextDelay + age);
        const float left = from + (to - from) * fade, right = fromRight + (toRight - fromRight) * fade;
        float limited = gains[size_t(i)];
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
    const float scale = limiterMode ? 0.5f : 1.0f, coefficient = lowMonoCoefficient,
                rest = 1.0f - coefficient;
    float first = side[0], second = side[1];
    driveGain.fill(gains.data(), frames);
    for (int32_t i = 0; i < frames; ++i) {
        const float l = inLeft[i] * gains[size_t(i)], r = inRight[i] * gains[size_t(i)];
        const float middle = l + r, difference = l - r;
        // Written so that each state waits for one product and one sum only
        first = first * rest + (difference + 1e-8f) * coefficient;
        const float high = difference - (second + first);
        second = second * rest + (difference - first) * coefficient;
        left[i] = (middle + high) * scale;
        right[i] = (middle - high) * scale;
    }
    side[0] = first;
    side[1] = second;
    delayLeft.pushRun(left, frames);
    delayRight.pushRun(right, frames);
}

float Maximizer::decideGains(const float* left, const float* right, int32_t frames) {
    PeakGain limiter = peakGain;  // a copy stays in registers
    float lowest = 1.0f;
    for (int32_t done = 0; done < frames; done += PeakGain::longestRun)
        lowest = std::min(lowest, limiter.decide(left + done, right + done, &gains[size_t(done)],
                                                 std::min(frames - done, PeakGain::longestRun)));
    peakGain = limiter;
    return lowest;
}

// Properties

void Maximizer::applyWaitingParameters() {
    if (parametersWait.exchange(false, std::memory_order_acquire)) reapplyParameters();
}

void Maximizer::setFromOutside(int32_t index, float value) {
    storeParameter(index, value);
    notifyObserver(ObserverCode::parameterChanged, index, value);
    parametersWait.store(true, std::memory_order_release);  // pairs with the exchange above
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
            latency = parts * getPartLength(getParameter(LookAhead));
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
