#include "engine/effects/rhythm/GrainCloud.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Noise.h"
#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp rateType{1.0f, 100.0f, "Hz"};
const kxParameterTypeSquared lengthType{0.0f, 800.0f, "%.1f", "%"};
const kxParameterTypeString directionType{"Forwards|Reverse|Alternating|Random"};
const kxParameterTypeSquared randomPitchType{0.0f, 100.0f, "%.1f", "%"};
const kxParameterTypeSquared delayType{0.0f, 4000.0f, "%.0f", "ms"};
const kxParameterTypeSquared randomDelayType{0.0f, 2000.0f, "%.0f", "ms"};

// Semitones that a pitch from -12 to 12 is moved to.
const kxParameterTypeString quantizeType{"Off|1 semi|2 semi|Major|Minor|Fifths|Octaves"};
constexpr int8_t scales[][25] = {
    {-12, -11, -10, -9, -8, -7, -6, -5, -4, -3, -2, -1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12},
    {-12, -10, -10, -8, -8, -6, -6, -4, -4, -2, -2, 0, 0, 0, 2, 2, 4, 4, 6, 6, 8, 8, 10, 10, 12},
    {-12, -12, -10, -10, -8, -7, -7, -5, -5, -3, -3, -1, 0, 0, 2, 2, 4, 5, 5, 7, 7, 9, 9, 11, 12},
    {-12, -10, -10, -9, -9, -7, -5, -5, -4, -4, -2, -2, 0, 0, 2, 3, 3, 5, 7, 7, 8, 8, 10, 10, 12},
    {-12, -12, -12, -12, -5, -5, -5, -5, -5, 0, 0, 0, 0, 0, 0, 0, 7, 7, 7, 7, 7, 12, 12, 12, 12},
    {-12, -12, -12, -12, -12, -12, -12, -12, 0, 0, 0, 0, 0, 0, 0, 0, 0, 12, 12, 12, 12, 12, 12, 12, 12},
};
}  // namespace

const kxParameterInfo GrainCloud::parameters[] = {
    {RateSync, "RateSync", 0, 0.0f, "Sync", &SharedTypes::onOff},
    {Rate, "Rate", 0, 0.5f, "Rate", &rateType},
    {Length, "Length", 0, 0.5f, "Length", &lengthType},
    {Attack, "Attack", 0, 0.5f, "Attack", &SharedTypes::percent},
    {Direction, "Direction", 0, 0.0f, "Direction", &directionType},
    {Probability, "Probability", 0, 1.0f, "Probability", &SharedTypes::percent},
    {RandomPan, "RandomPan", 0, 0.0f, "Random Pan", &SharedTypes::percent},
    {Pitch, "Pitch", 0, 0.5f, "Pitch", &SharedTypes::semitones},
    {RandomPitch, "RandomPitch", 0, 0.0f, "Random Pitch", &randomPitchType},
    {PitchQuantize, "PitchQuantize", 0, 0.0f, "Pitch Quantize", &quantizeType},
    {DelaySync, "DelaySync", 0, 0.0f, "Sync", &SharedTypes::onOff},
    {Delay, "Delay", 0, 0.0f, "Delay", &delayType},
    {RandomDelay, "RandomDelay", 0, 0.0f, "Random Delay", &randomDelayType},
    {AltDelay, "AltDelay", 0, 0.0f, "Alternating Delay", &randomDelayType},
    {Feedback, "Feedback", 0, 0.0f, "Feedback", &SharedTypes::percent},
    {FeedbackDelay, "FeedbackDelay", 0, 0.0f, "Feedback Delay", &delayType},
    {LowCut, "LowCut", 0, 0.0f, "Low Cut", &SharedTypes::lowFrequency},
    {HighCut, "HighCut", 0, 1.0f, "High Cut", &SharedTypes::highFrequency},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
};

GrainCloud::GrainCloud(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool GrainCloud::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    const auto length = int32_t(16.0f * sampleRate);
    for (DelayRing& side : recording) side.prepare(length);
    for (DelayRing& side : echo) side.prepare(int32_t(4.0f * sampleRate) + 2);
    tailLength = length;
    reapplyParameters();
    std::ranges::fill(grains, GrainCloudGrain{});
    nextGrain = 0;
    rest(0);
    isAlternate = false;
    std::ranges::fill(lows, 0.0f);
    std::ranges::fill(filtered, 0.0f);
    return true;
}

void GrainCloud::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Rate:
        case Length:
        case Feedback: {
            // The distance between two grains is 1.
            const float length = 0.01f * lengthType.toPlain(getParameter(Length));
            grainRate = rateType.toPlain(getParameter(Rate)) * inverseSampleRate;
            grainLength = length / grainRate;
            // Weaker where many grains overlap, which are loud.
            feedback.set(-0.99f * getParameter(Feedback) * std::min(2.0f / length, 1.0f));
            return;
        }
        case LowCut:
            lowCut = value > 0.01f
                         ? onePoleCoefficient(SharedTypes::lowFrequency.toPlain(value) * inverseSampleRate)
                         : 10.0f * inverseSampleRate;
            return;
        case HighCut:
            highCut = onePoleCoefficient(SharedTypes::highFrequency.toPlain(value) * inverseSampleRate);
            if (value > 0.8f)
                highCut += (value - 0.8f) * 5.0f * (1.33f - highCut);  // and brighter than the input
            return;
        case Mix:
            dry.set(dryGain(value));
            wet.set(wetGain(value));
            return;
        default:
            return;
    }
}

