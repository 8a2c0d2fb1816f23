#pragma once

#include "engine/instruments/classic/mini/MiniSettings.h"
#include "engine/instruments/common/LfoCycle.h"

namespace Zel::H3M {

// The one LFO that all voices of MiniClone share. Audio thread.
class MiniCloneLfo {
public:
    void render(const Mini::Settings& settings, float* out, int32_t frames);

private:
    enum Shape : int32_t { RampUp, RampDown, Triangle, Sine, Square, Random, SmoothRandom, FirstSteps };

    float valueAt(float phase) const;  // 0 to 1

    LfoCycle cycle;
    int32_t shape = Sine;
};

}  // namespace Zel::H3M
