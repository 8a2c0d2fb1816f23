/*
 * Turns knob values from 0 to 1 into the units the voices calculate with. The constructor sets the
 * sample rate first, since pitches and cutoff are taken relative to it, then fills the rest group
 * by group. Frequencies become logarithms, so that octaves, fine tuning and modulation can be
 * added up, and times become steps or coefficients per tick. Lists and switches turn into enum
 * values, table entries and flags. The result is a snapshot that doesn't follow later parameter
 * changes.
 */
#include "engine/instruments/classic/analogue_poly/PolySettings.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/smoothing/EnvelopeSpeed.h"
#include "engine/instruments/classic/analogue_poly/PolyParameters.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M::Poly {

namespace {

constexpr float logOfOctave = std::numbers::ln2_v<float>;
constexpr float logOf1000 = 6.9077553f;
constexpr float logOf2000 = 7.6009025f;

float squared(float x) {
    return x * x;
}
// From -1 to 1, finer around the middle of the knob.
float signedSquare(float value) {
    // The absolute value keeps the sign that squaring would lose: 0.75 gives 0.25, and 0.25 gives
    // -0.25.
    return std::abs(2.0f * value - 1.0f) * (2.0f * value - 1.0f);
}
// Never 0, which keeps denormals out of what follows it.
float levelOf(float value) {
    return value * value + 1e-8f;
}
// Puts the saw at 0 and the square near 1, in step with the displayed shape: 0.334 gives about 0,
// 0.667 about 1, and the knob's ends -0.9986 and 1.9914.
float shapeOf(float value) {
    return 2.99f * value - 0.9986f;
}
// In whole cents, up to an octave.
float finePitchOf(float value) {
    return std::round(1200.0f * signedSquare(value)) * 0.01f * logOfSemitone;
}

// What a full depth means in the target's unit: a factor of 1000 for pitch, a million for the
// cutoff, the whole range for a shape. Other targets take the depth as it is.
float scaleOf(int32_t target) {
    switch (target) {
        case Target::Pitch:
        case Target::Osc1Pitch:
        case Target::Osc2Pitch:
            return logOf1000;
        case Target::Osc1Shape:
            return 3.0f;
        case Target::Cutoff:
            return 2.0f * logOf1000;
        default:
            return 1.0f;
    }
}

// The four rows follow each other, from the attack on.
EnvelopeSettings readEnvelope(const kxDSP& values, int32_t attack) {
    // Sustain is the third row but comes last here, as designated initialisers must follow the
    // order of the struct.
    return {.attack = 0.5f * timeCoefficient(values.getParameter(attack)),
            .decay = timeCoefficient(values.getParameter(attack + 1)),
            .release = timeCoefficient(values.getParameter(attack + 3)),
            .sustain = levelOf(values.getParameter(attack + 2))};
}

// The nearer the knob is to its middle, the longer the slope; at the longest it is flat.
Envelope3Settings::Slope slopeOf(float value, float longestTicks, float shortestTicks) {
    const float distance = std::abs(value - 0.5f);
    if (distance <= 0.01f) return {};
    // For the hold slope, 0.75 gives 30000 * 0.25 + 100 = 7600 ticks, or 7.6 seconds; either end
    // of the knob gives 100.
    const float ticks = longestTicks * squared(1.0f - 2.0f * distance) + shortestTicks;
    return {1.0f / ticks, value < 0.5f ? -1.0f : 1.0f};
}

// The four rows follow each other: fade, sync, rate and shape. A fade-out lasts fadeOutScale seconds times
// the square of its knob.
LfoSettings readLfo(const kxDSP& values, int32_t fadeRow, float fadeOutScale) {
    const float fade = values.getParameter(fadeRow);
    LfoSettings lfo;
    // Between the two thresholds fadeStep stays 0, no fade. At 1 the fade-in takes 0.5 * 40 = 20
    // seconds, which is 0.00005 per tick.
    if (fade > 0.505f) lfo.fadeStep = 0.001f / ((fade - 0.5f) * 40.0f);
    // The lower limit prevents a division by 0 at knob 0, where the step is -1, the whole fade in
    // one tick.
    if (fade < 0.495f) lfo.fadeStep = -0.001f / std::max(fade * fade * fadeOutScale, 0.001f);
    lfo.isSynced = stepOf(values, fadeRow + 1) != 0;
    lfo.rate = values.getParameter(fadeRow + 2);
    lfo.shape = LfoShape(stepOf(values, fadeRow + 3));
    return lfo;
}

// The row of the depth follows that of the destination. amount: for the first two destinations.
Routing readRouting(const kxDSP& values, int32_t destinationRow, float amount) {
    // Must keep the order of the names in velocityTargetType and wheelTargetType.
    enum Destination { Main, Cutoff, Osc1, Osc2, Both };
    const int32_t destination = stepOf(values, destinationRow);
    // Shapes ignore amount and read the depth as bipolar, for velocity too: 0.5 gives 0, and 1
    // gives 3.
    const float toShape = 3.0f * (2.0f * values.getParameter(destinationRow + 1) - 1.0f);
    Routing routing;
    if (destination == Main) routing.main = amount;
    if (destination == Cutoff) routing.cutoff = amount;
    if (destination == Osc1 || destination == Both) routing.shapes[0] = toShape;
    if (destination == Osc2 || destination == Both) routing.shapes[1] = toShape;
    return routing;
}

}  // namespace

