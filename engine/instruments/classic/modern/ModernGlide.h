#pragma once

#include "engine/instruments/classic/modern/ModernShared.h"

namespace Zel::H3M::Modern {

// The pitches of one voice on their way to its key. Audio thread.
class Glide {
public:
    // key: semitones from key 60. Without an origin the note starts at its own pitch.
    void start(const Values& values, float key, const Pitches* origin);
    // Legato. Glides at most GlideMax semitones, and jumps the rest.
    void moveBy(const Values& values, int32_t semitones, bool glides);
    void tick(float seconds);

    const Pitches& getCurrent() const { return current; }
    const Pitches& getTarget() const { return to; }

private:
    void restart(const Values& values);
    float shaped(float progress) const;

    Pitches from{};
    Pitches to{};
    Pitches current{};
    float elapsedSeconds = 0.0f;
    float durationSeconds = 0.0f;
    int32_t shape = 0;
};

}  // namespace Zel::H3M::Modern
