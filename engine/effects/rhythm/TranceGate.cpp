#include "engine/effects/rhythm/TranceGate.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString rateType{
    "1/2 dotted|1/4 dotted|1/8 dotted|1/16 dotted|1/32 dotted|1/2 note|1/4 note|1/8 note|1/16 note|1/32 note|"
    "1/2 triplet|1/4 triplet|1/8 triplet|1/16 triplet|1/32 triplet"};
constexpr float stepRates[] = {1.0f / 3.0f, 2.0f / 3.0f, 4.0f / 3.0f, 8.0f / 3.0f, 16.0f / 3.0f,
                               0.5f,        1.0f,        2.0f,        4.0f,        8.0f,
                               0.75f,       1.5f,        3.0f,        6.0f,        12.0f};  // per beat

const kxParameterTypeString lfoType{
    "Random|2 steps|3 steps|4 steps|5 steps|6 steps|7 steps|8 steps|9 steps|10 steps|11 steps|12 steps|"
    "16 steps|24 steps|32 steps|48 steps|64 steps|96 steps|128 steps|192 steps|256 steps"};
constexpr int32_t lfoLengths[] = {0,  2,  3,  4,  5,  6,  7,  8,   9,   10, 11,
                                  12, 16, 24, 32, 48, 64, 96, 128, 192, 256};

const kxParameterTypeFloat swingType{50.0f, 66.6667f, "%.1f", "%"};
const kxParameterTypeString toneType{"Off|LP|BP|HP|Phaser"};

// Moves a value of a step towards 1 by a positive share, and towards 0 by a negative one.
float moved(float value, float share) {
    return share < 0.0f ? value * (1.0f + share) : value + (1.0f - value) * share;
}

// The SIMD lanes of the step that played become those of the old one.
Float4 followedBy(Float4 lanes, float left, float right) {
    return Float4{left, right, lanes[0], lanes[1]};
}
Float4 followedBy(Float4 lanes, float value) {
    return followedBy(lanes, value, value);
}
}  // namespace

const kxParameterInfo TranceGate::parameters[] = {
    {Pattern, "Pattern", 0, 0.0f, "Pattern", &TranceGatePatterns::names, nullptr, ParameterFlags::character},
    {Rate, "Rate", 0, 0.58f, "Rate", &rateType, nullptr, ParameterFlags::character},
    {Swing, "Swing", 0, 0.0f, "Swing", &swingType},
    {Attack, "Attack", 0, 0.25f, "Attack", &SharedTypes::percent},
    {Gate, "Gate", 0, 0.5f, "Hold", &SharedTypes::percent},
    {Release, "Release", 0, 0.25f, "Release", &SharedTypes::percent},
    {FilterMode, "FilterMode", 0, 0.25f, "Filter Mode", &toneType, nullptr, ParameterFlags::character},
    {Cutoff, "Cutoff", 0, 0.5f, "Cutoff", &SharedTypes::biPercent},
    {Reso, "Reso", 0, 0.5f, "Resonance", &SharedTypes::biPercent},
    {EnvMod, "EnvMod", 0, 0.5f, "Env Mod", &SharedTypes::biPercent},
    {LfoMod, "LfoMod", 0, 0.0f, "LFO Mod", &SharedTypes::percent},
    {LfoSteps, "LfoSteps", 0, 0.0f, "LFO Wave", &lfoType, nullptr, ParameterFlags::character},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
    {FirstPatternData + 0, "Pattern1"},
    {FirstPatternData + 1, "Pattern2"},
    {FirstPatternData + 2, "Pattern3"},
    {FirstPatternData + 3, "Pattern4"},
    {FirstPatternData + 4, "Pattern5"},
    {FirstPatternData + 5, "Pattern6"},
    {FirstPatternData + 6, "Pattern7"},
    {FirstPatternData + 7, "Pattern8"},
    {FirstPatternData + 8, "Pattern9"},
    {FirstPatternData + 9, "Pattern10"},
    {FirstPatternData + 10, "Pattern11"},
    {FirstPatternData + 11, "Pattern12"},
    {FirstPatternData + 12, "Pattern13"},
    {FirstPatternData + 13, "Pattern14"},
    {FirstPatternData + 14, "Pattern15"},
    {FirstPatternData + 15, "Pattern16"},
    {FirstPatternData + 16, "Pattern17"},
    {FirstPatternData + 17, "Pattern18"},
    {FirstPatternData + 18, "Pattern19"},
    {FirstPatternData + 19, "Pattern20"},
    {FirstPatternData + 20, "Pattern21"},
    {FirstPatternData + 21, "Pattern22"},
    {FirstPatternData + 22, "Pattern23"},
    {FirstPatternData + 23, "Pattern24"},
    {FirstPatternData + 24, "Pattern25"},
    {FirstPatternData + 25, "Pattern26"},
    {FirstPatternData + 26, "Pattern27"},
    {FirstPatternData + 27, "Pattern28"},
    {FirstPatternData + 28, "Pattern29"},
    {FirstPatternData + 29, "Pattern30"},
    {FirstPatternData + 30, "Pattern31"},
    {FirstPatternData + 31, "Pattern32"},
};

