// How notes and controllers reach the voices of the FM instruments.
#include <algorithm>

#include "engine/instruments/fm/FmInstrument.h"
#include "engine/patch/H3PatchSettings.h"

namespace Zel::H3M {

bool FmInstrument::play(const H3Event& event) {
    switch (event.kind()) {
        case EventKind::NoteOn:
            noteOn(event);
            return true;
        case EventKind::NoteOff:
            noteOff(event.key);
            return true;
        case EventKind::PitchBend:
            setController(Bend, event.bendSemitones());
            setController(BendWheel, event.bend);
            return true;
        case EventKind::Controller:
            return control(event.key, event.velocity);
        case EventKind::ChannelPressure:
            setController(Pressure, float(event.key) / 127.0f);
            return true;
        case EventKind::PolyPressure:
            forEachVoice<FmVoice>([&](FmVoice& voice) {
                if (voice.key == event.key) voice.keyPressureTarget = float(event.velocity) / 127.0f;
            });
            return true;
        default:
            return false;
    }
}

bool FmInstrument::control(uint8_t controller, uint8_t value) {
    switch (controller) {
        case Controller::modWheel:
            setController(ModWheel, float(value) / 127.0f);
            return true;
        case Controller::expression:
            setController(Expression, float(value) / 127.0f);
            return true;
        case Controller::sustain:
            setPedal(value >= 64);
            return true;
        case Controller::allSoundOff:
            releaseAllNotes();
            forEachVoice<FmVoice>([this](FmVoice& voice) { stealVoice(&voice, nullptr); });
            return true;
        case Controller::resetAllControllers:
            setPedal(false);
            setController(ModWheel, 0.0f);
            setController(Pressure, 0.0f);
            setController(Expression, 1.0f);
            forEachVoice<FmVoice>([](FmVoice& voice) { voice.keyPressureTarget = 0.0f; });
            return true;
        case Controller::allNotesOff:
            releaseAllNotes();
            return true;
        default:
            return false;
    }
}

void FmInstrument::setController(int32_t controller, float value) {
    if (voices)
        controllers.set(controller, value);
    else
        controllers.jump(controller, value);
}

bool FmInstrument::isMono() const {
    const int32_t override = patchSettings ? patchSettings->monoMode : 0;
    return override == 2 || (override == 0 && playMode != Poly);
}

void FmInstrument::noteOn(const H3Event& event) {
    const bool overlaps = joinsHeldKeys(heldNotes.size() + 1);
    heldNotes.push(event);
    float glideFrom = lastPitch;
    if (isMono()) {
        FmVoice* current = nullptr;
        forEachVoice<FmVoice>([&](FmVoice& voice) {
            if (!current && voice.state == VoiceState::playing) current = &voice;
        });
        if (current && overlaps && playMode == Legato) return continueWith(*current, event);
        if (current) glideFrom = current->pitch + current->glide;
    }
    startNote(event, glideFrom, overlaps);
}

void FmInstrument::startNote(const H3Event& event, float glideFrom, bool overlaps) {
    if (!mayStartVoice(voiceTag)) return;
    makeRoom(event);
    const bool firstNote = heldNotes.size() <= 1;
    updatePedalGain();
    FmVoice* const voice = createVoice();
    if (!voice) return;
    voice->key = event.key;
    voice->velocity = float(event.velocity) / 127.0f;
    voice->zoneGain = event.gain;
    voice->pitch = lastPitch = float(event.key + event.transpose);
    if (const float ticks = glideTicks(overlaps); glideFrom >= 0.0f && ticks >= 1.0f) {
        voice->glide = glideFrom - voice->pitch;
        voice->glideStep = voice->glide / ticks;
    }
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index)
        voice->envelopeLevels[index] =
            voice->envelopes[index].start(settings.envelopes[index], voice->velocity, 0.0f);
    startModulation(*voice, firstNote);
    updateVoice(*voice, 0);
    voice->operators.start(*settings.algorithm, steps);
    if (framesToTick == 0) return;
    advanceVoice(*voice);
    updateVoice(*voice, framesToTick);
}

