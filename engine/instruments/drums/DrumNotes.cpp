// How the drum synthesizer turns events into hits, and when a hit comes from the cache.
#include "engine/instruments/drums/DrumSynth.h"

namespace Zel::H3M {

using namespace Drum;

namespace {

constexpr int32_t rootKey = 36;
constexpr int32_t playbackCost = 8;

}  // namespace

bool DrumSynth::play(const H3Event& event) {
    adoptKit();
    const bool endsNotes = event.key == Controller::allSoundOff || event.key == Controller::allNotesOff;
    if (event.kind() == EventKind::NoteOn) noteOn(event);
    if (event.kind() == EventKind::NoteOff && event.velocity == 0) noteOff(event.key);
    if (event.kind() == EventKind::Controller && endsNotes) endNotes(event.key);
    return true;
}

// Note on

void DrumSynth::noteOn(const H3Event& event) {
    if (playingKit.serial == 0) return;
    refreshSettings();  // adoptKit may have changed them
    forEachVoice<Voice>([this](Voice& voice) { choke(voice, settings.voiceCost() / 2); });
    applyVelocityToMacro(event.velocity);

    const int32_t semitones = std::clamp(event.key - rootKey, -24, 24);
    const float pitchRatio = isOn(Chromatic) ? std::pow(1.0594631f, float(semitones)) : 1.0f;
    if ((settings.isPitched() && semitones != lastSemitones) ||
        (velo2Target != 0 && event.velocity != lastVelocity))
        cache.setDirty(true);

    if (glides()) {
        if (getStep(Drum::Instrument) == kickInstrument && glideHeldVoice(event, pitchRatio)) return;
        if (lastGlideKey >= 0) return;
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
    refreshSettings();
}

bool DrumSynth::glides() const {
    return settings.isOn[MK9] && getParameter(GlideTime) >= 0.001f && isOn(Chromatic);
}

bool DrumSynth::glideHeldVoice(const H3Event& event, float pitchRatio) {
    for (H3Voice* listed = voices; listed; listed = listed->userNext) {
        Voice& voice = *static_cast<Voice*>(listed);
        if (!voice.wasRendered || !voice.held || voice.mode != DrumVoiceMode::Live) continue;
        voice.glideTo(pitchRatio, event.key);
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
}

// Endings

void DrumSynth::choke(Voice& voice, int32_t recorderTag) {
    if (voice.held && glides() && getStep(Drum::Instrument) == kickInstrument) return;
    if (voice.mode == DrumVoiceMode::Record && !voice.wasRendered) return voice.kill();
    handOverRecording(voice, recorderTag);
    voice.choke();
}

// The voice stops recording, and a copy of it goes on unheard. With a tag, the observer may refuse the copy.
void DrumSynth::handOverRecording(Voice& voice, int32_t recorderTag) {
    if (voice.mode != DrumVoiceMode::Record) return;
    voice.mode = DrumVoiceMode::Live;
    if (!voice.wasRendered) return;  // the next hit may as well record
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
        if (key != voice.key && key != voice.glideKey) return;
        if (key == voice.key) voice.endHold();
        if (key == voice.key && !isOn(Oneshot)) {
            handOverRecording(voice, 0);
            voice.release();
        }
        voice.held = false;
        lastGlideKey = -1;
    });
}

// A hit at the same sample survives All Notes Off.
void DrumSynth::endNotes(int32_t controller) {
    lastGlideKey = -1;
    forEachVoice<Voice>([controller](Voice& voice) {
        if (controller == Controller::allSoundOff || voice.wasRendered) voice.kill();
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

void DrumSynth::render(const AudioSlice& slice) {
    adoptKit();
    if (voices) slice.setSounding();
    // Those that play the cache come first: they must stay ahead of a new recording.
    for (const bool playsCache : {true, false}) {
        forEachVoice<Voice>([&](Voice& voice) {
            if ((voice.mode == DrumVoiceMode::Playback) != playsCache) return;
            if (!voice.render(slice.left(), slice.right(), slice.frames)) endVoice(&voice);
        });
    }
    renderRecorder(slice.frames);
    applyDeclick(slice);
}

}  // namespace Zel::H3M
