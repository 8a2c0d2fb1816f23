/*
 * Turns knob positions into the numbers that the bassline's oscillators, boost, filter and
 * amplifier use, and describes the knobs themselves: names, groups and the text shown for a value.
 * Some of the type objects serve both sides, so the start phase, the boost's harmonic and the
 * high-pass frequency are computed with the same mapping that the table displays. Settings is
 * worked out as a whole for one set of values and one sample rate, with rates and times already
 * converted to steps per sample. Knobs with a middle are split into two one-sided amounts, of
 * which at least one is 0.
 */
#include "engine/instruments/classic/bassline/BasslineParameters.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/filters/OnePole.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/parameters/kxParameterTypeWorded.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M::Bassline {

namespace {

// Names the pure waves in narrow bands of the knob and shows a mix of two neighbours in between.
class kxParameterTypeWaveform final : public kxParameterTypeWorded {
public:
    constexpr kxParameterTypeWaveform() : kxParameterTypeWorded(0.0f, 1.0f) {}
    ShortText formatValue(float x) const override {
        if (x < 0.01f) return "Saw Oct";
        // At 0.2 this gives 100 - 0.13 * 300 = 61, shown as "39%Oct 61%Sw". The offsets in the
        // three blends keep the shares short of 0 and 100, where the plain names take over.
        if (x < 0.32f) return blend("%.0f%%Oct ", "%.0f%%Sw", 100.0f - (0.33f - x) * 300.0f);
        if (x < 0.35f) return "Saw";
        if (x < 0.65f) return blend("%.0f%%Sw ", "%.0f%%Squ", (x - 0.34f) * 300.0f);
        if (x < 0.68f) return "Square";
        if (x < 0.99f) return blend("%.0f%%Sq ", "%.0f%%Sn", (x - 0.67f) * 300.0f);
        return "Sine";
    }

private:
    // Takes only the second wave's share; the first gets the rest of the 100 percent.
    static ShortText blend(const char* first, const char* second, float percentOfSecond) {
        return formatNumber(first, 100.0f - percentOfSecond).append(formatNumber(second, percentOfSecond));
    }
};

// A knob that does one thing below its middle and another above it.
class kxParameterTypeTwoWay final : public kxParameterTypeWorded {
public:
    // Keeps the pointers and not the text, so the strings have to outlive the object, as literals
    // do.
    constexpr kxParameterTypeTwoWay(const char* below, const char* middle, const char* above)
        : kxParameterTypeWorded(0.0f, 1.0f), below(below), middle(middle), above(above) {}
    // The distance from the middle counts up to 100 on both sides: 0.25 and 0.75 both show 50,
    // each with its own text. The middle text needs a value of exactly 0.5.
    ShortText formatValue(float x) const override {
        return x == 0.5f ? middle : formatNumber(x < 0.5f ? below : above, std::abs(x - 0.5f) * 200.0f);
    }

private:
    const char *below, *middle, *above;
};

using kxParameterTypeEQEnv = kxParameterTypeTwoWay;
using kxParameterTypeAttck = kxParameterTypeTwoWay;

using SharedTypes::bendRange;
using SharedTypes::biPercent;
using SharedTypes::frequency;
using SharedTypes::levelTo6dB;
using SharedTypes::onOff;
using SharedTypes::percent;
// The table below stores the addresses of these objects, so they have to live as long as it does.
const kxParameterTypeWaveform waveformType;
const kxParameterTypeEQEnv boostEnvelopeType{"Gain %.0f%%", "Off", "Freq %.0f%%"};
const kxParameterTypeAttck attackType{"%.0f%% Soft", "Neutral", "%.0f%% Hard"};
// The order has to match the StartPhase enum, because readOscillators casts the step to it.
const kxParameterTypeString startPhaseType{"Free|0 Degr|180 Degr"};
const kxParameterTypeString driveType{"Overdrive|Clip"};
const kxParameterTypeExp glideType{0.01f, 2.0f, "s"};
const kxParameterTypeFloat boostType{0.0f, 48.0f, "%.1f", "dB"};
const kxParameterTypeExp harmonicType{1.0f, 240.0f, nullptr, "* %.1f"};
const kxParameterTypeExp highPassType{10.0f, 500.0f, "Hz"};

// How far a knob is beyond its middle, from 0 to 1; 0 on the other side.
float aboveMiddle(float x) {
    // 0.75 gives 0.5 here and 0 in belowMiddle; at 0.5 both give 0.
    return std::max(2.0f * x - 1.0f, 0.0f);
}
float belowMiddle(float x) {
    return std::max(1.0f - 2.0f * x, 0.0f);
}

}  // namespace

