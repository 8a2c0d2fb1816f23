#include "engine/instruments/classic/h3synth/H3Synth.h"

// The events and the rendering of an H3Synth.
namespace Zel::H3M {

namespace P = H3SynthParameter;
using namespace VoiceLaws;
using Voice = H3SynthVoice;

namespace {
constexpr int32_t wheel3Controller = 3;
}

bool H3Synth::play(const H3Event& event) {
    followPatchSettings();
    switch (event.kind()) {
        case EventKind::NoteOn:
            return noteOn(event);
        case EventKind::NoteOff:
            noteOff(event);
            return true;
        case EventKind::PitchBend:
            state.bendWheel = event.bend;
            bendSemitones = wheelSemitones(event);
            patchSemitones = event.fine;
            updatePitch();
            return true;
        case EventKind::Controller:
            control(event.key, float(event.velocity) / 127.0f);
            return true;
        case EventKind::ChannelPressure:
            state.smoothed.targets[H3SynthState::Pressure] = float(event.key) / 127.0f;
            return true;
        case EventKind::PolyPressure:
            forEachVoice<Voice>([&](Voice& voice) {
                if (voice.key == event.key) voice.polyPressure = float(event.velocity) / 127.0f;
            });
            return true;
        default:
            return false;
    }
}

bool H3Synth::noteOn(H3Event note) {
    note.gain *=
        velocityZone.gainAt(note.velocity) * keyZone.gainAt(std::clamp(note.key + note.transpose, 0, 127));
    if (stepOf(P::MidiMute) || note.gain < 0.001f) return false;
    if (!noteStack.push(note) && mono) return false;

    const bool overlaps = noteStack.size() > 1;
    const bool glide = glideMode == GlideOn || (glideMode == GlideLegato && joinsHeldKeys(noteStack.size()));
    if (mono && overlaps && stepOf(P::Legato)) {
        bool plays = false;  // a sample may have ended before its key
        forEachVoice<Voice>([&](Voice& voice) {
            if (voice.state == VoiceState::ended) return;
            voice.retarget(note, glide);
            plays = true;
        });
        if (plays) return true;
    }
    int32_t room = stepOf(P::KeyPoly);  // for voices of this key; 0 never runs out
    forEachVoice<Voice>([&](Voice& voice) {
        if (mono || (voice.key == note.key && --room == 0)) voice.stop();
    });
    beginVoice(note, glide);
    return true;
}

bool H3Synth::isPlaying(int32_t key) const {
    for (const H3Voice* voice = voices; voice; voice = voice->userNext)
        if (voice->key == key && voice->state == VoiceState::playing) return true;
    return false;
}

// A mono voice returns to a key that is still held, unless another voice plays that: after a switch to mono,
// a chord ends key by key.
void H3Synth::noteOff(const H3Event& event) {
    const H3Event* const heldNote = noteStack.removeAndGetCurrent(event.key);
    const bool returns = mono && heldNote && !isPlaying(heldNote->key);
    const bool glide = glideMode != GlideOff;
    bool restartsHeldNote = false;
    for (H3Voice* listed = voices; listed; listed = listed->userNext) {
        Voice& voice = *static_cast<Voice*>(listed);
        if (voice.key != event.key || voice.state <= VoiceState::releasing) continue;
        if (sostenutoDown && sostenutoKeys.test(voice.key)) {
            voice.state = Voice::heldBySostenuto;
        } else if (sustainDown) {
            voice.state = VoiceState::sustained;
        } else if (returns && stepOf(P::Legato)) {
            voice.retarget(*heldNote, glide);
        } else if (returns) {
            voice.stop();
            restartsHeldNote = true;
        } else if (isHardNoteOff(event)) {
            voice.stop();
        } else {
            voice.release(event.velocity);
        }
    }
    // After the walk: the pool may take a voice out of the list for it.
    if (restartsHeldNote) beginVoice(*heldNote, glide);
}

void H3Synth::beginVoice(const H3Event& note, bool glide) {
    Voice* const voice = startVoice(note);
    if (!voice) return;
    voice->begin(note, state, {glide ? &lastNotePitch : nullptr, noteStack.size() == 1, alternate});
    lastNotePitch = voice->getPitchTarget();
    alternate = !alternate;
}

void H3Synth::stealVoice(H3Voice* voice, Declick*) {
    static_cast<Voice*>(voice)->stop();
}

void H3Synth::control(int32_t controller, float value) {
    auto& targets = state.smoothed.targets;
    // clang-format off
    switch (controller) {
        case Controller::modWheel: targets[H3SynthState::ModWheel] = value; break;
        case Controller::breath: state.breath = value; break;
        case wheel3Controller: state.wheel3 = value; break;
        case Controller::foot: state.foot = value; break;
        case Controller::softPedal: state.softPedal = value; break;
        case Controller::sustain: setSustain(value); break;
        case Controller::sostenuto: setSostenuto(value >= 0.5f); break;
        // clang-format on
        case Controller::expression:
            expression = value;
            updateLevel();
            break;
        case Controller::allSoundOff:
            noteStack.clear();
            forEachVoice<Voice>([](Voice& voice) { voice.stop(); });
            break;
        case Controller::allNotesOff:
            noteStack.clear();
            forEachVoice<Voice>([](Voice& voice) { voice.release(Voice::noVelocity); });
            break;
        case Controller::resetAllControllers:
            targets[H3SynthState::ModWheel] = targets[H3SynthState::Pressure] = 0.0f;
            state.bendWheel = bendSemitones = state.softPedal = 0.0f;
            expression = 1.0f;
            setSustain(0.0f);
            setSostenuto(false);
            updateLevel();
            updatePitch();
            break;
    }
}

void H3Synth::setSustain(float value) {
    state.sustain = value;
    sustainDown = value >= 0.5f;
    if (sustainDown) return;
    forEachVoice<Voice>([](Voice& voice) {
        if (voice.state == VoiceState::sustained) voice.release(Voice::noVelocity);
    });
}

void H3Synth::setSostenuto(bool down) {
    if (down == sostenutoDown) return;
    sostenutoDown = down;
    if (!down) sostenutoKeys.clear();
    forEachVoice<Voice>([&](Voice& voice) {
        if (down && voice.state == VoiceState::playing) sostenutoKeys.set(voice.key);
        if (down || voice.state != Voice::heldBySostenuto) return;
        if (sustainDown)
            voice.state = VoiceState::sustained;
        else
            voice.release(Voice::noVelocity);
    });
}

// Rendering

void H3Synth::render(const AudioSlice& slice) {
    followPatchSettings();
    if (slice.played == 0) state.smoothed.step();  // once a block
    lfo3.advanceClock(slice.frames, context->position - context->positionOrigin);
    lfo4.advanceClock(slice.frames, context->position - context->positionOrigin);

    if (voices) slice.setSounding();
    for (H3Voice* next = voices; next;) {
        Voice* group[4];
        size_t size = 0;
        for (; next && int32_t(size) * channels < 4; next = next->userNext)
            group[size++] = static_cast<Voice*>(next);
        renderGroup({group, size}, slice.left(), slice.right(), slice.frames);
    }
    forEachVoice<Voice>([this](Voice& voice) {
        voice.level = voice.isAttacking() ? 1.0f : voice.amp;  // a note that swells isn't stolen for the next
        if (!voice.hasEnded() && !hasSourceEnded(voice)) return;
        declick.add(voice);  // the block may end before the last gain ramp does
        freeVoice(&voice);
    });
    applyDeclick(slice);
}

// Each channel of each voice has a SIMD lane. The block is cut wherever one of the voices has a control
// update.
void H3Synth::renderGroup(std::span<Voice* const> group, float* left, float* right, int32_t frames) {
    const int32_t lanes = int32_t(group.size()) * channels;
    H3SynthLadder ladder;
    for (Voice* voice : group) voice->refresh();
    for (int32_t lane = 0; lane < lanes; ++lane)
        ladder.load(lane, group[size_t(lane / channels)]->ladders[lane % channels]);

    Float4 source[controlPeriod] = {};
    for (int32_t done = 0; done < frames;) {
        int32_t run = std::min(frames - done, controlPeriod);
        for (Voice* voice : group) {
            if (voice->samplesToControl == 0) voice->updateControl();
            run = std::min(run, voice->samplesToControl);
        }
        Float4 leftGain{}, rightGain{}, leftStep{}, rightStep{};
        for (int32_t first = 0; Voice * voice : group) {
            const int32_t last = first + channels - 1;
            if (!voice->isWaiting) renderSource(*voice, {source, size_t(run)}, first);
            ladder.tune(first, voice->tuning);
            ladder.tune(last, voice->tuning);
            leftGain[first] = voice->gain.left;
            leftStep[first] = voice->gainStep.left;
            rightGain[last] = voice->gain.right;
            rightStep[last] = voice->gainStep.right;
            voice->advance(run);
            first += channels;
        }
        for (int32_t i = 0; i < run; ++i, ++done, leftGain += leftStep, rightGain += rightStep) {
            const Float4 filtered = ladder.process(source[i]);
            left[done] += sumOfLanes(filtered * leftGain);
            right[done] += sumOfLanes(filtered * rightGain);
        }
    }

    for (int32_t lane = 0; lane < lanes; ++lane)
        group[size_t(lane / channels)]->ladders[lane % channels] = ladder.save(lane);
    for (Voice* voice : group) {
        voice->lastLeft = voice->ladders[0].stages[3] * voice->gain.left;
        voice->lastRight = voice->ladders[channels - 1].stages[3] * voice->gain.right;
    }
}

}  // namespace Zel::H3M