// The voice sounds on at the pitch of another held note.
void FmInstrument::continueWith(FmVoice& voice, const H3Event& event) {
    const float from = voice.pitch + voice.glide;
    voice.key = event.key;
    voice.keyPressureTarget = 0.0f;  // that of the former key
    voice.pitch = lastPitch = float(event.key + event.transpose);
    voice.glide = from - voice.pitch;
    voice.glideStep = voice.glide / std::max(glideTicks(true), shortestGlideTicks);
}

float FmInstrument::glideTicks(bool overlaps) const {
    enum Override { Own, Off, LegatoOnly, On };
    const int32_t mode = patchSettings ? patchSettings->glideMode : int32_t(Own);
    const bool onlyLegato = mode == LegatoOnly || (mode == Own && playMode == Legato);
    if (mode == Off || (onlyLegato && !overlaps)) return 0.0f;
    return glideSeconds * (patchSettings ? patchSettings->glideFactor : 1.0f) * ticksPerSecond();
}

// A mono instrument cuts its old note short. A polyphonic one releases the same note if only the pedal holds
// it, and fades the least important note when there are too many.
void FmInstrument::makeRoom(const H3Event& event) {
    int32_t active = 0;
    forEachVoice<FmVoice>([&](FmVoice& voice) {
        if (voice.state == VoiceState::ended) return;
        if (isMono()) return stealVoice(&voice, nullptr);
        if (voice.state == VoiceState::sustained && voice.key == event.key) releaseVoice(voice);
        ++active;
    });
    for (; active >= polyphony; --active) {
        FmVoice* victim = nullptr;  // the older of equal ones
        forEachVoice<FmVoice>([&](FmVoice& voice) {
            if (voice.state != VoiceState::ended && (!victim || voice.rank() <= victim->rank()))
                victim = &voice;
        });
        if (victim) stealVoice(victim, nullptr);
    }
}

void FmInstrument::stealVoice(H3Voice* voice, Declick*) {
    auto& stopped = *static_cast<FmVoice*>(voice);
    if (stopped.state == VoiceState::ended) return;
    stopped.state = VoiceState::ended;
    for (EnvelopeState& envelope : stopped.envelopes) envelope.release(true);
}

void FmInstrument::noteOff(uint8_t key) {
    // The low bits name a voice by its serial when bit 7 is set.
    const bool namesVoice = key & 0x80;
    if (!namesVoice) heldNotes.removeAndGetCurrent(key);
    // A mono voice returns to a key that is still held, unless that has a voice of its own, as in a chord
    // from before a switch to Mono.
    const H3Event* stillHeld = isMono() ? heldNotes.getCurrent() : nullptr;
    forEachVoice<FmVoice>([&](FmVoice& voice) {
        const bool isPlaying = voice.state == VoiceState::playing;
        if (stillHeld && isPlaying && voice.key == stillHeld->key) stillHeld = nullptr;
    });
    forEachVoice<FmVoice>([&](FmVoice& voice) {
        if (voice.state != VoiceState::playing) return;
        if ((namesVoice ? voice.serial : voice.key) != (key & 0x7F)) return;
        if (stillHeld)
            continueWith(voice, *stillHeld);
        else if (pedal)
            voice.state = VoiceState::sustained;
        else
            releaseVoice(voice);
    });
}

void FmInstrument::releaseVoice(FmVoice& voice) {
    voice.state = VoiceState::releasing;
    for (EnvelopeState& envelope : voice.envelopes) envelope.release(false);
    releaseModulation(voice);
}

// The pedal goes up as well: its own message may never come.
void FmInstrument::releaseAllNotes() {
    pedal = false;
    heldNotes.clear();
    forEachVoice<FmVoice>([this](FmVoice& voice) {
        if (voice.state > VoiceState::releasing) releaseVoice(voice);
    });
}

void FmInstrument::setPedal(bool down) {
    pedal = down;
    if (down) return;
    forEachVoice<FmVoice>([this](FmVoice& voice) {
        if (voice.state == VoiceState::sustained) releaseVoice(voice);
    });
}

}  // namespace Zel::H3M
