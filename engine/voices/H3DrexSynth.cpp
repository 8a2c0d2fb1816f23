// The frame's life cycle, its parameters and its rendering.
#include "engine/voices/H3DrexSynth.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Zel::H3M {

H3DrexSynth::H3DrexSynth(kxDSP_Parent* owner, H3ProcessContext* context, int32_t voiceTag)
    : H3DREXVoiceManagedInterface(owner, context), voiceTag(voiceTag) {}

void H3DrexSynth::useParameters(std::span<const kxParameterInfo> table,
                                std::initializer_list<int32_t> newButtons) {
    const auto count = int32_t(table.size());
    registerParameters(table.data(), count, count);
    // Sized like the table, because setParameter defers values by the same index.
    suspension.setParameterCount(count);
    buttons = newButtons;
}

// The sample rate is read from the member context, since resume passes null here.
bool H3DrexSynth::prepare(H3ProcessContext* newContext) {
    Instrument::prepare(newContext);
    dropVoices();
    nextVoiceSerial = samplesSinceNoteOn = 0;
    sustain = false;
    // The factor follows the sample rate, so the fade lasts equally long at any rate: at 48000 Hz
    // it is exp(-1/12), about 0.92 per sample.
    declickCoefficient = std::exp(-4000.0f / context->sampleRate);
    isPrepared = true;
    return true;
}

// Does nothing while suspended. For that reason prepare calls dropVoices itself: resume runs it
// with the suspension still on.
void H3DrexSynth::releaseVoices() {
    const Suspension::AudioCall call(suspension);
    if (call.isSuspended()) return;
    Instrument::releaseVoices();
    dropVoices();
}

void H3DrexSynth::dropVoices() {
    notes().reset();
    noteStack.clear();
    declick = {};
    notifyObserver(ObserverCode::voicesCleared, -1);
}

// Parameters

bool H3DrexSynth::setProperty(uint32_t code, const void* data, int32_t size) {
    switch (code) {
        case Property::suspend:
            suspend();
            return true;
        case Property::resume:
            resume();
            return true;
        case Property::loadBegins:
        case Property::loadEnds:
            isLoadingDocument = code == Property::loadBegins;
            return true;
        default:
            return kxDSP::setProperty(code, data, size);
    }
}

void H3DrexSynth::suspend() {
    // A repeated suspend is ignored, so onSuspend runs once per suspension.
    if (suspension.isOn()) return;
    suspension.begin();
    onSuspend();
}

// Merges the stored values with those deferred since suspend, lets the instrument change them, and
// only then stores them. prepare comes after that because it applies what is stored. The
// suspension ends last, so audio calls stay out until everything is in place.
void H3DrexSynth::resume() {
    if (!suspension.isOn()) return;
    std::vector<float> saved(size_t(getParameterCount(true)));
    for (size_t index = 0; index < saved.size(); ++index) saved[index] = getParameter(int32_t(index));
    // Deferred values are newer than the stored ones and replace them. The index needs no check
    // here, since setParameter has made it.
    suspension.takeDeferred([&](int32_t index, float value) { saved[size_t(index)] = value; });
    onRestoreParameters(saved);
    for (size_t index = 0; index < saved.size(); ++index) storeParameter(int32_t(index), saved[index]);
    prepare(nullptr);
    onResume();
    suspension.end();
}

// Values that were deferred while `resume` was already at work.
void H3DrexSynth::applyDeferredValues() {
    suspension.takeDeferred([this](int32_t index, float value) { setAndApply(index, value); });
    // A range of -1 means that none is waiting; the exchange marks it as passed on.
    for (const BendDirection direction : {BendDirection::Up, BendDirection::Down})
        if (int32_t& range = deferredBendRanges[int(direction)]; range >= 0)
            owner->setBendRange(direction, std::exchange(range, -1));
}

void H3DrexSynth::setParameter(int32_t index, float value) {
    if (index < 0 || index >= getParameterCount(true)) return;
    const Suspension::AudioCall call(suspension);
    if (call.isSuspended()) return suspension.defer(index, value);
    // Older deferred values go first, or they would later overwrite this newer one.
    applyDeferredValues();
    setAndApply(index, value);
}

void H3DrexSynth::setAndApply(int32_t index, float value) {
    // The old state must be read before the base stores the new value. A change from 0.2 to 0.8
    // calls onSwitch, one from 0.6 to 0.9 doesn't.
    const bool wasOn = isOn(index), on = value > 0.5f;
    kxDSP::setParameter(index, value);
    applyParameter(index, value);
    const bool isEdit = isPrepared && !isApplyingAll && !isLoadingDocument;
    if (isEdit && on != wasOn) onSwitch(index, on);
}

void H3DrexSynth::applyAllParameters() {
    isApplyingAll = true;
    for (int32_t index = 0; index < getParameterCount(true); ++index) setAndApply(index, getParameter(index));
    isApplyingAll = false;
}