TranceGate::TranceGate(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

// A pattern's data has the code of its parameter. States hold only edited ones, and an empty one in a state
// is the factory pattern.
bool TranceGate::setProperty(uint32_t property, const void* data, int32_t size) {
    const std::span bytes{static_cast<const uint8_t*>(data), data ? size_t(std::max(size, 0)) : 0};
    if (property >= FirstPatternData && property < parameterCount) {
        const auto pattern = int32_t(property) - FirstPatternData;
        if (bytes.size() < 2)
            patterns.restore(pattern);
        else if (!patterns.set(pattern, bytes))
            return false;
    } else if (property == PatternLength) {
        if (bytes.empty() || !patterns.set(currentPattern(), bytes.first(1))) return false;
    } else if (property == MarkEdited) {
        patterns.markEdited(currentPattern());
    } else if (property == code("PTCC")) {
        patterns.restoreAll();
    } else {
        return false;
    }
    changes.add(1);
    return true;
}

const void* TranceGate::getProperty(uint32_t property, int32_t* size) {
    const auto propertyResult = [&](uint32_t pattern) {
        *size = sizeof(TranceGatePatterns::Bytes);
        return patterns.getBytes(int32_t(pattern));
    };
    if (property >= FirstPatternData && property < parameterCount) {
        const uint32_t pattern = property - FirstPatternData;
        return patterns.isEdited(int32_t(pattern)) ? propertyResult(pattern)
                                                   : H3Effect::getProperty(property, size);
    }
    if (property >= PatternBytes && property < PatternBytes + TranceGatePatterns::patternCount)
        return propertyResult(property - PatternBytes);
    switch (property) {
        case PlayingStep:
            return stepIndex.read(size);
        case Changes:
            return changes.read(size);
        case PatternLength:
            *size = sizeof lengthResult;
            lengthResult = patterns.getLength(currentPattern());
            return &lengthResult;
        default:
            return H3Effect::getProperty(property, size);
    }
}

void TranceGate::idle() {
    H3Effect::idle();
    groove.follow(owner);
}

bool TranceGate::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    groove.setBarLength(context->beatsPerBar);
    reapplyParameters();
    phase = 2.0f;  // the first sample begins a step
    attackPhase = 1.0f;
    gate = level = oldLevel = energy = 0.0f;
    pan = filterCutoff = filterDamping = allpass = phaserFeedback = phaserShare = Float4{};
    stepIndex.set(0);
    seam.prepare(sampleRate);
    rest(0);
    return true;
}

void TranceGate::notify(uint32_t flags, double) {
    if (flags & Transport::meterChanged) groove.setBarLength(context->beatsPerBar);
}