// The rows follow the order of the Parameter enum, so a row's index equals its first field. A new
// parameter needs its place in both.
const kxParameterInfo parameters[parameterCount] = {
    {Wave, "Wave", 0, 0.5f, "Waveform", &waveformType},
    {Sub, "Sub", 0, 0.0f, "Sub-Octave", &percent},
    {Fifth, "Fifth", 0, 0.0f, "Fifth", &percent},
    {StartPhaseMode, "StartPhaseMode", 0, 0.0f, "Start Phase", &startPhaseType},
    {Glide, "Glide", 0, 0.5f, "Glide Time", &glideType},
    {EQGain, "EQGain", 0, 0.0f, "Boost", &boostType},
    {EQFreq, "EQFreq", 0, 0.5f, "Boost Freq", &harmonicType},
    {EQEnv, "EQEnv", 0, 0.5f, "Boost Env", &boostEnvelopeType},
    {Cutoff, "Cutoff", 1, 0.5f, "LP Cutoff", &frequency},
    {Reso, "Reso", 1, 0.5f, "Reso", &percent},
    {EnvMod, "EnvMod", 1, 0.75f, "Filter Env", &biPercent},
    {HPFCutoff, "HPFCutoff", 1, 0.0f, "HP Cutoff", &highPassType},
    {Attack, "Attack", 2, 0.5f, "Amp Attack", &attackType},
    {AmpDecay, "AmpDecay", 2, 0.88413f, "Amp Decay", &percent},
    {FilterDecay, "FilterDecay", 2, 0.5f, "Filter Decay", &percent},
    {PitchAttack, "PitchAttack", 2, 0.0f, "Pitch Mod", &percent},
    {Drive, "Drive", 3, 0.0f, "Drive", &percent},
    {DriveType, "DriveType", 3, 0.0f, "Drive Type", &driveType},
    {VeloToAmp, "VeloToAmp", 4, 0.5f, "Velo-Amp", &percent},
    {VeloToFilter, "VeloToFilter", 4, 0.0f, "Velo-Filter", &percent},
    {VeloToEQ, "VeloToEQ", 4, 0.0f, "Velo-Boost", &percent},
    {RetriggerEnv, "RetriggerEnv", 5, 0.0f, "Env Retrigger", &onOff},
    {PitchBendRange, "PitchBendRange", 5, 0.2f, "Bend Range", &bendRange},
    {Level, "Level", 5, 0.7071f, "Global", &levelTo6dB},
};

// inverseRate has to be set before the readers run, as their coefficients depend on it.
// readAmplifier comes after readOscillators because the level uses rampHeight.
Settings::Settings(const kxDSP& values, float sampleRate) : inverseRate(1.0f / sampleRate) {
    readOscillators(values);
    readBoost(values);
    readFilter(values);
    readAmplifier(values);
}

// The argument is the natural logarithm of a rate per second, so an even turn of a knob changes
// the time by an even ratio. 4.5 means about 90 per second, which at 48 kHz gives a factor of
// about 0.9981.
float Settings::decayFactor(float logOfRate) const {
    return std::exp(-std::exp(logOfRate) * inverseRate);
}

// Exponential, so equal steps of the value are equal musical intervals, with an octave about every
// 0.1155. 0.5 without an offset gives 220 * e^3, about 4419, and at 48 kHz a coefficient of 0.092.
float Settings::cutoffAt(float value) const {
    return 220.0f * std::exp(6.0f * (value + cutoffOffset)) * inverseRate;
}

// The last quarter of the waveform knob fades from the square to sines.
void Settings::readOscillators(const kxDSP& values) {
    const float wave = values.getParameter(Wave);
    const float shape = std::min(4.0f * wave / 3.0f, 1.0f), sine = std::max(4.0f * (wave - 0.75f), 0.0f);
    // Two slopes that meet at 1, the saw, when shape is 0.5 and the knob at 0.375. The height
    // falls from 1.5 at the knob's start to 0, the square, at 0.75.
    rampHeight = shape < 0.5f ? 1.5f - shape : 2.0f - 2.0f * shape;
    sawWeight = (1.0f - sine) * (1.0f - sine);
    // Exactly 0 up to a knob value of 0.75, which lets Oscillator::next return before it computes
    // the sines.
    sineAmount = 2.5f * sine;
    subLevel = 0.71f * values.getParameter(Sub);
    fifthLevel = values.getParameter(Fifth);
    startPhase = StartPhase(startPhaseType.toStep(values.getParameter(StartPhaseMode)));
    // The share of the distance covered per sample. The rate runs from about 245 per second at 0
    // down to about 4.5 at 1.
    glideCoefficient = 1.0f - decayFactor(5.5f - 4.0f * values.getParameter(Glide));
    pitchEnvelopeStart = 7.0f * values.getParameter(PitchAttack) * values.getParameter(PitchAttack);
}

