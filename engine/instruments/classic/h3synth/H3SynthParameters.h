#pragma once

#include "engine/modulation/ModMatrix.h"
#include "engine/parameters/GeneratedTable.h"

namespace Zel::H3M {

class kxDSP;

// The parameters of SuperAnalog and Sampler.
namespace H3SynthParameter {

inline constexpr int32_t envelopeSize = 22;  // in the order of EnvelopeParams::Parameter
inline constexpr int32_t lfoSize = 10;       // in the order of ModulatorParams::Parameter

// clang-format off
enum : int32_t {
    Detune, Shape, Sub,
    MidiMute, KeyLow, KeyLowFade, KeyHigh, KeyHighFade, VelLow, VelLowFade, VelHigh, VelHighFade,
    Mono, MonoMode, Legato, KeyPoly, MaxPoly, Priority, UnisonVoices, UnisonDetune, UnisonPan, DelaySync, Delay,
    Octave, Semitones, Cents, PitchKeytrack, PitchBend, GlideMode, GlideTime,
    FilterMode, Cutoff, Resonance, FilterKeytrack, FilterRootKey, FilterVelSens,
    FilterEnvDepth, FilterEnvInvert, FiltEnvOn, FiltEnv,
    Level = FiltEnv + envelopeSize, Pan, AmpEnv,
    Redamper = AmpEnv + envelopeSize, Overlap, OneShot, OneShotAbove,
    Lfo3, Lfo4 = Lfo3 + lfoSize,
    Matrix = Lfo4 + lfoSize,
    publicCount = Matrix + ModMatrix::parameterCount,
    Mod3Name = publicCount, Mod3Data, Mod4Name, Mod4Data, FiltEnvName, AmpEnvName,
    OwnData,  // the subclass names it
    count
};
// clang-format on

void addRows(GeneratedTable& table);  // all before OwnData

// For a parameter with variants: the type that the stored values give it. Any thread.
const kxParameterType* presentType(const kxDSP& synth, const ModMatrix& matrix, int32_t index);

}  // namespace H3SynthParameter

}  // namespace Zel::H3M
