#include "engine/effects/eq/ThreeBandEQ.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

constexpr float range = 15.0f;  // dB
const kxParameterTypeCutBoost gainType{range};

// Square root of a shelf's gain.
float shelfRoot(float gain) {
    return std::exp(0.115f * range * (gain - 0.5f));
}
// How much of the band-pass is added; the bell is left out while it is close to 0.
float bellAmount(float gain) {
    return (std::exp((gain - 0.5f) * range * 0.23f) - 1.0f) * 0.5f;
}
bool isAudible(float bellAmount) {
    return std::fabs(bellAmount) > 0.01f;
}

}  // namespace

const kxParameterInfo ThreeBandEQ::parameters[] = {
    {LowGain, "LowGain", 0, 0.5f, "Low Gain", &gainType},
    {LowFreq, "LowFreq", 0, 0.5f, "Low Freq", &SharedTypes::lowFrequency},
    {MidGain, "MidGain", 0, 0.5f, "Mid Gain", &gainType},
    {MidFreq, "MidFreq", 0, 0.5f, "Mid Freq", &SharedTypes::midFrequency},
    {MidQ, "MidQ", 0, 0.5f, "Mid Q", &SharedTypes::q},
    {HighGain, "HighGain", 0, 0.5f, "High Gain", &gainType},
    {HighFreq, "HighFreq", 0, 0.5f, "High Freq", &SharedTypes::trebleFrequency},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::outputGain},
    {MonoMode, "MonoMode", 0, 0.0f, "MonoMode", &SharedTypes::onOff},
};

ThreeBandEQ::ThreeBandEQ(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, MonoMode, parameterCount);
}

bool ThreeBandEQ::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    left = right = {};
    rest(0);
    return true;
}

void ThreeBandEQ::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == MonoMode) {
        mono = value >= 0.5f;
        return;
    }
    switch (index) {
        case LowGain:
        case LowFreq:
            updateLow();
            break;
        case MidGain:
        case MidFreq:
        case MidQ:
            updateMid();
            break;
        case HighGain:
        case HighFreq:
            updateHigh();
            break;
        case Output:
            outputGain.set(std::exp(4.6052f * value - 2.3026f));
            break;
    }
    changed = true;
}

void ThreeBandEQ::updateLow() {
    const float root = shelfRoot(getParameter(LowGain));
    lowCoefficient.set(std::min(
        13.0f * SharedTypes::lowFrequency.toPlain(getParameter(LowFreq)) / (sampleRate * root), 1.0f));
    lowAmount.set((root * root - 1.0f) * 0.5f);
}

void ThreeBandEQ::updateMid() {
    const float amount = bellAmount(getParameter(MidGain));
    // Cuts are wider.
    const float damping = (1.75f - 1.7f * getParameter(MidQ)) * (amount < 0.0f ? 2.0f : 1.0f);
    const float sine =
        std::sin(std::numbers::pi_v<float> *
                 std::min(SharedTypes::midFrequency.toPlain(getParameter(MidFreq)) / sampleRate, 0.5f));
    const float u = 2.0f * sine * sine;
    const float e = 0.5f * u * damping;
    midAmount.set(amount);
    midDamping.set(damping);
    midTuning.set(std::sqrt(e * e + 2.0f * u) - e);
}

void ThreeBandEQ::updateHigh() {
    const float root = shelfRoot(getParameter(HighGain));
    const float r = cyclesPerSample(SharedTypes::trebleFrequency.toPlain(getParameter(HighFreq)), 20000.0f);
    const float e = (3.14f - 2.0f * r) * r;
    highCoefficient.set(std::min(1.0f, (0.7f * e * (1.0f - root) + root) * e));
    highAmount.set((root * root - 1.0f) * 0.5f);
}

bool ThreeBandEQ::beginBlock() {
    return beginChanges(smoothingCoefficient, lowCoefficient, lowAmount, midTuning, midAmount, midDamping,
                        highCoefficient, highAmount, outputGain);
}

ThreeBandEQ::Settings ThreeBandEQ::settledSettings() const {
    return {lowCoefficient.get(), lowAmount.get(),       midTuning.get(),  midAmount.get(),
            midDamping.get(),     highCoefficient.get(), highAmount.get(), outputGain.get()};
}

ThreeBandEQ::Settings ThreeBandEQ::nextSettings() {
    Settings s{lowCoefficient.next(), lowAmount.next(),       midTuning.next(),  midAmount.next(),
               midDamping.next(),     highCoefficient.next(), highAmount.next(), outputGain.next()};
    // While it is smoothed, the tuning can meet a damping that makes the filter unstable.
    const float d = 1.98f - s.midTuning;
    s.midDamping = std::min(s.midDamping, d + d * d * d * (0.15f * d * d + 0.3f));
    return s;
}