void TranceGate::setParameter(int32_t index, float value) {
    const int32_t oldPattern = currentPattern();
    H3Effect::setParameter(index, value);
    switch (index) {
        case Pattern:
            if (currentPattern() != oldPattern) changes.add(1);
            return;
        case Rate:
            stepsPerBeat = stepRates[rateType.toStep(value)];
            return;
        case Swing:
            swing = value / 6.0f;
            return;
        case Attack:
            attackSpeed = std::exp(6.9f * (1.0f - value) * (1.0f - value));
            return;
        case Gate:
            hold = 2.0f * value - 1.0f;
            return;
        case Release: {
            const float time = value < 0.1f ? 4.0f * value - 0.3f : value;
            releaseFactor = std::exp(-std::exp(6.3f - 6.3f * time) * inverseSampleRate);
            return;
        }
        case FilterMode:
            setTone(Tone(toneType.toStep(value)));
            return;
        case Cutoff: {
            const float distance = value - 0.5f;
            cutoff = (24.0f * std::fabs(distance) + 4.0f) * distance;
            return;
        }
        case Reso:
            resonance = 1.0f - 2.0f * value;
            return;
        case EnvMod:
            envelopeDepth = 3.0f * (value - 0.5f);
            return;
        case LfoMod:
            lfoDepth = 4.0f * value * value;
            return;
        case LfoSteps:
            lfoSteps = lfoLengths[lfoType.toStep(value)];
            return;
        case Mix:
            mix.set(value);
            return;
        default:
            return;
    }
}

void TranceGate::setTone(Tone newTone) {
    const auto isFilter = [](Tone which) { return which != Off && which != Phaser; };
    if (newTone != tone && !(isFilter(newTone) && isFilter(tone))) clearTone();
    seam.change(tone, newTone);
}

void TranceGate::clearTone() {
    filterState.clear();
    previousInput = Float4{};
    std::ranges::fill(phaserState, Float4{});
}

void TranceGate::updateIncrement() {
    increment = stepBeats > 0.0 ? float(context->beatsPerSample / stepBeats) : 0.01f;
}

void TranceGate::startStep(int32_t samplesFromBlockStart) {
    // Mean power of the step that ends, as a logarithm from -40 dB on.
    const float power = increment * energy;
    const float loudness = power > 1e-4f ? std::log(power) + 9.21034f : 0.0f;
    energy = 0.0f;

    const double position = songPosition(*context) + samplesFromBlockStart * context->beatsPerSample;
    // Odd steps end up to a ninth early with swing: then the next one is due.
    const double early = std::max(0.05, 0.15 / double(stepsPerBeat));
    const double number = std::floor((position + early) * double(stepsPerBeat));
    const double end = (number + 1.0) / double(stepsPerBeat);
    const bool isOdd = wrap(number, 2.0) == 1.0;
    stepBeats = (end + groove.getOffset(end) - position) / double(isOdd ? 1.0f + swing : 1.0f - swing);
    updateIncrement();
    phase = attackPhase = 0.0f;

    const TranceGatePatterns::Step step = patterns.getStep(currentPattern(), int64_t(number));
    stepIndex.set(step.index);
    gate = moved(step.gate, hold);
    oldLevel = level;
    const float aside = step.pan - 0.5f;
    level = (1.0f - aside * aside) * 4.0f * step.level;
    pan = followedBy(pan, 1.0f - step.pan, step.pan);
    tune(step, int64_t(number), loudness);
}

float TranceGate::nextLfo(int64_t number) const {
    if (lfoSteps == 0) return whiteNoise();
    const auto share = float(wrap(double(number), lfoSteps)) / float(lfoSteps);
    return -std::cos(2.0f * std::numbers::pi_v<float> * share);
}

