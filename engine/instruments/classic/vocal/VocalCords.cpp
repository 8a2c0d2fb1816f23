/*
 * Turns MIDI events into sung voices and keeps the settings that they share. updateSettings()
 * converts the parameters, while bend and pressure are written straight into the settings by
 * play(), and the voices read them as they run. In mono mode heldNotes remembers the keys that are
 * down, so that one voice can move between them; the pedal turns a note-off into a sustained state
 * that setPedal() ends later.
 */
#include "engine/instruments/classic/vocal/VocalCords.h"

#include <cmath>

#include "engine/blocks/filters/OnePole.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

namespace {

enum Parameter : int32_t {
    Mono,
    Octave,
    Scoop,
    Jitter,
    VibRate,
    VibDepth,
    VibAT,
    Bright,
    KeyBright,
    VelBright,
    VelLevel,
    Breath,
    Buzz,
    Nose,
    Body,
    parameterCount
};

using SharedTypes::biPercent;
using SharedTypes::percent;
const kxParameterTypeString modeType{"Poly|Mono"};
const kxParameterTypeInt octaveType{-2, 2, "%+d"};
const kxParameterTypeExp vibratoRateType{2.75f, 11.0f, "Hz"};

const kxParameterInfo parameters[parameterCount] = {
    {Mono, "Mono", 0, 0.0f, "Mode", &modeType},
    {Octave, "Octave", 0, 0.5f, "Octave", &octaveType},
    {Scoop, "Scoop", 0, 0.5f, "Pitch Scoop", &percent},
    {Jitter, "Jitter", 0, 0.5f, "Pitch Jitter", &percent},
    {VibRate, "VibRate", 0, 0.5f, "Vib Rate", &vibratoRateType},
    {VibDepth, "VibDepth", 0, 0.2f, "Vib Depth", &percent},
    {VibAT, "VibAT", 0, 0.4f, "AT>Vib", &percent},
    {Bright, "Bright", 0, 0.5f, "Bright", &percent},
    {KeyBright, "KeyBright", 0, 0.5f, "Key>Bright", &biPercent},
    {VelBright, "VelBright", 0, 1.0f, "Vel>Bright", &percent},
    {VelLevel, "VelLevel", 0, 0.25f, "Vel>Level", &percent},
    {Breath, "Breath", 0, 0.5f, "Breath", &percent},
    {Buzz, "Buzz", 0, 0.5f, "Buzz", &percent},
    {Nose, "Nose", 0, 0.5f, "Nose", &biPercent},
    {Body, "Body", 0, 0.5f, "Body", &biPercent},
};

}  // namespace

VocalCords::VocalCords(kxDSP_Parent* owner, H3ProcessContext* context) : Instrument(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
    if (H3Patch* patch = H3Patch::fromOwner(owner)) setPatch(&patch->getVoices());
}

bool VocalCords::prepare(H3ProcessContext* newContext) {
    Instrument::prepare(newContext);
    freeAllVoices();
    declick = {};
    heldNotes.clear();
    pedalDown = false;
    settings = {};
    // updateSettings() reads the rate from here, so it has to be set first.
    settings.inverseSampleRate = context->inverseSampleRate;
    updateSettings();
    return true;
}

void VocalCords::releaseVoices() {
    Instrument::releaseVoices();
    freeAllVoices();
}

void VocalCords::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    markSettingsStale();
}

void VocalCords::updateSettings() {
    const auto squared = [this](Parameter index) { return getParameter(index) * getParameter(index); };
    const float inverseRate = settings.inverseSampleRate;
    const float vibratoHz = vibratoRateType.toPlain(getParameter(VibRate));
    // A voice that finds a different count from the one it last saw works out its brightness
    // again.
    ++settings.changes;
    settings.octave = octaveType.toStep(getParameter(Octave));
    // At most about half a semitone down. A note starts two such steps below its pitch, and falls
    // by one on release.
    settings.scoop = std::exp(-0.03f * getParameter(Scoop));
    settings.jitter = 0.7f * squared(Jitter) * getParameter(Jitter);
    settings.vibratoStep = vibratoHz * 6.2831855f * VocalCordsSettings::tickSamples * inverseRate;
    settings.vibratoDepth = 0.06f * squared(VibDepth);
    settings.pressureVibratoDepth = 0.06f * squared(VibAT);
    settings.bright = 2.0f * getParameter(Bright);
    // The voice multiplies its cutoff by the note's frequency, so 0, at the top setting, lets it
    // follow the key. The middle setting gives -0.0578 per semitone, which cancels this and holds
    // the cutoff still across the keys, as long as the voice's lower limit isn't reached.
    settings.keyToBright = (getParameter(KeyBright) - 1.0f) * 0.1155f;
    settings.velocityToBright = 3.0f * getParameter(VelBright);
    settings.velocityToLevel = 1.3f * getParameter(VelLevel) - 0.3f;
    // The added 1e-6 leaves a trace of noise in the filters when the parameter is 0.
    settings.breath = 0.06f * squared(Breath) + 1e-6f;
    settings.buzz = 0.12f * squared(Buzz) + 1e-6f;
    settings.nose = 0.7f * getParameter(Nose) - 0.5f;
    // From about 600 Hz down to 67 Hz as Body rises. The voice loses what lies below, so a higher
    // Body keeps more of the lows.
    settings.bodyCoefficient = onePoleCoefficient(std::exp(6.4f - 2.2f * getParameter(Body)) * inverseRate);
}

