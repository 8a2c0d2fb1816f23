#include "engine/effects/distortion/FuzzWah.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr int32_t controlPeriod = 32;
constexpr float clipLimit = 0.375f;

const kxParameterTypeString orderType{"Fuzz>Wah|Wah>Fuzz"};
const kxParameterTypeFloat driveType{0, 40, "%.0f", "dB"};
const kxParameterTypeExp toneType{1000, 10000, "Hz"};
const kxParameterTypeExp rangeType{50, 4000, "Hz"};
const kxParameterTypeString filterType{"Lowpass|Bandpass|Highpass"};
const kxParameterTypeString modeType{"LFO|Env"};

// Of the band-pass, at frequencies evenly spread over the range of MinFreq and MaxFreq.
constexpr float bandGains[] = {0.34f, 0.30f, 0.29f, 0.25f, 0.25f, 0.34f,
                               0.53f, 0.94f, 1.14f, 1.32f, 1.32f, 1.32f};

float wahCoefficient(float f) {  // cycles per sample
    return 6.283f * f * (1.0f - 3.0f * f * f);
}
float dampingOf(float resonance) {
    const float x = 1.0f - resonance;
    return 0.95f * x * x * x + 0.05f;
}
}  // namespace

const kxParameterInfo FuzzWah::parameters[] = {
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
    {Order, "Order", 0, 0.0f, "Order", &orderType},
    {Fuzz, "Fuzz", 0, 0.0f, "Fuzz", &SharedTypes::onOff},
    {FuzzMix, "FuzzMix", 0, 1.0f, "Fuzz Mix", &SharedTypes::percent},
    {Drive, "Drive", 0, 0.5f, "Drive", &driveType},
    {Tone, "Tone", 0, 0.5f, "Tone", &toneType},
    {Output, "Output", 0, 1.0f, "Output", &SharedTypes::levelTable},
    {Wah, "Wah", 0, 1.0f, "Wah", &SharedTypes::onOff},
    {WahMix, "WahMix", 0, 1.0f, "Wah Mix", &SharedTypes::percent},
    {Pedal, "Pedal", 0, 0.5f, "Pedal", &SharedTypes::percent},
    {MinFreq, "MinFreq", 0, 0.49f, "Min Freq", &rangeType},
    {MaxFreq, "MaxFreq", 0, 0.85f, "Max Freq", &rangeType},
    {MinReso, "MinReso", 0, 0.55f, "Min Reso", &SharedTypes::percent},
    {MaxReso, "MaxReso", 0, 0.33f, "Max Reso", &SharedTypes::percent},
    {FilterMode, "FilterMode", 0, 0.5f, "Filter Mode", &filterType},
    {ModMode, "ModMode", 0, 0.0f, "Mod Mode", &modeType},
    {ModRate, "ModRate", 0, 0.75f, "Rate", &lfoDivisions.type},
    {ModDepth, "ModDepth", 0, 0.5f, "Depth", &SharedTypes::biPercent},
};
const kxParameterInfo FuzzWah::followerRate = variant(parameters[ModRate], &SharedTypes::percent);

FuzzWah::FuzzWah(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const kxParameterInfo* FuzzWah::getParameterInfo(int32_t index) const {
    return index == ModRate && followsLoudness() ? &followerRate : H3Effect::getParameterInfo(index);
}

bool FuzzWah::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != code("PTCC")) return H3Effect::setProperty(property, data, size);
    setParameter(ModMode, 1.0f);
    return true;
}

bool FuzzWah::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    emphasisCoefficient = 1250.0f / sampleRate;
    levelCoefficient = 315.0f / sampleRate;
    detectorCoefficient = std::min(14000.0f / sampleRate, 1.0f);
    reapplyParameters();
    tick.start(controlPeriod);
    sweep.reset();
    rest(0);
    seam.prepare(sampleRate);
    return true;
}

