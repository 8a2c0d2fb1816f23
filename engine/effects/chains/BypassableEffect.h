#pragma once

#include "engine/core/kxDSP.h"

namespace Zel::H3M {

// An effect inside a larger one, which fades in and out within 20 ms when it is switched. While it is off it
// costs nothing, and it starts from a cleared state the next time.
class BypassableEffect {
public:
    explicit BypassableEffect(kxDSP& effect) : effect(effect) {}

    // Ends a fade at once. Message thread, audio stopped.
    void prepare(H3ProcessContext* context, float sampleRate);

    // Audio.
    void setOn(bool on) { target = on ? 1.0f : 0.0f; }
    // Two channels, in place. Takes whether they are silent, and returns whether they are from now on.
    bool process(float** channels, int32_t frames, int32_t offset, bool isSilent);
    void rest(int32_t frames);  // in place of process, when nothing has sounded for a while

    kxDSP& effect;

private:
    bool playEffect(float** channels, int32_t frames, int32_t offset, bool isSilent);
    void fade(float** channels, int32_t frames, int32_t offset, bool isSilent);

    float target = 0.0f;    // 0 off, 1 on
    float position = 0.0f;  // ramps towards it
    float step = 1.0f;
};

}  // namespace Zel::H3M
