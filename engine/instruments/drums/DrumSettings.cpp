/*
 * Translates the raw parameters, mostly from 0 to 1, into the gains, coefficients and times with
 * which the drum models compute. DrumSettings::update is the entry: for each module that is
 * switched on it makes a ModuleValues, which reads parameters by their place in the module, and
 * passes it to that module's conversion function. Rates per second become factors per sample here,
 * so the settings hold for one sample rate and must be updated when it changes. The queries at the
 * end tell DrumSynth what a hit costs, whether the key matters to it and whether it may be
 * recorded.
 */
#include "engine/instruments/drums/DrumSettings.h"

#include <cmath>

namespace Zel::H3M {

using namespace Drum;

namespace {

// A smoothing coefficient whose rate falls from 3500 per second at 0 to 0.35 per second at 1.
float rateCoefficient(float slowness, float period) {
    // At 0.5 the rate is exp(3.555), about 35 per second, which is a time constant of some 29 ms.
    // Values above 1 are allowed and simply go slower.
    return 1.0f - std::exp(-std::exp(8.16f - 9.21f * slowness) * period);
}

// The parameters of one module, by their places in it.
struct ModuleValues {
    float operator[](int32_t parameter) const { return instrument.getParameter(start + parameter); }
    float squared(int32_t parameter) const { return (*this)[parameter] * (*this)[parameter]; }
    bool isOn(int32_t parameter) const { return (*this)[parameter] > 0.5f; }
    float plain(int32_t parameter) const { return type(parameter).toPlain((*this)[parameter]); }
    int32_t step(int32_t parameter) const { return type(parameter).toStep((*this)[parameter]); }
    float seconds(int32_t parameter) const { return plain(parameter) * 0.001f; }
    const kxParameterType& type(int32_t parameter) const {
        // Asks the instrument instead of reading parameterTable, so that the range is that of the
        // row the instrument currently gives.
        return *instrument.getParameterInfo(start + parameter)->type;
    }

    float rate(float slowness) const { return rateCoefficient(slowness, period); }
    // A factor for each sample. Its rate is scale * exp(range) per second at a length of 0, and scale at 1.
    float decay(float length, float range = 5.5f, float scale = 0.3f) const {
        // With the default range and scale, a length of 0.5 gives 0.3 * exp(2.75), about 4.7 per
        // second, so the level falls to 1/e in about 0.21 s.
        return std::exp(-scale * std::exp(range - length * range) * period);
    }

    // The envelope of both kicks and the membranes.
    DrumSettings::Envelope toneEnvelope(int32_t hold, int32_t length) const {
        // The length is squeezed into 0.1 to 0.9, which keeps the rate between about 42 and 0.5
        // per second.
        return {seconds(hold), decay(0.8f * (*this)[length] + 0.1f)};
    }
    KickSweep sweep(int32_t speed, int32_t tweak) const {
        // A higher PitchSpeed makes the sweep slower, as rate takes a slowness. At speed 0.5 and
        // tweak 1, rest is 0.79 and the slowness 0.376 * 1.7 = 0.64, or about 9.7 per second.
        const float rest = 1.0f - 0.42f * (*this)[speed];
        return {rate((1.0f - rest * rest) * (squared(tweak) * 0.7f + 1.0f)), squared(tweak) + 1.0f};
    }
    DrumSpike spike(float amount, float slowness) const {
        // An amount of 0 gives 1 for both the first and the last value, an amount of 1 gives 32
        // and 1/16.
        return {31.0f * amount + 1.0f, rate(slowness), 1.0f / (15.0f * amount + 1.0f)};
    }

