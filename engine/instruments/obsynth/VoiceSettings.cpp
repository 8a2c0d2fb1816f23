/*
 * Turns the stored parameters of an instrument into the ratios, times, depths and tolerances that
 * its voices work with. VoiceSettings::update does it group by group, and its order counts: the
 * mod wheel is worked out before the two LFOs, whose speed and depth it moves. Several readers
 * find neighbouring parameters by their distance from a first index, so they rest on the order of
 * the parameter list. The LFO settings reach a running LFO through applyTo, which needs the length
 * of a sample to turn hertz into a rate.
 */
#include "engine/instruments/obsynth/VoiceSettings.h"

#include <algorithm>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/obsynth/OBSynthParameters.h"

namespace Zel::H3M::OBSynth {

namespace {

// The stored values of an instrument, by the laws that several parameters share.
struct Values {
    float operator()(int32_t index) const { return synth.getParameter(index); }
    // A knob at 0.5 means no effect; 0 and 1 are full depth down and up.
    float bipolar(int32_t index) const { return 2.0f * (*this)(index)-1.0f; }
    float squared(int32_t index) const { return (*this)(index) * (*this)(index); }
    bool isOn(int32_t index) const { return (*this)(index) >= 0.5f; }
    int32_t step(int32_t index) const { return parameters[size_t(index)].type->toStep((*this)(index)); }
    float plain(int32_t index) const { return parameters[size_t(index)].type->toPlain((*this)(index)); }
    // The four parameters must stand next to each other in the list, in the order of the lanes.
    Float4 four(int32_t first) const {
        return Float4{(*this)(first), (*this)(first + 1), (*this)(first + 2), (*this)(first + 3)};
    }

