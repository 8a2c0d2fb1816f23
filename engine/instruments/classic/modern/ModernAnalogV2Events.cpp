/*
 * Turns events into voices. play sorts them: controllers change the shared performance state,
 * while notes pass through the note stack, which tells whether keys overlap and which held key to
 * return to. Depending on the poly mode and unison, a note then moves the sounding voices or
 * releases some and starts others, each with a free sound from the instrument's fixed set. A
 * released voice stays in the list and fades until rendering finds that it has ended, or until its
 * place is needed.
 */
#include "engine/core/Noise.h"
#include "engine/instruments/classic/modern/ModernAnalogV2.h"

// The events and the voice allocation of a ModernAnalogV2.
namespace Zel::H3M {

using namespace Modern;
namespace P = Modern::Parameter;

namespace {

constexpr int32_t smartUnison = 9;  // the last choice of UnisonVoices; the first is 2 voices

// When each voice of a unison starts, by its index, as a share of the unison delay.
std::array<float, 11> drawDelayShares(float randomness) {
    // Index 0 is for a note without unison and 1 to 10 are the unison voices. The first two of
    // these mark the start and the end of the delay, and later ones fill the gaps.
    std::array shares{0.0f, 0.0f, 1.0f, 0.75f, 0.25f, 0.125f, 0.375f, 0.875f, 0.625f, 0.0625f, 0.1875f};
    if (randomness <= 0.005f) return shares;
    // At random, the two voices of a pair move towards each other's place, and all are stretched.
    const float stretch = 0.75f + 0.5f * whiteNoiseUnipolar();
    std::array drawn = shares;
    // Voices 3 and 5 have 0.75 and 0.125. A draw of 0.4 shifts them by -0.25 to 0.5 and 0.375, so
    // their sum stays the same.
    for (const auto& [a, b] : {std::pair<size_t, size_t>{3, 5}, {4, 6}, {7, 9}, {8, 10}}) {
        const float shift = (shares[b] - shares[a]) * whiteNoiseUnipolar();
        drawn[a] += shift;
        drawn[b] -= shift;
    }
    // Blends the fixed share with the drawn one: 0.75 and a stretched draw of 0.5 give 0.625 at a
    // randomness of 0.5. The first voice stays at 0, but the stretch can take others past 1.
    for (size_t i = 0; i < shares.size(); ++i) shares[i] += (drawn[i] * stretch - shares[i]) * randomness;
    return shares;
}

}  // namespace

bool ModernAnalogV2::play(const H3Event& event) {
    Performance& performance = shared.performance;
    const float value = float(event.velocity) / 127.0f;
    switch (event.kind()) {
        case EventKind::NoteOn:
            return event.key < 128 && noteOn(event);
        case EventKind::NoteOff:
            noteOff(event);
            return true;
        case EventKind::PitchBend:
            // The wheel is kept twice: as a pitch that applies at once, and as a modulation source
            // that render follows block by block.
            performance.bendPitch = wheelSemitones(event) * VoiceLaws::semitone;
            performance.followed.targets[Performance::Bend] = event.bend;
            return true;
        case EventKind::Controller:
            control(event.key & 0x7F, value);
            return true;
        case EventKind::ChannelPressure:
            // This event carries its value in the key field.
            performance.followed.targets[Performance::Pressure] = float(event.key) / 127.0f;
            return true;
        case EventKind::PolyPressure:
            performance.byNumber[event.key & 0x7F] = value;
            return true;
        default:
            return false;
    }
}

void ModernAnalogV2::control(int32_t controller, float value) {
    Performance& performance = shared.performance;
    auto& targets = performance.followed.targets;
    // Each controller is recorded here, whether or not it has a case below.
    performance.byNumber[size_t(controller)] = value;
    // clang-format off
    switch (controller) {
        case Controller::modWheel: targets[Performance::Wheel] = value; break;
        // Squared, so the middle position of 0.5 gives 0.25.
        case Controller::expression: targets[Performance::Expression] = value * value; break;
        case Controller::portamento: performance.controller65 = value; break;
        case Controller::softPedal: targets[Performance::SoftPedal] = value; break;
        // clang-format on
        case Controller::sustain:
            // A value of 64 gives 0.504 and holds the notes; 63 gives 0.496 and lets them go.
            performance.sustainDown = value >= 0.5f;
            forEachVoice<Voice>([&](Voice& voice) {
                if (!performance.sustainDown && voice.state == VoiceState::sustained)
                    releaseVoice(voice, false);
            });
            break;
        case Controller::allSoundOff:
        case Controller::allNotesOff:
            // Emptied along with the voices, so that no later note-off brings back one of these
            // keys.
            noteStack.clear();
            forEachVoice<Voice>(
                [&](Voice& voice) { releaseVoice(voice, controller == Controller::allSoundOff); });
            break;
        case Controller::resetAllControllers:
            targets = {};
            targets[Performance::Expression] = 1.0f;
            performance.bendPitch = 0.0f;
            // Goes through the sustain case above, so voices held only by the pedal are released
            // too.
            control(Controller::sustain, 0.0f);
            control(Controller::sostenuto, 0.0f);
            break;
    }
}

// Notes

bool ModernAnalogV2::noteOn(const H3Event& note) {
    const int32_t polyMode = stepOf(P::PolyMode), glideMode = stepOf(P::GlideMode);
    // A note the stack does not take is dropped in the mono modes, which depend on the stack, but
    // still plays in Poly.
    if (!noteStack.push(note) && polyMode != Poly) return false;
    // The new note is already on the stack, so a size of 2 means one other key is held.
    const bool overlaps = noteStack.size() > 1;
    const bool glides = glideMode == GlideOn ||
                        (glideMode == GlideLegato && joinsHeldKeys(noteStack.size())) ||
                        (glideMode == GlideSeqLegato && shared.performance.sequencerLegato);
    // Counted once for each note, so all voices of a unison share the number.
    ++noteNumber;
    // Legato: the sounding voices move to the new key and none is started.
    if (polyMode == Mono && overlaps) {
        forEachVoice<Voice>([&](Voice& voice) { legatoTo(voice, note, glides); });
        return true;
    }

    const bool unison = isOn(P::Unison);
    int32_t repeats = 0;
    forEachVoice<Voice>([&](Voice& voice) {
        // The mono modes release everything. Poly releases only voices of the same key: all of
        // them with unison, otherwise just the first one found, so an earlier repeat can ring on.
        if (polyMode != Poly || (voice.key == note.key && (unison || repeats++ == 0)))
            releaseVoice(voice, true);
    });
    // The step plus 2 is the number of voices. For the first key the "Smart" choice gives 9 + 2 =
    // 11, which the limit cuts to all the voices there are.
    const int32_t unisonChoice = stepOf(P::UnisonVoices);
    if (!unison)
        startVoices(note, glides, 1, StartKind::Single);
    else if (polyMode == Poly && unisonChoice == smartUnison && overlaps)
        startSmartUnison(note, glides);
    else
        startVoices(note, glides, std::min(unisonChoice + 2, limit),
                    polyMode == Poly ? StartKind::FirstKey : StartKind::Single);
    return true;
}

// A further key takes its share of the voices from those before it.
void ModernAnalogV2::startSmartUnison(const H3Event& note, bool glides) {
    const int32_t keys = noteStack.size();
    // From the fourth key on, a note starts only as many voices as it releases: three with a limit
    // of 10.
    if (keys > 3)
        return startVoices(note, glides, releaseQuietest(std::max(2, limit / 3), true), StartKind::LaterKey);
    // With fewer than two voices for each key, the new key starts none.
    if (limit < 2 * keys) return;
    const int32_t unused = limit - count;
    // With a limit of 10 and all in use, the second key releases 5 voices and starts 5. If 2 are
    // unused, it releases 3 and still starts 5. When the unused ones exceed the share, nothing is
    // released and all of them start.
    startVoices(note, glides, unused + releaseQuietest(limit / keys - unused, keys == 3),
                StartKind::LaterKey);
}

// Returns how many voices it has released.
int32_t ModernAnalogV2::releaseQuietest(int32_t wanted, bool byTurns) {
    Voice* victims[mostVoices];
    int32_t found = 0;
    // Limiting the count to the existing voices ensures that each pass finds a victim. A negative
    // number wanted releases none.
    for (; found < std::min(wanted, count); ++found) {
        float lowest = INFINITY;
        forEachVoice<Voice>([&](Voice& voice) {
            if (std::find(victims, victims + found, &voice) != victims + found) return;
            // Adding 10 to the rank of the last victim's group makes the next one come from
            // another group if it can. When only that group is left, its quietest voice is still
            // taken.
            const bool isSpared = byTurns && found > 0 && voice.startKind == victims[found - 1]->startKind;
            const float rank = voice.rank() + (isSpared ? 10.0f : 0.0f);
            if (rank > lowest) return;
            lowest = rank;
            victims[found] = &voice;
        });
        releaseVoice(*victims[found], true);
    }
    return found;
}

void ModernAnalogV2::noteOff(const H3Event& event) {
    const H3Event* const heldNote = noteStack.removeAndGetCurrent(event.key);
    // returnToHeldNote may change the keys of the voices or the list itself, so the walk ends
    // there.
    for (H3Voice* listed = voices; listed; listed = listed->userNext) {
        Voice& voice = *static_cast<Voice*>(listed);
        if (voice.key != event.key || voice.state <= VoiceState::releasing) continue;
        // The pedal comes first, even in the mono modes: the voice is only marked, and control
        // releases it when the pedal rises.
        if (shared.performance.sustainDown)
            voice.state = VoiceState::sustained;
        else if (heldNote && stepOf(P::PolyMode) != Poly)
            return returnToHeldNote(voice, *heldNote);
        else
            releaseVoice(voice, isHardNoteOff(event));
    }
}

void ModernAnalogV2::returnToHeldNote(Voice& voice, const H3Event& heldNote) {
    const bool glides = stepOf(P::GlideMode) != GlideOff, retriggers = stepOf(P::PolyMode) == MonoRetrigger;
    const bool unison = isOn(P::Unison);
    forEachVoice<Voice>([&](Voice& other) {
        // Without unison only the voice of the released key goes back; with it all voices move
        // together.
        if (!unison && &other != &voice) return;
        if (retriggers)
            releaseVoice(other, true);
        else
            legatoTo(other, heldNote, glides);
    });
    if (!retriggers) return;
    // A retriggered key counts as a new note, while a legato return keeps the former number.
    ++noteNumber;
    startVoices(heldNote, glides, unison ? limit : 1, StartKind::Single);
}

// Voices

void ModernAnalogV2::startVoices(const H3Event& note, bool glides, int32_t wanted, StartKind kind) {
    const bool unison = isOn(P::Unison);
    const auto delayShares = drawDelayShares(unison ? shared.settings.values[P::UniRandDelay] : 0.0f);
    // Restarts still waiting are done now, so the new voices do not start on the old timing of a
    // modulator.
    restartGlobalModulators();
    Voice* last = nullptr;
    // Counts from 1, because index 0 tells the sound that it is not part of a unison.
    for (int32_t number = 1; number <= wanted; ++number) {
        const int32_t unisonIndex = unison ? number : 0;
        last = startVoice(note, glides, unisonIndex, delayShares[size_t(unisonIndex)]);
        if (last) last->startKind = kind;
    }
    // With no voice started, the glide origin and the leading voice stay as they were.
    if (!last) return;
    // The next note glides from this one: from its key or, with the sequencer's slides, from where it is.
    forEachVoice<Voice>([](Voice& voice) { voice.leadsGlide = false; });
    last->leadsGlide = stepOf(P::GlideMode) == GlideSeqLegato;
    if (!last->leadsGlide) shared.glideOrigin = last->sound->glide.getTarget();
}

ModernAnalogV2::Voice* ModernAnalogV2::startVoice(const H3Event& note, bool glides, int32_t unisonIndex,
                                                  float delayShare) {
    // At the limit this frees a voice at once, so there are never more voices than sounds.
    Voice* const voice = allocateVoice<Voice>(0, nullptr);
    if (!voice) return nullptr;
    bool isUsed[mostVoices] = {};
    forEachVoice<Voice>([&](Voice& other) {
        // The new voice is already in the list but has no sound yet, so it marks none as used.
        if (other.sound) isUsed[other.sound - sounds.get()] = true;
    });
    voice->sound = &sounds[size_t(std::ranges::find(isUsed, false) - isUsed)];
    voice->key = note.key;
    // Nothing has been rendered yet, so full level stands in until renderSlice writes the real
    // gain.
    voice->level = 1.0f;

    const auto* previous = static_cast<const Voice*>(voice->userNext);
    // Only the modulation gets the transposed key: 60 with a transposition of 2 and a shift of -12
    // gives 50. The voice keeps 60, which its note-off will look for.
    const Modulation::Note modulated{.key = note.key,
                                     .transposedKey = note.key + note.transpose + stepOf(P::GlobalPitchShift),
                                     .velocity = note.velocity,
                                     .number = noteNumber,
                                     .isOnlyNote = noteStack.size() == 1,
                                     .previous = previous ? &previous->sound->modulation : nullptr};
    voice->sound->start(shared, {modulated, note.fine, glides, unisonIndex, delayShare}, voicePlace(0));
    return voice;
}

void ModernAnalogV2::legatoTo(Voice& voice, const H3Event& note, bool glides) {
    // The interval must be taken before the key is overwritten: from 60 to 64 the glide moves by
    // 4.
    voice.sound->glide.moveBy(shared.settings.values, note.key - voice.key, glides);
    voice.sound->modulation.moveToKey(note.key);
    voice.key = note.key;
    // Also brings back a voice that was held by the pedal or already releasing.
    voice.state = VoiceState::playing;
}

void ModernAnalogV2::releaseVoice(Voice& voice, bool forced) {
    // From here on, noteOff and the sustain pedal pass this voice over.
    voice.state = VoiceState::releasing;
    voice.level = voice.sound->getGain();
    // A short fade must not become a long release.
    if (!voice.sound->modulation.isFadingOut()) voice.sound->modulation.release(forced);
}

// stealVoice takes the voice out of the list, so the loop begins again from the new head until
// none is left.
void ModernAnalogV2::cutAllVoices() {
    while (voices) stealVoice(voices, nullptr);
    noteStack.clear();
}

}  // namespace Zel::H3M
