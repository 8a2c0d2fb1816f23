#include "engine/instruments/classic/TestSynth.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"
#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

namespace {

enum Parameter : int32_t { Level, parameterCount };

const kxParameterInfo parameters[parameterCount] = {
    {Level, "Level", 0, 0.5f, "Level", &SharedTypes::levelTo12dB}};

}  // namespace

struct TestSynth::Voice : H3Voice {
    float phase = 0.0f;      // -1 to 1
    float increment = 0.0f;  // per sample
    float amplitude = 0.0f;
    float releaseFactor = 1.0f;  // of the amplitude, per sample

    void release(int32_t newState) {
        state = newState;
        releaseFactor = 0.99f;
    }

    bool render(float* left, float* right, int32_t frames, const BlockSmoother& gain) {
        for (int32_t i = 0; i < frames; ++i) {
            phase += increment;
            if (phase > 1.0f) phase -= 2.0f;
            const float sample = (phase - phase * phase * phase) * amplitude * gain.at(i);
            amplitude *= releaseFactor;
            left[i] += sample;
            right[i] += sample;
        }
        level = amplitude;
        return amplitude > 0.000001f;
    }
};

TestSynth::TestSynth(kxDSP_Parent* owner, H3ProcessContext* context) : Instrument(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
    if (H3Patch* patch = H3Patch::fromOwner(owner)) setPatch(&patch->getVoices());
}

const void* TestSynth::getProperty(uint32_t code, int32_t* size) {
    if (code != renderedBlocks) return kxDSP::getProperty(code, size);
    *size = sizeof(blockCount);
    return &blockCount;
}

bool TestSynth::prepare(H3ProcessContext* newContext) {
    freeAllVoices();
    Instrument::prepare(newContext);
    setParameter(Level, getParameter(Level));
    return true;
}

void TestSynth::releaseVoices() {
    Instrument::releaseVoices();
    freeAllVoices();
}

void TestSynth::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    if (index == Level) gain.set(4.0f * value * value);
    if (!voices) gain.snap();
}

void TestSynth::startVoice(const H3Event& event) {
    auto* voice = allocateVoice<Voice>(0, nullptr);
    if (!voice) return;
    const float semitones = float(event.key + event.transpose - 69) + event.fine;
    const float increment = 880.0f * std::exp2(semitones / 12.0f) * context->inverseSampleRate;
    voice->key = event.key;
    voice->increment = std::min(increment, 1.0f);  // Nyquist
    voice->amplitude = float(event.velocity * event.velocity) * 0.0001f * event.gain;
}

bool TestSynth::play(const H3Event& event) {
    if (event.status & 0x0F) return false;
    switch (event.kind()) {
        case EventKind::NoteOn:
            startVoice(event);
            return true;
        case EventKind::NoteOff: {
            forEachVoice<Voice>([&](Voice& voice) {
                if (voice.key == event.key)
                    voice.release(isHardNoteOff(event) ? VoiceState::ended : VoiceState::releasing);
            });
            return true;
        }
        case EventKind::Controller:
            if (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff)
                forEachVoice<Voice>([](Voice& voice) { voice.release(VoiceState::ended); });
            return true;
        case EventKind::PitchBend:
            return true;
        default:
            return false;
    }
}

// Fades, and is freed when it is silent.
void TestSynth::stealVoice(H3Voice* voice, Declick*) {
    static_cast<Voice*>(voice)->release(VoiceState::ended);
}

void TestSynth::render(const AudioSlice& slice) {
    constexpr float seconds = 0.005f;
    if (voices) slice.setSounding();
    gain.begin(std::min(context->inverseSampleRate / seconds, 1.0f / float(slice.frames)));
    forEachVoice<Voice>([&](Voice& voice) {
        if (!voice.render(slice.left(), slice.right(), slice.frames, gain)) freeVoice(&voice);
    });
    gain.advance(slice.frames);
}

void TestSynth::finish(const AudioSlice&) {
    ++blockCount;
    notifyObserver(ObserverCode::instrumentChanged, int32_t(renderedBlocks));
}

}  // namespace Zel::H3M
