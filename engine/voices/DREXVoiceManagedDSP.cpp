#include "engine/voices/DREXVoiceManagedDSP.h"

#include <algorithm>

namespace Zel::H3M {

void DREXVoiceManagedDSP::process(float** inputs, float** outputs, int32_t frames, int32_t* flags,
                                  int32_t offset) {
    const double start = context->position;
    int32_t done = 0;
    while (true) {
        const int32_t next = queuedEvents > 0 ? std::min(queued(0).offset, frames) : frames;
        if (next > done) {
            renderVoices(inputs, outputs, next - done, flags, offset + done);
            done = next;
            context->position = start + done * context->beatsPerSample;
        }
        if (next >= frames) break;
        const H3Event event = queued(0).event;
        eventRead = (eventRead + 1) % maxEvents;
        --queuedEvents;
        deliver(event);
    }
    context->position = start;
    context->advance(frames);
    for (int32_t i = 0; i < queuedEvents; ++i) queued(i).offset -= frames;
}

void DREXVoiceManagedDSP::deliver(H3Event event) {
    event.offset = 0;
    const bool outer = handlingQueued;
    handlingQueued = true;
    handleEvent(event);
    handlingQueued = outer;
}

void DREXVoiceManagedDSP::releaseVoices() {
    queuedEvents = queuedMessages = 0;
    freeAllVoices();
    declick = {};
    notifyObserver(ObserverCode::voicesCleared, -1);
}

// When there is none, what ends notes acts at once: too early is better than never.
bool DREXVoiceManagedDSP::makeRoom(const H3Event& event) {
    if (queuedEvents < maxEvents) return true;
    const bool isPedalUp =
        event.kind() == EventKind::Controller && event.key == Controller::sustain && event.velocity < 64;
    if (event.kind() == EventKind::NoteOff)
        dropQueuedNoteOn(event.key);
    else if (!isPedalUp)
        return false;
    deliver(event);
    return false;
}

// A note that nothing would end must not start.
void DREXVoiceManagedDSP::dropQueuedNoteOn(uint8_t key) {
    for (int32_t i = 0; i < queuedEvents; ++i) {
        H3Event& event = queued(i).event;
        if (event.kind() == EventKind::NoteOn && event.key == key) event = {};
    }
}

void DREXVoiceManagedDSP::queueEvent(int32_t offset, const H3Event& event) {
    if (makeRoom(event)) queued(queuedEvents++) = {offset, event};
}

void DREXVoiceManagedDSP::queueEventSorted(int32_t offset, const H3Event& event) {
    if (!makeRoom(event)) return;
    int32_t place = queuedEvents++;
    for (; place > 0 && queued(place - 1).offset > offset; --place) queued(place) = queued(place - 1);
    queued(place) = {offset, event};
}

bool DREXVoiceManagedDSP::hasQueuedNoteOff(int32_t key, int32_t offset) const {
    for (int32_t i = 0; i < queuedEvents; ++i) {
        const H3TimedEvent& timed = queued(i);
        if (timed.event.kind() == EventKind::NoteOff && timed.event.key == key && timed.offset <= offset)
            return true;
    }
    return false;
}

bool DREXVoiceManagedDSP::hasQueuedEventAt(int32_t offset) const {
    for (int32_t i = 0; i < queuedEvents; ++i)
        if (queued(i).offset == offset) return true;
    return false;
}

void DREXVoiceManagedDSP::postVoiceMessage(H3VoiceMessage message, bool reuseNumber) {
    if (!canPostVoiceMessage()) return;
    if (!reuseNumber) message.voice->messageNumber = ++messageCounter;
    message.number = message.voice->messageNumber;
    message.voice->messagePending = true;
    messages[(messageRead + queuedMessages++) % maxMessages] = message;
}

void DREXVoiceManagedDSP::processVoiceMessages(int32_t) {
    while (queuedMessages > 0) {
        const H3VoiceMessage message = messages[messageRead];
        messageRead = (messageRead + 1) % maxMessages;
        --queuedMessages;
        // The voice may have ended and play for another instrument by now.
        if (message.voice->user == this) handleVoiceMessage(message);
    }
}

void DREXVoiceManagedDSP::announce(H3Voice* voice, int32_t tag) {
    voice->serial = nextVoiceSerial();
    voice->tag = tag;
    notifyObserver(ObserverCode::voiceStarted, -1, 0.0f, &tag, sizeof(tag));
}

void DREXVoiceManagedDSP::reportEnd(H3Voice* voice) {
    if (voice->tag != 0) notifyObserver(ObserverCode::voiceEnded, -1, 0.0f, &voice->tag, sizeof(voice->tag));
    voice->tag = 0;
}

void DREXVoiceManagedDSP::endVoice(H3Voice* voice) {
    reportEnd(voice);
    freeVoice(voice);
}

void DREXVoiceManagedDSP::stealVoice(int32_t urgency, bool hard) {
    H3Voice* quietest = nullptr;
    for (H3Voice* voice = voices; voice; voice = voice->userNext)
        if (!quietest || voice->loudness < quietest->loudness) quietest = voice;
    if (!quietest) return;
    if (urgency >= 0 && urgency <= 2) {
        constexpr float thresholds[] = {0.01f, 0.1f, 0.5f};
        if (quietest->loudness > thresholds[urgency]) return;
    }
    if (hard || quietest->messagePending)
        stealReleasingVoice(quietest, nullptr);
    else
        stealVoice(quietest, nullptr);
}

void DREXVoiceManagedDSP::voiceReclaimed(H3Voice* voice, Declick* target) {
    reportEnd(voice);
    H3VoiceUser::voiceReclaimed(voice, target);
}

void DREXVoiceManagedDSP::stealVoice(H3Voice* voice, Declick* target) {
    reportEnd(voice);
    H3VoiceUser::stealVoice(voice, target);
}

void DREXVoiceManagedDSP::stealReleasingVoice(H3Voice* voice, Declick* target) {
    reportEnd(voice);
    H3VoiceUser::stealReleasingVoice(voice, target);
}

}  // namespace Zel::H3M
