// How the drum synthesizer turns events into hits, and when a hit comes from the cache.
#include "engine/instruments/drums/DrumSynth.h"

namespace Zel::H3M {

using namespace Drum;

namespace {

constexpr uint8_t chokeStatus =
    0x70;  // the instrument's own event; its key is the serial of the hit that chokes
constexpr int32_t rootKey = 36;
constexpr int32_t playbackCost = 8;

}  // namespace

bool DrumSynth::handleEvent(const H3Event& event) {
    adoptKit();
    const EventKind kind = event.kind();
    const bool isNoteOff = (kind == EventKind::NoteOn || kind == EventKind::NoteOff) && event.velocity == 0;
    const bool endsNotes = kind == EventKind::Controller &&
                           (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff);
    if (isNoteOff && event.offset > 0) {
        queueEventSorted(event.offset, H3Event::noteOff(event.key));
    } else if (isNoteOff) {
        noteOff(event.key);
    } else if (kind == EventKind::NoteOn) {
        noteOn(event);
    } else if (endsNotes && event.offset > 0) {
        // One sample early, so that a hit at the same sample survives it.
        queueEventSorted(event.offset - (event.key == Controller::allNotesOff), event);
    } else if (endsNotes) {
        endNotes(event.key);
    } else if (event.status == chokeStatus && event.key == lastChokeSerial) {
        forEachVoice<Voice>([this](Voice& voice) {
            if (voice.chokeSerial != lastChokeSerial && voice.state > VoiceState::releasing) choke(voice, 0);
        });
    }
    return true;
}

void DrumSynth::updateSettings() {
    if (std::exchange(areSettingsStale, false)) settings.update(*this, context->sampleRate);
}

// Note on

void DrumSynth::noteOn(const H3Event& event) {
    if (playingKit.serial == 0) return;
    updateSettings();
    if (event.offset <= 0)
        forEachVoice<Voice>([this](Voice& voice) { choke(voice, settings.voiceCost() / 2); });
    applyVelocityToMacro(event.velocity);

    const int32_t semitones = std::clamp(event.key - rootKey, -24, 24);
    const float pitchRatio = isOn(Chromatic) ? std::pow(1.0594631f, float(semitones)) : 1.0f;
    if ((settings.isPitched() && semitones != lastSemitones) ||
        (velo2Target != 0 && event.velocity != lastVelocity))
        cache.setDirty(true);

    if (glides()) {
        if (getStep(Instrument) == kickInstrument && glideHeldVoice(event, pitchRatio)) return;
        if (lastGlideKey >= 0 && !hasQueuedNoteOff(lastGlideKey, event.offset)) return;
    }
    if (settings.isOn[MK9]) lastGlideKey = event.key;
    lastSemitones = semitones;
    lastVelocity = event.velocity;
    startHit(event, pitchRatio);
}

// An equal velocity moves the macro to the same place, so this alone doesn't make the cache dirty.
void DrumSynth::applyVelocityToMacro(int32_t velocity) {
    if (velo2Target == 0) return;
    const int32_t macro = velo2Target - 1;
    const float amount = (getParameter(Velo2) - 0.5f) * 2.0f, softness = 1.0f - float(velocity) / 127.0f;
    const bool wasDirty = cache.isDirty();
    applyMacro(macro, std::clamp(getParameter(Macro1 + macro) - softness * amount, 0.0f, 1.0f));
    cache.setDirty(wasDirty);
    updateSettings();
}

bool DrumSynth::glides() const {
    return settings.isOn[MK9] && getParameter(GlideTime) >= 0.001f && isOn(Chromatic);
}

bool DrumSynth::glideHeldVoice(const H3Event& event, float pitchRatio) {
    for (H3Voice* listed = voices; listed; listed = listed->userNext) {
        Voice& voice = *static_cast<Voice*>(listed);
        const bool isUnderWay = !voice.messagePending && voice.startDelay == 0 && voice.retriggerDelay == 0;
        if (!isUnderWay || !voice.held || voice.mode != DrumVoiceMode::Live ||
            hasQueuedNoteOff(voice.key, event.offset))
            continue;
        voice.glideTo(pitchRatio, event.key, event.offset);
        lastGlideKey = event.key;
        return true;
    }
    return false;
}

void DrumSynth::startHit(const H3Event& event, float pitchRatio) {
    const DrumNoises* const present =
        noises.load(std::memory_order_acquire);  // pairs with the release in loadNoises
    if (std::exchange(lastNoises, present) != present) cache.setDirty(true);

    DrumVoiceMode mode = DrumVoiceMode::Playback;
    int32_t cost = playbackCost;
    if (!cache.isPlayable()) {
        cost = settings.voiceCost();
        forEachVoice<Voice>([&](Voice& voice) { handOverRecording(voice, cost / 2); });
        mode = settings.isRepeatable() && !recorderRuns ? DrumVoiceMode::Record : DrumVoiceMode::Live;
    }
    Voice* const voice = mayStartVoice(cost) ? startVoice<Voice>(cost) : nullptr;
    if (!voice) return;
    voice->start(event, {&settings, present, &cache}, mode, pitchRatio);
    if (isHoldEndless && !isOn(Oneshot)) voice->holdEndlessly();
    voice->chokeSerial = lastChokeSerial = uint8_t((lastChokeSerial + 1) % 100);
    if (event.offset > 0) queueEventSorted(event.offset, {.status = chokeStatus, .key = lastChokeSerial});
}

// Endings

void DrumSynth::choke(Voice& voice, int32_t recorderTag) {
    if (voice.held && glides() && getStep(Instrument) == kickInstrument) return;
    if (voice.mode == DrumVoiceMode::Record && (voice.messagePending || voice.startDelay > 0))
        return voice.kill();
    handOverRecording(voice, recorderTag);
    voice.choke();
}

// The voice stops recording, and a copy of it goes on unheard. With a tag, the observer may refuse the copy.
void DrumSynth::handOverRecording(Voice& voice, int32_t recorderTag) {
    if (voice.mode != DrumVoiceMode::Record) return;
    voice.mode = DrumVoiceMode::Live;
    if (voice.messagePending || voice.startDelay > 0) return;  // the next hit may as well record
    if (recorderTag != 0) {
        if (!mayStartVoice(recorderTag)) return;
        notifyObserver(ObserverCode::voiceStarted, -1, 0.0f, &recorderTag, sizeof recorderTag);
    }
    recorderVoice = voice;
    recorderVoice.mode = DrumVoiceMode::RecordOnly;
    recorderVoice.tag = recorderTag;
    recorderRuns = true;
}

void DrumSynth::noteOff(int32_t key) {
    if (key == lastGlideKey) lastGlideKey = -1;
    forEachVoice<Voice>([&](Voice& voice) {
        if (voice.startDelay > 0 || (key != voice.key && key != voice.glideKey)) return;
        if (key == voice.key) voice.endHold();
        if (voice.retriggerDelay > 0) return;
        if (key == voice.key && !isOn(Oneshot)) {
            handOverRecording(voice, 0);
            voice.release();
        }
        voice.held = false;
        lastGlideKey = -1;
    });
}

void DrumSynth::endNotes(int32_t controller) {
    lastGlideKey = -1;
    forEachVoice<Voice>([controller](Voice& voice) {
        if (controller == Controller::allSoundOff || voice.startDelay == 0) voice.kill();
    });
}

void DrumSynth::stealVoice(H3Voice* voice, Declick*) {
    static_cast<Voice*>(voice)->kill();
}

void DrumSynth::releaseVoices() {
    DREXVoiceManagedDSP::releaseVoices();
    recorderRuns = false;
    lastGlideKey = -1;
}

// Rendering

// At half speed, so that it costs half as much.
void DrumSynth::renderRecorder(int32_t frames) {
    if (!recorderRuns || recorderVoice.render(nullptr, nullptr, (frames + 1) / 2)) return;
    recorderRuns = false;
    if (recorderVoice.tag != 0)
        notifyObserver(ObserverCode::voiceEnded, -1, 0.0f, &recorderVoice.tag, sizeof recorderVoice.tag);
}

void DrumSynth::renderVoices(float**, float** outputs, int32_t frames, int32_t* flags, int32_t offset) {
    adoptKit();
    if (voices) *flags &= ~ProcessFlag::outputSilent;
    // Those that play the cache come first: they must stay ahead of a new recording.
    for (const bool playsCache : {true, false}) {
        forEachVoice<Voice>([&](Voice& voice) {
            if ((voice.mode == DrumVoiceMode::Playback) != playsCache) return;
            if (!voice.render(outputs[0] + offset, outputs[1] + offset, frames)) endVoice(&voice);
        });
    }
    renderRecorder(frames);
    applyDeclick(outputs, frames, flags, offset);
}

}  // namespace Zel::H3M
