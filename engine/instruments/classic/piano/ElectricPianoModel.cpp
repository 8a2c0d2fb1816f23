/*
 * Drives the piano voices from MIDI events and shapes their sum with a master gain and a tremolo.
 * Each block is rendered into buffers of its own, passes the declick, the gain and the tremolo in
 * that order, and is then added to the slice. Note-offs depend on the pedal: while it is down they
 * only mark voices as sustained, and lifting it releases those. Parameters are read afresh through
 * controls() for each start, release and render, so changes reach sounding voices too.
 */
#include "engine/instruments/classic/piano/ElectricPianoModel.h"

#include <algorithm>
#include <cmath>

#include "engine/instruments/classic/piano/PianoParameters.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

using namespace Piano;

namespace {
constexpr int32_t voiceTag = 22;
}

ElectricPianoModel::ElectricPianoModel(kxDSP_Parent* owner, H3ProcessContext* context)
    : ClassicInstrument(owner, context), tremolo(this, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool ElectricPianoModel::prepare(H3ProcessContext* newContext) {
    Instrument::prepare(newContext);
    releaseVoices();
    pedalDown = false;
    // Sized here so that render needn't allocate; a slice may not be longer than the block size.
    left.resize(size_t(context->blockSize));
    right.resize(left.size());
    // Starts at the target, so the first note isn't faded in.
    masterGain = masterGainTarget();
    tremolo.prepare(context);
    updateTremolo();
    return true;
}

bool ElectricPianoModel::setProperty(uint32_t code, const void*, int32_t) {
    if (code != moreVoices) return false;
    // The switch goes one way: nothing here turns it off again, and the data passed along is
    // ignored.
    hasMoreVoices.store(true, std::memory_order_relaxed);
    return true;
}

bool ElectricPianoModel::hasDynamicParameterInfo(int32_t index) const {
    return index == TremoloDepth || index == TremoloRate;
}

const kxParameterInfo* ElectricPianoModel::getParameterInfo(int32_t index) const {
    // The rows depend on current state, so a caller shouldn't keep the pointer across a change of
    // the property or of TremoloSync.
    if (index == Polyphony && hasMoreVoices.load(std::memory_order_relaxed)) return &extendedPolyphonyRow;
    if (index == TremoloRate && getParameter(TremoloSync) >= 0.5f) return &syncedTremoloRateRow;
    return kxDSP::getParameterInfo(index);
}

void ElectricPianoModel::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    // Relies on the tremolo's parameters standing at the end of the list, from TremoloBypass on.
    if (index >= TremoloBypass) updateTremolo();
    // Switching sync exchanges the row that describes the rate, so observers must read it again.
    if (index == TremoloSync) notifyObserver(ObserverCode::infoChanged, TremoloRate);
}

void ElectricPianoModel::updateTremolo() {
    const bool isBypassed = getParameter(TremoloBypass) > 0.5f;
    // Bypass is a depth of zero; the tremolo still processes every block.
    tremolo.setParameter(VintageTremolo::Depth, isBypassed ? 0.0f : getParameter(TremoloDepth));
    tremolo.setParameter(VintageTremolo::Sync, getParameter(TremoloSync));
    tremolo.setParameter(VintageTremolo::Rate, getParameter(TremoloRate));
    tremolo.setParameter(VintageTremolo::Mode, getParameter(TremoloMode));
}

int32_t ElectricPianoModel::polyphony() const {
    // The row is fetched once, and its identity decides how to read the step. Asking the flag a
    // second time could pair one row's step with the other row's meaning, since another thread may
    // set it in between.
    const kxParameterInfo* row = getParameterInfo(Polyphony);
    const int32_t step = row->type->toStep(getParameter(Polyphony));
    return row == &extendedPolyphonyRow ? extendedVoiceCounts[step] : step;
}

float ElectricPianoModel::masterGainTarget() const {
    // The square makes the lower range finer: 0.5 gives 1.5, and 1 gives 6.
    return 6.0f * getParameter(MasterLevel) * getParameter(MasterLevel);
}

bool ElectricPianoModel::play(const H3Event& event) {
    switch (event.kind()) {
        case EventKind::NoteOn:
            noteOn(event);
            return true;
        case EventKind::NoteOff:
            noteOff(event);
            return true;
        case EventKind::PitchBend:
            bendRatio = ratioOfSemitones(event.bendSemitones());
            return true;
        case EventKind::Controller:
            control(event.key, event.velocity);
            return true;
        default:
            return false;
    }
}