void FuzzWah::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const float square = value * value;
    switch (index) {
        case Mix:
            mix.set(value);
            return;
        case Order:
            seam.change(isFuzzFirst, orderType.toStep(value) == 0);
            return;
        case Fuzz:
        case FuzzMix:
        case Wah:
        case WahMix:
            updateMixes();
            return;
        case Drive:
            drive.set(std::exp(4.6f * square) - 1.5f);
            bias.set(square > 0.5f ? 0.25f * square - 0.25f : -0.125f);
            return;
        case Tone:
            tone.set(onePoleCoefficient(toneType.toPlain(value) / sampleRate));
            return;
        case Output:
            outputGain.set(square);
            return;
        case MinFreq:
        case MaxFreq:
            updateWahRange();
            return;
        case FilterMode:
            seam.change(filter, Filter(filterType.toStep(value)));
            sideCoefficient = (filter == Lowpass ? 100.0f : 2000.0f) / sampleRate;
            return;
        case ModMode:
            updateModRate();
            notifyObserver(ObserverCode::infoChanged, ModRate);
            return;
        case ModRate:
            updateModRate();
            return;
        default:
            return;
    }
}

void FuzzWah::updateMixes() {
    fuzzMix.set(getParameter(Fuzz) >= 0.5f ? getParameter(FuzzMix) : 0.0f);
    wahMix.set(getParameter(Wah) >= 0.5f ? getParameter(WahMix) : 0.0f);
}

void FuzzWah::updateWahRange() {
    const auto coefficientOf = [this](Parameter end) {
        return wahCoefficient(cyclesPerSample(rangeType.toPlain(getParameter(end)), 4000.0f));
    };
    lowestCoefficient = coefficientOf(MinFreq);
    rangeLog = std::log(coefficientOf(MaxFreq) / lowestCoefficient);
}

void FuzzWah::updateModRate() {
    const float rate = getParameter(ModRate);
    release = std::exp(-std::exp(3.0f * rate * rate + 2.5f) / sampleRate);
    pedalSpeed = (followsLoudness() ? 30.0f * rate + 2.0f : 32.0f) * 40.0f / sampleRate;
}

void FuzzWah::startFuzz() {
    snapSmoothers(drive, bias, tone, outputGain);
    fuzz = {};
    fuzz.clipper.setup(clipLimit, 0.0f);
}

void FuzzWah::startWah() {
    const float pedal = getParameter(Pedal);
    coefficient = pedalCoefficient = lowestCoefficient * std::exp(pedal * rangeLog);
    const float low = dampingOf(getParameter(MinReso)), high = dampingOf(getParameter(MaxReso));
    damping = dampingTarget = low + (high - low) * pedal;
    dampingStep = bandGain = bandGainStep = 0.0f;
    peak = loudness = slowLoudness = 0.0f;
    detector.clear();
    sides[0] = sides[1] = {};
}

void FuzzWah::beginBlock() {
    const float cyclesPerBeat = lfoDivisions.at(getParameter(ModRate));
    sweep.jumpToSong(*context, cyclesPerBeat, 0.8f + 0.025f * cyclesPerBeat);

    beginSmoothers(smoothingCoefficient, mix, fuzzMix, wahMix, drive, bias, tone, outputGain);
    const auto sounds = [](const BlockSmoother& gain) {
        return gain.get() > 1e-6f || gain.getTarget() > 0.0f;
    };
    const bool wasFuzzActive = isFuzzActive, wasWahActive = isWahActive;
    isFuzzActive = sounds(fuzzMix);
    isWahActive = sounds(wahMix);
    if (isFuzzActive && !wasFuzzActive) startFuzz();
    if (isWahActive && !wasWahActive) startWah();
}

// Where the loudness moves the foot to. At a slow rate only its rises do.
float FuzzWah::follow() {
    if (peak < 0.001f) loudness *= release;
    loudness = std::max(10.0f * peak, loudness * release);
    slowLoudness = std::min(loudness + (slowLoudness - loudness) * release, loudness);
    return loudness - (1.0f - getParameter(ModRate)) * slowLoudness;
}