float GrainCloud::samplesOf(Parameter time) const {
    return parameters[time].type->toPlain(getParameter(time)) * 0.001f * sampleRate;
}

float GrainCloud::choosePitch() const {
    const float pitch = 2.0f * getParameter(Pitch) - 1.0f;
    const float spread = getParameter(RandomPitch) * getParameter(RandomPitch);
    const float semitones = 12.0f * (pitch + spread * (whiteNoise() - pitch));
    const int32_t scale = quantizeType.toStep(getParameter(PitchQuantize));
    return scale == 0 ? semitones : float(scales[scale - 1][int32_t(semitones + 12.5f)]);
}

bool GrainCloud::choosesReverse() const {
    switch (directionType.toStep(getParameter(Direction))) {
        case 0:
            return false;
        case 1:
            return true;
        case 2:
            return !isAlternate;
        default:
            return whiteNoiseUnipolar() < 0.5f;
    }
}

void GrainCloud::start(GrainCloudGrain& grain) {
    const float length = std::max(grainLength, 2.0f);
    const float attack = getParameter(Attack);
    const float rise = std::clamp(length * (3.0f - 2.0f * attack) * attack * attack, 1.0f, length - 1.0f);
    grain.envelope = grain.envelopeStep = 1.0f / rise;
    grain.decayStep = -1.0f / std::max(std::floor(length - rise), 1.0f);

    const float speed = 0.5f * std::exp2(choosePitch() / 12.0f);
    grain.speed = choosesReverse() ? -speed : speed;
    const float wait = samplesOf(Delay) + 1.0f + whiteNoiseUnipolar() * samplesOf(RandomDelay) +
                       (isAlternate ? 0.0f : samplesOf(AltDelay));
    // Or it would overtake the recording.
    const float lead = std::max((2.0f * grain.speed - 1.0f) * length, 0.0f);
    grain.delay = std::floor(wait) + std::floor(lead);

    const float place = 1.0f + getParameter(RandomPan) * whiteNoise();
    grain.gains[0] = std::min(place, 1.0f);
    grain.gains[1] = std::min(2.0f - place, 1.0f);
}

// At twice the sample rate, so that high grains stay clean.
void GrainCloud::GrainCloudGrain::play(const DelayRing* recording, float& left, float& right) {
    envelope += envelopeStep;
    if (envelope > 1.0f) {
        envelope = 1.0f;
        envelopeStep = decayStep;
    }
    const double longest = recording->getLength() - 1;
    float sums[2] = {};
    for (int half = 0; half < 2; ++half) {
        const double place = std::clamp(delay - half * double(speed), 0.0, longest);
        const auto whole = int32_t(place);
        const auto fraction = float(place - whole);
        for (int side = 0; side < 2; ++side) {
            const float* q = recording[side].at(whole);
            sums[side] += q[0] + (q[1] - q[0]) * fraction;
        }
    }
    delay += 1.0 - 2.0 * double(speed);  // the next sample is on its way
    const float level = envelope * envelope * (1.5f - envelope);
    left += level * gains[0] * sums[0];
    right += level * gains[1] * sums[1];
}

void GrainCloud::tickGrains() {
    untilGrain -= grainRate;
    if (untilGrain >= 0.0f) return;
    untilGrain += 1.0f;
    isAlternate = !isAlternate;
    GrainCloudGrain& next = grains[nextGrain];
    if (getParameter(Probability) * 1.0001f <= whiteNoiseUnipolar() || next.envelope > 0.0f) return;
    start(next);
    nextGrain = (nextGrain + 1) % int32_t(std::size(grains));
}

void GrainCloud::rest(int32_t) {
    snapSmoothers(dry, wet, feedback);
    for (GrainCloudGrain& grain : grains) grain.envelope = 0.0f;
    untilGrain = 0.0f;
}

void GrainCloud::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, dry, wet, feedback);
    const auto echoDelay = int32_t(samplesOf(FeedbackDelay) + 1.0f);
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float input[2] = {in[0][i], in[1][i]}, feedbackNow = feedback.next();
        for (int side = 0; side < 2; ++side) {
            // Grains that overlap unevenly amplify: without a limit they would blow up.
            const float fedBack = std::clamp(feedbackNow * *echo[side].at(echoDelay), -2.0f, 2.0f);
            recording[side].push(input[side] + fedBack);
        }
        tickGrains();
        float sums[2] = {};
        for (GrainCloudGrain& grain : grains)
            if (grain.envelope > 0.0f) grain.play(recording, sums[0], sums[1]);
        const float dryLevel = dry.next(), wetLevel = wet.next();
        for (int side = 0; side < 2; ++side) {
            filtered[side] += (sums[side] - filtered[side]) * highCut;
            lows[side] += (filtered[side] - lows[side]) * lowCut;
            const float cloud = filtered[side] - lows[side];
            echo[side].push(cloud);
            out[side][i] = dryLevel * input[side] + wetLevel * cloud;
        }
    }
    keepTail(out, frames, *flags, offset);
}

}  // namespace Zel::H3M
