/*
 * Makes the tone of a voice. A note can open with the Kick-In, a short burst that slides to the
 * starting frequency of the sweep and sounds alone. After it, each sample is the sum of sub,
 * fundamental and octave sines and of a sweeping sine multiplied by the AM waveform. The sweep
 * starts anew with each cycle, and the AM waveform decides when that is, so next has to compute
 * the AM before it restarts the sweeps. start must be called before each note.
 */
#include "engine/instruments/fmbass/Oscillator.h"

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M::FMBass {

namespace {

constexpr float highestSweepHz = 16000.0f;

// All phases here are in cycles, and 0 or more.
float fractionOf(float phase) {
    return phase - float(int32_t(phase));
}

float waveAt(float phase) {
    return polySineAt(fractionOf(phase + 0.5f));
}

float sweepHzOf(float normalised) {
    // Modulation is added to the normalised value and can push it past either end.
    return sweepFrequencyType.toPlain(std::clamp(normalised, 0.0f, 1.0f));
}

float keytrackOf(float hz, float amount) {
    // The factor is 1 at 65.41 Hz whatever the amount. An octave higher it is 2 at full amount and
    // 1.5 at half.
    return (hz / 65.41f - 1.0f) * amount + 1.0f;
}

}  // namespace

void Oscillator::start(float hz, float velocityCurve) {
    // The waveform and the destinations are kept for the whole note, so a switch is heard from the
    // next note on.
    amWave = settings.amWave;
    destinations = settings.destinations;
    fmVelocityFactor = settings.veloToFm * velocityCurve + (1.0f - settings.veloToFm);
    fundPhase = subPhase = octavePhase = 0.0f;
    amPhase.prepare(settings.sampleRate, 0.0f);
    // The shape envelope starts at its peak, so the lowpass is set for the full depth at once.
    tuneShapeLowpass(std::min(settings.amShape + settings.amShapeEnvDepth, 1.0f), hz, true);
    shapeExponent = 1.0f / (10.0f * settings.amShape + 1.0f);
    shapeExponentCoefficient = onePoleCoefficient(20.0f * settings.inverseRate);
    isFirstCycle = true;
    isCrossfading = settings.kickInOn;

    const float level =
        (settings.veloToKickIn * velocityCurve * velocityCurve + (1.0f - settings.veloToKickIn)) *
        settings.kickInLevel;
    // The burst's gain runs from twice the level to 1. Below a level of 0.1 a curve comes in that
    // lowers the quiet start further: at 0.05 the gain starts at 0.1 and the curve is 0.5, which
    // makes 0.055.
    kickIn = {.isActive = settings.kickInOn,
              .gain = 2.0f * level,
              .gainCurve = std::max(0.1f - level, 0.0f) * 10.0f,
              .length = settings.kickInLength};
}

float Oscillator::next(const Controls& controls) {
    // The phases below stand still during the burst, so the sines start from 0 when it ends.
    if (kickIn.isActive) return nextKickIn(controls);
    const float increment = controls.hz * settings.inverseRate;
    bool cycleStarts = fundPhase + increment >= 1.0f;
    fundPhase = fractionOf(fundPhase + increment);
    subPhase = fractionOf(subPhase + 0.5f * increment);
    octavePhase = fractionOf(octavePhase + 2.0f * increment);
    const float fundamental = waveAt(fundPhase);

    float am = nextAm(controls, fundamental, cycleStarts);
    if (isCrossfading) {
        // In the first half cycle after a Kick-In the AM fades in from a constant 1, so the sweep
        // carries on from the burst at full level.
        const float share = std::min(2.0f * fundPhase, 1.0f);
        am = share * am + (1.0f - share);
    }
    if (cycleStarts || isFirstCycle) {
        // The very first sample starts the sweeps without a cycle having passed, and the crossfade
        // must outlast that.
        if (!isFirstCycle) isCrossfading = false;
        isFirstCycle = false;
        restartSweeps(controls);
    }
    return waveAt(subPhase) * controls.subGain + fundamental * controls.fundGain +
           waveAt(octavePhase) * controls.octaveGain + am * nextSweeps(controls);
}

// The AM waveform

// cycleStarts comes in as the fundamental has it; the saw and the triangle replace it with their own.
float Oscillator::nextAm(const Controls& controls, float fundamental, bool& cycleStarts) {
    const float hardness =
        std::min(settings.amShapeEnvDepth * controls.amShapeEnvelope + settings.amShape, 1.0f);
    // Hardness 0 gives an exponent of 1, which changes nothing. Hardness 1 gives 1/11, which lifts
    // 0.5 to about 0.94.
    shapeExponent += (1.0f / (10.0f * hardness + 1.0f) - shapeExponent) * shapeExponentCoefficient;
    const auto harden = [this](float am) { return std::pow(std::max(am, 0.0f), shapeExponent); };
    // The sine keeps the cycle start of the fundamental, and only its first quarter is hardened.
    if (amWave == Sine) return fundPhase < 0.25f ? harden(fundamental) : fundamental;

    float wrapPosition = -1.0f;
    if (amWave == Triangle) {
        // Has to be read before nextTriangle moves the phase on.
        const bool isRising = amPhase.getPhase() < 0.5f;
        const float am = 1.0f - (amPhase.nextTriangle(controls.hz, &wrapPosition) + 1.0f) * 0.5f;
        cycleStarts = wrapPosition >= 0.0f;
        return isRising ? harden(am) : am;
    }
    if (hardness != tunedHardness || controls.hz != tunedHz) tuneShapeLowpass(hardness, controls.hz, false);
    const float ramp = 1.0f - (amPhase.nextSaw(controls.hz, &wrapPosition) + 1.0f) * 0.5f;
    // The position stays at -1 unless the saw wrapped in this sample.
    cycleStarts = wrapPosition >= 0.0f;
    // With the lowpass wide open it returns the ramp itself and the sum is the plain ramp; the
    // lower the cutoff, the more the product departs from it.
    return ramp * shapeLowpass.processOnePoleSmoothed(ramp) + ramp * (1.0f - ramp);
}

void Oscillator::tuneShapeLowpass(float hardness, float hz, bool reset) {
    tunedHardness = hardness;
    tunedHz = hz;
    // The cutoff runs from the note's own frequency at hardness 0 to nine octaves above it at 1,
    // with a limit of 20 kHz.
    shapeLowpass.setOnePoleLowpass(std::min(std::exp2(9.0f * hardness) * hz, 20000.0f), settings.sampleRate,
                                   reset);
}

// The sweep oscillators

float Oscillator::unmodulatedFrequency(int32_t which) const {
    return settings.sweepFrequencies[which] * (destinations.velocity == which ? fmVelocityFactor : 1.0f);
}

float Oscillator::envelopeModulation(int32_t which, const Controls& controls) const {
    return settings.fmEnvOn && destinations.envelope == which ? settings.fmEnvDepth * controls.fmEnvelope
                                                              : 0.0f;
}

void Oscillator::restartSweeps(const Controls& controls) {
    const auto modulated = [&](int32_t which) {
        return unmodulatedFrequency(which) + envelopeModulation(which, controls) +
               (destinations.lfo == which ? settings.lfoFmDepth * controls.lfo : 0.0f) +
               (destinations.random == which ? settings.randomFmDepth * controls.random : 0.0f);
    };
    // The plain pair has velocity as its only modulation. Without any other both pairs are equal,
    // and nextSweeps needs just one of them.
    plainSweep = {.hz = sweepHzOf(unmodulatedFrequency(0)), .endHz = sweepHzOf(unmodulatedFrequency(1))};
    modulatedSweep = {.hz = sweepHzOf(modulated(0)), .endHz = sweepHzOf(modulated(1))};
}

// The further the modulation takes one oscillator from the other, the more it replaces it.
float Oscillator::nextSweeps(const Controls& controls) {
    const float keytrack = keytrackOf(controls.hz, settings.fmKeytrack);
    const auto advance = [&](Sweep& sweep) {
        // Keytracking is applied to the result and not stored, so it doesn't build up in sweep.hz
        // from sample to sample.
        const float hz = std::min(sweep.hz * keytrack, highestSweepHz);
        sweep.hz += (sweep.endHz - sweep.hz) * settings.slopeCoefficient;
        sweep.phase = fractionOf(sweep.phase + hz * settings.inverseRate);
        return hz;
    };
    const float plain = distort(0.99f * waveAt(plainSweep.phase), controls);
    // Kept because advance moves the phase on before this oscillator is known to be needed.
    const float modulatedPhase = modulatedSweep.phase;
    const float plainHz = advance(plainSweep), modulatedHz = advance(modulatedSweep);
    if (plainHz == modulatedHz) return plain;
    // Plain 100 Hz against modulated 400 Hz gives 0.25 plain and 0.75 modulated. The share nears 1
    // as the two meet, so the early return makes no jump.
    const float share = std::min(plainHz, modulatedHz) / std::max(plainHz, modulatedHz);
    return share * plain + (1.0f - share) * distort(0.99f * waveAt(modulatedPhase), controls);
}

float Oscillator::distort(float x, const Controls& controls) const {
    const float amount = std::min(settings.fmDistortion * controls.distortionEnvelope, 1.0f);
    // From 1 to 101. An amount of 0.5 gives 26, which lifts an input of 0.1 to about 0.94. The
    // callers scale their sine by 0.99, because pow returns NaN for a negative base with a
    // fractional exponent.
    const float exponent = 1.0f + 100.0f * amount * amount;
    return exponent == 1.0f ? x : std::copysign(1.0f - std::pow(1.0f - std::abs(x), exponent), x);
}

// The Kick-In

// In double precision, because the phase is a small difference when the two frequencies lie close together.
void Oscillator::beginKickIn(const Controls& controls) {
    const double endHz = sweepHzOf(unmodulatedFrequency(0) + envelopeModulation(0, controls));
    const double startHz =
        std::min(keytrackOf(controls.hz, settings.kickInKeytrack) * settings.kickInHz, highestSweepHz);
    // Equal frequencies would give a logarithm of 0 and a division by it on the next line.
    kickIn.logRatio = std::log(startHz == endHz ? 1.0001 : startHz / endHz);
    kickIn.cyclesPerRatio = kickIn.length / kickIn.logRatio * endHz / settings.sampleRate;
    // The phase counts up to 0. From 1000 Hz to 100 Hz in 480 samples at 48 kHz, it starts at -9 *
    // 0.434, about 3.9 cycles before the end.
    kickIn.phase = -std::expm1(kickIn.logRatio) * kickIn.cyclesPerRatio;
}

float Oscillator::nextKickIn(const Controls& controls) {
    // Waits for the first sample, because the frequencies depend on the pitch and envelope in
    // controls.
    if (kickIn.count == 0.0f) beginKickIn(controls);
    // The phase is negative here, and fractionOf would round it the wrong way, so floor is used.
    const float wave = 0.99f * waveAt(float(kickIn.phase - std::floor(kickIn.phase)));
    // The integral of the frequency, which is 0 at the end of the burst.
    kickIn.phase =
        -std::expm1(kickIn.logRatio * (1.0 - double(kickIn.count) / kickIn.length)) * kickIn.cyclesPerRatio;
    kickIn.count += 1.0f;
    kickIn.isActive = kickIn.count < kickIn.length;

    // Uses the count after its increase, so the gain arrives at 1 with the last sample.
    const float progress = kickIn.count / kickIn.length;
    const float gain = (1.0f - progress) * kickIn.gain + progress;
    return gain * (kickIn.gainCurve * gain + 1.0f - kickIn.gainCurve) *
           (settings.kickInDistortion ? distort(wave, controls) : wave);
}

}  // namespace Zel::H3M::FMBass