void ElectricPianoModel::noteOn(const H3Event& event) {
    limitVoices(polyphony());
    if (event.key > 127 || !mayStartVoice(voiceTag)) return;
    if (auto* voice = startVoice<Voice>(voiceTag)) voice->start(event, controls());
}

void ElectricPianoModel::noteOff(const H3Event& event) {
    forEachVoice<Voice>([&](Voice& voice) {
        // Relies on the order of the VoiceState values: those up to releasing are already on their
        // way out.
        if (voice.state <= VoiceState::releasing || !addresses(event, voice)) return;
        if (pedalDown)
            voice.state = VoiceState::sustained;
        else
            voice.release(controls());
    });
}

void ElectricPianoModel::control(uint8_t controller, uint8_t value) {
    switch (controller) {
        case Controller::modWheel:
            // The wheel moves the parameter itself, so the depth stays where it was left, even
            // after a controller reset.
            return setOwnParameter(TremoloDepth, float(value) / 127.0f);
        case Controller::volume:
        case Controller::expression:
            // Both controllers write the same value, so the later one wins and they don't
            // multiply.
            volume = float(value) / 127.0f;
            return;
        case Controller::sustain:
            return setPedal(value > 63);
        case Controller::resetAllControllers:
            volume = bendRatio = 1.0f;
            return setPedal(false);
        case Controller::allNotesOff:
            // Releases sustained voices as well, whatever the pedal, whose state is left alone.
            return forEachVoice<Voice>([this](Voice& voice) { voice.release(controls()); });
        default:
            return;
    }
}

void ElectricPianoModel::setPedal(bool down) {
    pedalDown = down;
    if (down) return;
    forEachVoice<Voice>([this](Voice& voice) {
        // Keys still held are in another state and go on sounding.
        if (voice.state == VoiceState::sustained) voice.release(controls());
    });
}

void ElectricPianoModel::applyMasterGain(int32_t frames) {
    // Covers about 63 % of the remaining distance every 5 ms; at 48 kHz the factor is 1 / 240.
    const float target = masterGainTarget(), smoothing = 1.0f / (0.005f * context->sampleRate);
    // Snaps to the target once close, which ends an approach that would otherwise drag on in ever
    // smaller steps.
    float gain = std::abs(target - masterGain) < 1e-5f ? target : masterGain;
    for (size_t i = 0; i < size_t(frames); ++i) {
        gain += (target - gain) * smoothing;
        left[i] *= gain;
        right[i] *= gain;
    }
    masterGain = gain;
}

void ElectricPianoModel::render(const AudioSlice& slice) {
    const int32_t frames = slice.frames;
    // Repeated here because the polyphony setting can fall without a new note.
    limitVoices(polyphony());
    std::fill_n(left.begin(), frames, 0.0f);
    std::fill_n(right.begin(), frames, 0.0f);
    float* own[] = {left.data(), right.data()};
    // Read before the loop, since voices that end in this block may still have sounded in it.
    bool sounds = voices != nullptr;
    forEachVoice<Voice>([&](Voice& voice) {
        if (!voice.render(controls(), own[0], own[1], frames)) endVoice(&voice);
    });
    // At 48 kHz the factor is about 0.92. The declick comes before the gain and the tremolo, so
    // its remainder is shaped like the voices it belongs to.
    sounds |= declick.apply(own[0], own[1], frames, std::exp(-4000.0f * context->inverseSampleRate));
    applyMasterGain(frames);

    int32_t ownFlags = sounds ? 0 : ProcessFlag::inputSilent;
    // Runs in place and also on silent input; the flags tell it which it is.
    tremolo.process(own, own, frames, &ownFlags, 0);
    // Leaves the slice's samples and flags as the parts before it set them.
    if (ownFlags & ProcessFlag::outputSilent) return;
    for (int32_t i = 0; i < frames; ++i) {
        slice.left()[i] += own[0][i];
        slice.right()[i] += own[1][i];
    }
    *slice.flags &= ~(ProcessFlag::inputSilent | ProcessFlag::outputSilent);
}

}  // namespace Zel::H3M
