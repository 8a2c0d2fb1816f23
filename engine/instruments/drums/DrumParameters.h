#pragma once

#include <cstdint>

#include "engine/core/kxParameterInfo.h"
#include "engine/parameters/SteppedTypes.h"

// The parameters of the drum synthesizer: 16 that a musician turns, then the hidden ones that a kit sets.
namespace Zel::H3M::Drum {

enum Parameter : int32_t {
    Model,
    Volume,
    Velo,
    Velo2,
    Velo2Target,
    Oneshot,
    GlideTime,
    Chromatic,
    Macro1,
    Instrument = 16,
    firstModuleParameter,
    parameterCount = 282
};
constexpr int32_t macroCount = 8, publicParameterCount = Instrument;
constexpr int32_t instrumentCount = 8, kickInstrument = 0;

// The ten modules whose sum is a drum, named as their keys begin and in the order of their parameters.
enum Module : int32_t { K, MKt, MGn, MKt2, MGn2, MSm1, MSm2, MSm3, MRm, MK9, moduleCount };
// The index of each module's first parameter, which is its switch.
constexpr int32_t moduleStart[moduleCount + 1] = {17,  45,  80,  110, 145,           175,
                                                  194, 213, 232, 254, parameterCount};

// The parameters within a module: of K, MKt and MKt2, MGn and MGn2, the three MSm, MRm and MK9.
// clang-format off
namespace Kick {
enum : int32_t {
    On, Level, Hold, Decay, Click, Freq, StartFreq, PitchSpeed, PitchSpeedTweak, Attack, Punch, Rumble, Dist,
    DistType, Harm, HarmTrack, HarmDecay, ClickNoizLev, ClickNoizStyle, ClickNoizFilt, ClickNoizDec,
    ClickNoizFiltDec, ClickNoizPitch, Harm05, RumbleFadeIn, StartDec, Reserved4, Reserved5
};
}
namespace Modal {
enum : int32_t {
    On, Level, Freq, FreqX10, Decay, Release, Attack, Spike, SpikeDecay, HarmLevel, HarmDamp, HarmHigh,
    HarmWidth, Spectrum, HarmonizeSpeed, Pitch, PitchDecay, FM, FMModFreq, FMModShape, FMDecay,
    FMModPitchTrack, FM2, FM2ModFreq, FM2ModShape, FM2Decay, FM2ModPitchTrack, FM2ToFM1, Dist, DistDecay,
    Hold, Reserved2, Reserved3, Reserved4, Reserved5
};
}
namespace Grain {
enum : int32_t {
    On, Level, Width, Hold, Decay, Release, MidFreq, BandWidth, FilterReso, FilterDecay, FilterEnvDepth,
    GrainSmooth, GrainDecay, GrainSpeed, GrainSpeedVari, GrainSpeedEnvDepth, GrainSpeedDecay, Density,
    DensityEnvDepth, DensityDecay, Tune, AntiBoost, Unused, Spike, SpikeLen, Spektrum, Start, Bandpass,
    TweakVol, GrainMode
};
}
namespace Layer {
enum : int32_t {
    On, Sample, Tune, Level, FadeIn, Spike, SpikeDec, Hold, Decay, HoldDecay, Release, Width, FilterFreq,
    FilterReso, LevelTweak, Clip, ClipLPFreq, ClipLPMode, ClipLPReso
};
}
namespace Tones {
enum : int32_t {
    On, Freq1, Freq2, Freq3, Att, Lev1, Lev2, Lev3, Dec1, Dec2, Dec3, Clip, LP, LinDec, HP, Noise, FadeIn,
    Flam, Freq05, Reserved5, Reserved6, Reserved7
};
}
namespace Kick9 {
enum : int32_t {
    On, Level, BodyLevel, Hold, Decay, Freq, PostSatSoft, StartFreq, PitchSpeed, PitchSpeedTweak, HiLev,
    MidLev, Sat, SatShape, NoiseLev, NoiseLP, NoiseReso, PostSat, NoiseDec, NoiseAtt, PulseLev, PulseDec,
    AttackFromStartFreq, StartPhase, Alpha, AlphaDec, NineMode, PostSatUnbalanced
};
}
// clang-format on

// The parameters that can be shown as a pitch, in the order in which a kit prefers them.
constexpr int32_t frequencyParameters[] = {moduleStart[MK9] + Kick9::Freq, moduleStart[K] + Kick::Freq,
                                           moduleStart[MKt] + Modal::Freq, moduleStart[MKt2] + Modal::Freq,
                                           moduleStart[MRm] + Tones::Freq1};

extern const kxParameterInfo* const parameterTable;

// The rows that stand in for those of the table while other values ask for it.
const kxParameterInfo& modelInfo(int32_t instrument);
const kxParameterInfo& modalFrequencyInfo(Module module, bool isTimesTen);  // of MKt or MKt2
const kxParameterInfo& blankMacroInfo(int32_t macro);                       // of one without targets

}  // namespace Zel::H3M::Drum
