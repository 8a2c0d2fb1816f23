// How the voices of the FM instruments sound.
#include "engine/instruments/fm/FmInstrument.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

namespace {

// Operators fall silent before they would pass Nyquist and alias.
Float4 bandGains(Float4 cyclesPerSample) {
    constexpr float last = 0.48f, width = 0.06f;
    return clampLanes((last - cyclesPerSample) / width, 0.0f, 1.0f);
}

// The largest modulation index, in radians, that gives no more than this many audible sidebands on either
// side of the carrier.
float indexOfPartials(float partials) {
    if (partials < 1.0f) return 0.05f * std::max(partials, 0.0f);
    if (partials < 3.0f) return 0.05f + 0.5f * (partials - 1.0f);
    return 1.05f + 0.8f * (partials - 3.0f);
}

// With room for this many partials, indexOfPartials is sure to allow the bend.
float amplePartials(float depth) {
    return 3.0f + 1.25f * depth;
}

// An operator that is modulated deeply gets partials above Nyquist, which alias. So the higher the notes, the
// less their operators modulate each other: the aliases then stay above 20 kHz.
Float4 limitModulation(const FmAlgorithm& algorithm, float inverseSampleRate, Float4 frequencies,
                       Float4 gains) {
    constexpr int32_t count = OperatorBank::operatorCount;
    constexpr float radians = 4.0f * std::numbers::pi_v<float>;  // modulation index at a gain of 1
    const float highest = std::max(1.0f - 20000.0f * inverseSampleRate, 0.5f);
    float tops[count];  // the operators' highest instantaneous frequencies
    storeFloat4(tops, frequencies);
    for (int32_t index = count - 1; index > 0; --index) {
        float depth = radians * gains[index];
        for (int32_t target = 0; target < index; ++target) {
            if (!(algorithm.modulators[target] >> index & 1)) continue;
            const float room = highest - tops[target];
            if (room > amplePartials(depth) * tops[index])
                continue;  // as with most notes; saves the division
            depth = std::min(depth, indexOfPartials(room / tops[index]));
        }
        for (int32_t target = 0; target < index; ++target)
            if (algorithm.modulators[target] >> index & 1) tops[target] += depth * tops[index];
        gains[index] = std::min(gains[index], depth / radians);
    }
    return gains;
}

// The gains of key scaling are cached, since they change only while the note glides or a knob moves.
void updateKeyGains(FmVoice& voice, Float4 octaves) {
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index)
        if (octaves[index] != voice.keyOctaves[index]) voice.keyGains[index] = std::exp2(octaves[index]);
    voice.keyOctaves = octaves;
}

}  // namespace

FmInstrument::FmInstrument(kxDSP_Parent* owner, H3ProcessContext* context, int32_t parameterCount)
    : DREXVoiceManagedDSP(owner, context), patch(H3Patch::fromOwner(owner)), parameters(parameterCount) {
    if (patch) setPatch(&patch->getVoices());
    controllers.jump(Expression, 1.0f);
}

bool FmInstrument::prepare(H3ProcessContext* newContext) {
    releaseVoices();
    kxDSP::prepare(newContext);
    settings.setTickRate(ticksPerSecond());
    parameters.setTickRate(ticksPerSecond());
    controllers.setTickRate(ticksPerSecond());
    controllers.finish([](int32_t, float) {});
    applyParameters();
    framesToTick = 0;
    heldNotes.clear();
    pedal = false;
    lastPitch = -1.0f;
    return true;
}

bool FmInstrument::setProperty(uint32_t code, const void* data, int32_t) {
    if (code != Property::patchSettings) return false;
    patchSettings = static_cast<const H3PatchSettings*>(data);
    return true;
}

void FmInstrument::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    if (index < 0 || index >= getParameterCount(true)) return;
    const kxParameterInfo& info = infoTable[index];
    const bool isContinuous = info.type && info.type->getStepCount() == 0;
    if (voices && isContinuous) {
        parameters.set(index, value);
    } else if (voices && info.flags != ParameterFlags::none) {
        waitingSwitches.set(size_t(index));
    } else {
        parameters.jump(index, value);
        applyParameter(index, value);
    }
}

void FmInstrument::resetParametersToDefaults() {
    kxDSP::resetParametersToDefaults();
    applyParameters();
}

void FmInstrument::applyParameters() {
    waitingSwitches.reset();
    switchFade = 0;
    switchGain = 1.0f;
    for (int32_t index = 0; index < getParameterCount(true); ++index) {
        parameters.jump(index, getParameter(index));
        applyParameter(index, getParameter(index));
    }
}

void FmInstrument::renderVoices(float**, float** outputs, int32_t frames, int32_t* flags, int32_t offset) {
    for (int32_t done = 0; done < frames;) {
        if (framesToTick == 0) {
            tick();
            framesToTick = tickFrames;
        }
        const int32_t count = std::min(frames - done, framesToTick);
        if (voices) {
            renderChunk(outputs, count, offset + done);
            *flags &= ~ProcessFlag::outputSilent;
        }
        framesToTick -= count;
        done += count;
    }
    applyDeclick(outputs, frames, flags, offset);
}

