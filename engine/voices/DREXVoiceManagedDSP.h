#pragma once

#include <cstdint>

#include "engine/voices/H3DREXVoiceManagedInterface.h"
#include "engine/voices/H3VoiceUser.h"

namespace Zel::H3M {

// What event handling asks of a voice; the instrument carries it out in handleVoiceMessage.
struct H3VoiceMessage {
    int32_t number = 0;  // the voice's messageNumber has moved on when the message is outdated
    H3Voice* voice = nullptr;
    int32_t code = 0;  // the instrument's own
    H3Event event = {};
    int32_t offset = 0;  // further arguments, as the instrument likes
    float values[5] = {};
};

// The base of polyphonic instruments. Events take effect at their sample, voices change at defined points,
// and a voice that is cut off fades instead of clicking.
//
// A derived instrument:
// - hands events with a positive offset to queueEvent in its handleEvent; at their sample they come back;
// - begins renderVoices with processVoiceMessages, and ends it with applyDeclick;
// - starts voices with startVoice when mayStartVoice permits, and ends them with endVoice;
// - calls releaseVoices in its prepare.
class DREXVoiceManagedDSP : public H3DREXVoiceManagedInterface, public H3VoiceUser {
public:
    using H3DREXVoiceManagedInterface::H3DREXVoiceManagedInterface;

    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override;
    void releaseVoices() override;

    void stealVoice(int32_t urgency, bool hard) override;
    void processVoiceMessages(int32_t frames) override;

    void voiceReclaimed(H3Voice* voice, Declick* target) override;
    void stealVoice(H3Voice* voice, Declick* target) override;
    void stealReleasingVoice(H3Voice* voice, Declick* target) override;

protected:
    // Adds all voices to the outputs; called for the frames between two events.
    virtual void renderVoices(float** inputs, float** outputs, int32_t frames, int32_t* flags,
                              int32_t offset) = 0;
    virtual void handleVoiceMessage(const H3VoiceMessage& message) {}

    // For events that come in order of time. With 100 waiting an event is lost, except
    // what ends notes, which acts at once.
    void queueEvent(int32_t offset, const H3Event& event);
    // For events of any order; those of the same offset keep theirs.
    void queueEventSorted(int32_t offset, const H3Event& event);
    bool hasQueuedNoteOff(int32_t key, int32_t offset) const;  // at the offset or before
    bool hasQueuedEventAt(int32_t offset) const;
    // Whether handleEvent is called with an event whose time has come.
    bool isHandlingQueued() const { return handlingQueued; }

    bool canPostVoiceMessage() const { return queuedMessages < maxMessages; }
    // Ignored when 64 are waiting. reuseNumber: earlier messages for the voice stay valid.
    void postVoiceMessage(H3VoiceMessage message, bool reuseNumber);

    // Null when the pool has none.
    template <class Voice>
    Voice* startVoice(int32_t tag) {
        Voice* voice = allocateVoice<Voice>(0, nullptr);
        if (voice) announce(voice, tag);
        return voice;
    }
    void endVoice(H3Voice* voice);
    int32_t nextVoiceSerial() { return serialCounter = (serialCounter + 1) % 64; }

private:
    struct H3TimedEvent {
        int32_t offset = 0;  // from the start of the current block
        H3Event event;
    };
    static constexpr int32_t maxEvents = 100;
    static constexpr int32_t maxMessages = 64;

    H3TimedEvent& queued(int32_t index) { return events[(eventRead + index) % maxEvents]; }
    const H3TimedEvent& queued(int32_t index) const { return events[(eventRead + index) % maxEvents]; }
    bool makeRoom(const H3Event& event);
    void dropQueuedNoteOn(uint8_t key);
    void deliver(H3Event event);
    void announce(H3Voice* voice, int32_t tag);
    void reportEnd(H3Voice* voice);

    H3TimedEvent events[maxEvents];
    int32_t queuedEvents = 0;
    int32_t eventRead = 0;
    bool handlingQueued = false;

    H3VoiceMessage messages[maxMessages];
    int32_t queuedMessages = 0;
    int32_t messageRead = 0;
    int32_t messageCounter = 0;
    int32_t serialCounter = -1;
};

}  // namespace Zel::H3M