    const kxDSP& synth;
};

void readCalibration(VoiceSettings& settings, const Values& value) {
    // The higher the knob, the smaller the error, though some stays: 0 gives 1, 0.5 gives 0.7525
    // and 1 gives 0.01.
    const auto tolerance = [&](int32_t index) { return (1.0f - value.squared(index)) * 0.99f + 0.01f; };
    // The factors are the largest deviations for a table value of 1: a quarter of a semitone for
    // the pitch, which is in units of 48 semitones, 0.063 of a cycle for the phase, and 3 percent
    // for glide time, envelopes and LFO rate.
    settings.calibration = {.pitch = tolerance(VoicesPitchCalibration) / 192.0f,
                            .pan = tolerance(VoicesPanCalibration) * 0.33f,
                            .phase = tolerance(VoicesPhaseCalibration) * 0.33f * 0.19f,
                            .pulseWidth = tolerance(VoicesPulseWidthCalibration) * 0.0125f,
                            .cutoff = tolerance(VoicesCutoffCalibration) * 0.03f,
                            .glide = tolerance(VoicesPortamentoCalibration) * 0.03f,
                            .envelope = tolerance(VoicesEnvCalibration) * 0.03f,
                            .lfo = tolerance(VoicesLfoCalibration) * 0.03f};
    settings.drift = (1.0f - value.squared(PitchStability)) * 0.019f + 0.001f;
}

void readPitch(VoiceSettings& settings, const Values& value) {
    settings.glideMode = value.step(GlideMode);
    // Over the 43 semitones of a fixed glide this makes 26 ms at the shortest and 2.6 s at the
    // longest.
    settings.glideSecondsPerSemitone = (value.squared(GlideTime) * 0.99f + 0.01f) * 0.060465112f;
    settings.glideHasFixedTime = value.isOn(GlideTimeMode);
    settings.glideThreshold =
        int32_t(value.plain(GlideThreshold) * value.synth.getContext()->sampleRate * 0.001f);
    settings.bendTarget = value.step(PitchBendOscMode);
    settings.unisonDetune = value.squared(UnisonDetuneAmount) * 0.999f + 0.001f;
    const float wheelAmount = value.bipolar(ModWheelUnisonDetuneAmount);
    // Downwards, the full wheel takes the detune to its least value: with 0.5 and an amount of -1
    // it is 0.5 - 0.499 = 0.001. Upwards it adds as much as 1, whatever the detune. unisonDetune
    // has to be set before.
    settings.wheelToUnisonDetune = wheelAmount * (wheelAmount < 0.0f ? settings.unisonDetune - 0.001f : 1.0f);
    settings.velocityToPitch[0] = value.bipolar(VelocityOsc1PitchAmount);
    settings.velocityToPitch[1] = value.bipolar(VelocityOsc2PitchAmount);
    settings.osc1Ratio = ratioOfSemitones(value.plain(Osc1Frequency));
    // The detune is in hundredths of a semitone. As an LFO the oscillator runs ten octaves lower,
    // so 440 Hz become 0.43 Hz.
    settings.osc2Ratio = ratioOfSemitones(value.plain(Osc2Frequency) + 0.01f * value.plain(Osc2Detune)) /
                         (value.isOn(Osc2LFO) ? 1024.0f : 1.0f);
    settings.osc2KeyFollow = value(Osc2KeyboardFollow);
}

void readOscillators(VoiceSettings& settings, const Values& value) {
    settings.oscSync = value.isOn(OscSync);
    settings.shapes[0] = value(Osc1Shape);
    settings.shapes[1] = value(Osc2Shape);
    settings.pulseWidths[0] = value(Osc1PW);
    settings.pulseWidths[1] = value(Osc2PW);
    settings.subShape = value(SubShape);
    settings.subPhase = value.bipolar(SubPhase);
    settings.levels = Float4{value(Osc1Mix), value(Osc2Mix), value(SubMix), value(NoiseMix)};
    settings.velocityToLevels = 2.0f * value.four(VelocityOsc1LevelAmount) - 1.0f;
    settings.keyToLevels = 2.0f * value.four(KeyTrackOsc1LevelAmount) - 1.0f;
}

void readFilter(VoiceSettings& settings, const Values& value) {
    // The voice picks these by position. The mode is kept apart because the fourth place belongs
    // to the pole crossfade until prepareSlice swaps them.
    settings.filterKnobs =
        Float4{value(FltCutoff), value(FltRez), value(FltBandPassXfade), value(FltPoleXfade)};
    settings.filterMode = value(FltMode);
    settings.velocityToCutoff = value.bipolar(VelocityCutoffAmount);
    settings.velocityToResonance = value.bipolar(VelocityResonanceAmount);
    settings.velocityToMode = value.bipolar(VelocityFilterModeAmount);
    settings.velocityToBandPass = value.bipolar(VelocityFilterModeBPMixAmount);
    settings.keyToCutoff = value.bipolar(KeyTrackCutoffAmount);
    settings.keyToResonance = value.bipolar(KeyTrackResonanceAmount);
    settings.env2Amount = value.bipolar(FltEnvAmount);
    settings.velocityToEnv2 = value.bipolar(VelocityFltEnvAmount);
}

// Each envelope has its model, mode and sync in a row, and later its attack, decay, sustain and release.
EnvelopeSettings readEnvelope(int32_t number, const Values& value) {
    // The rest is found by distance: mode and sync one and two after the model, the delay one
    // before the attack, and decay, sustain and release one to three after it.
    constexpr int32_t models[] = {Env1Model, FltEnvModel, Env3Model},
                      attacks[] = {Env1Attack, FltAttack, Env3Attack};
    const int32_t model = models[number], attack = attacks[number];
    const int32_t mode = value.step(model + 1), sync = value.step(model + 2);
    // A signed square, up to 5 s either way: a knob at 0.75 is an amount of 0.5 and gives 5 * 0.5
    // * 0.5 = 1.25 s, and 0.25 gives -1.25 s. The parameters of the three envelopes follow each
    // other, hence first + number.
    const auto seconds = [&](int32_t first) {
        const float amount = value.bipolar(first + number);
        return 5.0f * amount * std::abs(amount);
    };
    constexpr RisingCurve curves[] = {{2.0f, -1.0f}, {0.0f, 3.0f, -2.0f}};  // "OB8" and "OBX"
    // Envelope 1 gets no delay. Sync step 0 is off, so the divisions begin at step 1. Without
    // sync, or in ADSR mode, syncedCyclesPerBeat is 0, which tells envelopeSettings to leave the
    // times in seconds.
    return {.curve = curves[value.step(model)],
            .mode = mode,
            .delay = number == 0 ? 0.0f : value.plain(attack - 1),
            .attack = value.plain(attack),
            .decay = value.plain(attack + 1),
            .release = value.plain(attack + 3),
            .sustain = value(attack + 2),
            .syncedCyclesPerBeat = mode != CurveEnvelope::Adsr && sync > 0
                                       ? synthDivisions.cyclesPerBeat[size_t(sync - 1)]
                                       : 0.0f,
            .velocityToAttack = seconds(VelocityEnv1Attack),
            .velocityToDecay = seconds(VelocityEnv1Decay),
            .keyToAttack = seconds(KeyTrackEnv1Attack),
            .keyToDecay = seconds(KeyTrackEnv1Decay)};
}

// Indices of parameters, not their values: with them readLfo serves both LFOs.
struct LfoParameters {
    int32_t shape, speed, sync, direction, depth, wheelToSpeed, wheelToDepth, aftertouchToDepth;
    int32_t stepCount;  // the steps follow it
};
constexpr LfoParameters globalLfoParameters{GlobalLfoShape,          GlobalLfoSpeed,
                                            GlobalLfoSync,           GlobalLfoDirection,
                                            GlobalLfoGlobalDepth,    ModWheelGlobalLfoSpeedAmount,
                                            ModWheelGlobalLfoAmount, AftertouchGlobalLfoAmount,
                                            GlobalLfoSteps};
constexpr LfoParameters voiceLfoParameters{VoiceLfoShape,          VoiceLfoSpeed,
                                           VoiceLfoSync,           VoiceLfoDirection,
                                           VoiceLfoGlobalDepth,    ModWheelVoiceLfoSpeedAmount,
                                           ModWheelVoiceLfoAmount, AftertouchVoiceLfoAmount,
                                           VoiceLfoSteps};

LfoSettings readLfo(const LfoParameters& at, const Values& value, float modWheel) {
    // The wheel shifts the knob: 0.6 with an amount of 1 and the wheel at 0.5 would be 1.1 and
    // stops at 1.
    const auto withWheel = [&](int32_t knob, int32_t amount) {
        return std::clamp(value(knob) + value.bipolar(amount) * modWheel, 0.0f, 1.0f);
    };
    const float speed = withWheel(at.speed, at.wheelToSpeed);
    LfoSettings lfo{.shape = value.step(at.shape),
                    .direction = value.step(at.direction),
                    .hz = value.isOn(at.sync) ? synthDivisions.hzAt(speed, *value.synth.getContext())
                                              : lfoRateType.toPlain(speed),
                    .depth = withWheel(at.depth, at.wheelToDepth),
                    .aftertouchToDepth = value(at.aftertouchToDepth),
                    .stepCount = value.step(at.stepCount)};
    for (int32_t step = 0; step < LfoState::mostSteps; ++step)
        lfo.steps[step] = value.step(at.stepCount + 1 + step);
    return lfo;
}

}  // namespace

void LfoSettings::applyTo(LfoState& lfo, float secondsPerSample) const {
    lfo.setShape(shape);
    lfo.setDirection(direction);
    // In cycles per sample: 5 Hz at 48 kHz is 0.000104. A voice's updateLfo brings its tolerance
    // in through secondsPerSample.
    lfo.setRate(hz * secondsPerSample);
    lfo.setDepth(depth);
    lfo.setOneShot(oneShot);
    lfo.setStepCount(stepCount);
    for (int32_t step = 0; step < LfoState::mostSteps; ++step) lfo.setStep(step, steps[step]);
}

void VoiceSettings::update(const kxDSP& synth) {
    const Values value{synth};
    const float baseRate = synth.getContext()->sampleRate;
    // Steps 0, 1 and 2 give 1, 2 and 4 times. The slice buffers are sized for 4, so a higher step
    // would overrun them.
    oversampling = 1 << value.step(Oversampling);
    sampleRate = baseRate * float(oversampling);
    secondsPerSample = 1.0f / sampleRate;
    readCalibration(*this, value);
    readPitch(*this, value);
    readOscillators(*this, value);
    readFilter(*this, value);

    panSpread = value(PanSpread);
    keyToPan = value.bipolar(KeyTrackVoicePanAmount);
    panMode = value.step(PanSpreadMode);
    // Counted at the base rate, since startPan multiplies by the oversampling.
    panSpreadSamples = int32_t(value.plain(PanSpreadTime) * baseRate);

    for (int32_t number = 0; number < 3; ++number) envelopes[number] = readEnvelope(number, value);
    env3Amount = value.bipolar(Env3Amount);
    velocityToEnv3 = value.bipolar(VelocityEnv3Amount);
    // A minimum of 0.2 and a maximum of 0.8 with the wheel half way give 0.5; a minimum above the
    // maximum reverses the wheel.
    modWheel = value(ModWheelMin) + (value(ModWheelMax) - value(ModWheelMin)) * value(ModWheelParameter);
    globalLfo = readLfo(globalLfoParameters, value, modWheel);
    voiceLfo = readLfo(voiceLfoParameters, value, modWheel);
    // Set after readLfo, which returns a whole new LfoSettings without these three and would wipe
    // them.
    voiceLfo.oneShot = value.isOn(VoiceLfoOneShot);
    voiceLfo.delaySeconds = value.plain(VoiceLfoDelay);
    voiceLfo.fadeSeconds = value.plain(VoiceLfoRamp);
    routes.update(synth);
}

}  // namespace Zel::H3M::OBSynth