bool VocalCords::isMono() const {
    return getParameter(Mono) > 0.5f;
}

bool VocalCords::play(const H3Event& event) {
    switch (event.kind()) {
        case EventKind::NoteOn:
            noteOn(event);
            return true;
        case EventKind::NoteOff:
            noteOff(event);
            return true;
        case EventKind::PitchBend:
            settings.bendRatio = ratioOfSemitones(event.bendSemitones());
            return true;
        case EventKind::Controller:
            control(event.key, event.velocity);
            return true;
        case EventKind::ChannelPressure:
            // Channel pressure has a single data byte, which arrives in the place of the key.
            settings.pressure = float(event.key) / 127.0f;
            return true;
        default:
            return false;
    }
}

void VocalCords::noteOn(const H3Event& event) {
    if (isMono()) {
        heldNotes.push(event);
        // A voice that sounds, even one that is fading, takes the new pitch without starting
        // again.
        if (voices) return static_cast<VocalCordsVoice*>(voices)->retune(event, settings);
    }
    // Counted after the push, so 1 means that no other key is held. Such a note rises with a time
    // constant of 0.5 ms instead of 10 ms.
    const bool beginsSolo = isMono() && heldNotes.size() == 1;
    if (auto* voice = allocateVoice<VocalCordsVoice>(0, nullptr))
        voice->start(event, settings, beginsSolo ? 2000.0f : 100.0f);
}

void VocalCords::noteOff(const H3Event& event) {
    // Comes before the voices and applies in poly mode too, so that the key leaves the stack in
    // each case. In mono mode, with C held and E sounding, letting go of E returns to C, while
    // letting go of C changes nothing that is heard.
    const H3Event* const stillHeld = heldNotes.removeAndGetCurrent(event.key);
    forEachVoice<VocalCordsVoice>([&](VocalCordsVoice& voice) {
        if (voice.key != event.key) return;
        // Tested before the pedal, so a hard note-off ends even a sustained note.
        if (isHardNoteOff(event)) return voice.releaseQuickly(settings);
        if (voice.state == VoiceState::releasing) return;
        if (pedalDown)
            voice.state = VoiceState::sustained;
        else if (isMono() && stillHeld)
            voice.retune(*stillHeld, settings);
        else
            voice.release(settings);
    });
}

void VocalCords::control(uint8_t controller, uint8_t value) {
    switch (controller) {
        case Controller::sustain:
            return setPedal(value > 63);
        case Controller::allSoundOff:
        case Controller::allNotesOff:
            // Otherwise a later note-off could bring back a note from before this message.
            heldNotes.clear();
            return forEachVoice<VocalCordsVoice>([this](auto& voice) { voice.releaseQuickly(settings); });
        case Controller::resetAllControllers:
            settings.pressure = 0.0f;
            return setPedal(false);
        default:
            return;
    }
}

void VocalCords::setPedal(bool down) {
    pedalDown = down;
    if (down) return;
    forEachVoice<VocalCordsVoice>([this](VocalCordsVoice& voice) {
        // Voices whose keys are still down are in the playing state, and sound on.
        if (voice.state == VoiceState::sustained) voice.releaseQuickly(settings);
    });
}

void VocalCords::render(const AudioSlice& slice) {
    if (voices) slice.setSounding();
    forEachVoice<VocalCordsVoice>([&](VocalCordsVoice& voice) {
        if (!voice.render(settings, slice.left(), slice.right(), slice.frames)) freeVoice(&voice);
    });
    applyDeclick(slice);
}

}  // namespace Zel::H3M
