#pragma once

#include <span>

#include "tools/content/MadeSound.h"

// The attack transient of a note: one of the short sounds that instruments begin their notes with. Made for
// key 60.
struct AttackSound {
    // A resonant mode of the struck or blown body.
    struct Mode {
        float ratio;    // to the frequency of the key
        float seconds;  // to decay by 60 dB
        float level;
    };
    // Band-limited noise.
    struct Noise {
        float lowHz, highHz;
        float rise, fall;  // seconds; the decay is that of a mode
        float level;
        float grainHz = 0.0f;  // of a rough surface; 0 is smooth
    };

    MadeSound make() const;

    const char* name;
    float seconds;
    Mode modes[4];
    Noise noises[2];
};

std::span<const AttackSound> attackSounds();