// An envelope lowers the value at which it ends.
void Settings::readBoost(const kxDSP& values) {
    const float toHarmonic = aboveMiddle(values.getParameter(EQEnv));
    const float toGain = belowMiddle(values.getParameter(EQEnv));
    const float square = toHarmonic * toHarmonic;
    // With the envelope fully on the harmonic, the knob's value drops by 0.5: 0.8 becomes 0.3. The
    // clamp keeps low settings from leaving the range of the type.
    boostHarmonic = harmonicType.toPlain(std::clamp(values.getParameter(EQFreq) - 0.5f * square, 0.0f, 1.0f));
    boostHarmonicDepth = 100.0f * square * square;
    // With EQGain at 0.5 and EQEnv at 0.25, toGain is 0.5: the boost ends at 12 dB and its
    // envelope has 24 dB.
    boostDecibels = 48.0f * std::clamp(values.getParameter(EQGain) - 0.5f * toGain, 0.0f, 1.0f);
    boostEnvelopeDecibels = 48.0f * toGain;
    velocityToBoost = values.getParameter(VeloToEQ);
}

void Settings::readFilter(const kxDSP& values) {
    const float up = aboveMiddle(values.getParameter(EnvMod)),
                down = belowMiddle(values.getParameter(EnvMod));
    const float calm = 1.0f - values.getParameter(Reso), decay = values.getParameter(FilterDecay);
    cutoff = values.getParameter(Cutoff);
    // Moves the resting cutoff against the envelope: an upward one starts from a lower cutoff, a
    // downward one from a higher. EnvMod at 0.75 gives -0.125, which multiplies the cutoff by
    // about 0.47.
    cutoffOffset = 0.5f * (down * down - up * up);
    // The fourth power gives fine control of small upward depths: half way up is 6.25 and not 50.
    // Downwards it stops at -0.99, short of -1.
    envelopeDepth = 100.0f * up * up * up * up - 0.99f * down;
    // From 1.5 without resonance to 0.02 at full resonance, so some damping is left.
    damping = 1.48f * calm * calm + 0.02f;
    // The top of the knob means no decay at all, with a coefficient of 0 in place of a very slow
    // one.
    filterDecayCoefficient = decay > 0.995f ? 0.0f : 1.0f - decayFactor(4.8f - 4.6f * decay);
    highPassCoefficient =
        onePoleCoefficient(highPassType.toPlain(values.getParameter(HPFCutoff)) * inverseRate);
    velocityToFilter = values.getParameter(VeloToFilter);
}

void Settings::readAmplifier(const kxDSP& values) {
    const float softness = belowMiddle(values.getParameter(Attack));
    const float decay = values.getParameter(AmpDecay), drive = values.getParameter(Drive);
    attackStart = softness > 0.0f ? 0.0f : 7.0f * aboveMiddle(values.getParameter(Attack)) + 1.0f;
    // A soft attack climbs in a straight line from 0 to 1, in 50 ms at full softness. The test
    // also avoids a division by 0 when the knob is at its middle or above.
    attackStep = softness > 0.0f ? inverseRate / (0.05f * softness) : 0.0f;
    ampDecayFactor = decay > 0.995f ? 1.0f : decayFactor(4.5f - 5.7f * decay);
    driveGain = 8.0f * drive * drive + 1.0f;
    clipGain = 20.0f * drive * drive * drive + 0.125f;
    // Below 0.21 the makeup cancels the gain, so their product stays at 2.5. The constant is about
    // 1 / clipGain at 0.21, so the two parts join without a jump; beyond that, more drive also
    // means more gain.
    clipMakeup = drive < 0.21f ? 2.5f / clipGain : 2.5f * 3.223519f;
    overdriveThreshold = drive < 0.01f ? 40.0f : 4.0f;
    clips = values.getParameter(DriveType) > 0.5f;
    velocityToAmp = values.getParameter(VeloToAmp);
    retriggers = values.getParameter(RetriggerEnv) > 0.5f;
    // Evens out the waves: the square gets 0.8 of the saw's level and the saw an octave up 1.1.
    // The knob is squared, so 0.7071 is half of the full level.
    level = (0.2f * rampHeight + 0.8f) * 0.075f * values.getParameter(Level) * values.getParameter(Level);
}

}  // namespace Zel::H3M::Bassline
