#pragma once

#include <cstdint>

#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// What the effects that sing along share. Notes count in semitones from the A of the reference frequency.

extern const kxParameterTypeString vocalRangeType;  // "Very Low" to "Very High"
extern const kxParameterTypeString vocalKeyType;    // "A" to "G#"
extern const kxParameterTypeString vocalScaleType;
extern const kxParameterTypeFloat vocalReferenceType;  // Hz of the A

struct VocalRange {
    float lowestHz, highestHz;
};
extern const VocalRange vocalRanges[5];

// How far the note of the scale to sing instead lies from one that is so many semitones above the key; 0 for
// notes of the scale. Any number of semitones will do.
int32_t correctionInScale(int32_t scale, int32_t semitonesAboveKey);

// How fast a voice slides to its note. A note that has been held for 200 ms is corrected more slowly, which
// leaves its vibrato alone.
class SlideTime {
public:
    void set(float milliseconds);
    float at(float heldMilliseconds) const;

private:
    float first = 1.0f, held = 1.0f;
};

// A pitch that slides. Both are 0 before the voice starts.
struct PitchSlide {
    float shift = 0.0f;             // semitones
    float heldMilliseconds = 0.0f;  // since the voice has had a pitch

    void approach(float target, float milliseconds, const SlideTime& time);
};

}  // namespace Zel::H3M