float ThreeBandEQ::Channel::bell(float x, const Settings& s) {
    band += (((x + previousInput) * s.midAmount + 1e-8f - band) * s.midDamping - low) * s.midTuning;
    low += s.midTuning * band;
    previousInput = x;
    return x + band;
}

float ThreeBandEQ::Channel::shelves(float mid, const Settings& s) {
    const float sum = mid + previousMid;
    lowShelf += (sum * s.lowAmount - lowShelf) * s.lowCoefficient;
    highShelf += (sum - highShelf) * s.highCoefficient;
    previousMid = mid;
    return ((2.0f * mid - highShelf) * s.highAmount + (lowShelf + mid)) * s.outputGain;
}

void ThreeBandEQ::Channel::endBlock(bool hasBell) {
    if (!hasBell) band = low = previousInput = 0.0f;
    if (std::fabs(lowShelf) < 1e-8f) lowShelf = 0.0f;
    if (std::fabs(highShelf) < 1e-8f) highShelf = 0.0f;
}

void ThreeBandEQ::rest(int32_t) {
    snapSmoothers(lowCoefficient, lowAmount, midTuning, midAmount, midDamping, highCoefficient, highAmount,
                  outputGain);
    changed = false;
}

void ThreeBandEQ::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (changed) changed = beginBlock();
    Settings settings = settledSettings();
    const bool hasBell = changed || isAudible(settings.midAmount);

    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    const float* inLeft = mono ? outLeft : in[0] + offset;
    const float* inRight = mono ? outRight : in[1] + offset;
    for (int32_t i = 0; i < frames; ++i) {
        if (changed) settings = nextSettings();
        const float l = inLeft[i], r = inRight[i];
        outLeft[i] = left.shelves(hasBell ? left.bell(l, settings) : l, settings);
        outRight[i] = mono ? outLeft[i] : right.shelves(hasBell ? right.bell(r, settings) : r, settings);
    }
    left.endBlock(hasBell);
    right.endBlock(hasBell);
}

// For an editor

bool ThreeBandEQ::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != 9 || !data || size != sizeof points) return false;
    int32_t count;
    std::memcpy(&count, data, sizeof count);
    if (count < 1 || count > mostPoints) return false;
    points = count;
    return true;
}

const void* ThreeBandEQ::getProperty(uint32_t property, int32_t* size) {
    const float last = float(points - 1);
    switch (property) {
        case 9:
            *size = sizeof points;
            return &points;
        case 10:
            drawCurve();
            *size = int32_t(sizeof(float)) * (points - 1);
            return curve.data();
        case 11: {
            constexpr float positions[] = {0.0f, 0.5663f, 0.1f, 0.9677f, 0.6667f, 1.0f};
            for (size_t i = 0; i < marks.size(); ++i) marks[i] = int32_t(positions[i] * last + 0.5f);
            *size = sizeof marks;
            return marks.data();
        }
        default:
            return H3Effect::getProperty(property, size);
    }
}

// A sketch of the response, straight from the knobs.
void ThreeBandEQ::drawCurve() {
    const float last = float(points - 1);
    const float low = range * (getParameter(LowGain) - 0.5f), high = range * (getParameter(HighGain) - 0.5f);
    const float lowAt = std::floor((0.5663f * getParameter(LowFreq) + 0.1f) * last);
    const float highAt = std::floor((0.3333f * getParameter(HighFreq) + 0.5667f) * last);
    const float midAt = (0.867f * getParameter(MidFreq) + 0.1f) * last;
    const float mid =
        isAudible(bellAmount(getParameter(MidGain))) ? range * (2.0f * getParameter(MidGain) - 1.0f) : 0.0f;
    const float narrowness = std::exp(6.0f * getParameter(MidQ) - 9.0f);
    // A smooth step from 2 far before a point to 0 far after it.
    const auto step = [last](float distance) {
        const float rest = std::max(0.0f, 1.0f - 3.0f * std::fabs(distance) / last);
        return distance > 0.0f ? rest * rest : 2.0f - rest * rest;
    };
    for (int32_t i = 0; i < points; ++i) {
        const float x = float(i);
        curve[size_t(i)] = mid / ((x - midAt) * (x - midAt) * narrowness + 1.0f) + low * step(x - lowAt) +
                           high * step(highAt - x);
    }
}

}  // namespace Zel::H3M
