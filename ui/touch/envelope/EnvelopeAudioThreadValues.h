#pragma once

#include "plugin/threads/AudioThreadForwardingPropertyValueConnector.h"

namespace Zel {

// The values of an envelope that runs on the audio thread and has no data model.
struct EnvelopeAudioThreadValues {
    using Connector = AudioThreadForwardingPropertyValueConnector<float>;

    Connector attack, attackShape, decay, decayShape, sustain, release, releaseShape, hold;
};

}  // namespace Zel
