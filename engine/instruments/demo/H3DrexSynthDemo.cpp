/*
 * Gives each voice a tone from a cubic curve, with an amplitude that moves in a straight line.
 * Note events set the pitch and the slope of the amplitude; render does the rest, scales the pitch
 * by the bend that all voices share, and returns false once a voice has faded out. postProcess
 * then applies the volume to the sum.
 */
#include "engine/instruments/demo/H3DrexSynthDemo.h"

#include <cmath>

#include "engine/instruments/common/Pitch.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr int32_t voiceWeight = 100;
constexpr float bendRangeSemitones = 2.0f;

const kxParameterTypeString polyphonyType{"Mono|2|3|4|5|6|7|8"};
const kxParameterTypeString repeatedNotesType{"PileUp|Steal|Retrigger"};
}  // namespace

const kxParameterInfo H3DrexSynthDemo::parameters[] = {
    {OutputVolume, "OutputVolume", 0, 0.5f, "Volume", &SharedTypes::percent},
    {Polyphony, "Polyphony", 0, 0.5f, "Polyphony", &polyphonyType},
    {RepeatedNotesMode, "RepeatedNotes", 0, 0.0f, "Repeated Notes", &repeatedNotesType},
};

H3DrexSynthDemo::H3DrexSynthDemo(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3DrexSynth(owner, context, voiceWeight), voices(64, Voice(*this)) {
    useVoices(voices);
    useParameters(parameters);
}

bool H3DrexSynthDemo::prepare(H3ProcessContext* newContext) {
    H3DrexSynth::prepare(newContext);
    bendFactor = 1.0f;
    applyAllParameters();
    return true;
}

void H3DrexSynthDemo::applyParameter(int32_t index, float value) {
    if (index == OutputVolume) setVolume(value);
    // The list starts at "Mono", so entry 0 gives one voice and entry 7 gives eight.
    if (index == Polyphony) setPolyphony(stepOf(index) + 1);
    if (index == RepeatedNotesMode) repeatedNotes = RepeatedNotes(stepOf(index));
}

void H3DrexSynthDemo::onPitchBend(const H3Event& event) {
    // A bend of 1 is two semitones up, a ratio of about 1.122. Sounding voices follow from their
    // next render.
    bendFactor = ratioOfSemitones(event.bend * bendRangeSemitones);
}

bool H3DrexSynthDemo::postProcess(float* left, float* right, int32_t frames, bool hasSound) {
    applyVolume(left, right, frames, hasSound);
    return hasSound;
}

void H3DrexSynthDemo::Voice::noteOn(const H3NoteOn& newNote) {
    phase = 0.0f;
    retrigger(newNote);
}

// The phase runs on, but the amplitude jumps to full and a release under way is cancelled.
void H3DrexSynthDemo::Voice::retrigger(const H3NoteOn& newNote) {
    amplitude = 1.0f;
    amplitudeStep = lastLeft = lastRight = 0.0f;
    returnToNote(newNote);
}

// Changes the pitch alone, so a fade goes on: key 69 without transposition gives 440 Hz, about
// 0.01 cycles per sample at 44100 Hz.
void H3DrexSynthDemo::Voice::returnToNote(const H3NoteOn& heldNote) {
    cyclesPerSample = hzOfKey(float(heldNote.key + heldNote.transpose)) * synth.context->inverseSampleRate;
}

void H3DrexSynthDemo::Voice::noteOff() {
    // From full amplitude this fade lasts one second at any sample rate; the one in fastRelease
    // lasts 10 ms.
    amplitudeStep = -synth.context->inverseSampleRate;
}

void H3DrexSynthDemo::Voice::fastRelease() {
    amplitudeStep = -100.0f * synth.context->inverseSampleRate;
}

bool H3DrexSynthDemo::Voice::render(float* left, float* right, int32_t frames) {
    const float increment = cyclesPerSample * synth.bendFactor;
    float sample = 0.0f;
    for (int32_t i = 0; i < frames; ++i) {
        // The cubic is zero at phases 0, 0.5 and 1, and the factor brings its peaks, near 0.21 and
        // 0.79, to 0.5 and -0.5.
        sample = (1.0f - phase) * phase * (0.5f - phase) * 10.3923f * amplitude;
        phase += increment;
        if (phase >= 1.0f) phase -= std::floor(phase);
        left[i] += sample;
        right[i] += sample;
        amplitude += amplitudeStep;
        if (amplitude <= 0.0f) return false;
    }
    lastLeft = lastRight = sample;
    return true;
}

}  // namespace Zel::H3M
