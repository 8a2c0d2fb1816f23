// The modulation of the voices of the FM instrument, at each control tick.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Noise.h"
#include "engine/instruments/fm/VO6.h"
#include "engine/patch/H3Patch.h"

namespace Zel::H3M::VO6 {

namespace {

// Square root of the gain, so that modulation works as it does on a level knob.
constexpr float unityLevel = 0.70710678f;
constexpr float cutoffOctaves = 9.9657843f;  // of the cutoff's knob

// Gain of a level that is modulated by an amount from -1 to 1.
float movedGain(float amount) {
    const float level = std::clamp(unityLevel + amount, 0.0f, 1.0f);
    return 2.0f * level * level;
}

}  // namespace

void VO6::Voice::advance(int32_t frames) {
    for (auto& sides : gains)
        for (LinearRamp& gain : sides) gain.advance(frames);
    sampleGain.advance(frames);
    filter.advance(frames);
}

void VO6::applyModulation(int32_t parameter, float value) {
    Modulation& modulation = modulations[parameter / modulationSize];
    switch (parameter % modulationSize) {
        case ModSource:
            modulation.source = Types::source.toStep(value);
            break;
        case ModVia:
            modulation.via = Types::source.toStep(value);
            break;
        case ModDestination:
            modulation.destination = Types::destination.toStep(value);
            break;
        case ModDepth:
            modulation.depth = 2.0f * value - 1.0f;
            break;
    }
}

void VO6::tickModulation() {
    for (Lfo& lfo : freeLfos) lfo.tick(lfoTempo());
}

// Unless the list routes it elsewhere.
bool VO6::isPedalForVolume() const {
    return std::ranges::none_of(modulations, [](const Modulation& modulation) {
        return modulation.source == FromExpression || modulation.via == FromExpression;
    });
}

void VO6::startModulation(FmVoice& base, bool firstNote) {
    auto& voice = static_cast<Voice&>(base);
    voice.filterEnvelopeLevel = voice.filterEnvelope.start(filterEnvelope, voice.velocity, 0.0f);
    voice.random = whiteNoise();
    const ModulatorStart start{.controlRate = ticksPerSecond(),
                               .tempo = lfoTempo(),
                               .songPosition = 2.0 * (context->position - context->positionOrigin)};
    for (int32_t lfo = 0; lfo < lfoCount; ++lfo) {
        const TriggerMode trigger = lfoSettings[lfo].getTriggerMode();
        if (trigger == TriggerMode::FirstNote && firstNote) freeLfos[lfo].start(lfoSettings[lfo], start);
        voice.lfoValues[lfo] = trigger == TriggerMode::Free || trigger == TriggerMode::FirstNote
                                   ? voice.lfos[lfo].copyFrom(freeLfos[lfo])
                                   : voice.lfos[lfo].start(lfoSettings[lfo], start);
    }
    for (int32_t lfo = 0; patch && lfo < 2; ++lfo)
        voice.patchLfoValues[lfo] =
            voice.patchLfos[lfo].start(patch->getModulatorParams(lfo == 1), firstNote);
    startSample(voice);
}

void VO6::releaseModulation(FmVoice& base) {
    auto& voice = static_cast<Voice&>(base);
    voice.filterEnvelope.release(false);
    if (!patch) return;
    for (ModulatorState& lfo : voice.patchLfos) lfo.release();
}

void VO6::advanceModulation(FmVoice& base) {
    auto& voice = static_cast<Voice&>(base);
    voice.filterEnvelope.refresh();
    voice.filterEnvelopeLevel = voice.filterEnvelope.tick();
    for (int32_t lfo = 0; lfo < lfoCount; ++lfo)
        voice.lfoValues[lfo] += lfoFollow * (voice.lfos[lfo].tick(lfoTempo()) - voice.lfoValues[lfo]);
    for (int32_t lfo = 0; patch && lfo < 2; ++lfo) {
        voice.patchLfos[lfo].refresh();
        voice.patchLfoValues[lfo] = voice.patchLfos[lfo].tick();
    }
}

void VO6::modulate(FmVoice& base, int32_t frames) {
    auto& voice = static_cast<Voice&>(base);
    Amounts amounts = {};
    addModulations(voice, amounts);
    addPatchLfos(voice, amounts);
    for (int32_t lfo = 0; lfo < lfoCount; ++lfo)
        if (const float amount = amounts[ToLfo1Rate + lfo]; amount != voice.lfoRates[lfo])
            voice.lfos[lfo].setRateModulation(std::clamp(voice.lfoRates[lfo] = amount, -1.0f, 1.0f));
    updateFilter(voice, amounts, frames);
    updateGains(voice, amounts, frames);
    voice.modulation.semitones = 12.0f * amounts[ToPitch];
    voice.modulation.feedback = amounts[ToFeedback];
    voice.modulation.levels = loadFloat4(amounts + ToOperator1);
    updateSample(voice, amounts, frames);
}

void VO6::addModulations(const Voice& voice, Amounts& amounts) const {
    float sources[sourceCount];
    bool areKnown = false;
    for (const Modulation& modulation : modulations) {
        if (modulation.source == NoSource || modulation.destination == NoDestination) continue;
        if (!areKnown) readSources(voice, sources);
        areKnown = true;
        float depth = modulation.depth;
        if (modulation.destination == ToPitch) depth *= std::fabs(depth);  // fine enough for a vibrato
        const float via = modulation.via == NoSource ? 1.0f : sources[modulation.via];
        amounts[modulation.destination] += depth * sources[modulation.source] * via;
    }
}

void VO6::readSources(const Voice& voice, float* sources) const {
    std::copy_n(macros, macroCount, sources + FromMacro1);
    std::copy_n(voice.lfoValues, lfoCount, sources + FromLfo1);
    sources[FromFilterEnvelope] = voice.filterEnvelopeLevel;
    sources[FromVelocity] = voice.velocity;
    sources[FromKey] = (voice.pitch + voice.glide - 60.0f) / 60.0f;
    sources[FromModWheel] = getController(ModWheel);
    sources[FromPressure] = std::max(getController(Pressure), voice.keyPressure);
    sources[FromPitchBend] = getController(BendWheel);
    sources[FromExpression] = getController(Expression);
    sources[FromRandom] = voice.random;
}

// The two LFOs of the patch, which sends them where all its instruments have the same destinations.
void VO6::addPatchLfos(const Voice& voice, Amounts& amounts) const {
    if (!patchSettings) return;
    for (const H3PatchSettings::LfoRouting& routing : patchSettings->lfos) {
        if (routing.destination == 0 || routing.depth == 0.0f) continue;
        const auto read = [&](int32_t source) {
            switch (source) {
                case 1:
                case 2:
                    return voice.patchLfoValues[source - 1];
                case 8:
                    return std::max(getController(Pressure), voice.keyPressure);
                case 10:
                    return getController(ModWheel);
                default:
                    return 0.0f;
            }
        };
        const float least = 2.0f * routing.viaAmount - 1.0f;
        const float amount =
            routing.depth * read(routing.source) * ((1.0f - least) + least * read(routing.via));
        constexpr float octaveLog = std::numbers::ln2_v<float>;  // frequencies come as logarithms of ratios
        switch (routing.destination) {
            case 2:
                amounts[ToPitch] += amount / octaveLog;
                break;
            case 3:
                amounts[ToCutoff] += amount / octaveLog / 10.0f;
                break;
            case 4:
                amounts[ToResonance] += amount;
                break;
            case 5:
                amounts[ToLevel] += amount;
                break;
            case 6:
                amounts[ToPan] += amount;
                break;
        }
    }
}

void VO6::updateFilter(Voice& voice, const Amounts& amounts, int32_t frames) {
    if (filterMode == VoiceFilter::Off) {
        voice.filter = {};  // or its ramps would run on
        return;
    }
    const float octaves = cutoffOctaves * cutoff + filterKey * (voice.pitch + voice.glide - 60.0f) / 12.0f +
                          10.0f * (filterAmount * voice.filterEnvelopeLevel + amounts[ToCutoff]);
    const float newResonance = std::clamp(resonance + amounts[ToResonance], 0.0f, 1.0f);
    const float hertz = 20.0f * std::exp2(std::clamp(octaves, -0.5f, cutoffOctaves));
    const float frequency = std::min(hertz * context->inverseSampleRate, 0.45f);
    voice.filter.tune(filterMode, frequency, newResonance, frames);
}

void VO6::updateGains(Voice& voice, const Amounts& amounts, int32_t frames) {
    const float gain = outputGain(voice) * settings.algorithm->carrierGain * movedGain(amounts[ToLevel]);
    for (int32_t index = 0; index < carrierCount; ++index) {
        if (!(settings.algorithm->carriers >> index & 1)) {
            voice.gains[index][0] = voice.gains[index][1] = {};  // it rises from there when it becomes one
            continue;
        }
        const float pan = std::clamp(operatorPans[index] + amounts[ToPan], 0.0f, 1.0f);
        voice.gains[index][0].aim(gain * std::sqrt(2.0f * (1.0f - pan)), frames);  // constant-power panning
        voice.gains[index][1].aim(gain * std::sqrt(2.0f * pan), frames);
    }
}

// The sampled attack

void VO6::startSample(Voice& voice) {
    Sample* const sample = samples.find(getParameter(SampleChoice));
    if (!sample) return;
    voice.samplePitch = sampleSemitones(voice, *sample);
    voice.sample.start(sample, voice.samplePitch, context->inverseSampleRate);
}

float VO6::sampleSemitones(const Voice& voice, const Sample& sample) const {
    const float pitch = voice.pitch + voice.glide + getController(Bend) + voice.modulation.semitones;
    return (sampleKey ? pitch - float(sample.rootKey) : 0.0f) + float(sampleTune) + sample.tune;
}

void VO6::updateSample(Voice& voice, const Amounts& amounts, int32_t frames) {
    if (!voice.playsSample()) return;
    const float semitones = sampleSemitones(voice, *voice.sample.sample);
    if (semitones != voice.samplePitch) voice.sample.setPitch(semitones, context->inverseSampleRate);
    voice.samplePitch = semitones;

    // It sounds on when the note is released, unless it is a loop.
    if (voice.state == VoiceState::ended)
        voice.sampleFade *= quickFade;
    else if (voice.state == VoiceState::releasing && voice.sample.loopLength > 0)
        voice.sampleFade *= loopFade;
    const float softness = 1.0f - voice.velocity * voice.velocity;
    const float level = std::clamp(sampleLevel + amounts[ToSampleLevel], 0.0f, 1.0f);
    voice.sampleGain.aim(outputGain(voice) * movedGain(amounts[ToLevel]) * 2.0f * level * level *
                             (1.0f - sampleVelocity * softness) * voice.sampleFade,
                         frames);
}

bool VO6::isSounding(const FmVoice& base) const {
    const auto& voice = static_cast<const Voice&>(base);
    return FmInstrument::isSounding(voice) || (voice.playsSample() && voice.sampleFade > 0.001f);
}

}  // namespace Zel::H3M::VO6