// The 44100 is part of the curve, and the same at every sample rate.
float timeCoefficient(float value) {
    // The first argument falls from 11.51 at knob 0 through 5.76 at 0.5 to 0 at 1, with the finest
    // control around the middle.
    return envelopeSpeed(5.7564626f - 5.7564626f * signedSquare(value), 44100.0f);
}

// sampleRate must be above 0, as it is a divisor further on. A tick is cut to whole samples, 44 at
// 44100 Hz, and has at least one.
Settings::Settings(const kxDSP& values, float sampleRate)
    : sampleRate(sampleRate), tickSamples(std::max(int32_t(sampleRate * 0.001f), 1)) {
    // stepOf would go by the list in the main table, but the row in use may be tenVoicesRow, so
    // its own type has to find the step.
    const int32_t mode = values.getParameterInfo(Polyphony)->type->toStep(values.getParameter(Polyphony));
    voiceLimit = std::max(mode, 1);
    retriggers = mode == 1;
    glidesAll = values.getParameter(GlideAll) > 0.5f;
    glideCoefficient = timeCoefficient(values.getParameter(GlideTime));
    doubles = values.getParameter(Doubling) > 0.5f;
    doublingSpeed = std::exp(-0.5f * values.getParameter(DoublingDetune) * logOfSemitone);
    ampShape = values.getParameter(AmpShape);
    ampLevel = squared(values.getParameter(AmpLevel));
    width = values.getParameter(Width);
    readOscillators(values);
    readMixerAndFilter(values);
    readModulation(values);
}

void Settings::readOscillators(const kxDSP& values) {
    const float middleC = std::log(261.62558f / sampleRate);
    const int32_t range1 = stepOf(values, Osc1Range), range2 = stepOf(values, Osc2Range);
    const float fine1 = values.getParameter(Osc1Fine), fine2 = values.getParameter(Osc2Fine);
    // Step 3 is 8', with no shift; the micro detune adds up to 0.0051 octaves, about 6 cents.
    const float octaves2 = float(range2 - 3) + 0.0051f * values.getParameter(Osc2MicroDetune);
    const bool isWide = range1 == 0;
    osc2IsLfo = range2 == 0;
    oscillators[0] = {middleC + (isWide ? 70.0f * (2.0f * fine1 - 1.0f) * logOfSemitone
                                        : float(range1 - 3) * logOfOctave + finePitchOf(fine1)),
                      shapeOf(values.getParameter(Osc1Shape)),
                      3.0f * signedSquare(values.getParameter(Osc1EnvShape)),
                      levelOf(values.getParameter(MixOsc1))};
    // As an LFO the oscillator leaves middle C and the micro detune aside. The 0.01 keeps the
    // logarithm finite at knob 0.
    oscillators[1] = {osc2IsLfo ? std::log((19.99f * fine2 * fine2 + 0.01f) / sampleRate)
                                : middleC + octaves2 * logOfOctave + finePitchOf(fine2),
                      shapeOf(values.getParameter(Osc2Shape)),
                      3.0f * signedSquare(values.getParameter(Osc2EnvShape)),
                      levelOf(values.getParameter(MixOsc2))};
    isQuad = values.getParameter(Osc1Quad) > 0.5f;
    quadDetune = values.getParameter(Osc1QuadDetune);
    osc2IsSynced = values.getParameter(Osc2Sync) > 0.5f;
    osc2Phase = values.getParameter(Osc2Phase);
    subShape = shapeOf(values.getParameter(SubOscShape));
    subLevel = levelOf(values.getParameter(MixSubOsc));
    ringLevel = 2.0f * squared(values.getParameter(MixRing));
}