void FmInstrument::renderChunk(float** outputs, int32_t frames, int32_t offset) {
    FmVoice* group[groupSize];
    OperatorBank* banks[groupSize];
    alignas(32) OperatorBank::Sound sounds[groupSize];
    size_t count = 0;
    forEachVoice<FmVoice>([&](FmVoice& voice) {
        group[count] = &voice;
        banks[count++] = &voice.operators;
        if (count < groupSize && voice.userNext) return;
        OperatorBank::render({banks, count}, *settings.algorithm, frames, sounds);
        mix({group, count}, sounds, frames, outputs, offset);
        count = 0;
    });
}

void FmInstrument::tick() {
    const auto apply = [this](int32_t index, float value) { applyParameter(index, value); };
    if (!voices) {
        controllers.finish([](int32_t, float) {});
        parameters.finish(apply);
    } else {
        controllers.tick([](int32_t, float) {});
        parameters.tick(apply);
    }
    moveSwitches();
    pedalGain = getController(Expression) * getController(Expression);
    tickModulation();
    // A voice's update is one long dependency chain. Cut into several passes over all voices, the pieces are
    // short enough for the processor to overlap those of neighbouring voices.
    forEachVoice<FmVoice>([this](FmVoice& voice) {
        if (isSounding(voice))
            advanceVoice(voice);
        else
            endVoice(&voice);
    });
    forEachVoice<FmVoice>([this](FmVoice& voice) { modulate(voice, tickFrames); });
    forEachVoice<FmVoice>([this](FmVoice& voice) { updatePitch(voice); });
    forEachVoice<FmVoice>([this](FmVoice& voice) { updateOperators(voice, tickFrames); });
}

// Fades the voices out, changes what has been waiting for that, and fades them in again.
void FmInstrument::moveSwitches() {
    if (switchFade == 0 && waitingSwitches.none()) return;
    if (!voices || switchFade == switchTicks) {
        for (size_t index = 0; index < waitingSwitches.size(); ++index)
            if (waitingSwitches[index]) applyParameter(int32_t(index), getParameter(int32_t(index)));
        waitingSwitches.reset();
    }
    switchFade = !voices ? 0 : switchFade + (waitingSwitches.any() ? 1 : -1);
    switchGain = 0.5f + 0.5f * std::cos(std::numbers::pi_v<float> * float(switchFade) / switchTicks);
    if (switchFade == switchTicks) switchGain = 0.0f;
}

bool FmInstrument::isSounding(const FmVoice& voice) const {
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index)
        if (settings.algorithm->carriers >> index & 1 && !voice.envelopes[index].hasEnded()) return true;
    return false;
}

// Advances a voice's envelopes, glide and modulators by one control tick.
void FmInstrument::advanceVoice(FmVoice& voice) {
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
        voice.envelopes[index].refresh();
        voice.envelopeLevels[index] = voice.envelopes[index].tick();
    }
    voice.glide = std::fabs(voice.glide) > std::fabs(voice.glideStep) ? voice.glide - voice.glideStep : 0.0f;
    voice.keyPressure += 0.1f * (voice.keyPressureTarget - voice.keyPressure);
    advanceModulation(voice);
}

void FmInstrument::updateVoice(FmVoice& voice, int32_t frames) {
    modulate(voice, frames);
    updatePitch(voice);
    updateOperators(voice, frames);
}

void FmInstrument::updatePitch(FmVoice& voice) {
    const float pitch = voice.pitch + voice.glide + getController(Bend) + voice.modulation.semitones;
    voice.cyclesPerSample = std::exp2((pitch - 69.0f) / 12.0f) * 440.0f * context->inverseSampleRate;
}

void FmInstrument::updateOperators(FmVoice& voice, int32_t frames) {
    const FmModulation& modulation = voice.modulation;
    const float pitch = voice.pitch + voice.glide;
    const float softness = 1.0f - voice.velocity * voice.velocity;

    const Float4 frequencies = atMost(voice.cyclesPerSample * settings.ratios * settings.fines, 0.499f);
    const Float4 levels = clampLanes(settings.levels + modulation.levels, 0.0f, 1.0f);
    updateKeyGains(voice, settings.keyScales * (pitch - 60.0f));
    const Float4 scaled = levels * levels * (1.0f - settings.velocities * softness) * voice.keyGains;
    const Float4 peaks = atMost(scaled, 1.0f) * bandGains(frequencies);
    Float4 gains = peaks * voice.envelopeLevels;

    voice.loudness = 0.0f;
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
        if (!(settings.algorithm->carriers >> index & 1)) continue;
        const bool rises = voice.envelopes[index].getStage() == EnvelopeStage::Attack;
        voice.loudness = std::max(voice.loudness, rises ? peaks[index] : gains[index]);
    }
    gains = limitModulation(*settings.algorithm, context->inverseSampleRate, frequencies, gains);
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
        voice.operators.setFrequency(index, frequencies[index]);
        voice.operators.setGain(index, gains[index], frames);
    }
    const float feedback = std::clamp(settings.feedback + modulation.feedback, 0.0f, 1.0f);
    constexpr float partials = 40.0f;  // that full feedback needs room for
    const float room = 0.5f / (partials * frequencies[OperatorBank::topOperator]);
    voice.operators.setFeedback(std::min(feedback * feedback, room), frames);
    // Released notes make room first. The pool may take back those that are being stopped, but there is
    // nothing to gain from stopping them again.
    voice.level = voice.loudness + (voice.state > VoiceState::releasing ? 1.0f : 0.0f);
    if (voice.state == VoiceState::ended) {
        voice.level = 0.0f;
        voice.loudness = 1.0f;
    }
}

}  // namespace Zel::H3M
