#include "engine/modulation/LinearEnvelope.h"

#include <algorithm>

namespace Zel::H3M {

namespace {

constexpr int32_t shortRamp = 64;           // samples
constexpr int32_t holdLength = 1000000000;  // samples, and the longest that a stage can be

// The factor that bends a segment of any length as `factor` bends one of 100 samples.
float adjusted(float factor, int32_t samples) {
    return samples <= 100 ? factor : 1.0f - 100.0f / float(samples) * (1.0f - factor);
}

}  // namespace

void LinearEnvelope::start(float sampleRate, const LinearEnvelopeSettings& settings, bool fromCurrent) {
    baseFactors[Attack] = settings.attackFactor;
    baseFactors[Decay] = settings.decayFactor;
    baseFactors[Release] = settings.releaseFactor;
    for (const Stage each : {Attack, Decay, Sustain, Release}) updateStage(each, sampleRate, settings);
    for (const Stage timed : {Attack, Decay, Release})
        factors[timed] = adjusted(baseFactors[timed], lengths[timed]);
    if (!fromCurrent) {
        current = 0.0f;
        stage = Release;
    }
    restartFromCurrent();
}

void LinearEnvelope::restartFromCurrent() {
    gate = true;
    finished = false;
    if (stage == Attack) return;
    stage = Attack;
    startSegment(1.0f, std::max(int32_t((1.0f - current) * float(lengths[Attack])), 0), factors[Attack]);
}

void LinearEnvelope::release() {
    releaseKeepingGate();
    gate = false;
}

void LinearEnvelope::releaseKeepingGate() {
    stage = Release;
    startSegment(0.0f, lengths[Release], factors[Release]);
}

void LinearEnvelope::releaseIn(int32_t samples) {
    stage = Release;
    startSegment(0.0f, samples, 0.995f);
    gate = false;
}

void LinearEnvelope::setStageLength(Stage changed, int32_t samples) {
    if (changed == stage) reaim(target, std::max(counter + samples - lengths[changed], 1));
    lengths[changed] = samples;
    if (!reaimFactor) factors[changed] = adjusted(baseFactors[changed], samples);
}

void LinearEnvelope::setSustain(float level) {
    sustain = level;
    if (stage == Sustain) startSegment(level, shortRamp, 1.0f);
    if (stage == Decay) reaim(level, counter);
}

void LinearEnvelope::updateStage(Stage changed, float sampleRate, const LinearEnvelopeSettings& settings) {
    if (changed == Sustain) return setSustain(settings.sustain);
    const float seconds[] = {settings.attackSeconds, settings.decaySeconds, 0.0f, settings.releaseSeconds};
    setStageLength(changed, int32_t(std::min(sampleRate * seconds[changed], float(holdLength))));
}

void LinearEnvelope::startSegment(float newTarget, int32_t samples, float newFactor) {
    target = newTarget;
    if (samples == 0) current = target;
    step = samples == 0 ? 0.0f : (target - current) / float(samples);
    factor = newFactor;
    counter = samples;
}

void LinearEnvelope::reaim(float newTarget, int32_t samples) {
    startSegment(newTarget, samples, adjusted(reaimFactor.value_or(baseFactors[stage]), samples));
}

void LinearEnvelope::advanceStage() {
    if (stage == Attack) {
        stage = Decay;
        startSegment(sustain, lengths[Decay], factors[Decay]);
    } else if (stage == Release) {
        finished = current < endThreshold && !gate;
        startSegment(0.0f, shortRamp, 1.0f);
    } else {
        stage = Sustain;
        startSegment(sustain, holdLength, 1.0f);
    }
}

void LinearEnvelope::render(float* out, int32_t count) {
    while (count > 0 && !finished) {
        const int32_t length = std::min(counter + 1, count);
        if (step == 0.0f) {
            std::fill_n(out, length, target);
        } else {
            // Local copies, because the compiler must assume that `out` overlaps the members.
            const float end = target, shrink = factor;
            float slope = step;
            for (int32_t i = 0, left = counter; i < length; ++i, --left) {
                out[i] = end - float(left) * slope;
                slope *= shrink;
            }
            step = slope;
        }
        current = out[length - 1];
        counter -= length;
        out += length;
        count -= length;
        if (counter < 0) advanceStage();
    }
    std::fill_n(out, count, 0.0f);
}

}  // namespace Zel::H3M