void Settings::readMixerAndFilter(const kxDSP& values) {
    eqGain = values.getParameter(VoiceEQGain);
    eqFrequency = values.getParameter(VoiceEQFreq);
    eqKeytrack = values.getParameter(VoiceEQKeytrack);
    eqDrive = 6.5f * squared(values.getParameter(VoiceEQDrive)) + 1.5f;
    // Exactly 0 at knob 0, for which DriveStage leaves out the distortion.
    mixerDrive = 4.0f * squared(values.getParameter(MixDrive));
    mixerAsymmetry = 0.8f * std::max(values.getParameter(MixDrive) - 0.5f, 0.0f);
    // From 10 Hz to 20 kHz, in radians per sample; 0.5 gives 10 * sqrt(2000), about 447 Hz.
    cutoff = values.getParameter(LpfCutoff) * logOf2000 + std::log(10.0f * 6.2831855f / sampleRate);
    damping = squared(1.0f - values.getParameter(LpfReso));
    slope = 3.999999f * values.getParameter(LpfSlope);
    saturation = values.getParameter(LpfDrive);
    envelopeToCutoff = signedSquare(values.getParameter(LpfEnv)) * logOf1000;
    keytrack = values.getParameter(LpfKey);
}

void Settings::readModulation(const kxDSP& values) {
    filterEnvelope = readEnvelope(values, Env1Att);
    ampEnvelope = readEnvelope(values, Env2Att);
    envelope3 = {2.0f * values.getParameter(Env3StartLevel) - 1.0f,
                 5000.0f * squared(values.getParameter(Env3AttackTime)),
                 slopeOf(values.getParameter(Env3Slope1), 30000.0f, 100.0f),
                 slopeOf(values.getParameter(Env3Slope2), 10000.0f, 20.0f),
                 Envelope3Target(stepOf(values, Env3Dest))};

    constexpr int32_t lfo1Targets[] = {Target::None, Target::Pitch, Target::Cutoff, Target::Level,
                                       Target::Pan};
    // Parallel to lfo1Targets, by the step of LFO1Dest. The scale stays apart from the depth,
    // because wheel and pressure move that depth by unscaled amounts in Routing::main.
    constexpr float lfo1Scales[] = {0.0f, logOfOctave, logOf1000, 1.0f, 1.0f};
    lfos[0] = readLfo(values, LFO1DepthFade, 40.0f);
    lfos[0].target = lfo1Targets[stepOf(values, LFO1Dest)];
    lfos[0].depth = levelOf(values.getParameter(LFO1Depth));
    lfo1Scale = lfo1Scales[stepOf(values, LFO1Dest)];
    lfos[1] = readLfo(values, LFO2DepthFade, 80.0f);
    lfos[1].target = stepOf(values, Mod2Dest);
    lfos[1].depth = squared(values.getParameter(Mod2Depth)) * scaleOf(lfos[1].target);

    modSource = ModSource(stepOf(values, Mod1Source));
    modTarget = stepOf(values, Mod1Dest);
    modDepth = signedSquare(values.getParameter(Mod1Depth)) * scaleOf(modTarget);
    velocity[0] = readRouting(values, VeloDest, values.getParameter(VeloDepth));
    velocity[1] = readRouting(values, VeloDest2, values.getParameter(VeloDepth2));
    wheel = readRouting(values, MWDest, 2.0f * values.getParameter(MWDepth) - 1.0f);
    pressure = readRouting(values, ATDest, 2.0f * values.getParameter(ATDepth) - 1.0f);
    // A full wheel or pressure depth covers the cutoff knob's whole range. Velocity's amount stays
    // at the knob's 0 to 1.
    wheel.cutoff *= logOf2000;
    pressure.cutoff *= logOf2000;
}

}  // namespace Zel::H3M::Poly
