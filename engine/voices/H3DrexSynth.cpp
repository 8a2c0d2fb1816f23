// The frame's life cycle, its parameters and its rendering.
#include "engine/voices/H3DrexSynth.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

H3DrexSynth::H3DrexSynth(kxDSP_Parent* owner, H3ProcessContext* context, int32_t voiceTag)
    : H3DREXVoiceManagedInterface(owner, context),
      voiceTag(voiceTag),
      noteQueue([this](const H3NoteOn& note) { dispatchNote(note); }),
      controllerQueue([this](const H3MIDICC& record) { dispatchController(record); }),
      keyPressureQueue([this](const H3KeyPressure& record) { onPolyPressure(record); }),
      aftertouchQueue([this](const H3Aftertouch& record) { onChannelPressure(record); }),
      pitchQueue([this](const H3Pitch& record) { onPitchBend(record); }),
      queues{&noteQueue, &controllerQueue, &keyPressureQueue, &aftertouchQueue, &pitchQueue} {}

void H3DrexSynth::useParameters(std::span<const kxParameterInfo> table,
                                std::initializer_list<int32_t> newButtons) {
    const auto count = int32_t(table.size());
    registerParameters(table.data(), count, count);
    suspension.setParameterCount(count);
    buttons = newButtons;
}

bool H3DrexSynth::prepare(H3ProcessContext* newContext) {
    kxDSP::prepare(newContext);
    dropVoicesAndEvents();
    nextVoiceSerial = eventSerial = 0;
    sustain = false;
    declickCoefficient = std::exp(-4000.0f / context->sampleRate);
    isPrepared = true;
    return true;
}

void H3DrexSynth::releaseVoices() {
    const Suspension::AudioCall call(suspension);
    if (!call.isSuspended()) dropVoicesAndEvents();
}

void H3DrexSynth::dropVoicesAndEvents() {
    notes().reset();
    for (QueueInterface* queue : queues) queue->clear();
    lastController.reset();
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
    if (suspension.isOn()) return;
    suspension.begin();
    onSuspend();
}

void H3DrexSynth::resume() {
    if (!suspension.isOn()) return;
    std::vector<float> saved(size_t(getParameterCount(true)));
    for (size_t index = 0; index < saved.size(); ++index) saved[index] = getParameter(int32_t(index));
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
}

void H3DrexSynth::setParameter(int32_t index, float value) {
    if (index < 0 || index >= getParameterCount(true)) return;
    const Suspension::AudioCall call(suspension);
    if (call.isSuspended()) return suspension.defer(index, value);
    applyDeferredValues();
    setAndApply(index, value);
}

void H3DrexSynth::setAndApply(int32_t index, float value) {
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
    if (isPrepared && owner) owner->setBendRange(direction, semitones);
}

void H3DrexSynth::idle() {
    kxDSP::idle();
    // Only the audio side sets values, so the owner has to post these.
    for (const int32_t button : buttons)
        if (owner && isOn(button)) owner->setChildParameter(this, button, 0.0f);
}

void H3DrexSynth::notify(uint32_t flags, double) {
    const Suspension::AudioCall call(suspension);
    if (call.isSuspended()) return;
    if (flags & Transport::tempoChanged) onTempoChanged();
    if (flags & Transport::started) onTransportStarted();
}

// Rendering

void H3DrexSynth::process(float**, float** outputs, int32_t frames, int32_t* flags, int32_t offset) {
    if (frames <= 0) return;
    const Suspension::AudioCall call(suspension);
    float *left = outputs[0] + offset, *right = outputs[1] + offset;
    if (call.isSuspended()) {
        if (addSuspensionTail(left, right, frames)) *flags &= ~ProcessFlag::outputSilent;
        return;
    }
    applyDeferredValues();
    processVoiceMessages(frames);
    for (int32_t start = 0; start < frames; start += longestSlice) {
        const int32_t count = std::min(frames - start, longestSlice);
        for (float* channel : scratch) std::fill_n(channel, count, 0.0f);
        const bool hasSound = postProcess(scratch[0], scratch[1], count, renderBetweenEvents(count));
        lastOutput[0] = hasSound ? scratch[0][count - 1] : 0.0f;
        lastOutput[1] = hasSound ? scratch[1][count - 1] : 0.0f;
        if (!hasSound) continue;
        for (int32_t i = 0; i < count; ++i) left[start + i] += scratch[0][i];
        for (int32_t i = 0; i < count; ++i) right[start + i] += scratch[1][i];
        *flags &= ~ProcessFlag::outputSilent;
    }
}

bool H3DrexSynth::addSuspensionTail(float* left, float* right, int32_t frames) {
    Declick tail{lastOutput[0] * suspensionDecay, lastOutput[1] * suspensionDecay};
    const bool hasSound = tail.apply(left, right, frames, suspensionDecay);
    lastOutput[0] = tail.left / suspensionDecay;
    lastOutput[1] = tail.right / suspensionDecay;
    return hasSound;
}

// Fills the scratch buffers. A late event is dispatched at once, one at `frames` after the last slice.
bool H3DrexSynth::renderBetweenEvents(int32_t frames) {
    bool hasSound = false;
    for (int32_t position = 0;;) {
        QueueInterface* queue = findEarliestQueue();
        const bool isDue = queue && queue->nextTime() <= frames;
        const int32_t length = (isDue ? queue->nextTime() : frames) - position;
        if (length > 0) {
            float *left = scratch[0] + position, *right = scratch[1] + position;
            hasSound |= renderVoices(left, right, length);
            hasSound |= declick.apply(left, right, length, declickCoefficient);
            position += length;
            samplesSinceNoteOn += length;
        }
        if (!isDue) break;
        queue->dispatchNext();
    }
    for (QueueInterface* queue : queues) queue->shiftTimes(frames);
    return hasSound;
}

bool H3DrexSynth::renderVoices(float* left, float* right, int32_t frames) {
    bool hasSound = false;
    for (H3DrexSynthVoiceBase* voice : notes().active()) {
        if (voice->finished) continue;
        voice->finished = !voice->render(left, right, frames);
        hasSound = true;
    }
    return hasSound;
}

void H3DrexSynth::processVoiceMessages(int32_t) {
    collectFinishedVoices();
    lastController.reset();
}

}  // namespace Zel::H3M
