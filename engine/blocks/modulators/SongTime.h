#pragma once

#include <cmath>
#include <span>

#include "engine/core/H3ProcessContext.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// Note values that a synced effect offers, with the cycles that fit into a beat, in the order of the choices.
struct SongDivisions {
    const kxParameterTypeString& type;
    std::span<const float> cyclesPerBeat;

    float at(float parameter) const { return cyclesPerBeat[size_t(type.toStep(parameter))]; }
    float hzAt(float parameter, const H3ProcessContext& context) const {
        return float(context.beatsPerSample * context.sampleRate) * at(parameter);
    }
};
extern const SongDivisions lfoDivisions;    // "8/4" (slowest) to "16" (a sixteenth)
extern const SongDivisions synthDivisions;  // the same with "7/4" and "32"
extern const SongDivisions pulseDivisions;  // "Bar" to "1/32T"

// Note values that a synced delay offers, with the beats that they last.
struct SongLengths {
    const NumberListType& type;
    std::span<const float> beats;

    float at(float parameter) const { return beats[size_t(type.toStep(parameter))]; }
};
extern const SongLengths echoLengths;  // "32" (a thirty-second) to "8/4"

// Song position of an object's own clock, in beats. Negative in a host's pre-roll.
inline double songPosition(const H3ProcessContext& context) {
    return context.position - context.positionOrigin;
}

// Remainder that is never negative: 0 up to below period. NaN becomes 0.
inline double wrap(double value, double period = 1.0) {
    const double wrapped = value - std::floor(value / period) * period;
    return wrapped >= 0.0 && wrapped < period ? wrapped : 0.0;
}

// Phase from 0 to below 1 that an oscillator locked to the song has at the start of this block.
inline float songPhase(const H3ProcessContext& context, double cyclesPerBeat, double offset = 0.0) {
    return float(wrap(songPosition(context) * cyclesPerBeat + offset));
}

// Beats since the start of the bar. A meter without length counts as 4/4.
inline double barLength(const H3ProcessContext& context) {
    return context.beatsPerBar > 0.0 ? context.beatsPerBar : 4.0;
}
inline double barPosition(const H3ProcessContext& context) {
    return wrap(songPosition(context), barLength(context));
}

// For oscillators whose phase runs from -1 to 1: how far the phase is behind the song's, the short way round.
inline float phaseBehind(float phase, float songPhase) {
    const float distance = songPhase - phase;
    return distance > 1.0f ? distance - 2.0f : distance < -1.0f ? distance + 2.0f : distance;
}

}  // namespace Zel::H3M
