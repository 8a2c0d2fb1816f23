#include "engine/effects/dynamics/SoftClipper.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeExp driveType{1.0f, 10000.0f, "%", "%.1f"};
const kxParameterTypeString shapeType{"Tanh|Sine|Parabolic"};
const kxParameterTypeSquared releaseType{0.1f, 100.0f, "%.1f", "ms"};

enum Shape { Tanh, Sine, Parabolic };
constexpr float knees[] = {0.5f, 0.6366197f, 1.0f};

float curve(int32_t shape, float u) {
    if (shape == Tanh) {  // of 2 u; faster than the library's
        if (std::fabs(u) < 1e-4f) return 2.0f * u;
        return float(1.0 - 2.0 / (std::exp(4.0 * double(u)) + 1.0));
    }
    if (std::fabs(u) >= 1.0f) return std::copysign(1.0f, u);
    return shape == Sine ? std::sin(0.5f * std::numbers::pi_v<float> * u) : (2.0f - std::fabs(u)) * u;
}

// The integral of the curve, from 0 to u.
double areaBelow(int32_t shape, double u) {
    u = std::fabs(u);
    constexpr double pi = std::numbers::pi;
    switch (shape) {
        case Tanh:
            return u + 0.5 * (std::log1p(std::exp(-4.0 * u)) - std::numbers::ln2);
        case Sine:
            return 2.0 / pi + (u < 1.0 ? -2.0 / pi * std::cos(0.5 * pi * u) : u - 1.0);
        default:
            return u < 1.0 ? (1.0 - u / 3.0) * u * u : u - 1.0 / 3.0;
    }
}

}  // namespace

const kxParameterInfo SoftClipper::parameters[] = {
    {Drive, "Drive", 0, 0.5f, "Drive", &driveType},
    {Shape, "Curve", 0, 0.0f, "Shape", &shapeType},
    {PostGain, "PostGain", 0, 1.0f, "Post Level", &SharedTypes::level},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
    {OutLevel, "OutLevel", 0, 0.5f, "Out Level", &SharedTypes::levelTo12dB},
    {ADAA, "ADAA", 0, 0.0f, "Anti-Aliasing", &SharedTypes::onOff},
    {StereoLink, "StereoLink", 0, 0.0f, "Stereo Link", &SharedTypes::onOff},
    {ReleaseMode, "ReleaseMode", 0, 0.0f, "Release Mode", &SharedTypes::onOff},
    {ReleaseTime, "ReleaseTime", 0, 0.35f, "Release Time", &releaseType},
    {TruePeakLim, "TruePeakLim", 0, 0.0f, "True Peak Lim", &SharedTypes::onOff},
};

SoftClipper::SoftClipper(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool SoftClipper::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    left = right = {};
    reapplyParameters();
    antialiasingStarts = false;
    emphasis.setHighShelf(18000.0f, std::pow(10.0f, 0.41f), 0.5f, 1.0f, sampleRate, true);
    limiterGain = 1.0f;
    limiterRecovery = onePoleCoefficient(1.25f / sampleRate);
    levels.clear();
    reduction.clear();
    seam.prepare(sampleRate);
    rest(0);
    return true;
}

void SoftClipper::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const bool on = value > 0.5f;
    switch (index) {
        case Drive:
            drive.set(0.01f * driveType.toPlain(value));
            break;
        case Shape:
            seam.change(shape, shapeType.toStep(value));
            knee = knees[shape];
            for (Side* side : {&left, &right}) side->area = areaBelow(shape, side->driven);
            break;
        case PostGain:
            postLevel.set(value * value);
            break;
        case Mix:
            wet.set(std::min(2.0f * value, 1.0f));
            dry.set(std::min(2.0f - 2.0f * value, 1.0f));
            break;
        case OutLevel:
            outputLevel.set(4.0f * value * value);
            break;
        case ADAA:
            antialiasingStarts |= on && !antialiases;
            seam.change(antialiases, on);
            break;
        case StereoLink:
            seam.change(linksSides, on);
            break;
        case ReleaseMode:
            seam.change(recovers, on);
            break;
        case ReleaseTime:
            releaseCoefficient = onePoleCoefficient(250.0f / (releaseType.toPlain(value) * sampleRate));
            break;
        case TruePeakLim:
            seesTruePeaks = on;
            break;
    }
}

void SoftClipper::startAntialiasing() {
    antialiasingStarts = false;
    for (Side* side : {&left, &right}) {
        side->driven = 0.0;
        side->area = areaBelow(shape, 0.0);
        side->input = 0.0f;
    }
    limiterGain = 1.0f;
    emphasis.prepare(sampleRate);
}

