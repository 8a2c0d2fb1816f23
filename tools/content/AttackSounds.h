#pragma once

#include <span>

#include "tools/content/MadeSound.h"

// What is heard in the first moment of a note, before its tone: one of the short sounds that instruments
// begin their notes with. Made for key 60.
struct AttackSound {
    // A part of the struck or blown thing that rings.
    struct Mode {
        float ratio;    // to the frequency of the key
        float seconds;  // in which it falls by 60 dB
        float level;
    };
    // Noise between two frequencies.
    struct Noise {
        float lowHz, highHz;
        float rise, fall;  // seconds; the fall is that of a mode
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
