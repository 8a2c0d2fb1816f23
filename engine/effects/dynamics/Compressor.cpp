#include "engine/effects/dynamics/Compressor.h"

#include <cmath>

#include "engine/effects/dynamics/DynamicsLaws.h"
#include "engine/effects/dynamics/kxParameterTypeRatio.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeString modeType{"Peak|RMS|Opto"};
const kxParameterTypeRatio ratioType{"%.1f:1", "%.0f:1"};
const kxParameterTypeCutBoost sensType;

// Output levels in dB around the threshold, for inputs from -18 to 30 dB in steps of 3 and an infinite ratio:
// from a soft knee (-100 %) through a hard one (0 %) to one that gives way beyond the threshold (100 %).
constexpr float kneeCurves[5][17] = {
    {-18, -15.5f, -13.1f, -11.1f, -9, -7.3f, -5.6f, -4.2f, -3, -2, -1.3f, -0.7f, -0.4f, -0.2f, 0, 0, 0},
    {-18, -15, -12, -9, -6.3f, -4.2f, -2.7f, -1.4f, -0.6f, -0.2f, 0, 0, 0, 0, 0, 0, 0},
    {-18, -15, -12, -9, -6, -3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
    {-18, -15, -12, -9, -6, -3, 0, 2.2f, 3.2f, 3, 2.1f, 1.2f, 0.7f, 0.3f, 0.2f, 0, 0},
    {-18, -15, -12, -9, -6, -3, 0, 1.8f, 2.5f, 2.5f, 2.2f, 2.8f, 4.1f, 6.3f, 9, 12, 15},
};

constexpr float inputLevel(size_t point) {
    return -18.0f + 3.0f * float(point);
}

}  // namespace

const kxParameterInfo Compressor::parameters[] = {
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType, nullptr, ParameterFlags::character},
    {Knee, "Knee", 0, 0.5f, "Knee", &SharedTypes::biPercent},
    {Threshold, "Threshold", 0, 0.5f, "Threshold", &SharedTypes::threshold},
    {Ratio, "Ratio", 0, 0.505f, "Ratio", &ratioType},
    {Attack, "Attack", 0, 0.5f, "Attack", &SharedTypes::shortTime},
    {Release, "Release", 0, 0.5f, "Release", &SharedTypes::longTime},
    {LowSens, "LowSens", 0, 0.5f, "Low Sens", &sensType},
    {HighSens, "HighSens", 0, 0.5f, "High Sens", &sensType},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::outputGain},
    {Punch, "Punch", 0, 0.5f, "Punch", &SharedTypes::percent},
    {Adapt, "Adapt", 0, 0.0f, "Adapt", &SharedTypes::percent},
    {AdaptRate, "AdaptRate", 0, 0.33f, "Adapt Rate", &SharedTypes::percent},
};

Compressor::Compressor(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, Punch, parameterCount);
}

bool Compressor::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    left = right = {};
    gain = 1.0f;
    rest(0);
    return true;
}

void Compressor::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Mode:
            setMode(modeType.toStep(value));
            break;
        case Knee:
        case Ratio:
            updateGainTable();
            break;
        case Threshold:
            updateThreshold();
            break;
        case Attack:
            attackCoefficient = attackFollower(value, sampleRate);
            break;
        case Release:
            releaseCoefficient = releaseFollower(value, sampleRate);
            break;
        case LowSens:
        case HighSens:
            updateSensFilter();
            break;
        case Output:
            if (!hasExternalOutputGain) outputGain = trimGain(value);
            break;
        case Punch:
            fallCoefficient = followerCoefficient(std::exp(8.0f * value - 8.0f), sampleRate);
            break;
        case Adapt:
            adaptAmount = value;
            break;
        case AdaptRate:
            adaptCoefficient = followerCoefficient(std::exp(12.0f * value - 10.0f), sampleRate);
            break;
    }
}

void Compressor::setMode(int32_t mode) {
    enum { Peak, Rms, Opto };
    constexpr float punch[] = {0.0f, 0.4f, 0.1f};
    constexpr float adapt[] = {0.75f, 0.0f, 0.25f};
    feedsBack = mode == Opto;
    powerCoefficient = mode == Rms ? 1000.0f / sampleRate : 1.0f;
    setParameter(Punch, punch[mode]);
    setParameter(Adapt, adapt[mode]);
    updateThreshold();
}

// A power at the threshold gives a level of 128.
void Compressor::updateThreshold() {
    thresholdScale = std::exp((1.45f - getParameter(Threshold)) * 9.21034f) * (feedsBack ? 4.0f : 2.0f);
}

Compressor::Curve Compressor::kneeCurve(float knee, float ratio) {
    // Just below 4: there is no curve after the last one.
    const float position = std::clamp(knee, 0.0f, 1.0f) * 3.999f;
    const auto row = size_t(position);
    const float fraction = position - float(row);
    Curve curve;
    for (size_t i = 0; i < curve.size(); ++i) {
        const float hardest = std::lerp(kneeCurves[row][i], kneeCurves[row + 1][i], fraction);
        curve[i] = std::lerp(inputLevel(i), hardest, ratio);
    }
    return curve;
}

void Compressor::updateGainTable() {
    const Curve curve = kneeCurve(getParameter(Knee), getParameter(Ratio));
    for (size_t i = 0; i < curve.size(); ++i)
        gainTable[i] = std::exp((curve[i] - inputLevel(i)) * 0.1155245f);  // 6 dB halve it
    const float slope = gainTable[16] / gainTable[15];
    for (size_t i = 17; i < gainTable.size(); ++i) gainTable[i] = gainTable[i - 1] * slope;
}

void Compressor::updateSensFilter() {
    const float low = getParameter(LowSens), high = getParameter(HighSens);
    lowSensGain = 4.0f * low * low - 1.0f;
    highSensGain = 4.0f * high * high - 1.0f;
    lowSensCoefficient = onePoleCoefficient((low > 0.5f ? 100.0f : 250.0f) / sampleRate);
    highSensCoefficient = onePoleCoefficient((high > 0.5f ? 2500.0f : 800.0f) / sampleRate);
    hasSensFilter = std::fabs(highSensGain) + std::fabs(lowSensGain) > 0.05f;
}

void Compressor::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    float lowest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        const float l = inLeft[i], r = inRight[i];
        const float keyLeft = hasSensFilter ? left.process(l, *this) : l;
        const float keyRight = hasSensFilter ? right.process(r, *this) : r;
        const float reduction = nextGain(std::max(keyLeft * keyLeft, keyRight * keyRight));
        lowest = std::min(lowest, reduction);
        const float total = reduction * nextOutputGain();
        outLeft[i] = l * total;
        outRight[i] = r * total;
    }
    meter.add(lowest);
    if (!hasSensFilter) left = right = {1e-8f, 1e-8f};
}

// The gain recovers while nothing plays.
void Compressor::rest(int32_t frames) {
    smoothedOutputGain = outputGain;
    average = envelope = power = 0.0f;
    gain = gain > 0.99f ? 1.0f : 1.0f - std::pow(1.0f - releaseCoefficient, float(frames)) * (1.0f - gain);
    meter.set(gain);
}

const void* Compressor::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("KNEE"):
        case 13:
            shownCurve = kneeCurve(getParameter(Knee), getParameter(Ratio));
            *size = sizeof shownCurve;
            return shownCurve.data();
        case code("metr"):
            return meter.read(size);
        default:
            return H3Effect::getProperty(property, size);
    }
}

}  // namespace Zel::H3M
