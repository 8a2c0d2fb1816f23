/*
 * Turns normalised parameter values into the gains, coefficients and times that the voices read.
 * set derives the plain value and the step of a parameter once and offers them to six setters,
 * sorted by subject; a setter passes over an index that is not its own. Several results contain
 * the sample rate as it is at the time of the call, so prepare has to come first.
 */
#include "engine/instruments/fmbass/Settings.h"

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M::FMBass {

namespace {

float filterDepthOf(float x, float scale) {
    return (x * x * x * x + x) * scale;
}

// Off around the middle of the knob.
PitchEnvelope::Slope slopeOf(float x, float slowestTicks, float fastestTicks) {
    // closeness is 1 in the middle of the knob and 0 at both ends. With 30000 and 100 ticks, x =
    // 0.25 gives 0.25 * 30000 + 100 = 7600, downwards. In the exact middle the sum is 30100, which
    // is not below slowestTicks, so the slope is off.
    const float closeness = 1.0f - std::abs(2.0f * x - 1.0f);
    const float ticks = closeness * closeness * slowestTicks + fastestTicks;
    return {.isOn = ticks < slowestTicks, .isDown = x < 0.5f, .ticks = ticks};
}

}  // namespace

struct Settings::Value {
    float x;  // normalised
    float plain;
    int32_t step;
};

void Settings::prepare(float rate, int32_t blockSize) {
    sampleRate = rate;
    inverseRate = 1.0f / rate;
    basePitch = std::log(523.25116f / rate);  // an octave below the usual pitch of that key
    // At 44.1 kHz a change takes about 1378 samples, or a whole block where that is longer.
    gainStep = std::min(32.0f / rate, 1.0f / float(blockSize));
    controlInterval = std::max(int32_t(rate * 32.0f / 44100.0f), 1);
    fastCoefficient = coefficientOfRate(100000.0f);
    // These three all but hold their level in the release.
    amShapeStages.release = distortionStages.release = noiseStages.release = coefficientOfRate(1.0f);
    random.setParameter(RandomModulatorSettings::Polarity, 0.5f);  // from 0 to 1
    random.setParameter(RandomModulatorSettings::Decay, 1.0f);     // none
}

// A rate of 1 is a time constant of 44.1 s.
float Settings::coefficientOfRate(float rate) const {
    // expm1 keeps the digits that 1 - exp would lose in a float: at 44.1 kHz a rate of 1 gives
    // about 5e-7.
    return -std::expm1(-rate * inverseRate / 44.1f);
}

void Settings::set(int32_t index, float x) {
    const kxParameterType& type = *parameters[index].type;
    const Value value{x, type.toPlain(x), type.toStep(x)};
    setOscillators(index, value);
    setFilter(index, value);
    setEnvelopes(index, value);
    setModulators(index, x);
    setRouting(index, value);
    setPlayMode(index, value);
}

void Settings::setOscillators(int32_t index, const Value& value) {
    const float x = value.x;
    // clang-format off
    switch (index) {
        case Harm1: sweepFrequencies[0] = x; break;
        case Harm2: sweepFrequencies[1] = x; break;
        case HarmSlope: slopeCoefficient = onePoleCoefficient(10.0f * std::pow(200.0f, x) * inverseRate); break;
        case HarmKeytrack: fmKeytrack = x; break;
        case HarmWave: amWave = value.step; break;
        case HarmShape: amShape = x; break;
        case HarmShapeEnvDep: amShapeEnvDepth = x; break;
        case HarmDist: fmDistortion = x; break;
        case HSpikeDist: kickInDistortion = x > 0.5f; break;
        case NoiseLev: noiseLevel = x * x; break;
        case NoiseCol: noiseColour = value.step; break;
        case NoiseStereo: noiseStereo = x > 0.0f; break;
        // Half of the knob gives a gain of 0.5, about 0.71 gives 1 and the end gives 2. masterGain
        // reaches 1 at the middle and 4 at the end.
        case SubLevel: subLevel = 2.0f * x * x; break;
        case FundVol: fundLevel = 2.0f * x * x; break;
        case OctVol: octaveLevel = 2.0f * x * x; break;
        case SpikeOn: kickInOn = x > 0.5f; break;
        case HSpikeLen: kickInLength = value.plain * sampleRate; break;
        case HSpikeFreq: kickInHz = value.plain; break;
        case HSpikeLev: kickInLevel = x; break;
        case HSpikeKeyT: kickInKeytrack = x; break;
        case MasterVol: masterGain = 4.0f * x * x; break;
    }
    // clang-format on
}

void Settings::setFilter(int32_t index, const Value& value) {
    const float x = value.x, bipolar = 2.0f * x - 1.0f;
    // clang-format off
    switch (index) {
        case FMode: filterMode = value.step; break;
        case FCutoff: cutoff = x; break;
        case FReso: resonance = x; break;
        // The fourth power would lose the sign, so the curve gets the magnitude and the sign is
        // put back. x = 0.25 is -0.5, which gives -(0.0625 + 0.5) * 3.80045 = -2.14.
        case FEnv: filterEnvDepth = std::copysign(filterDepthOf(std::abs(bipolar), 3.80045f), bipolar); break;
        case FKeyT: filterKeytrack = x; break;
        case LFOFiltDep: lfoFilterDepth = filterDepthOf(x, 2.5f); break;
        case RandFiltDep: randomFilterDepth = filterDepthOf(x, 2.5f); break;
    }
    // clang-format on
}

// The decay and release times that sound are not the ones that their types display.
void Settings::setEnvelopes(int32_t index, const Value& value) {
    const float x = value.x, bipolar = 2.0f * x - 1.0f;
    const auto attack = [&] { return onePoleCoefficient(inverseRate / (6.25f * value.plain)); };
    // The exponent falls from 5 to 0 and is flattest around the middle. x = 0 gives a rate of
    // 100000, a time constant of 0.44 ms; 0.5 gives 316, or 0.14 s; 1 gives 1, or 44.1 s.
    const auto decay = [&] {
        return coefficientOfRate(std::pow(10.0f, 2.5f * (1.0f - bipolar * std::abs(bipolar))));
    };
    // clang-format off
    switch (index) {
        // At the very end of the knob a coefficient of 0 replaces the slowest decay, so that the
        // level stays.
        case HarmShapeEnvDec: amShapeStages.decay = x > 0.995f ? 0.0f : decay(); break;
        case DistAtt: distortionStages.attack = attack(); break;
        case DistDec: distortionStages.decay = decay(); break;
        case DistSus: distortionStages.sustain = x; break;
        case NoiseAtt: noiseStages.attack = attack(); break;
        case NoiseDec: noiseStages.decay = decay(); break;
        case HAtt: fmStages.attack = attack(); break;
        case HDec: fmStages.decay = decay(); break;
        case HSus: fmStages.sustain = x * x; break;
        case HRel: fmStages.release = decay(); break;
        case AAtt: ampStages.attack = attack(); break;
        case ADec: ampStages.decay = decay(); break;
        case ASus: ampStages.sustain = x * x; break;
        case ARel: ampStages.release = decay(); break;
        case FAtt: filterStages.attack = attack(); break;
        case FDec: filterStages.decay = decay(); break;
        case FSus: filterStages.sustain = x; break;
        case FRel: filterStages.release = decay(); break;
        case PitchEnvInitLev: pitchEnvelope.initialLevel = bipolar; break;
        // From 0.1 to 5000.1 ticks, so the time does not become 0.
        case PitchEnvInitTime: pitchEnvelope.initialTicks = 5000.0f * x * x + 0.1f; break;
        case PitchEnvSlope: pitchEnvelope.held = slopeOf(x, 30000.0f, 100.0f); break;
        case PitchEnvSlopeRel: pitchEnvelope.released = slopeOf(x, 10000.0f, 20.0f); break;
    }
    // clang-format on
}

void Settings::setModulators(int32_t index, float x) {
    // The LFO's parameters are one unbroken run, and the offset in it is the index in LfoSettings.
    // Both enumerations therefore have to keep the same order.
    if (index >= LFOSync && index <= LFOFade) lfo.setParameter(index - LFOSync, x);
    // clang-format off
    switch (index) {
        case RandMode: random.setParameter(RandomModulatorSettings::Mode, x); break;
        case RandRate: random.setParameter(RandomModulatorSettings::Rate, x); break;
        case RandFade: random.setParameter(RandomModulatorSettings::Fade, x); break;
        case RandSmooth: random.setParameter(RandomModulatorSettings::Smooth, x); break;
        case RandDrift: random.setParameter(RandomModulatorSettings::Drift, x); break;
    }
    // clang-format on
}

void Settings::setRouting(int32_t index, const Value& value) {
    const float x = value.x;
    // clang-format off
    switch (index) {
        case HarmEnvOn: fmEnvOn = x > 0.5f; break;
        case HEnvDepth: fmEnvDepth = 2.0f * x - 1.0f; break;
        case HModDest: destinations.envelope = value.step; break;
        // Squaring gives small depths more of the knob's travel: 0.5 becomes 0.25.
        case LFOVibDep: vibratoDepth = x * x; break;
        case LFOHarmDep: lfoFmDepth = x * x; break;
        case HLFOModDest: destinations.lfo = value.step; break;
        case LFOMW: lfoByModWheel = x > 0.5f; break;
        case Velo2Amp: veloToAmp = x; break;
        case Velo2Harm: veloToFm = x; break;
        case Velo2Filter: veloToFilter = x; break;
        case Velo2Spike: veloToKickIn = x; break;
        case HVeloModDest: destinations.velocity = value.step; break;
        case RandHarmDep: randomFmDepth = x * x; break;
        case HRandModDest: destinations.random = value.step; break;
    }
    // clang-format on
}

void Settings::setPlayMode(int32_t index, const Value& value) {
    const float seconds = value.plain;
    // clang-format off
    switch (index) {
        // After the glide time exp(-3.5), about 3 %, of the distance is left. A time of 0 must not
        // reach the division; its coefficient of 1 arrives in one sample.
        case GlideTime: glideCoefficient = seconds > 0.0f ? -std::expm1(-3.5f * inverseRate / seconds) : 1.0f; break;
        case GlideMode: glideMode = value.step; break;
        case Transpose: transpose = value.step; break;
        case Polyphony: legato = value.step == 0; break;
        case Unison: unisonOn = value.x > 0.5f; break;
        // Steps 0, 1 and 2 give 2, 4 and 6 voices.
        case UnisonVoices: unisonVoices = 2 * value.step + 2; unisonGain = std::pow(0.6f, value.plain); break;
        case UnisonDetune: unisonDetune = value.x; break;
        case UnisonSpread: unisonSpread = value.x; break;
    }
    // clang-format on
}

}  // namespace Zel::H3M::FMBass