void H3DrexSynth::passBendRange(BendDirection direction, int32_t semitones) {
    if (!isPrepared || !owner) return;
    if (suspension.isOn())
        deferredBendRanges[int(direction)] = semitones;
    else
        owner->setBendRange(direction, semitones);
}

void H3DrexSynth::idle() {
    kxDSP::idle();
    // The reset goes through the owner instead of straight to setParameter, which is for the audio
    // thread.
    for (const int32_t button : buttons)
        if (owner && isOn(button)) owner->postChildParameter(this, button, 0.0f);
}

void H3DrexSynth::notify(uint32_t flags, double) {
    const Suspension::AudioCall call(suspension);
    // Tempo changes and starts during a suspension are dropped, not deferred.
    if (call.isSuspended()) return;
    if (flags & Transport::tempoChanged) onTempoChanged();
    if (flags & Transport::started) onTransportStarted();
}

// Rendering

void H3DrexSynth::process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) {
    const Suspension::AudioCall call(suspension);
    if (call.isSuspended()) {
        if (addSuspensionTail(outputs[0] + offset, outputs[1] + offset, frames))
            *flags &= ~ProcessFlag::outputSilent;
        return;
    }
    applyDeferredValues();
    Instrument::process(inputs, outputs, frames, flags, offset);
}

// Goes on from the last sample put out, one decay step lower: after 1.0 come 0.89, 0.7921 and so
// on. Dividing by the decay afterwards turns the next value back into the last one, so the
// following block continues the same curve.
bool H3DrexSynth::addSuspensionTail(float* left, float* right, int32_t frames) {
    Declick tail{lastOutput[0] * suspensionDecay, lastOutput[1] * suspensionDecay};
    const bool hasSound = tail.apply(left, right, frames, suspensionDecay);
    lastOutput[0] = tail.left / suspensionDecay;
    lastOutput[1] = tail.right / suspensionDecay;
    return hasSound;
}

void H3DrexSynth::render(const AudioSlice& slice) {
    // A slice of 600 frames becomes chunks of 256, 256 and 88, because scratch holds no more than
    // longestSlice.
    for (int32_t done = 0; done < slice.frames; done += longestSlice)
        renderChunk(slice.part(done, std::min(slice.frames - done, longestSlice)));
    collectFinishedVoices();
}

void H3DrexSynth::renderChunk(const AudioSlice& slice) {
    float *const left = scratch[0], *const right = scratch[1];
    std::fill_n(left, slice.frames, 0.0f);
    std::fill_n(right, slice.frames, 0.0f);
    bool hasSound = renderVoices(left, right, slice.frames);
    // With |= the declick runs even when voices sound; a short-circuiting || would skip it then.
    hasSound |= declick.apply(left, right, slice.frames, declickCoefficient);
    hasSound = postProcess(left, right, slice.frames, hasSound);
    samplesSinceNoteOn += slice.frames;
    // Once rendered, a voice has been heard, so the next mono legato key continues it instead of
    // starting it anew.
    hasFreshVoice = false;
    // Kept for addSuspensionTail. After silence it is zero, and a suspension then adds no tail.
    lastOutput[0] = hasSound ? left[slice.frames - 1] : 0.0f;
    lastOutput[1] = hasSound ? right[slice.frames - 1] : 0.0f;
    if (!hasSound) return;
    for (int32_t i = 0; i < slice.frames; ++i) slice.left()[i] += left[i];
    for (int32_t i = 0; i < slice.frames; ++i) slice.right()[i] += right[i];
    slice.setSounding();
}

void H3DrexSynth::setVolume(float gain) {
    volume.set(gain);
    // With no voice sounding there is nothing to click, so the new level holds at once.
    if (!hasActiveVoices()) volume.snap();
}

void H3DrexSynth::applyVolume(float* left, float* right, int32_t frames, bool hasSound) {
    constexpr float seconds = 0.005f, closeEnough = 1e-5f;
    if (!hasSound) return volume.snap();
    // At 48000 Hz this is 1/240 per sample. The limit of 1 matters only for rates below 200 Hz.
    const float coefficient = std::min(context->inverseSampleRate / seconds, 1.0f);
    const bool moves = std::abs(volume.getTarget() - volume.get()) > closeEnough;
    if (!moves) volume.snap();
    for (int32_t i = 0; i < frames; ++i) {
        const float gain = moves ? volume.approach(coefficient) : volume.get();
        left[i] *= gain;
        right[i] *= gain;
    }
}

bool H3DrexSynth::renderVoices(float* left, float* right, int32_t frames) {
    bool hasSound = false;
    for (H3DrexSynthVoiceBase* voice : notes().active()) {
        if (voice->finished) continue;
        // A voice that finishes here still counts as sound for this chunk. It stays in the active
        // list until collectFinishedVoices runs after the last chunk, so the list doesn't change
        // under this loop.
        voice->finished = !voice->render(left, right, frames);
        hasSound = true;
    }
    return hasSound;
}

}  // namespace Zel::H3M
