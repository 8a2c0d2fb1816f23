#pragma once

#include <cstdint>

namespace Zel::H3M {

// Sources of modulation, in the order of the matrix's choices. The patch's LFO routings use them too.
namespace ModSource {
enum : int32_t {
    none,
    lfo1,
    lfo2,
    lfo3,
    lfo4,
    filterEnvelope,
    ampEnvelope,
    pitchBend,
    aftertouch,
    polyPressure,
    modWheel,
    breath,
    wheel3,
    foot,
    sustain,
    softPedal,
    knob1,
    knob2,
    knob3,
    knob4,
    knob5,
    knob6,
    busA,
    busB,
    gate,
    legato,
    velocity,
    offVelocity,
    key,
    pitch,
    constant,
    alternate,
    random,
    count
};
}  // namespace ModSource

// Destinations of modulation, likewise. The patch's LFOs reach those from pitch to pan.
namespace ModDestination {
enum : int32_t {
    none,
    delay,
    pitch,
    cutoff,
    resonance,
    amp,
    pan,
    filterAttack,
    filterHold,
    filterDecay,
    filterRelease,
    ampAttack,
    ampHold,
    ampDecay,
    ampRelease,
    lfo3Rate,
    lfo4Rate,
    busA,
    busB,
    count
};
}  // namespace ModDestination

}  // namespace Zel::H3M
