/*
 * Turns notes, controllers and parameter changes into the state that the voices of a polysynth
 * read, and adds up those voices. The handlers write to one shared struct, which is passed to the
 * voices when they start, glide or render, so a bend also reaches notes that already sound.
 * Parameter changes mark the settings stale, and updateSettings builds them anew. With a limit of
 * one voice, noteOn reuses the sounding voice; otherwise each note goes through startNote. prepare
 * has to come first, because it sets the context and sizes the rings.
 */
#include "engine/instruments/classic/analogue_poly/AnaloguePoly.h"

#include <cmath>

#include "engine/instruments/classic/analogue_poly/PolyParameters.h"

namespace Zel::H3M {

using namespace Poly;

namespace {

constexpr size_t mostVoices = 10;

// The weight of a voice, as the observer is notified of it.
int32_t voiceTagOf(const Settings& settings) {
    // A plain voice weighs 116, one that is doubled and quad 116 + 25 + 25 = 166.
    return 116 + (settings.doubles ? 25 : 0) + (settings.isQuad ? 25 : 0);
}

}  // namespace

AnaloguePoly::AnaloguePoly(kxDSP_Parent* owner, H3ProcessContext* context)
    : ClassicPolySynth(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
    shared.clocks[1].cycle = 50;  // so that the two LFOs hold different values
}

bool AnaloguePoly::prepare(H3ProcessContext* newContext) {
    Instrument::prepare(newContext);
    releaseVoices();
    // Voices hold spans into this memory, which a resize may move, so releaseVoices goes first. Up
    // to 96 kHz this is 10 * 10000 floats.
    rings.resize(mostVoices * Doubler::ringLength(context->sampleRate));
    shared.context = context;
    shared.modWheel = 0.0f;
    for (LfoClock& clock : shared.clocks) clock = {.cycle = clock.cycle, .drift = {}};
    markSettingsStale();
    applyBendRange();
    return true;
}

bool AnaloguePoly::setProperty(uint32_t code, const void*, int32_t) {
    if (code != moreVoices) return false;
    hasMoreVoices.store(true, std::memory_order_relaxed);
    markSettingsStale();
    return true;
}

bool AnaloguePoly::hasDynamicParameterInfo(int32_t index) const {
    return isDynamic(index);
}

const kxParameterInfo* AnaloguePoly::getParameterInfo(int32_t index) const {
    if (index == Polyphony && hasMoreVoices.load(std::memory_order_relaxed)) return &tenVoicesRow;
    return currentRow(*this, index);
}

void AnaloguePoly::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    markSettingsStale();
    if (index == PitchBendRange) applyBendRange();
    // A change here can alter how another parameter is described, so the observer is told to read
    // that row again. A negative row means that none depends on this one.
    if (const int32_t row = rowThatDependsOn(index); row >= 0) notifyObserver(ObserverCode::infoChanged, row);
}

void AnaloguePoly::applyBendRange() {
    const int32_t semitones = stepOf(*this, PitchBendRange);
    setBendRanges(semitones, semitones);
}

void AnaloguePoly::updateSettings() {
    shared.settings = Settings(*this, context->sampleRate);
    limitVoices(shared.settings.voiceLimit);
}

void AnaloguePoly::notify(uint32_t flags, double value) {
    const bool hasJumpedFar = (flags & Transport::jumped) && std::abs(value) > 1.5;
    if (!(flags & Transport::started) && !hasJumpedFar) return;
    // The clocks below are placed by rate, so the settings must be current first.
    refreshSettings();
    for (size_t i = 0; i < 2; ++i) shared.clocks[i].locate(shared.settings.lfos[i], *context);
    forEachVoice<Voice>([this](Voice& voice) { voice.followSong(shared); });
}

void AnaloguePoly::noteOn(const H3Event& note) {
    auto* const voice = static_cast<Voice*>(voices);
    // startNote puts the note on heldNotes itself, so this path leaves before the push below.
    if (!isMonophonic() || !voice || voice->state == VoiceState::ended) return startNote(note);
    heldNotes.push(note);
    // A releasing voice restarts its envelopes whatever the settings say; only for a held one does
    // returnToNote choose between retrigger and glide.
    if (voice->state == VoiceState::releasing)
        voice->retrigger(note, shared);
    else
        returnToNote(*voice, note);
}

