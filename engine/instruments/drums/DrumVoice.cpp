#include "engine/instruments/drums/DrumVoice.h"

#include <utility>

namespace Zel::H3M {

using namespace Drum;

namespace {

bool isKick(int32_t module) {
    return module == K || module == MK9;
}

}  // namespace

void DrumVoice::start(const H3Event& noteOn, const Sources& sources, DrumVoiceMode newMode,
                      float pitchRatio) {
    settings = sources.settings;
    cache = sources.cache;
    mode = newMode;
    key = noteOn.key;
    const float velocity = noteOn.velocity, amount = settings->veloAmount;
    gain = (velocity * velocity * amount * 0.0001f + (1.0f - amount)) * noteOn.gain * settings->volumeGain;

    if (mode == DrumVoiceMode::Record) cache->beginRecording();
    if (mode == DrumVoiceMode::Playback)
        playbackLength = cache->getLength();
    else
        startModules(sources.noises, pitchRatio);
}

void DrumVoice::startModules(const DrumNoises* noises, float pitchRatio) {
    const auto starts = [this](int32_t module) {
        if (settings->isOn[module]) envelopes[module] = {settings->envelopes[module], 1.0f};
        return settings->isOn[module];
    };
    const float period = settings->period;
    for (const int32_t twin : {0, 1})
        if (starts(twin ? MKt2 : MKt)) modal[twin].setup(period, settings->modal[twin], pitchRatio);
    if (!noises) return;

    if (starts(K)) kick.setup(period, noises->noiseBand, settings->kick, pitchRatio);
    if (starts(MK9)) kick9.setup(period, noises->groupSamples[0].back(), settings->kick9, pitchRatio);
    if (starts(MRm)) tones.setup(period, settings->tones, noises->noiseBand, pitchRatio);
    // Both lists offer more choices than there are samples.
    for (const int32_t twin : {0, 1})
        if (const auto group = size_t(settings->noiseGroups[twin]);
            group < noises->groupSamples.size() && starts(twin ? MGn2 : MGn))
            grain[twin].setup(noises->groupSamples[group], period, settings->grain[twin]);
    for (const int32_t twin : {0, 1, 2})
        if (const auto cymbal = size_t(settings->cymbals[twin]);
            cymbal < noises->cymbalSamples.size() && starts(MSm1 + twin))
            layer[twin].setup(noises->cymbalSamples[cymbal], period, settings->layer[twin]);
}

void DrumVoice::glideTo(float pitchRatio, int32_t newKey) {
    glideKey = newKey;
    kick9.setGlide(settings->glideCoefficient, pitchRatio);
}

// Endings

void DrumVoice::release() {
    if (state == VoiceState::ended) return;
    for (int32_t module = 0; module < moduleCount; ++module) {
        float& decay = envelopes[module].decay;
        decay = isKick(module) ? settings->releaseFactor : std::min(decay, settings->releaseFactor);
    }
    envelopes[MRm].decay = 0.99f;
    endAs(VoiceState::releasing, settings->releaseFactor);
}

void DrumVoice::choke() {
    if (state == VoiceState::ended) return;
    for (int32_t module = 0; module < moduleCount; ++module)
        envelopes[module].decay = isKick(module) ? 0.95f : 0.99f;
    endAs(VoiceState::releasing, settings->releaseFactor);
}

void DrumVoice::kill() {
    for (Envelope& envelope : envelopes) envelope.decay = 0.95f;
    endAs(VoiceState::ended, 0.95f);
}

void DrumVoice::endAs(int32_t newState, float newPlaybackDecay) {
    state = newState;
    playbackDecay = newPlaybackDecay;
    if (mode == DrumVoiceMode::Record) mode = DrumVoiceMode::Live;
    held = held && newState != VoiceState::ended;  // nothing glides from a killed voice
    isHoldEndless = false;
    for (Envelope& envelope : envelopes) {
        envelope.holdSeconds = 0.0f;
        envelope.tailSwitched = true;
    }
}

// Rendering

bool DrumVoice::render(float* left, float* right, int32_t frames) {
    if (!std::exchange(wasRendered, true) && state == VoiceState::ended) return false;
    if (mode == DrumVoiceMode::Playback) return playBack(left, right, frames);

    const bool records = mode != DrumVoiceMode::Live;
    bool goesOn = true;
    for (int32_t done = 0; done < frames && goesOn;) {
        const int32_t count = std::min(frames - done, chunkSize);
        if (records && !cache->hasRoomFor(count)) {
            goesOn = false;
            break;
        }
        Chunk sum = {};
        goesOn = synthesize(sum, count);
        if (records) cache->append(sum.left, sum.right, count);
        if (mode != DrumVoiceMode::RecordOnly) mix(sum, left + done, right + done, count);
        done += count;
    }
    if (records && !goesOn) cache->finishRecording();
    level = goesOn ? 1.0f : 0.0f;
    return goesOn;
}

void DrumVoice::mix(const Chunk& sum, float* left, float* right, int32_t frames) {
    for (int32_t i = 0; i < frames; ++i) {
        left[i] += sum.left[i] * gain;
        right[i] += sum.right[i] * gain;
    }
    lastLeft = sum.left[frames - 1] * gain;
    lastRight = sum.right[frames - 1] * gain;
}

bool DrumVoice::playBack(float* __restrict left, float* __restrict right, int32_t frames) {
    const int32_t count = std::min(frames, playbackLength - playbackPosition);
    const auto addFrames = [&](auto nextGain) {
        float frame[2] = {lastLeft, lastRight};
        for (int32_t i = 0; i < count; ++i) {
            const float now = nextGain() * gain;
            left[i] += frame[0] = cache->left(playbackPosition + i) * now;
            right[i] += frame[1] = cache->right(playbackPosition + i) * now;
        }
        lastLeft = frame[0];
        lastRight = frame[1];
    };
    if (playbackDecay == 1.0f)
        addFrames([this] { return playbackGain; });  // this one can be vectorised
    else
        addFrames([this] { return std::exchange(playbackGain, playbackGain * playbackDecay); });
    playbackPosition += count;
    level = 1.0f;
    return playbackPosition < playbackLength && playbackGain > 1e-6f;
}

// Returns whether any module still sounds.
bool DrumVoice::synthesize(Chunk& sum, int32_t frames) {
    bool sounds = false;
    for (int32_t module = 0; module < moduleCount; ++module) {
        if (envelopes[module].level == 0.0f) continue;
        Chunk sound;
        renderModule(Module(module), sound, frames);
        for (int32_t i = 0; i < frames; ++i) {
            sum.left[i] += sound.left[i];
            sum.right[i] += sound.right[i];
        }
        sounds |= squelch(Module(module));
    }
    framesPlayed += frames;
    return sounds;
}

void DrumVoice::renderModule(Module module, Chunk& sound, int32_t frames) {
    const auto renderKick = [&](auto& model) {
        model.wrapPhases();
        for (int32_t i = 0; i < frames; ++i) sound.left[i] = sound.right[i] = model.render();
    };
    if (module == MRm) return renderTones(sound, frames);
    if (module >= MSm1 && module <= MSm3) return renderLayer(module, sound, frames);
    if (module == K) renderKick(kick);
    if (module == MK9) renderKick(kick9);
    if (module == MKt || module == MKt2) {
        modal[module == MKt2].render(sound.left, sound.right, frames);
        modal[module == MKt2].updateKernel();
    }
    const bool isGrain = module == MGn || module == MGn2;
    if (isGrain) grain[module == MGn2].render(sound.left, sound.right, frames);
    applyEnvelope(module, sound, frames);
    if (isGrain && grain[module == MGn2].isFinished()) envelopes[module].level = 0.0f;
}

// How many more frames the hold of a module lasts; 0 or less when it is over.
int64_t DrumVoice::framesOfHold(Module module) const {
    if (module == MK9 && isHoldEndless) return chunkSize;
    return int64_t(envelopes[module].holdSeconds / settings->period) + 1 - framesPlayed;
}

void DrumVoice::applyEnvelope(Module module, Chunk& sound, int32_t frames) {
    const int64_t hold = framesOfHold(module);
    const float decay = envelopes[module].decay;
    float now = envelopes[module].level;
    for (int32_t i = 0; i < frames; ++i) {
        if (i >= hold) now *= decay;
        sound.left[i] *= now;
        sound.right[i] *= now;
    }
    envelopes[module].level = now;
}

void DrumVoice::renderLayer(Module module, Chunk& sound, int32_t frames) {
    SampleLayerModel& model = layer[module - MSm1];
    Envelope& envelope = envelopes[module];
    const int64_t hold = framesOfHold(module);
    for (int32_t i = 0; i < frames; ++i) {
        model.render(sound.left[i], sound.right[i], envelope.level);
        if (i >= hold && model.isFadeDone())
            envelope.level = std::max(envelope.level * envelope.decay - envelope.linearStep, 0.0f);
        else
            envelope.level *= envelope.holdDecay;
    }
}

void DrumVoice::renderTones(Chunk& sound, int32_t frames) {
    Envelope& envelope = envelopes[MRm];
    tones.wrapPhases();
    for (int32_t i = 0; i < frames; ++i) {
        const float sample = tones.render();
        envelope.level *= envelope.decay;
        if (tones.isRunning()) tonesAmplitude = std::max(tonesAmplitude - envelope.linearStep, 0.0f);
        sound.left[i] = sound.right[i] = sample * envelope.level * tonesAmplitude;
    }
}

// Hurries a module that is hardly heard, and ends one that isn't heard. Returns whether it goes on.
bool DrumVoice::squelch(Module module) {
    Envelope& envelope = envelopes[module];
    const float heard = module == MRm ? envelope.level * tonesAmplitude : envelope.level;
    if (heard < 0.002f && !envelope.tailSwitched && module != MSm1 && module != MSm3) {
        envelope.decay = settings->tailFactor;
        envelope.tailSwitched = true;
    }
    if (heard <= (isKick(module) || module == MRm ? 1e-4f : 5e-5f)) envelope.level = 0.0f;
    return envelope.level > 0.0f;
}

}  // namespace Zel::H3M
