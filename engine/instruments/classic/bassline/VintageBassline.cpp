/*
 * Plays a single bass voice from MIDI events, with a stack of held keys deciding what a note does
 * to it. The first key of a phrase starts the voice, an overlapping one glides and, if so set,
 * retriggers; lifting a key glides to the one still held or, without one, releases the envelope. A
 * parameter change rebuilds the settings, which the voice receives as an argument. The observer
 * hears of the start at the note, and of the end from a hard steal or once rendering finds the
 * envelope silent.
 */
#include "engine/instruments/classic/bassline/VintageBassline.h"

#include "engine/instruments/common/Pitch.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

using namespace Bassline;

namespace {

constexpr int32_t voiceTag = 58;
constexpr uint8_t lowestKey = 2;

}  // namespace

VintageBassline::VintageBassline(kxDSP_Parent* owner, H3ProcessContext* context)
    : ClassicInstrument(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool VintageBassline::prepare(H3ProcessContext* newContext) {
    Instrument::prepare(newContext);
    releaseVoices();
    controllers = {.volume = controllers.volume};
    // The settings depend on the sample rate and the voice on the settings, hence this order.
    settings = Settings(*this, context->sampleRate);
    voice.prepare(settings, context->blockSize);
    applyBendRange();
    return true;
}

void VintageBassline::releaseVoices() {
    ClassicInstrument::releaseVoices();
    heldNotes.clear();
    voice.envelope.stop();
    // Cleared without report(), so this line sends the observer nothing.
    isReported = false;
}

void VintageBassline::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    settings = Settings(*this, context->sampleRate);
    // Until one of these knobs moves, the sounding note keeps the cutoff that its velocity gave
    // it.
    if (index == Cutoff || index == EnvMod) voice.followCutoffKnob(settings);
    if (index == PitchBendRange) applyBendRange();
}

void VintageBassline::applyBendRange() {
    const int32_t semitones = parameters[PitchBendRange].type->toStep(getParameter(PitchBendRange));
    setBendRanges(semitones, semitones);
}

void VintageBassline::stealVoice(int32_t urgency, bool hard) {
    if (urgency <= 2) return;
    // A fading voice stays reported until render() finds it silent, unlike the hard steal below,
    // which reports at once.
    if (!hard) return voice.envelope.fadeOut();
    voice.envelope.stop();
    heldNotes.clear();
    report(false);
}

void VintageBassline::report(bool sounding) {
    if (sounding == isReported) return;
    isReported = sounding;
    int32_t tag = voiceTag;
    notifyObserver(sounding ? ObserverCode::voiceStarted : ObserverCode::voiceEnded, -1, 0.0f, &tag,
                   sizeof(tag));
}

bool VintageBassline::play(const H3Event& event) {
    switch (event.kind()) {
        case EventKind::NoteOn:
            noteOn(event);
            return true;
        case EventKind::NoteOff:
            noteOff(event.key);
            return true;
        case EventKind::PitchBend:
            controllers.bendRatio = ratioOfSemitones(event.bendSemitones());
            return true;
        case EventKind::Controller:
            control(event.key, event.velocity);
            return true;
        default:
            return false;
    }
}

void VintageBassline::noteOn(const H3Event& event) {
    if (event.key < lowestKey) return;
    if (!isReported && !mayStartVoice(voiceTag)) return;
    report(true);
    if (voice.envelope.isSilent()) heldNotes.clear();  // nothing glides from a note that has died away
    heldNotes.push(event);
    if (heldNotes.size() == 1) return voice.startPhrase(event, settings, controllers);
    // The target pitch comes first because retrigger() starts the envelope from it.
    voice.glideTo(event, settings);
    if (settings.retriggers) voice.retrigger(event, settings);
}

void VintageBassline::noteOff(uint8_t key) {
    if (const H3Event* stillHeld = heldNotes.removeAndGetCurrent(key))
        voice.glideTo(*stillHeld, settings);
    else
        voice.envelope.release();
}

void VintageBassline::control(uint8_t controller, uint8_t value) {
    switch (controller) {
        case Controller::modWheel:
            // The wheel at 127 gives 20, which lowPass() turns into 21 times the cutoff, before
            // its limit.
            controllers.modWheel = float(value) * 20.0f / 127.0f;
            return;
        case Controller::volume:
        case Controller::expression:
            // Squared: 64, about half the range, gives 4096 / 16129, about a quarter.
            controllers.volume = float(value * value) / (127.0f * 127.0f);
            return;
        case Controller::allSoundOff:
        case Controller::allNotesOff:
            heldNotes.clear();
            return voice.envelope.releaseSmoothly();
        case Controller::resetAllControllers:
            controllers = {.bendRatio = controllers.bendRatio};
            return;
        default:
            return;
    }
}

void VintageBassline::render(const AudioSlice& slice) {
    if (voice.envelope.isSilent()) {
        report(false);
        // The last sample fades over as many blocks as it needs; after that the slice is not
        // marked as sounding.
        if (!voice.renderTail(slice.left(), slice.right(), slice.frames)) return;
    } else {
        voice.render(settings, controllers, slice.left(), slice.right(), slice.frames);
    }
    slice.setSounding();
}

}  // namespace Zel::H3M