void AnaloguePoly::returnToNote(H3Voice& voice, const H3Event& note) {
    if (shared.settings.retriggers)
        static_cast<Voice&>(voice).retrigger(note, shared);
    else
        static_cast<Voice&>(voice).glideTo(note, shared);
}

void AnaloguePoly::startNote(const H3Event& note) {
    // Looked up before startVoice, or the new voice could be found as its own nearest neighbour.
    const std::optional<float> glideFrom = glideSourceFor(note);
    const int32_t tag = voiceTagOf(shared.settings);
    if (!mayStartVoice(tag)) return;
    heldNotes.push(note);
    if (auto* voice = startVoice<Voice>(tag))
        voice->start(note, shared, glideFrom, shared.settings.doubles ? findFreeRing() : std::span<float>());
}

// With Glide All: the pitch of the voice on the nearest key, or of the one that ended last.
std::optional<float> AnaloguePoly::glideSourceFor(const H3Event& note) {
    // Also forgets the last pitch, so the caller gets no glide.
    if (!shared.settings.glidesAll) return lastEndedPitch = std::nullopt;
    const auto distanceOf = [&](const Voice& voice) {
        return std::abs(voice.key - note.key - note.transpose);
    };
    const Voice* nearest = nullptr;
    forEachVoice<Voice>([&](const Voice& voice) {
        // On a tie the voice visited first stays: for a new key 62, keys 60 and 64 are both 2
        // away.
        if (!nearest || distanceOf(voice) < distanceOf(*nearest)) nearest = &voice;
    });
    return nearest ? nearest->getPitch() : lastEndedPitch;
}

// Voices own nothing and may vanish at any time, so a ring is free when no listed voice has it.
std::span<float> AnaloguePoly::findFreeRing() {
    const size_t length = rings.size() / mostVoices;
    for (size_t i = 0; i < mostVoices; ++i) {
        const std::span<float> ring(rings.data() + i * length, length);
        bool isTaken = false;
        forEachVoice<Voice>([&](const Voice& voice) { isTaken |= voice.getRing() == ring.data(); });
        if (!isTaken) return ring;
    }
    // With every ring taken, the empty span makes the voice play without doubling.
    return {};
}

void AnaloguePoly::bend(const H3Event& event) {
    patchDetune = event.fine;
    shared.bend = event.bendSemitones() * logOfSemitone;
}

void AnaloguePoly::control(uint8_t controller, uint8_t value) {
    if (controller == Controller::modWheel) shared.modWheel = float(value) / 127.0f;
    // Both controllers write the same value, so the later one counts; 64 gives 0.504.
    if (controller == Controller::volume || controller == Controller::expression)
        shared.volume = float(value) / 127.0f;
    if (controller == Controller::resetAllControllers) {
        // Back to the detune of the patch rather than to 0, which would shift the tuning of a
        // detuned patch.
        shared.bend = patchDetune * logOfSemitone;
        shared.volume = 1.0f;
    }
}

void AnaloguePoly::render(const AudioSlice& slice) {
    if (voices) slice.setSounding();
    forEachVoice<Voice>([&](Voice& voice) {
        if (voice.render(shared, slice.left(), slice.right(), slice.frames)) return;
        // Read before endVoice, while the voice is still listed; glideSourceFor uses it when no
        // voice is left.
        lastEndedPitch = voice.getPitch();
        endVoice(&voice);
    });
    applyDeclick(slice, std::exp(-4000.0f * context->inverseSampleRate));
    // The clocks move after the voices, and also in silence, so that a later note finds the phase
    // of a free-running LFO.
    for (size_t i = 0; i < 2; ++i) shared.clocks[i].advance(shared.settings.lfos[i], *context, slice.frames);
}

}  // namespace Zel::H3M
