#pragma once

#include <cstdint>

#include "engine/voices/Instrument.h"

namespace Zel::H3M {

// An instrument whose voices count against the budget of the embedding product, which is notified of every
// start and end and may refuse a start. Audio.
class H3DREXVoiceManagedInterface : public Instrument {
public:
    using Instrument::Instrument;

    // Steals the quietest voice: only a nearly silent one for urgency 0, up
    // to any one from 3 on. hard: at once.
    virtual void stealVoice(int32_t urgency, bool hard) = 0;

    // Asks the observer, which permits nothing unless it says so. tag: weight of the voice.
    bool mayStartVoice(int32_t tag) {
        int32_t reply = 0;
        notifyObserver(ObserverCode::mayVoiceStart, tag, 0.0f, &reply, sizeof(reply));
        return reply == 1;
    }
};

}  // namespace Zel::H3M
