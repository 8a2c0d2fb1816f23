#pragma once

#include "engine/blocks/reverb/StereoDiffuser.h"

namespace Zel::H3M {

// Diffuses what goes into a tank, so that its tail starts dense. A tank that did this by itself would ring.
template <int channelCount = 2>
class DenseStart {
public:
    void prepare(float sampleRate) {  // message thread; silence
        float seconds = 0.03f;
        for (StereoDiffuser& pair : pairs) {
            pair.prepare(sampleRate);
            pair.setSize(seconds);
            pair.setDensity(0.85f);
            seconds *= 1.17f;  // no two channels alike
        }
    }
    void process(float* const* channels, int32_t frames) {  // audio, in place
        for (int channel = 0; channel < channelCount; ++channel)
            pairs[channel / 2].processSide(channel % 2, channels[channel], frames);
    }

private:
    StereoDiffuser pairs[(channelCount + 1) / 2];
};

}  // namespace Zel::H3M
