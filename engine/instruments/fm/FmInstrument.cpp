// How the voices of the FM instruments sound.
#include "engine/instruments/fm/FmInstrument.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

namespace {

// Operators fall silent before they would come back from above half the sample rate as other tones.
float bandGain(float cyclesPerSample) {
    constexpr float last = 0.48f, width = 0.06f;
    return std::clamp((last - cyclesPerSample) / width, 0.0f, 1.0f);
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
    } else if (voices && info.flags != 0) {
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
    alignas(16) OperatorBank::Sound sounds[groupSize];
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
    tickModulation();
    forEachVoice<FmVoice>([this](FmVoice& voice) {
        if (isSounding(voice))
            moveVoice(voice, tickFrames);
        else
            endVoice(&voice);
    });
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

// One control tick of a voice.
void FmInstrument::moveVoice(FmVoice& voice, int32_t frames) {
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
        voice.envelopes[index].refresh();
        voice.envelopeLevels[index] = voice.envelopes[index].tick();
    }
    voice.glide = std::fabs(voice.glide) > std::fabs(voice.glideStep) ? voice.glide - voice.glideStep : 0.0f;
    updateVoice(voice, frames);
}

void FmInstrument::updateVoice(FmVoice& voice, int32_t frames) {
    const FmModulation modulation = modulate(voice, frames);
    const float pitch = voice.pitch + voice.glide;
    const float semitones = pitch + getController(Bend) + modulation.semitones - 69.0f;
    const float cycles = std::exp2(semitones / 12.0f) * 440.0f * context->inverseSampleRate;
    const float softness = 1.0f - voice.velocity * voice.velocity;

    voice.loudness = 0.0f;
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
        const FmSettings::Operator& op = settings.operators[index];
        const float frequency = std::min(cycles * op.ratio * op.fine, 0.499f);
        const float level = std::clamp(op.level + modulation.levels[index], 0.0f, 1.0f);
        float gain = level * level * (1.0f - op.velocity * softness);
        if (op.keyScale != 0.0f) gain *= std::exp2(op.keyScale * (pitch - 60.0f));
        gain = std::min(gain, 1.0f) * bandGain(frequency);
        voice.operators.setFrequency(index, frequency);
        voice.operators.setGain(index, gain * voice.envelopeLevels[index], frames);

        if (settings.algorithm->carriers >> index & 1) {
            const bool rises = voice.envelopes[index].getStage() == EnvelopeStage::Attack;
            voice.loudness = std::max(voice.loudness, rises ? gain : gain * voice.envelopeLevels[index]);
        }
    }
    const float feedback = std::clamp(settings.feedback + modulation.feedback, 0.0f, 1.0f);
    voice.operators.setFeedback(feedback * feedback, frames);
    // Released notes make room first.
    voice.level = voice.loudness + (voice.state > VoiceState::releasing ? 1.0f : 0.0f);
}

}  // namespace Zel::H3M
