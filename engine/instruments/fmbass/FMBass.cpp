/*
 * Ties twelve voices to the synth engine of the base class. Parameter changes go into Settings,
 * while controllers, bend, tempo and song position go into Performance; the voices hold references
 * to both and read them as they render. prepare has to run before any sound, because it sets the
 * rates and starts the shared LFO. The sum of the voices then passes through one DC blocker for
 * each channel.
 */
#include "engine/instruments/fmbass/FMBass.h"

#include "engine/blocks/modulators/SongTime.h"

namespace Zel::H3M::FMBass {

namespace {
constexpr int32_t voiceWeight = 41;
constexpr size_t voiceCount = 12;
// The detune and pan tables of the voice have six slots besides the one for no unison, so a higher
// number needs longer tables.
constexpr int32_t mostUnisonVoices = 6;
}  // namespace

FMBass::FMBass(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3DrexSynth(owner, context, voiceWeight), voices(voiceCount, Voice(settings, performance)) {
    useVoices(voices, mostUnisonVoices);
    useParameters(parameters);
}

bool FMBass::prepare(H3ProcessContext* newContext) {
    H3DrexSynth::prepare(newContext);
    settings.prepare(context->sampleRate, context->blockSize);
    // This also forgets the last pitch, so the next note starts on its own pitch instead of
    // gliding.
    performance = {};
    for (DcBlocker& blocker : dcBlockers) {
        blocker.setFrequency(20.0f * context->inverseSampleRate);
        blocker.clear();
    }
    applyAllParameters();
    performance.sharedLfo.start(settings.lfo, {.controlRate = settings.sampleRate, .randomStart = true});
    return true;
}

// Parameters

const kxParameterInfo* FMBass::getParameterInfo(int32_t index) const {
    if (index == LFORate && isOn(LFOSync)) return &syncedLfoRate;
    // Works from the stored mode and not from settings, which applyParameter writes, as any thread
    // may call this.
    if (index == RandRate) {
        RandomModulatorSettings stored;
        stored.setParameter(RandomModulatorSettings::Mode, getParameter(RandMode));
        if (stored.getParameterType(RandomModulatorSettings::Rate) == syncedRandRate.type)
            return &syncedRandRate;
    }
    return parameters + index;
}

void FMBass::applyParameter(int32_t index, float value) {
    settings.set(index, value);
    switch (index) {
        case LFOSync:
            performance.sharedLfo.followSync();
            return notifyObserver(ObserverCode::infoChanged, LFORate);
        case RandMode:
            return notifyObserver(ObserverCode::infoChanged, RandRate);
        case BendRangeDown:
            return passBendRange(BendDirection::Down, stepOf(index));
        case BendRangeUp:
            return passBendRange(BendDirection::Up, stepOf(index));
        case Polyphony:
        case Unison:
        case UnisonVoices:
            setUnisonCount(settings.unisonOn ? settings.unisonVoices : 1);
            return applyPolyphonyChoice(stepOf(Polyphony));
    }
}

// Events

void FMBass::onNoteOn(const H3NoteOn& note) {
    followSong();
    // Must be taken before the base class starts the voices, since each of them overwrites
    // lastPitch. The second unison voice would otherwise glide from the new note's own pitch.
    performance.glideStart = performance.lastPitch;
    H3DrexSynth::onNoteOn(note);
}

void FMBass::onController(uint8_t controller, uint8_t value) {
    const float position = float(value) / 127.0f;
    if (controller == Controller::modWheel) performance.modWheel = position;
    if (controller == Controller::expression) performance.expression = position * position;
}

void FMBass::onResetAllControllers() {
    performance.modWheel = performance.bendSemitones = 0.0f;
    performance.expression = 1.0f;
}

// Rendering

void FMBass::followSong() {
    performance.tempo = context->tempo;
    performance.songPosition = songPosition(*context);
    performance.beatsPerSample = context->beatsPerSample;
}

void FMBass::render(const AudioSlice& slice) {
    followSong();
    H3DrexSynth::render(slice);
}

bool FMBass::renderVoices(float* left, float* right, int32_t frames) {
    performance.sharedLfo.skip(frames, performance.tempo);
    const bool hasSound = H3DrexSynth::renderVoices(left, right, frames);
    // Comes after the voices, which need the position of the first frame. At 120 BPM and 48 kHz,
    // 480 frames add 0.02 beats.
    performance.songPosition += frames * performance.beatsPerSample;
    return hasSound;
}

bool FMBass::postProcess(float* left, float* right, int32_t frames, bool hasSound) {
    // After the last voice falls silent, the blockers run on until both are at rest.
    if (!hasSound && dcBlockers[0].isAtRest() && dcBlockers[1].isAtRest()) return false;
    for (int32_t i = 0; i < frames; ++i) {
        left[i] = dcBlockers[0].process(left[i]);
        right[i] = dcBlockers[1].process(right[i]);
    }
    return true;
}

}  // namespace Zel::H3M::FMBass
