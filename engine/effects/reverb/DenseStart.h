#pragma once

#include "engine/blocks/reverb/StereoDiffuser.h"

namespace Zel::H3M {

// Diffuses what goes into a tank, so that its tail starts dense. A tank that did this by itself would ring.
class DenseStart {
public:
    void prepare(float sampleRate) {  // message thread; silence
        diffuser.prepare(sampleRate);
        diffuser.setSize(0.03f);
        diffuser.setDensity(0.85f);
        diffuser.settle();
    }
    void process(float* const* channels, int32_t frames) {  // audio, in place
        diffuser.processRun(channels, frames);
    }

private:
    StereoDiffuser diffuser;
};

}  // namespace Zel::H3M