void TranceGate::tune(const TranceGatePatterns::Step& step, int64_t number, float loudness) {
    const float damping = moved(step.damping, resonance);
    const float pitch =  // of the cutoff: the logarithm of its ratio to 16 Hz
        6.9f * step.cutoff + cutoff + nextLfo(number) * lfoDepth + envelopeDepth * loudness;

    // Phaser: its feedback is strongest in the middle.
    const float angle = 2.0f * std::numbers::pi_v<float> * 100.0f * inverseSampleRate;
    const float distance = pitch - 3.9f;
    const float feedback = (damping - 1.0f) * 0.9f * std::max(1.0f - 0.1f * distance * distance, 0.0f);
    allpass = followedBy(allpass, std::max(1.0f - std::exp(pitch - 1.9f) * angle, -0.99f));
    phaserFeedback = followedBy(phaserFeedback, feedback);
    phaserShare = followedBy(phaserShare, 0.5f - 0.175f * feedback);
    for (Float4& lanes : phaserState) lanes = followedBy(lanes, 0.0f);

    // Filter: below 16 Hz it gets duller instead of lower, and it stops where it would be unstable.
    float width = 1.4f - (1.0f - damping * damping) * 1.33f;
    float ratio = std::exp(pitch);
    if (ratio < 1.0f) {
        width += 1.0f - ratio;
        ratio = 1.0f;
    }
    const auto highest = [&] { return 1.95f - 0.8f * width; };
    float coefficient = 100.0f * ratio * inverseSampleRate;
    if (const float excess = coefficient - highest(); excess > 0.0f) {
        if (tone == Highpass) level /= 1.0f + excess;
        width += std::min(excess, 1.0f) * (0.74f - width);
        coefficient = std::min(coefficient, highest());
    }
    filterCutoff = followedBy(filterCutoff, coefficient);
    filterDamping = followedBy(filterDamping, width);
    filterState.low = followedBy(filterState.low, 0.0f);
    filterState.band = followedBy(filterState.band, 0.0f);
}

Float4 TranceGate::nextGains(int32_t samplesFromBlockStart) {
    phase += increment;
    attackPhase += increment * attackSpeed;
    if (phase > 1.0f) startStep(samplesFromBlockStart);
    oldLevel *= releaseFactor;
    if (phase > gate) level *= releaseFactor;
    const float now = std::min(attackPhase, 1.0f) * level;
    const float before = (1.0f - phase) * oldLevel;
    return pan * Float4{now, now, before, before};
}

Float4 TranceGate::filter(Float4 x) {
    const Float4 high = filterState.process(x + previousInput, filterCutoff, filterDamping);
    previousInput = x;
    return 0.5f * (tone == Lowpass ? filterState.low : tone == Bandpass ? filterState.band : high);
}

Float4 TranceGate::phaser(Float4 x) {
    Float4 in = x - phaserFeedback * phaserState[6];
    Float4 previous = phaserState[0];
    phaserState[0] = in;
    for (int stage = 1; stage <= 6; ++stage) {
        const Float4 out = allpass * (phaserState[stage] - in) + previous;
        previous = phaserState[stage];
        phaserState[stage] = in = out;
    }
    return x + phaserShare * (in - x);
}

template <class Shape>
void TranceGate::play(float** in, float** out, int32_t frames, int32_t offset, Shape shape) {
    for (int32_t i = 0; i < frames; ++i) {
        const float left = in[0][offset + i], right = in[1][offset + i];
        const Float4 gains = nextGains(i);
        energy += left * left + right * right;
        const Float4 wet = gains * shape(Float4{left, right, left, right});
        float wetLeft = wet[0] + wet[2], wetRight = wet[1] + wet[3];
        seam.apply(wetLeft, wetRight);
        seam.noteInput(left, right);
        const float share = mix.next();
        out[0][offset + i] = left + share * (wetLeft - left);
        out[1][offset + i] = right + share * (wetRight - right);
    }
}

void TranceGate::rest(int32_t frames) {
    updateIncrement();  // the tempo may have changed
    mix.snap();
    for (int32_t i = 0; i < frames; ++i) nextGains(i);
    clearTone();
}

void TranceGate::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    updateIncrement();  // the tempo may have changed
    mix.begin(smoothingCoefficient);
    if (tone == Off)
        play(in, out, frames, offset, [](Float4 x) { return x; });
    else if (tone == Phaser)
        play(in, out, frames, offset, [this](Float4 x) { return phaser(x); });
    else
        play(in, out, frames, offset, [this](Float4 x) { return filter(x); });
}

}  // namespace Zel::H3M
