#pragma once

#include "plugin/signals/Property.h"

namespace Zel {

// The values that an envelope editor edits, each from 0 to 1. Message thread.
struct EnvelopeProperties {
    static constexpr float centre = 64.0f / 127.0f;

    Property<float> delay{0.0f};
    Property<float> attack{0.0f};
    Property<float> hold{0.0f};
    Property<float> decay1{0.0f};
    Property<float> level1{1.0f};
    Property<float> decay{6.0f / 127.0f};
    Property<float> sustain{1.0f};
    Property<float> fade{0.0f};
    Property<float> release{0.0f};
    Property<bool> decayFromEnd{true};  // "AD" counts its decay back from the end

    Property<float> pitchLevel1{centre};
    Property<float> pitchDelay{1.0f};
    Property<float> pitchLevel2{centre};
    Property<float> pitchAttack{1.0f};
    Property<float> pitchLevel3{centre};
    Property<float> pitchDecay{1.0f};
    Property<float> pitchSustain{centre};
    Property<float> pitchRelease{1.0f};
    Property<float> pitchLevel5{centre};

    Property<float> attackShape{0.0f};
    Property<float> decay1Shape{0.0f};
    Property<float> decayShape{0.0f};
    Property<float> releaseShape{0.0f};

    Property<float> currentPosition{0.0f};  // the marker on the "Pumper" curve
    Property<float> depth{0.0f};
};

}  // namespace Zel