    const kxDSP& instrument;
    int32_t start;
    float period;
};

// Each conversion opens only its own module's enum, because the same name has another index
// elsewhere: Decay is 3 here and 4 in Modal.
KickParams kickParams(const ModuleValues& x) {
    using namespace Kick;
    // Designated initializers must keep the order of the struct's fields. Levels are squared, so
    // half a turn gives a quarter of the gain.
    return {.level = x.squared(Level),
            .frequency = x.plain(Freq),
            .startFrequency = x.plain(StartFreq),
            .click = x[Click],
            .sweep = x.sweep(PitchSpeed, PitchSpeedTweak),
            .contour = {x.squared(Attack), x.squared(Punch)},
            .rumble = 1.8f * x[Rumble],
            .rumbleFadeIn = x.seconds(RumbleFadeIn),
            .distortionAlt = !x.isOn(DistType),
            .distortion = 0.9f * x[Dist],
            .harm2Level = x.squared(Harm),
            .harm3Level = x.squared(Harm05),
            .harmTrack = x.isOn(HarmTrack),
            .harmDecay = x.decay(0.7f * x[HarmDecay] + 0.2f),
            .startDecayTime = x.seconds(StartDec)};
}

Kick9Params kick9Params(const ModuleValues& x) {
    using namespace Kick9;
    // Both branches of the saturation meet at 3.5 when Sat is 0.5: 10 * 0.25 + 1 below, 400 * 0 +
    // 3.5 above. From there it climbs to 103.5, so the upper half is much the stronger.
    const float overdrive = x[Sat] - 0.5f;
    // The curve of alpha also bends at 0.5: it runs from 0 to 1 below and from 1 to 4 above.
    // AlphaDec above 0.99 gives a factor of exactly 1, so alpha then doesn't decay at all.
    return {.level = x.squared(Level),
            .bodyLevel = x.squared(BodyLevel),
            .frequency = x.plain(Freq),
            .startFrequency = x.plain(StartFreq),
            .sweep = x.sweep(PitchSpeed, PitchSpeedTweak),
            .hiLevel = x.squared(HiLev),
            .midLevel = x.squared(MidLev),
            .saturation =
                overdrive < 0.0f ? 10.0f * x.squared(Sat) + 1.0f : 400.0f * overdrive * overdrive + 3.5f,
            .saturationKnee = x[SatShape],
            .noiseCutoff = x[NoiseLP],
            .noiseResonance = x[NoiseReso],
            .noiseLevel = 4.0f * x.squared(NoiseLev),
            .pulseLevel = 8.0f * x.squared(PulseLev),
            .pulseDecay = x.decay(0.8f * x[PulseDec], 12.0f),
            .noiseAttack = x.plain(NoiseAtt) * 0.000001f,
            .noiseDecay = x.decay(0.4f * x[NoiseDec], 10.0f),
            .alpha = x[Alpha] > 0.5f ? (x[Alpha] - 0.5f) * 6.0f + 1.0f : 2.0f * x[Alpha],
            .alphaDecay = x[AlphaDec] > 0.99f ? 1.0f : x.decay(x[AlphaDec], 7.0f),
            .startPhase = x[StartPhase],
            .postSaturation = 100.0f * x.squared(PostSat) + 1.0f,
            .postSaturationCompensation = 1.0f - attackCurve(x[PostSat]) * 0.4f,
            .postSaturationKnee = x[PostSatSoft],
            .postSaturationBalance = 1.0f - x[PostSatUnbalanced],
            .nineMode = x.isOn(NineMode),
            .eightOhEight = x[NineMode] > 0.2f && x[NineMode] < 0.4f,
            .attackFromStart = x.squared(AttackFromStartFreq)};
}

ModalParams modalParams(const ModuleValues& x) {
    using namespace Modal;
    // Below this point Attack sets an attack of up to 0.9 ms. Above it the attack stays at 0.9 ms
    // and a fade of up to (1 - 0.9) * 0.5 = 50 ms comes in, so the two ranges join without a jump.
    const bool fadesIn = x[Attack] >= 0.90001f;
    // HarmonizeSpeed is turned round before rate, so more is faster here. Below 0.01 the
    // coefficient is 0 rather than very small, which means no movement.
    return {.level = 0.5f * x.squared(Level),
            .frequency = x.plain(Freq),
            .attackTime = fadesIn ? 0.0009f : 0.001f * x[Attack],
            .fadeTime = fadesIn ? (x[Attack] - 0.9f) * 0.5f : 0.0f,
            .spike = x.spike(x.squared(Spike), 0.6f * x[SpikeDecay]),
            .harmLevel = x.squared(HarmLevel),
            .harmDecay = x.decay(0.6f * x[HarmDamp]),
            .harmHigh = (1.0f - x.squared(HarmHigh)) * 0.5f + 0.5f,
            .harmWidth = x[HarmWidth],
            .spectrum = x.step(Spectrum),
            .harmonizeSpeed = x[HarmonizeSpeed] < 0.01f ? 0.0f : x.rate(1.0f - x[HarmonizeSpeed]),
            .pitchAmount = 7.0f * x[Pitch] + 1.0f,
            .pitchDecay = x.rate(0.65f * x[PitchDecay]),
            .fm1 = {4.0f * x[FM], x.plain(FMModFreq), x[FMModShape], x.decay(x[FMDecay]),
                    x.isOn(FMModPitchTrack)},
            .fm2 = {4.0f * x[FM2], x.plain(FM2ModFreq), x[FM2ModShape], x.decay(x[FM2Decay]),
                    x.isOn(FM2ModPitchTrack)},
            .fm2ToFm1 = x.isOn(FM2ToFM1),
            .distAmount = 2.0f * x[Dist],
            .distDecay = x.decay(x[DistDecay])};
}

GrainEnvelope::Params grainEnvelopeParams(const ModuleValues& x) {
    using namespace Grain;
    // A step, not a curve: below 0.05 the rate starts near 9000 per second, while at 0.05 it is
    // already down to about 4100.
    const float fastest = x[GrainSmooth] < 0.05f ? 9.1f : 8.6f;
    // GrainSpeedEnvDepth and GrainSpeedDecay each feed two fields. A depth of 0.5, for example,
    // gives a speed envelope depth of 25 and also 1 + int(4.5) = 5 grains.
    return {.grainMode = GrainEnvelope::Mode(x.step(GrainMode)),
            .grainSmooth = 1.0f - std::exp(-std::exp(fastest - 5.526f * x[GrainSmooth]) * x.period),
            .grainDecay = x[GrainDecay],
            .grainSpeed = x.plain(GrainSpeed),
            .grainSpeedVariation = x[GrainSpeedVari],
            .speedEnvDepth = 100.0f * x.squared(GrainSpeedEnvDepth),
            .speedEnvDecay = x.rate(0.7f * x[GrainSpeedDecay] + 0.15f),
            .grainCount = 1 + int32_t(9.0f * x[GrainSpeedEnvDepth]),
            .grainDecayGrowth = 0.3f * x[GrainSpeedDecay]};
}

// The lower half of Spike is a spike, its upper half a fade-in.
NoiseGrainParams grainParams(const ModuleValues& x) {
    using namespace Grain;
    // At most one of the two is above 0, and both are 0 at the centre. A Spike of 0.25 gives a
    // spike of 0.5, which is cubed to 0.125 below.
    const float spike = std::max(1.0f - 2.0f * x[Spike], 0.0f), fade = std::max(2.0f * x[Spike] - 1.0f, 0.0f);
    // The fade's time has a bend at 0.8, where both formulas give 32 ms, and then rises steeply to
    // 132 ms at 1. Tune has its bend at 0.5: the factor runs from 0.25 to 1 below and from 1 to 4
    // above.
    return {.level = 0.5f * x.squared(Level) * 4.0f * x.squared(TweakVol),
            .width = x[Width],
            .bandpassMode = NoiseGrainParams::BandpassMode(x.step(Bandpass)),
            .bandMix = x[BandWidth],
            .bandCentre = 0.6f * x[MidFreq] + 0.3f,
            .clapLowCutoff = 0.6f * x[BandWidth] + 0.3f,
            .bandWidth = 0.65f * x[BandWidth] + 0.15f,
            .resonance = 0.9f * x[FilterReso],
            .filterEnvDecay = 0.8f * x[FilterDecay],
            .filterEnvDepth = 3.5f * x[FilterEnvDepth],
            .grains = grainEnvelopeParams(x),
            .density = x[Density],
            .densityEnvDepth = 0.5f * x[DensityEnvDepth],
            .densityDecay = x.decay(0.65f * x[DensityDecay] + 0.35f, 8.0f),
            .tune = (x[Tune] - 0.5f) * (x[Tune] > 0.5f ? 6.0f : 1.5f) + 1.0f,
            .antiBoost = 600.0f - 599.0f * x[AntiBoost],
            .spike = x.spike(spike * spike * spike, 0.4f * x[SpikeLen] + 0.15f),
            .fadeTime = 0.001f * (fade <= 0.8f ? 40.0f * fade : (fade - 0.8f) * 500.0f + 32.0f),
            .startOffset = x.seconds(Start)};
}

SampleLayerParams layerParams(const ModuleValues& x) {
    using namespace Layer;
    // The default Level and LevelTweak of 0.5 give a gain of 16 * 0.25 * 4 * 0.25 = 4. Tune runs
    // from 0.5 to 1 in its lower half and to 2 in its upper. FilterFreq sets both the filter's
    // cutoff and the highpass of the swing mode, so neither can be changed alone.
    return {.level = 16.0f * x.squared(Level) * 4.0f * x.squared(LevelTweak),
            .fadeTime = x.seconds(FadeIn),
            .spike = x.spike(x.squared(Spike), 0.6f * x[SpikeDec]),
            .tune = x[Tune] > 0.5f ? 2.0f * x[Tune] : x[Tune] + 0.5f,
            .width = x[Width],
            .filterCutoff = 1.1f * x[FilterFreq],
            .resonance = x[FilterReso],
            .swings = int32_t(2.9f * x[Clip]) == 2,
            .swingBias = x[Release],
            .swingLowpassHz = x[ClipLPFreq] * 10000.0f + 5000.0f,
            .swingHighpassHz = x[FilterFreq] * 10000.0f,
            .swingResonance = x[ClipLPReso],
            .swingFirstOrder = x.step(ClipLPMode) != 2};
}

DrumSettings::Envelope layerEnvelope(const ModuleValues& x) {
    using namespace Layer;
    const bool isLinear = x.step(ClipLPMode) == 3;
    // A linear step falls from 1 to 0 in Decay + 0.01 seconds, 0.51 s at 0.5. The 0.01 prevents a
    // division by zero, and a step of 0 stands for no linear decay.
    return {.holdSeconds = x.seconds(Hold),
            .decay = x.decay(x[Decay], 5.5f, 1.0f),
            .holdDecay = x.decay(0.8f * x[HoldDecay] + 0.2f, 5.5f, 1.0f),
            .linearStep = isLinear ? x.period / (x[Decay] + 0.01f) : 0.0f};
}

ThreeToneParams toneParams(const ModuleValues& x) {
    using namespace Tones;
    const float lowest = x.plain(Freq1);
    // These rates run from exp(7), about 1100 per second, at 0 down to 1 per second at 1.
    const auto decay = [&x](int32_t parameter) { return x.decay(x[parameter], 7.0f, 1.0f); };
    // The drive grows with the cube of Clip: the default of 0.185 gives about 64. A FadeIn below
    // 0.001 yields an increment of 1, which completes the fade in a single sample; the longest
    // takes about 50 ms.
    return {.frequencies = {lowest, x.plain(Freq2) * lowest, x.plain(Freq3) * lowest},
            .attackTime = 0.001f * x[Att],
            .levels = {x.squared(Lev1), x.squared(Lev2), x.squared(Lev3)},
            .decays = {decay(Dec1), decay(Dec2), decay(Dec3)},
            .drive = 10000.0f * x.squared(Clip) * x[Clip] + 1.0f,
            .lowCutoff = x[LP],
            .highCutoff = x[HP],
            .noiseAmount = x[Noise],
            .fadeIncrement = x[FadeIn] < 0.001f ? 1.0f : x.period / (0.05f * x.squared(FadeIn) + 0.0001f),
            .flamDelay = 0.05f * x[Flam],
            .frequencyScale = x.isOn(Freq05) ? 0.5f : 1.0f};
}

}  // namespace

void DrumSettings::update(const kxDSP& instrument, float sampleRate) {
    // Comes first, since each coefficient below depends on it. The sample rate must not be 0.
    period = 1.0f / sampleRate;
    const float volume = instrument.getParameter(Volume);
    volumeGain = volume * volume * 0.9f;
    veloAmount = instrument.getParameter(Velo);
    glideCoefficient = rateCoefficient(0.8f * instrument.getParameter(GlideTime), period);
    // About 96 per second, a time constant near 10 ms. The tail below is faster, about 329 per
    // second or 3 ms.
    releaseFactor = std::exp(-std::exp(4.565f) * period);
    tailFactor = std::exp(-0.3f * std::exp(7.0f) * period);

    for (int32_t module = 0; module < moduleCount; ++module) {
        const ModuleValues x{instrument, moduleStart[module], period};
        // Parameter 0 of each module is its switch.
        isOn[module] = x.isOn(0);
        // A module that is off keeps the values of its last conversion, so whoever reads them must
        // look at isOn first.
        if (!isOn[module]) continue;
        Envelope& envelope = envelopes[module];
        if (module == K) {
            kick = kickParams(x);
            envelope = x.toneEnvelope(Kick::Hold, Kick::Decay);
        } else if (module == MK9) {
            kick9 = kick9Params(x);
            envelope = x.toneEnvelope(Kick9::Hold, Kick9::Decay);
        } else if (module == MKt || module == MKt2) {
            modal[module == MKt2] = modalParams(x);
            envelope = x.toneEnvelope(Modal::Hold, Modal::Decay);
        } else if (module == MGn || module == MGn2) {
            grain[module == MGn2] = grainParams(x);
            // Picks the set of recordings, whereas the parameters above shape what is played from
            // it.
            noiseGroups[module == MGn2] = x.step(Grain::Spektrum);
            envelope = {x.seconds(Grain::Hold), x.decay(x[Grain::Decay], 5.5f, 1.0f)};
        } else if (module == MRm) {
            tones = toneParams(x);
            // Full level to silence takes 10 * LinDec cubed seconds, about 0.1 s at the default of
            // 0.215 and 10 s at 1. The other fields keep the defaults of Envelope.
            envelope = {.linearStep =
                            period / (10.0f * x.squared(Tones::LinDec) * x[Tones::LinDec] + 0.0001f)};
        } else {
            // What remains is MSm1 to MSm3, which are consecutive in the enum and so give 0 to 2.
            // A new module needs a branch of its own above, or it would index past the layers.
            layer[module - MSm1] = layerParams(x);
            cymbals[module - MSm1] = x.step(Layer::Sample);
            envelope = layerEnvelope(x);
        }
    }
}

int32_t DrumSettings::voiceCost() const {
    constexpr float kickCost = 58.333332f, noiseCost = 70.833336f, tonesCost = 75.0f;
    // In the order of the enum Module. A membrane that is off is estimated too, from whatever it
    // last held, but the sum leaves it out.
    const float costs[moduleCount] = {kickCost,  ModalModel::estimateCost(modal[0]),
                                      noiseCost, ModalModel::estimateCost(modal[1]),
                                      noiseCost, noiseCost,
                                      noiseCost, noiseCost,
                                      tonesCost, kickCost};
    float sum = 0.0f;
    for (int32_t module = 0; module < moduleCount; ++module) sum += isOn[module] ? costs[module] : 0.0f;
    // K and MGn together give 129.17, rounded to 129. With every module off the cost is still 1.
    return std::max(int32_t(sum + 0.5f), 1);
}

bool DrumSettings::isPitched() const {
    // DrumSynth::noteOn makes the cache dirty on a new key only if this is true. A module whose
    // pitch follows the key must be listed, or a hit would play back the pitch of an earlier one.
    return isOn[K] || isOn[MK9] || isOn[MKt] || isOn[MKt2] || isOn[MRm];
}

bool DrumSettings::isRepeatable() const {
    // DrumSynth::startHit records only if this holds. Random grains would be frozen into one
    // repeated hit, and MK9 can glide while it sounds. The grain mode counts only while its module
    // is on, as it may be left over from before.
    return !isOn[MK9] && !(isOn[MGn] && grain[0].grains.grainMode == GrainEnvelope::EnvRand) &&
           !(isOn[MGn2] && grain[1].grains.grainMode == GrainEnvelope::EnvRand);
}

}  // namespace Zel::H3M
