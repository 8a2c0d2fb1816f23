/*
 * Decides which voices play a note, and mixes them under one shared LFO. A new note either retunes
 * sounding voices or starts new ones; both ways put it among the held notes and store its
 * destination in lastNote, from which the next glide begins. Parameter and tempo changes mark the
 * settings as stale, and updateSettings rebuilds the one copy that all voices read. Stolen voices
 * fade out by themselves and no longer count against the limit.
 */
#include "engine/instruments/classic/mini/MiniClone.h"

#include <algorithm>
#include <span>

#include "engine/instruments/classic/mini/MiniParameters.h"

namespace Zel::H3M {

using namespace Mini;

namespace {

constexpr int32_t voiceTag = 1;
constexpr float unisonOffsets[] = {0.0f, 0.24f, -0.24f};  // semitones
constexpr float stealSeconds = 0.05f;
constexpr float panicSeconds = 0.0015f;

}  // namespace

MiniClone::MiniClone(kxDSP_Parent* owner, H3ProcessContext* context) : ClassicPolySynth(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool MiniClone::prepare(H3ProcessContext* newContext) {
    Instrument::prepare(newContext);
    releaseVoices();
    shared.bendSemitones = 0.0f;
    markSettingsStale();
    applyBendRanges();
    return true;
}

bool MiniClone::hasDynamicParameterInfo(int32_t index) const {
    return index == LfoSpeed || index == ModWheelParameter;
}

const kxParameterInfo* MiniClone::getParameterInfo(int32_t index) const {
    // With sync on, the LFO's speed is described by another row, which is why a change of LfoSync
    // makes setParameter report new information for LfoSpeed.
    return index == LfoSpeed && stepOf(*this, LfoSync) != 0 ? &syncedLfoSpeedRow
                                                            : kxDSP::getParameterInfo(index);
}

void MiniClone::notify(uint32_t flags, double) {
    if (flags & Transport::tempoChanged) markSettingsStale();
}

void MiniClone::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    markSettingsStale();
    if (index == LfoSync) notifyObserver(ObserverCode::infoChanged, LfoSpeed);
    if (index == PitchBendUpRange || index == PitchBendDownRange) applyBendRanges();
    // Relies on the envelope parameters lying side by side in the enumeration. The settings are
    // refreshed at once, because the voices would otherwise get the stale ones.
    if (index >= Env1Attack && index <= FltRelease && voices) {
        refreshSettings();
        forEachVoice<Voice>([&](Voice& voice) { voice.updateEnvelope(index, shared.settings); });
    }
}

void MiniClone::applyBendRanges() {
    setBendRanges(stepOf(*this, PitchBendUpRange), stepOf(*this, PitchBendDownRange));
}

void MiniClone::updateSettings() {
    shared.settings = Settings(*this, *context);
    heldNotes.setMode(stepOf(*this, LegatoPriority));
    limitVoices(shared.settings.voiceLimit);
    setMaxVoices(0);  // startNote keeps the limit, because the base would count fading voices too
}

// The voice fades, and is freed when it is silent.
void MiniClone::stealVoice(H3Voice* voice, Declick*) {
    if (voice->state != VoiceState::ended)
        static_cast<Voice*>(voice)->fadeOut(stealSeconds, context->sampleRate);
}

void MiniClone::fadeOutVoice(H3Voice& voice) {
    static_cast<Voice&>(voice).fadeOut(panicSeconds, context->sampleRate);
}

void MiniClone::control(uint8_t controller, uint8_t value) {
    if (controller == Controller::modWheel) setOwnParameter(ModWheelParameter, float(value) / 127.0f);
    if (controller == Controller::resetAllControllers) shared.bendSemitones = 0.0f;
}

MiniClone::Census MiniClone::takeCensus() {
    Census census;
    forEachVoice<Voice>([&](Voice& voice) {
        if (voice.state == VoiceState::ended) return;
        ++census.count;
        // With equal ranks, the voice visited later wins. The last one visited counts as the
        // oldest, so this depends on the list running from new to old.
        if (!census.quietest || voice.rank() <= census.quietest->rank()) census.quietest = &voice;
        census.oldest = &voice;
    });
    return census;
}

bool MiniClone::wantsGlide() const {
    const Glide glide = shared.settings.glide;
    // A frequency of 0 means that there is no earlier note to glide from. Legato has to be tested
    // before the new note joins heldNotes, or the note would find itself held.
    return lastNote.hz > 0.0f && (glide == Glide::All || (glide == Glide::Legato && heldNotes.size() > 0));
}

// When all voices are busy, a gliding note moves one of them instead of stealing it. Null otherwise.
MiniClone::Voice* MiniClone::voiceToRetune() {
    const Census census = takeCensus();
    if (census.count < voiceLimit || !wantsGlide()) return nullptr;
    // With a limit of 4 and four keys held, the oldest voice moves. With three held, the quietest
    // voice moves if it isn't releasing; if it is, null lets startNote steal it.
    if (heldNotes.size() >= voiceLimit) return census.oldest;
    return census.quietest->state > VoiceState::releasing ? census.quietest : nullptr;
}

// Returns whether any voice was held.
bool MiniClone::retuneUnison(const H3Event& note) {
    bool wasHeld = false;
    forEachVoice<Voice>([&](Voice& voice) {
        // Releasing voices don't follow the note. If no other voice is left, noteOn starts a fresh
        // set.
        if (voice.state <= VoiceState::releasing) return;
        wasHeld = true;
        changeNote(voice, note);
    });
    return wasHeld;
}

void MiniClone::noteOn(const H3Event& note) {
    if (shared.settings.isUnison) {
        if (retuneUnison(note)) return;
    } else if (Voice* voice = voiceToRetune()) {
        return changeNote(*voice, note);
    }
    startNote(note);
}

void MiniClone::changeNote(Voice& voice, const H3Event& note) {
    if (!heldNotes.push(note)) return;
    // A releasing voice restarts its envelopes even without retriggering, since it would otherwise
    // fade away on the new note.
    if (shared.settings.retriggers || voice.state == VoiceState::releasing)
        voice.startEnvelopes(shared.settings);
    returnToNote(voice, note);
}

void MiniClone::returnToNote(H3Voice& voice, const H3Event& note) {
    static_cast<Voice&>(voice).glideTo(note, shared.settings);
    // Stores where the voice is heading, not where its glide is now, so a quick next note starts
    // its glide from the full pitch.
    lastNote = static_cast<Voice&>(voice).getDestination(shared.settings);
}

void MiniClone::startNote(const H3Event& note) {
    // Taken before the loop, which pushes the note and overwrites lastNote, so that all unison
    // voices glide from the same earlier note.
    const GlideSource from = wantsGlide() ? lastNote : GlideSource();
    for (const float offset : std::span(unisonOffsets).first(shared.settings.isUnison ? 3 : 1)) {
        // A refusal ends the loop, and the unison voices started so far play on.
        if (!mayStartVoice(voiceTag) || !heldNotes.push(note)) return;
        // Counted anew for each voice, as those just started count too. Stealing comes first, so
        // that the new voice can't be chosen itself.
        if (const Census census = takeCensus(); census.count >= voiceLimit)
            stealVoice(census.quietest, nullptr);
        auto* const voice = startVoice<Voice>(voiceTag);
        if (!voice) return;
        voice->start(note, shared.settings, from, offset);
        lastNote = voice->getDestination(shared.settings);
    }
}

void MiniClone::render(const AudioSlice& slice) {
    constexpr int32_t chunkFrames = 256;
    if (voices) slice.setSounding();
    // The chunks fit the LFO's buffer on the stack: 600 frames become 256, 256 and 88. The LFO is
    // rendered once per chunk, before the voices that read it, and runs on when no voice sounds.
    for (int32_t start = 0; start < slice.frames; start += chunkFrames) {
        const int32_t length = std::min(slice.frames - start, chunkFrames);
        float lfoValues[chunkFrames];
        lfo.render(shared.settings, lfoValues, length);
        forEachVoice<Voice>([&](Voice& voice) {
            if (!voice.render(shared, lfoValues, slice.left() + start, slice.right() + start, length))
                endVoice(&voice);
        });
    }
    applyDeclick(slice);
}

}  // namespace Zel::H3M
