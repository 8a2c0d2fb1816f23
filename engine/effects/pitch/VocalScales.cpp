/*
 * Supplies the menus and pitch ranges for effects that sing, and slides a voice to its note: a
 * scale table gives the correction, SlideTime the pace, and PitchSlide moves one step per call.
 */
#include "engine/effects/pitch/VocalScales.h"

#include <algorithm>

#include "engine/midi/Scales.h"

namespace Zel::H3M {

const kxParameterTypeString vocalRangeType{"Very Low|Low|Mid|High|Very High"};
const kxParameterTypeString vocalKeyType{"A|A#|B|C|C#|D|D#|E|F|F#|G|G#"};
const kxParameterTypeString vocalScaleType{
    "Major|Minor|Harm Min|Melo Min|Dorian|Phrygian|Lydian|Mixo|Locrian|Chromatic|Penta|Maj Triad|Min Triad|"
    "Root"};
const kxParameterTypeFloat vocalReferenceType{420, 460, "%.1f", "Hz"};

const VocalRange vocalRanges[] = {{55, 300}, {72, 400}, {108, 600}, {144, 800}, {205, 1100}};

int32_t correctionInScale(int32_t scale, int32_t semitonesAboveKey) {
    static constexpr Scales::Corrections corrections[] = {
        Scales::major,      Scales::minor,     Scales::harmonicMinor, Scales::melodicMinor,
        Scales::dorian,     Scales::phrygian,  Scales::lydian,        Scales::mixolydian,
        Scales::locrian,    Scales::chromatic, Scales::pentatonic,    Scales::majorTriad,
        Scales::minorTriad, Scales::rootOnly};
    // The second remainder lifts negative ones, so notes below the key index the table too: -1
    // becomes 11.
    return corrections[scale][(semitonesAboveKey % 12 + 12) % 12];
}

void SlideTime::set(float milliseconds) {
    first = milliseconds;
    // Between 5 and 20 ms the held time climbs from 5 to 80 without a jump at either end: 10 ms
    // gives 30.
    held = milliseconds < 5.0f    ? milliseconds
           : milliseconds < 20.0f ? 5.0f + 5.0f * (milliseconds - 5.0f)
                                  : std::max(80.0f, milliseconds);
}

float SlideTime::at(float heldMilliseconds) const {
    return 0.5f * (first + (held - first) * std::min(heldMilliseconds / 200.0f, 1.0f));
}

void PitchSlide::approach(float target, float milliseconds, const SlideTime& time) {
    // Limited to 1 so that a long step lands on the target instead of passing it; the clamp below
    // allows 2 semitones per call at most.
    const float part = std::min(milliseconds / time.at(heldMilliseconds), 1.0f);
    shift += std::clamp((target - shift) * part, -2.0f, 2.0f);
    heldMilliseconds += milliseconds;
}

}  // namespace Zel::H3M