void FuzzWah::movePedal() {
    float movement;
    if (followsLoudness()) {
        movement = follow();
    } else {
        sweep.advance(float(context->beatsPerSample) * 2.0f * controlPeriod *
                      lfoDivisions.at(getParameter(ModRate)));
        movement = 2.0f * smoothTriangle(std::fabs(sweep.get())) - 1.0f;
    }
    peak = 1e-6f;
    const float depth = getParameter(ModDepth) - 0.5f;
    const float position =
        std::clamp(movement * 6.0f * std::fabs(depth) * depth + getParameter(Pedal), 0.0f, 1.0f);

    const float low = dampingOf(getParameter(MinReso)), high = dampingOf(getParameter(MaxReso));
    dampingTarget += pedalSpeed * (low + (high - low) * position - dampingTarget);
    dampingStep = (dampingTarget - damping) / controlPeriod;
    pedalCoefficient += pedalSpeed * (lowestCoefficient * std::exp(position * rangeLog) - pedalCoefficient);
    coefficient += pedalSpeed * (pedalCoefficient - coefficient);

    float gain = 1e-8f;
    sharpGain = filter == Highpass ? 0.5f : 0.0f;
    if (filter == Bandpass) {
        const float lowest = getParameter(MinFreq), highest = getParameter(MaxFreq);
        const float at = (lowest + (highest - lowest) * position) * 10.0f;
        const auto i = int32_t(at);
        gain = bandGains[i] + (bandGains[i + 1] - bandGains[i]) * (at - float(i));
        sharpGain = 2.0f * coefficient * coefficient;
    }
    bandGainStep = (gain - bandGain) * 40.0f / sampleRate;
}

inline float FuzzWah::processFuzz(float x) {
    fuzz.emphasis += emphasisCoefficient * (x - fuzz.emphasis);
    float driven = x + (x - fuzz.emphasis) * drive.next();
    fuzz.level += levelCoefficient * (std::fabs(driven) - fuzz.level);
    if (fuzz.level > 1.0f) driven /= fuzz.level;

    const float biasNow = bias.next();
    fuzz.tone.process(fuzz.clipper.process(driven + biasNow) - biasNow, tone.next(), 1.0f);
    const float low = fuzz.tone.low;
    const float bent = low - 64.0f / 27.0f * low * low * low;  // flat at the clip limit
    fuzz.dc += levelCoefficient * (bent - fuzz.dc);
    return (bent - fuzz.dc) * outputGain.next();
}

inline float FuzzWah::processWah(WahSide& side, float x) const {
    const float high = side.filter.process(side.previous + x, coefficient, damping);
    const float low = side.filter.low;
    side.sideLow += sideCoefficient * (low - side.sideLow);
    const float body = filter == Highpass ? high : low - side.sideLow;
    const float y = bandGain * side.filter.band + sharpGain * (side.previous - x) +
                    (filter == Bandpass ? 0.178f : 0.5f) * body;
    side.previous = x;
    return y;
}

void FuzzWah::rest(int32_t) {
    snapSmoothers(mix, fuzzMix, wahMix);
    isFuzzActive = isWahActive = false;  // they start from a cleared state
}

void FuzzWah::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginBlock();

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float dryLeft = in[0][i], dryRight = in[1][i];
        float left = dryLeft, right = dryRight;
        const auto addFuzz = [&] {
            const float y = processFuzz(left + right), amount = fuzzMix.next();
            left += (y - left) * amount;
            right += (y - right) * amount;
        };
        if (isFuzzActive && isFuzzFirst) addFuzz();
        if (isWahActive) {
            const float level = detector.process(dryLeft + dryRight + 1e-8f, detectorCoefficient, 1.0f);
            peak = std::max(peak, level);
            if (tick.next()) movePedal();
            damping += dampingStep;
            bandGain += bandGainStep;
            const float amount = wahMix.next();
            left += (processWah(sides[0], left) - left) * amount;
            right += (processWah(sides[1], right) - right) * amount;
        }
        if (isFuzzActive && !isFuzzFirst) addFuzz();
        seam.apply(left, right);
        seam.noteInput(dryLeft, dryRight);
        const float amount = mix.next();
        out[0][i] = dryLeft + (left - dryLeft) * amount;
        out[1][i] = dryRight + (right - dryRight) * amount;
    }
}

}  // namespace Zel::H3M
