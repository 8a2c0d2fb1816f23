#pragma once

#include "engine/blocks/modulators/StepModulator.h"
#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/GeneratedTable.h"
#include "engine/parameters/kxParameterTypeWorded.h"

namespace Zel::H3M {

class kxDSP;

// The start phase of an oscillator: a whole cycle up to 0.99, and "Random" above it.
class kxParameterTypePhase final : public kxParameterTypeWorded {
public:
    static constexpr float fullCycle = 0.99f;

    constexpr kxParameterTypePhase() : kxParameterTypeWorded(0.0f, 1.0f) {}
    ShortText formatValue(float x) const override;
};

// The parts of ModernAnalogV2.
namespace Modern {

// Places within the groups that repeat.
namespace EnvelopeField {
enum : int32_t { Delay, Attack, Hold, Decay, Sustain, Fade, Release, Keytrack, AttackVel, Curve, count };
}
namespace MatrixField {
inline constexpr int32_t rows = 20;
enum : int32_t {
    GroupOn,  // rows 1 to 5, 6 to 10, 11 to 20
    On = 3,
    Source = On + rows,
    Depth = Source + rows,
    Destination = Depth + rows,
    ControlSource = Destination + rows,
    ControlAmount = ControlSource + rows,
    count = ControlAmount + rows
};
}  // namespace MatrixField
inline constexpr int32_t stepModulatorSize = StepModulatorSettings::parameterCount;
inline constexpr int32_t randomSize = 8;  // those of RandomModulatorSettings, then Global
inline constexpr int32_t lfoSize = 5;

namespace Parameter {
// clang-format off
enum : int32_t {
    Macro1,
    Tune1 = 4, Fine1, PitchTrack1, Shape1, InitPhase1, O1_P1,
    Tune2 = O1_P1 + 6, Fine2, PitchTrack2, Shape2, InitPhase2, Sync2, SoftSync2, FMOn2, FM2, FMExp2, FM2Offset, O2_P1,
    Osc1On = O2_P1 + 6, Sub1On, NoiseOn, RingOn, Osc2On, Sub2On, FiltFdbkOn,
    Level1, Pan1, Wide1, Sub1, SubPan1, SubLP1, SubShape1, RingMod, RingPan, RingModLP, RingWide,
    Noise, NoisePan, NoiseColour, NoiseStereo, Level2, Pan2, Wide2, Sub2, SubPan2, SubLP2, SubShape2,
    FiltFdbk, FiltFdbkPan, FiltFdbkFilt, FiltFdbkInv, FiltFdbkHP,
    Filter1Input, Filter1Mode, Filter1Cutoff, Filter1Reso, Filter1SVFMode, Filter1SVFBPX, Filter1Env,
    Filter1EnvInv, Filter1EnvSel, Filter1KeyT, Filter1Vel, Filter1InitClick, Filter1Analog, FilterOut1,
    Filter2Input, Filter2Mode, Filter2Cutoff, Filter2Reso, Filter2Env,
    Filter2EnvInv, Filter2EnvSel, Filter2KeyT, Filter2Vel, Filter2Dist, Filter2DistMode, FilterOut2,
    Filt1On, Filt2On, PostOn, Filter1Post, Filter1Pan, Filter2Post, Filter2Pan, PostSelect, PostLevel,
    VeloToAmp, MasterVol, MixerDrive, MixerDrivePost,
    Env1, Env2 = Env1 + EnvelopeField::count, Env3 = Env2 + EnvelopeField::count,
    SlopeInitLev = Env3 + EnvelopeField::count, SlopeAtt, Slope1, Slope2, SpikeEnvMode, SpikeEnvTime,
    Mod1, Mod2 = Mod1 + stepModulatorSize,
    Rand1 = Mod2 + stepModulatorSize, Rand2 = Rand1 + randomSize,
    Lfo1 = Rand2 + randomSize, Lfo2 = Lfo1 + lfoSize,
    Matrix1 = Lfo2 + lfoSize, Matrix2 = Matrix1 + MatrixField::count,
    PolyMode = Matrix2 + MatrixField::count, GlideMode, GlideTime, GlideShape, GlideMax, GlideTimeMode, Polyphonie,
    BendRangeDown, BendRangeUp, GlobalPitchShift, Oversampling,
    Unison, UnisonVoices, UnisonDetune, UnisonSpread, UnisonDelay, UniRandDelay, AutoRandPhase,
    count = 559  // the rest is only stored
};
// clang-format on
static_assert(Env1 == 105 && Mod1 == 141 && Matrix1 == 255 && AutoRandPhase == 518);
}  // namespace Parameter

// The places of what both oscillators have.
inline constexpr struct OscillatorParameters {
    int32_t tune, fine, pitchTrack, shape, startPhase, p1, wide, subShape;
} oscillatorParameters[2] = {
    {Parameter::Tune1, Parameter::Fine1, Parameter::PitchTrack1, Parameter::Shape1, Parameter::InitPhase1,
     Parameter::O1_P1, Parameter::Wide1, Parameter::SubShape1},
    {Parameter::Tune2, Parameter::Fine2, Parameter::PitchTrack2, Parameter::Shape2, Parameter::InitPhase2,
     Parameter::O2_P1, Parameter::Wide2, Parameter::SubShape2},
};

// Steps of choices that several files ask for.
enum PolyModeChoice : int32_t { Mono, MonoRetrigger, Poly };
enum GlideModeChoice : int32_t { GlideOff, GlideLegato, GlideSeqLegato, GlideOn };
inline constexpr int32_t firstSallenModeOfFilter2 = 10;

extern const GeneratedTable parameters;
extern const kxParameterTypeExp spikeMilliseconds;
extern const kxParameterTypeExp glideRate;  // octaves per second

// For a parameter with variants, the presets aside: the type that the stored values give it. Any thread.
const kxParameterType* presentType(const kxDSP& synth, int32_t index);
// P1 to P6 and the Wide switch of an oscillator that has just been given this shape.
std::span<const float, 7> defaultsOfShape(int32_t shape);

}  // namespace Modern

}  // namespace Zel::H3M
