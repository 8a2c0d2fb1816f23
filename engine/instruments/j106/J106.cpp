/*
 * Runs a synth whose voices read one shared block of settings, LFO samples and noise. Parameter
 * changes go through applyParameter, which either acts at once or marks the settings stale for
 * updateSettings to recompute. Note events pass through play, which may restart the LFO and
 * replace the held chord before the base class handles them. For each block renderVoices fills the
 * shared LFO and noise buffers first, then renders the voices in groups, and postProcess takes the
 * mono sum through volume, filters and chorus.
 */
#include "engine/instruments/j106/J106.h"

#include <algorithm>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instruments/common/HighPassLaw.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/j106/J106Parameters.h"
#include "engine/midi/BeatGrid.h"

namespace Zel::H3M::J106 {

namespace {

constexpr int32_t voiceWeight = 125;
constexpr float chordWindowSeconds = 0.02f;  // keys within it join a held chord; later ones replace it

enum VoiceMode : int32_t { Single, Unison, Chord };
enum PwmSource : int32_t { PwmLfo, PwmManual, PwmEnv1, PwmEnv2 };

}  // namespace

// The voices are built from shared, so shared must stay declared before them in the class.
J106::J106(kxDSP_Parent* owner, H3ProcessContext* context)
    : ArpeggiatedSynth(owner, context, voiceWeight, ArpeggiatorHold), voices(64, Voice(shared)) {
    useVoices(voices);
    useParameters(parameters, {ChordModeRecord});
    arp.alignToBeat = false;
}

bool J106::prepare(H3ProcessContext* newContext) {
    ArpeggiatedSynth::prepare(newContext);
    const float sampleRate = context->sampleRate;
    // A factor for each sample that halves a value in 64 samples at 44.1 kHz and in 128 at 88.2
    // kHz, so the time stays about 1.45 ms at any rate.
    shared.settings.gateReleaseFactor = std::pow(0.5f, 44100.0f / (64.0f * sampleRate));
    shared.glideSource = {};
    onPitchBend({});
    vintageNoiseFilter.prepare(4000.0f / sampleRate);
    toneFilter.clear();
    highPass.clear();
    chorus.prepare(sampleRate);
    // Filter coefficients, LFO delays and rates depend on the sample rate, so all parameters are
    // applied again. The chorus settles after that, because this also sets its mode, noise and
    // mix.
    applyAllParameters();
    chorus.settle();
    return true;
}

// Parameters

const kxParameterInfo* J106::getParameterInfo(int32_t index) const {
    if (index == LfoSpeed && isOn(LfoSync)) return &syncedLfoSpeed;
    if (index == ArpeggiatorSpeed && isOn(ArpeggiatorSync)) return &syncedArpeggiatorSpeed;
    return parameters + index;
}

bool J106::hasDynamicParameterInfo(int32_t index) const {
    return (index >= ChordModeRecord && index <= ChordModeShift3) || index == ModWheelParameter ||
           index == ArpeggiatorHold || index == LfoSpeed || index == ArpeggiatorSpeed;
}

// The range checks rely on the order of the parameter enum: a parameter inserted between two ends
// is caught by that range and never reaches the switch.
void J106::applyParameter(int32_t index, float value) {
    if (index >= EnvAttack && index <= Env2Release) return applyEnvelopeParameter(index);
    if (index >= LfoShape && index <= LfoTrigger) return applyLfoParameter(index);
    if (index >= ArpeggiatorOnOff && index <= ArpeggiatorMode) return applyArpeggiatorParameter(index, value);
    switch (index) {
        case Polyphony:
            return applyPolyphonyChoice(stepOf(index));
        case OscVoiceMode:
        case UnisonDetuneAmount:
        case ChordModeShift1:
        case ChordModeShift2:
        case ChordModeShift3:
            return updateLanes();
        case HpfFrequency:
            return highPass.setCoefficient(outputHighPassCoefficient(plainOf(index) / context->sampleRate));
        case PitchBendUpRange:
            return passBendRange(BendDirection::Up, stepOf(index));
        case PitchBendDownRange:
            return passBendRange(BendDirection::Down, stepOf(index));
        case ChorusMode1:
        case ChorusMode2:
            return chorus.setMode(isOn(ChorusMode1), isOn(ChorusMode2));
        case ChorusNoiseOnOff:
            return chorus.setNoise(isOn(index));
        case ChorusDryWetMix:
            return chorus.setMix(value);
        default:
            // Only parameters that get here mark the settings stale, so a value that
            // updateSettings reads must not be handled by an earlier case alone.
            return markSettingsStale();
    }
}

// All that is only a formula of stored values.
void J106::updateSettings() {
    const auto value = [this](int32_t index) { return getParameter(index); };
    VoiceSettings& settings = shared.settings;
    settings.analogueness = value(AnalogueNess);
    settings.glideMode = stepOf(GlideMode);
    settings.glideSeconds = plainOf(GlideTime);

    settings.sawLevel = isOn(Osc1Saw) ? 1.0f : 0.0f;
    settings.pulseLevel = isOn(Osc1Pulse) ? 1.0f : 0.0f;
    // The square makes the lower half finer: 0.5 gives a level of 0.5, and 1 gives 2.
    settings.subLevel = isOn(SubOn) ? 2.0f * value(SubLevel) * value(SubLevel) : 0.0f;
    // Some noise remains with the level at 0, at most 0.021 with both parameters at 1. Scaling by
    // the rest keeps the top at exactly 1.
    const float noiseFloor = 0.02f * value(AnalogueNess) + 0.001f * value(VcfReso);
    settings.noiseLevel = value(NoiseLevel) * (1.0f - noiseFloor) + noiseFloor;
    // Just the chosen source gets the amount; the others get 0, so the voices needn't know which
    // one is selected.
    const auto pwmFrom = [&](PwmSource source) {
        return stepOf(PulseWidthModulationSource) == source ? value(PulseWidthModulation) : 0.0f;
    };
    settings.pwmLfoDepth = pwmFrom(PwmLfo);
    settings.pwmManual = pwmFrom(PwmManual);
    settings.pwmEnv[0] = pwmFrom(PwmEnv1);
    settings.pwmEnv[1] = pwmFrom(PwmEnv2);

    const float wheel = value(ModWheelParameter), vibrato = value(LfoPitchModulationAmount);
    // Cubing makes small amounts fine, as 0.5 gives 0.125. The wheel adds to that, and the sum
    // stops at 1.
    settings.lfoToPitch = std::min(value(ModWheelLfoDco) * wheel + vibrato * vibrato * vibrato, 1.0f);
    settings.lfoToFilter = std::min(value(ModWheelLfoVcf) * wheel + value(VcfLfoAmount), 1.0f);

    settings.filterTargets = Float4{value(VcfCutoff), 0.735f * value(VcfReso)};
    // The envelope amount below is squared, which would lose a sign, so the inversion is a
    // separate factor.
    settings.filterKeyTrack = value(VcfKeyboardAmount);
    settings.filterEnvAmount =
        value(VcfEnvAmount) * value(VcfEnvAmount) * (isOn(VcfEnvInvert) ? -1.0f : 1.0f);
    settings.bendToFilter = value(PitchBendVcf);
    settings.filterVelocity = value(VcfVelocity);
    settings.saturationKnee = 1.0f - 0.9f * value(FilterSaturation);
    // The parameter at 0, 0.5 and 1 gives 4, 1 and 0.25.
    settings.filterDrive = std::pow(4.0f, 1.0f - 2.0f * value(FilterDrive));

    settings.vcaMode = stepOf(VcaMode);
    settings.vcaVelocity = value(VcaVelocity);
    setVolume(value(OutputVolume));
}

void J106::updateLanes() {
    VoiceSettings& settings = shared.settings;
    const int32_t mode = stepOf(OscVoiceMode);
    settings.laneRatios = broadcast(1.0f);
    // Single fills the first lane and leaves the other three at 0, whereas broadcast sets all
    // four.
    settings.laneGains = mode == Single ? Float4{1.0f} : broadcast(mode == Unison ? 0.75f : 0.5f);
    if (mode == Unison) {
        const float amount = getParameter(UnisonDetuneAmount);
        // The first lane keeps the true pitch. The spread never reaches 0: the second lane's ratio
        // is 1.00128 at amount 0 and 1.02 at amount 1, about 2 and 34 cents.
        settings.laneRatios +=
            (0.936f * amount * amount + 0.064f) * Float4{0.0f, 0.02f, -0.0225f, 0.014166667f};
    } else if (mode == Chord) {
        for (int32_t lane = 1; lane < 4; ++lane)
            settings.laneRatios[lane] = ratioOfSemitones(plainOf(ChordModeShift1 + lane - 1));
    }
    repeatedNotes = mode == Unison ? RepeatedNotes::Steal : RepeatedNotes::Retrigger;
}

// The parameters of each envelope stand in the order of its stages.
void J106::applyEnvelopeParameter(int32_t index) {
    // The seventh parameter from EnvAttack has offset 6: number is 1, first is EnvAttack + 4 and
    // the stage is 2, the sustain.
    const int32_t number = (index - EnvAttack) / 4, first = EnvAttack + 4 * number;
    const auto stage = LinearEnvelope::Stage(index - first);
    LinearEnvelopeSettings& settings = shared.settings.envelopes[number];
    settings = {.attackSeconds = plainOf(first),
                .sustain = getParameter(first + 2),
                .decaySeconds = plainOf(first + 1),
                .releaseSeconds = plainOf(first + 3)};
    // The settings are complete before the voices see them, and each voice updates only the stage
    // that changed.
    forEachVoice<Voice>(
        [&](Voice& voice) { voice.getEnvelope(number).updateStage(stage, context->sampleRate, settings); });
}

void J106::applyLfoParameter(int32_t index) {
    switch (index) {
        case LfoShape:
            return lfo.setShape(stepOf(index));
        case LfoSync:
            // Sync changes what the speed parameter means, so its info is announced before the
            // rate is computed anew.
            notifyObserver(ObserverCode::infoChanged, LfoSpeed);
            [[fallthrough]];
        case LfoSpeed:
            return updateRates();
        case LfoDelay:
            shared.settings.lfoDelaySamples = int32_t(plainOf(index) * context->sampleRate);
            return forEachVoice<Voice>([](Voice& voice) { voice.updateLfoDelay(); });
        case LfoRamp:
            shared.settings.lfoRampSamples = int32_t(plainOf(index) * context->sampleRate);
            return forEachVoice<Voice>([](Voice& voice) { voice.updateLfoRamp(); });
        case LfoTriggerMode:
        case LfoTrigger:
            // Either parameter restarts the LFO while the trigger mode is on, even when LfoTrigger
            // goes off; renderVoices then supplies zeros.
            if (isOn(LfoTriggerMode)) retriggerLfo();
    }
}

void J106::applyArpeggiatorParameter(int32_t index, float value) {
    if (index == ArpeggiatorOnOff) applyArpeggiatorOn(isOn(index));
    if (index == ArpeggiatorSync) notifyObserver(ObserverCode::infoChanged, ArpeggiatorSpeed);
    if (index == ArpeggiatorSync || index == ArpeggiatorSpeed) updateRates();
    if (index == ArpeggiatorRange) arp.octaves = stepOf(index);
    if (index == ArpeggiatorHold) applyHold(isOn(index));
    if (index == ArpeggiatorGate) arp.gate = gateOf(value);
    if (index == ArpeggiatorMode) arp.mode = stepOf(index);
}

// Works out both rates from stored values, so a change of speed, sync or tempo can call it without
// saying which one changed.
void J106::updateRates() {
    const auto hzOf = [this](int32_t speed, int32_t sync) {
        return isOn(sync) ? synthDivisions.hzAt(getParameter(speed), *context) : plainOf(speed);
    };
    lfo.cycle.setRate(hzOf(LfoSpeed, LfoSync) / context->sampleRate);
    arp.stepLength = Midi::samplesPerStepAt(hzOf(ArpeggiatorSpeed, ArpeggiatorSync), context->sampleRate);
}

void J106::onSwitch(int32_t index, bool on) {
    // Recording happens when the switch goes on; letting go does nothing.
    if (index == ChordModeRecord && on) recordChord();
}

// The intervals of the first four held keys above the lowest of them; missing ones double that.
void J106::recordChord() {
    const std::span<const Midi::ArpNote> held = arp.getHeldNotes();
    const size_t count = std::min<size_t>(held.size(), 4);
    std::array<int32_t, 4> keys;
    // Empty places get the largest integer, so sorting moves them behind the real keys. Held keys
    // 64, 60 and 67 become 60, 64 and 67, which gives the shifts 4, 7 and 0; with no key held all
    // shifts are 0.
    for (size_t i = 0; i < keys.size(); ++i) keys[i] = i < count ? held[i].note : INT32_MAX;
    std::ranges::sort(keys);
    for (size_t i = 1; i < keys.size(); ++i)
        setAndApplyStep(ChordModeShift1 + int32_t(i) - 1, i < count ? keys[i] - keys[0] : 0);
}

// Events

void J106::retriggerLfo() {
    constexpr float startPhases[] = {-1.0f, -1.0f, 0.5f, 0.0f, -1.0f, -1.0f, 0.0f, 0.0f};  // by shape
    // The table has eight entries, so the shape must stay below 8. Without LfoResync the phase
    // runs on.
    if (isOn(LfoResync)) lfo.cycle.phase = startPhases[lfo.getShape()];
}

bool J106::play(const H3Event& event) {
    if (event.kind() == EventKind::NoteOn) {
        // Asked before the base class starts a voice for this note, so that only a note out of
        // silence restarts the LFO and later ones join it in mid-cycle.
        if (!hasActiveVoices() && !isOn(LfoTriggerMode)) retriggerLfo();
        arp.replaceHeldChord(int32_t(chordWindowSeconds * context->sampleRate));
    }
    return ArpeggiatedSynth::play(event);
}

void J106::onController(uint8_t controller, uint8_t value) {
    // Going through the parameter marks the settings stale, so the wheel reaches the LFO depths in
    // updateSettings.
    if (controller == Controller::modWheel) setAndApply(ModWheelParameter, float(value) / 127.0f);
}

void J106::onPitchBend(const H3Event& event) {
    shared.settings.bendRaw = event.bend;
    shared.settings.bendSemitones = event.bendSemitones();
    shared.settings.bendRatio = ratioOfSemitones(shared.settings.bendSemitones);
}

// The mod wheel's parameter keeps its value here.
void J106::onResetAllControllers() {
    onPitchBend({});
    setSustain(false);
}

// Rendering

void J106::renderNoise(int32_t frames) {
    // Overwrites the shared buffer on each call. The voices use it first, and postProcess may fill
    // it afresh for the chorus.
    fillWhiteNoise(shared.noise, frames);
    if (!isOn(NoiseModel)) return;
    for (int32_t i = 0; i < frames; ++i) shared.noise[i] = vintageNoiseFilter.process(shared.noise[i]);
}

bool J106::renderVoices(float* left, float* right, int32_t frames) {
    // Without active voices the LFO isn't rendered either, so its phase stands still through
    // silence.
    if (!hasActiveVoices()) return false;
    // In trigger mode the LFO sounds only while LfoTrigger is on; otherwise the voices read zeros
    // and the phase waits.
    if (!isOn(LfoTriggerMode) || isOn(LfoTrigger))
        lfo.render(shared.lfo, frames);
    else
        std::fill_n(shared.lfo, frames, 0.0f);
    renderNoise(frames);

    Voice* group[Voice::mostTogether];
    size_t count = 0;
    forEachVoice<Voice>([&](Voice& voice) {
        if (voice.finished) return;
        // A full group is rendered only when another voice arrives, and exchange empties it in the
        // same step. If a group held 4, six voices would go as 4 and then 2.
        if (count == Voice::mostTogether)
            Voice::renderTogether({group, std::exchange(count, 0)}, left, right, frames);
        group[count++] = &voice;
    });
    if (count > 0) Voice::renderTogether({group, count}, left, right, frames);
    // Since a group is emptied just before a voice joins it, count is 0 here only if all voices
    // were finished.
    return count > 0;
}

// Returns whether there is sound, which may be the filters' tail.
bool J106::filterSum(float* samples, int32_t frames, bool hasSound) {
    // Stopping only when both filters are at rest lets their tails ring out after the last voice.
    // The samples are left untouched in that case.
    if (!hasSound && toneFilter.isAtRest() && highPass.isAtRest()) return false;
    // Without sound the input isn't read at all, so the buffer's old content doesn't matter; the
    // result overwrites it.
    for (int32_t i = 0; i < frames; ++i)
        samples[i] =
            highPass.process(hasSound ? toneFilter.process(samples[i]) : toneFilter.processSilence());
    return true;
}

bool J106::postProcess(float* left, float* right, int32_t frames, bool hasSound) {
    // Volume comes before the filters and the chorus, so it doesn't scale the noise that the
    // chorus adds.
    applyVolume(left, right, frames, hasSound);
    if (chorus.addsNoise()) renderNoise(frames);
    if (filterSum(left, frames, hasSound)) {
        // The signal is mono up to here: the filtered left channel replaces the right one, and the
        // chorus makes the two differ.
        std::copy_n(left, frames, right);
        chorus.process(left, right, frames, shared.noise);
        return true;
    }
    if (chorus.addsNoise())
        chorus.processNoiseOnly(left, right, frames, shared.noise);
    else
        chorus.processSilence(frames);
    // A chorus that adds noise counts as sound even with no note playing. Otherwise the chorus has
    // only been moved on by the block's length, and the block is reported silent.
    return chorus.addsNoise();
}

}  // namespace Zel::H3M::J106
