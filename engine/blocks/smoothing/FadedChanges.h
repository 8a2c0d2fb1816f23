#pragma once

#include "engine/blocks/smoothing/ChangeRamp.h"

namespace Zel::H3M {

// For settings that would click if they changed while a block sounds: it fades out, applies all changes made
// by then at the end of a block, and fades back in, about 20 ms each way.
class FadedChanges {
public:
    explicit FadedChanges(float quietest) : quietest(quietest) {}

    // Stops a fade. Changes act at once until setDeferred(true).
    void reset(float sampleRate) {
        ramp.setSampleRate(sampleRate);
        ramp.finish();
        changes = {};
        fading = fadingOut = false;
    }
    void setDeferred(bool on) { changes.setDeferred(on); }

    // Called for each change. False: the owner applies it, with all others still waiting, at once.
    bool postpone() {
        changes.note();
        if (!changes.isDeferred()) changes.take();
        return changes.isPending();
    }

    bool isFading() const { return fading; }
    float nextGain() { return fading ? ramp.next() * slope + offset : 1.0f; }
    void mute() { offset = slope = 0.0f; }  // until the running fade has ended

    // Called after each block. True: the block is silent now, and the owner applies what has changed.
    bool endBlock() {
        if (!fading) {
            if (changes.isPending()) startFade(true);
        } else if (!ramp.isRunning()) {
            if (fadingOut) {
                changes.take();
                startFade(false);
                return true;
            }
            fading = false;
        }
        return false;
    }

private:
    void startFade(bool out) {
        fading = true;
        fadingOut = out;
        offset = out ? quietest : 1.0f;
        slope = out ? 1.0f - quietest : quietest - 1.0f;
        ramp.start();
    }

    ChangeRamp ramp;
    DeferredChanges changes;
    const float quietest;               // gain at the switch
    float offset = 0.0f, slope = 0.0f;  // gain = ramp * slope + offset
    bool fading = false;
    bool fadingOut = false;
};

}  // namespace Zel::H3M
