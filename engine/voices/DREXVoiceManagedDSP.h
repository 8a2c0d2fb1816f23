#pragma once

#include <cstdint>

#include "engine/voices/H3DREXVoiceManagedInterface.h"
#include "engine/voices/H3VoiceUser.h"

namespace Zel::H3M {

// The base of instruments that play from the pool of all patches and report each voice to the observer.
//
// A derived instrument:
// - starts voices with startVoice when mayStartVoice permits, and ends them with endVoice;
// - ends its render with applyDeclick, so that a voice that is cut off fades instead of clicking;
// - calls releaseVoices in its prepare.
class DREXVoiceManagedDSP : public H3DREXVoiceManagedInterface, public H3VoiceUser {
public:
    using H3DREXVoiceManagedInterface::H3DREXVoiceManagedInterface;

    void releaseVoices() override;

    void stealVoice(int32_t urgency, bool hard) override;
    using H3VoiceUser::stealVoice;

    void voiceReclaimed(H3Voice* voice, Declick* target) override;
    void stealReleasingVoice(H3Voice* voice, Declick* target) override;

protected:
    // Null when the pool has none.
    template <class Voice>
    Voice* startVoice(int32_t tag) {
        Voice* voice = allocateVoice<Voice>(0, nullptr);
        if (voice) announce(voice, tag);
        return voice;
    }
    void endVoice(H3Voice* voice);

private:
    void announce(H3Voice* voice, int32_t tag);
    void reportEnd(H3Voice* voice);

    int32_t lastSerial = -1;
};

}  // namespace Zel::H3M
