/*
 * Adds pitch-shifted copies of the input, one voice for each note. render() has takeInput() record
 * the slice in the ring, feed the tracker and write the Thru share, then describes ring, position
 * and period in a Source for the voices. That order is needed: takeInput() assigns the outputs
 * while the voices add to them, and the voices expect the slice to be in the ring already. Voices
 * hold indices into the ring, not audio of their own.
 */
#include "engine/instruments/classic/vocal/Harmonizer.h"

#include <algorithm>
#include <cmath>

#include "engine/instruments/common/Pitch.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

namespace {

enum Parameter : int32_t { Thru, Mode, Poly, Formant, KeyFormant, Test, parameterCount };

const kxParameterTypeString modeType{"Relative|Absolute"};
const kxParameterTypeFloat formantType{-12.0f, 12.0f, "%+.2f"};

// Mode and Poly are stored, but have no effect.
const kxParameterInfo parameters[parameterCount] = {
    {Thru, "Thru", 0, 0.0f, "Thru", &SharedTypes::level},
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType},
    {Poly, "Poly", 0, 0.0f, "Polyphonic", &SharedTypes::onOff},
    {Formant, "Formant", 0, 0.5f, "Formant", &formantType},
    {KeyFormant, "KeyFormant", 0, 1.0f, "Key>Formant", &SharedTypes::percent},
    {Test, "Test", 0, 0.0f, "Test", &SharedTypes::percent},
};

constexpr float testFadeSeconds = 0.01f;

}  // namespace

Harmonizer::Harmonizer(kxDSP_Parent* owner, H3ProcessContext* context) : Instrument(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
    if (H3Patch* patch = H3Patch::fromOwner(owner)) setPatch(&patch->getVoices());
}

bool Harmonizer::prepare(H3ProcessContext* newContext) {
    // The voices go first, since their indices could lie outside a ring that shrinks for a lower
    // sample rate.
    freeAllVoices();
    declick = {};
    Instrument::prepare(newContext);
    ring.assign(size_t(context->sampleRate), {});
    newest = 0;
    tracker.prepare(context->sampleRate);
    testTone = {};
    // Starts at the target, so that the first block has no ramp.
    thruGain = thruTarget();
    return true;
}

float Harmonizer::thruTarget() const {
    return getParameter(Thru) * getParameter(Thru);
}

float Harmonizer::testCyclesPerSample() const {
    // The square gives finer steps at the low end: a Test of 0.5 is 1000 Hz, and 1 is 4000 Hz.
    return 4000.0f * getParameter(Test) * getParameter(Test) * context->inverseSampleRate;
}

void Harmonizer::releaseVoices() {
    Instrument::releaseVoices();
    // At once, without the fade that a note-off gives.
    freeAllVoices();
}

bool Harmonizer::play(const H3Event& event) {
    // The low four bits of a channel message's status are the MIDI channel, so events for a
    // channel other than the first are refused.
    if (event.status & 0x0F) return false;
    switch (event.kind()) {
        case EventKind::NoteOn:
            // Without a free voice the note is dropped, but still counts as handled.
            if (auto* voice = allocateVoice<HarmonizerVoice>(0, nullptr))
                voice->start(event, newest, context->sampleRate);
            return true;
        case EventKind::NoteOff:
            forEachVoice<HarmonizerVoice>([&](HarmonizerVoice& voice) {
                if (voice.key == event.key) voice.release();
            });
            return true;
        case EventKind::PitchBend:
            // One ratio for all voices; those that already sound get it with the next Source.
            bendRatio = ratioOfSemitones(event.bendSemitones());
            return true;
        case EventKind::Controller:
            if (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff)
                forEachVoice<HarmonizerVoice>([](HarmonizerVoice& voice) { voice.release(); });
            return true;
        default:
            return false;
    }
}

// The voice fades, and is freed when it is silent.
void Harmonizer::stealVoice(H3Voice* voice, Declick*) {
    static_cast<HarmonizerVoice*>(voice)->release();
}

// It fades out at the frequency that it had.
void Harmonizer::TestTone::setFrequency(float cyclesPerSample) {
    isOn = cyclesPerSample > 0.0f;
    if (isOn) increment = cyclesPerSample;
}

Harmonizer::Frame Harmonizer::TestTone::replace(Frame input, float fadeStep) {
    // A full fade takes testFadeSeconds in either direction, which is 480 samples at 48 kHz.
    mix = std::clamp(isOn ? mix + fadeStep : mix - fadeStep, 0.0f, 1.0f);
    phase += increment;
    phase -= std::floor(phase);
    const float tone = 0.25f * std::sin(6.2831855f * phase);
    return {std::lerp(input.left, tone, mix), std::lerp(input.right, tone, mix)};
}

// Records and analyses the input, and writes its share into the outputs.
void Harmonizer::takeInput(const AudioSlice& slice) {
    const float target = thruTarget();
    if (std::abs(target - thruGain) < 1e-4f) thruGain = target;
    // The smaller rate wins. At 48 kHz that is 1/1500 of the distance per sample, or 1/blockSize
    // for blocks of more than 1500 frames, so that a whole block can't carry the gain past its
    // target.
    const float thruStep =
        (target - thruGain) * std::min(32.0f * context->inverseSampleRate, 1.0f / float(context->blockSize));
    const float fadeStep = context->inverseSampleRate / testFadeSeconds;

    for (int32_t i = slice.offset; i < slice.offset + slice.frames; ++i) {
        Frame input{slice.inputs[0][i], slice.inputs[1][i]};
        // The sum is infinite or NaN if either channel is, so one test covers both.
        if (!std::isfinite(input.left + input.right)) input = {};  // it would stay in the filters for ever
        if (testTone.isAudible()) input = testTone.replace(input, fadeStep);
        if (--newest < 0) newest = int32_t(ring.size()) - 1;
        ring[size_t(newest)] = input;
        tracker.push(input.left + 0.8f * input.right + 1e-8f);
        slice.outputs[0][i] = input.left * thruGain;
        slice.outputs[1][i] = input.right * thruGain;
        thruGain += thruStep;
    }
}

void Harmonizer::render(const AudioSlice& slice) {
    int32_t& flags = *slice.flags;
    testTone.setFrequency(testCyclesPerSample());
    // The tone replaces the input, so there is sound to process even when the input itself is
    // silent.
    if (testTone.isAudible()) flags &= ~ProcessFlag::inputSilent;
    // The present gain counts as well as the target, because the input is still heard while it
    // fades after Thru goes to 0.
    const bool passesInput = !(flags & ProcessFlag::inputSilent) && thruGain + thruTarget() > 0.0f;
    if (voices || passesInput)
        flags &= ~ProcessFlag::outputSilent;
    else if (flags & ProcessFlag::inputSilent)
        flags |= ProcessFlag::outputSilent;

    takeInput(slice);
    const HarmonizerVoice::Source source{ring,
                                         newest,
                                         tracker.getPeriod(),
                                         bendRatio,
                                         formantType.toPlain(getParameter(Formant)),
                                         getParameter(KeyFormant)};
    forEachVoice<HarmonizerVoice>([&](HarmonizerVoice& voice) {
        if (!voice.render(source, slice.left(), slice.right(), slice.frames)) freeVoice(&voice);
    });
    applyDeclick(slice);
}

}  // namespace Zel::H3M