float SoftClipper::gainAt(float driven) const {
    return driven == 0.0f ? 1.0f / knee : curve(shape, driven) / driven;
}

// The mean of the curve between the last input and this one, as a gain for the point halfway. In double
// precision: around zero crossings it is the quotient of two small differences.
float SoftClipper::averageGain(Side& side, float driven) const {
    const double from = side.driven, to = driven;
    const double fromArea = side.area;
    side.driven = to;
    side.area = areaBelow(shape, to);
    const float middle = float(0.5 * (from + to));
    if (middle == 0.0f) return 1.0f / knee;
    const bool isClose = std::fabs(to - from) < 1e-4 || (shape == Tanh && std::fabs(middle) < 0.01);
    if (isClose) return curve(shape, middle) / middle;
    return float((side.area - fromArea) / ((to - from) * middle));
}

void SoftClipper::updateGain(Side& side, float x, float driveNow) const {
    if (!antialiases) {
        const float wanted = gainAt(driveNow * x);
        side.gain =
            recovers && wanted >= side.gain ? std::lerp(side.gain, wanted, releaseCoefficient) : wanted;
        return;
    }
    const float wanted = averageGain(side, driveNow * x);
    // The average says little about the level while the wave crosses zero:
    // the plain curve decides when to recover.
    const float plain = recovers ? gainAt(0.5f * driveNow * (side.input + x)) : 1.0f;
    const bool isRecovering = recovers && plain >= side.plainGain;
    side.gain = isRecovering ? std::lerp(side.gain, wanted, releaseCoefficient) : wanted;
    side.plainGain = isRecovering ? std::lerp(side.plainGain, plain, releaseCoefficient) : plain;
}

float SoftClipper::clip(Side& side, float x, float scale) const {
    // Anti-aliasing has half a sample of latency, so the signal is delayed to match.
    const float base = antialiases ? 0.5f * (x + side.input) : x;
    side.input = x;
    return side.gain * scale * base;
}

// With an estimate of the inter-sample peaks.
float SoftClipper::peakOf(Side& side, float clipped) const {
    float peak = std::fabs(clipped);
    if (seesTruePeaks) {
        const float one = clipped - side.clipped[0], two = clipped - side.clipped[1];
        const float steepest = std::fabs(one) > std::fabs(two) ? one : two;
        peak = std::max(peak, std::fabs(clipped + 0.00104976f * steepest));
    }
    side.clipped[1] = side.clipped[0];
    side.clipped[0] = clipped;
    return peak;
}

void SoftClipper::limit(float peak) {
    const auto recover = [this] { limiterGain += (1.0f - limiterGain) * limiterRecovery; };
    if (peak > 1.0f) {
        if (limiterGain > 1.0f / peak)
            limiterGain = 1.0f / peak;
        else
            recover();
    }
    recover();
}

void SoftClipper::rest(int32_t) {
    if (antialiasingStarts) startAntialiasing();
    snapSmoothers(drive, postLevel, outputLevel, wet, dry);
}

void SoftClipper::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (antialiasingStarts) startAntialiasing();
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    levels.addInput(inLeft, inRight, frames);
    beginSmoothers(smoothingCoefficient, drive, postLevel, outputLevel, wet, dry);
    for (int32_t i = 0; i < frames; ++i) {
        const float l = inLeft[i], r = inRight[i];
        float bentLeft = l, bentRight = r;
        if (antialiases) emphasis.processStereoSmoothed(l, r, bentLeft, bentRight);

        const float driveNow = drive.next();
        updateGain(left, bentLeft, driveNow);
        updateGain(right, bentRight, driveNow);
        if (linksSides) left.gain = right.gain = std::min(left.gain, right.gain);

        const float scale = std::max(driveNow, knee);
        bentLeft = clip(left, bentLeft, scale);
        bentRight = clip(right, bentRight, scale);
        seam.apply(bentLeft, bentRight);
        limit(std::max(peakOf(left, bentLeft), peakOf(right, bentRight)));

        const float wetNow = limiterGain * postLevel.next() * wet.next();
        const float dryNow = dry.next(), total = outputLevel.next();
        outLeft[i] = (wetNow * bentLeft + dryNow * l) * total;
        outRight[i] = (wetNow * bentRight + dryNow * r) * total;
    }
    reduction.set(std::min(knee * std::min(left.gain, right.gain), 1.0f));
    levels.addOutput(outLeft, outRight, frames);
}

const void* SoftClipper::getProperty(uint32_t property, int32_t* size) {
    return property == code("rmet") ? reduction.readDecibels(size) : levels.getProperty(property, size);
}

}  // namespace Zel::H3M
