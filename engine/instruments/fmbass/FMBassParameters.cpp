/*
 * Describes each parameter of the instrument: its key, its default, its name on the display and
 * the type that turns a normalised value of 0 to 1 into a plain one. The types come first, because
 * the table points to them, and the two tempo-synced variants come last, because they are made
 * from rows of the table. FMBass hands out these rows by index and swaps in a variant while the
 * LFO or the random modulator follows the tempo. Several ranges and list orders here are matched
 * by constants and comparisons in the voice and the oscillator.
 */
#include "engine/instruments/fmbass/FMBassParameters.h"

#include "engine/modulation/EnvelopeTypes.h"
#include "engine/parameters/EnvelopeTimeTypes.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::FMBass {

// Visible to other source files, because the oscillator converts its modulated frequencies with it
// too. Its top is the same 16 kHz at which the oscillator caps a sweep after keytracking. On this
// exponential scale the defaults of 0.4 and 0.15 give a sweep from about 191 Hz down to 30 Hz.
const kxParameterTypeExp sweepFrequencyType{10.0f, 16000.0f, "Hz"};

namespace {
using SharedTypes::biPercent;
using SharedTypes::doublePercent;
using SharedTypes::frequency;
using SharedTypes::levelTo6dB;
using SharedTypes::onOff;
using SharedTypes::percent;
// The plain value is in ms, while the other times with a range given here are in s.
const kxParameterTypeSquared pitchEnvTimeType{0.1f, 2000.0f, "%.0f", "ms"};
// The range starts at 0, so the step that FMBass passes on as the bend range is also the number of
// semitones.
const kxParameterTypeInt bendRangeType{0, 24};
const kxParameterTypeInt transposeType{-24, 24, "%+d"};
// Voice::tuneFilters repeats this scale in logarithms, as ln(20) plus ln(2000) times the position.
// A change to either end has to be made there as well, or the display and the sound will disagree.
const kxParameterTypeExp cutoffType{20.0f, 40000.0f, "Hz"};
// The oscillator counts the burst in samples: at 48 kHz the range is 24 to 2400 of them.
const kxParameterTypeExp kickInLengthType{0.0005f, 0.05f, "s"};
// Starts and ends lower than attackType and serves the amplitude and filter envelopes.
const kxParameterTypeExp shortAttackType{0.0001f, 0.2f, "s"};
const kxParameterTypeExp attackType{0.001f, 1.0f, "s"};
// The AM shape envelope starts in its decay, so it has this time but no attack parameter.
const kxParameterTypeShapeDec shapeDecayType;
const kxParameterTypeWarpedExp decayType;
const H3EnvelopeTime glideTimeType;
// The entries lie evenly from 0 to 1, here at 0, 0.5 and 1, so the default of 1 picks the
// triangle. Adding an entry to a list like this changes what existing values select.
const kxParameterTypeString amWaveType{"Saw|Sine|Tri"};
const kxParameterTypeString noiseColourType{"Pink|White|Blue|Violet"};
const kxParameterTypeString filterModeType{"LP24|LP18|LP12|LP6|HP24|HP12|BP24|BP12"};
// Shared by the envelope, LFO, velocity and random destinations. The oscillator compares the step
// with its sweep index: 0 moves the frequency where a sweep starts, 1 the one it approaches.
const kxParameterTypeString destinationType{"Harm 1|Harm 2"};
// The default of 0.5 is the middle entry, so only legato notes glide.
const kxParameterTypeString glideModeType{"Off|Legato|On"};
// FMBass passes on the step and not the label. From the third entry on the two agree, step 2
// reading "2" and step 6 reading "6", which an entry put in front would upset.
const kxParameterTypeString polyphonyType{"Legato|Retrigger|2|3|4|5|6"};
// The largest number must not exceed mostUnisonVoices. Even numbers fill the detune and pan slots
// in mirrored pairs, which keeps the sound centred in pitch and position.
const kxParameterTypeString unisonVoicesType{"2|4|6"};
}  // namespace

// The rows must stand in the order of the Parameter enum, because getParameterInfo takes a row by
// its index alone and doesn't look at the key in it. Defaults are normalised: 0.5 is the centre of
// a biPercent depth and therefore no modulation, and it means 0 for Transpose and 12 semitones for
// the bend ranges.
const kxParameterInfo parameters[] = {
    {Harm1, "Harm1", 0, 0.4f, "Freq 1", &sweepFrequencyType},
    {Harm2, "Harm2", 0, 0.15f, "Freq 2", &sweepFrequencyType},
    {HarmSlope, "HarmSlope", 0, 0.45f, "Freq Slope", &percent},
    {HarmKeytrack, "HarmKeytrack", 0, 0.0f, "Freq Keytrack", &percent},
    {HarmWave, "HarmWave", 0, 1.0f, "AM Shape", &amWaveType},
    {HarmShape, "HarmShape", 0, 0.0f, "AM Soft/Hard", &percent},
    {HarmShapeEnvDec, "HarmShapeEnvDec", 0, 0.5f, "AM S/H Env Dec", &shapeDecayType},
    {HarmShapeEnvDep, "HarmShapeEnvDep", 0, 0.3f, "AM S/H Env Dep", &percent},
    {HarmDist, "HarmDist", 0, 0.0f, "Distortion", &percent},
    {DistAtt, "DistAtt", 0, 0.0f, "Dist Attack", &attackType},
    {DistDec, "DistDec", 0, 0.5f, "Dist Decay", &decayType},
    {DistSus, "DistSus", 0, 0.0f, "Dist Sustain", &percent},
    {HSpikeDist, "HSpikeDist", 0, 0.0f, "Dist Kick-In", &onOff},
    {NoiseLev, "NoiseLev", 0, 0.0f, "Noise Lev", &percent},
    {NoiseAtt, "NoiseAtt", 0, 0.0f, "Noise Att", &attackType},
    {NoiseDec, "NoiseDec", 0, 0.5f, "Noise Dec", &decayType},
    {NoiseCol, "NoiseCol", 0, 0.0f, "Noise Colour", &noiseColourType},
    {NoiseStereo, "NoiseStereo", 0, 1.0f, "Noise Stereo", &onOff},
    {SubLevel, "SubLevel", 0, 0.0f, "Sub Vol", &percent},
    {FundVol, "FundVol", 0, 0.5f, "Fund Vol", &percent},
    {OctVol, "OctVol", 0, 0.0f, "Octave Vol", &percent},
    {SpikeOn, "SpikeOn", 0, 1.0f, "Kick-In On", &onOff},
    {HSpikeLen, "HSpikeLen", 0, 0.5f, "Kick-In Length", &kickInLengthType},
    {HSpikeFreq, "HSpikeFreq", 0, 0.5f, "Kick-In Freq", &frequency},
    {HSpikeLev, "HSpikeLev", 0, 0.5f, "Kick-In Level", &doublePercent},
    {HSpikeKeyT, "HSpikeKeyT", 0, 0.0f, "Kick-In KeyT", &percent},
    {FMode, "FMode", 0, 0.0f, "Filter Mode", &filterModeType},
    {FCutoff, "FCutoff", 0, 1.0f, "Filter Cutoff", &cutoffType},
    {FReso, "FReso", 0, 0.0f, "Filter Reso", &percent},
    {FEnv, "FEnv", 0, 0.5f, "Filter Env", &biPercent},
    {FKeyT, "FKeyT", 0, 0.0f, "Filter KeyT", &percent},
    {HarmEnvOn, "HarmEnvOn", 0, 1.0f, "FM Env On", &onOff},
    {HAtt, "HAtt", 0, 0.0f, "FM Env Att", &attackType},
    {HDec, "HDec", 0, 0.4f, "FM Env Dec", &decayType},
    {HSus, "HSus", 0, 0.0f, "FM Env Sus", &percent},
    {HRel, "HRel", 0, 0.1f, "FM Env Rel", &decayType},
    {HEnvDepth, "HEnvDepth", 0, 0.5f, "FM Env Depth", &biPercent},
    {HModDest, "HModDest", 0, 0.0f, "Env FM Mod Dest", &destinationType},
    {AAtt, "AAtt", 0, 0.0f, "Amp Att", &shortAttackType},
    {ADec, "ADec", 0, 0.6f, "Amp Dec", &decayType},
    {ASus, "ASus", 0, 1.0f, "Amp Sus", &percent},
    {ARel, "ARel", 0, 0.1f, "Amp Rel", &decayType},
    {FAtt, "FAtt", 0, 0.0f, "Filter Att", &shortAttackType},
    {FDec, "FDec", 0, 0.4f, "Filter Dec", &decayType},
    {FSus, "FSus", 0, 0.0f, "Filter Sus", &percent},
    {FRel, "FRel", 0, 0.1f, "FIlter Rel", &decayType},
    {PitchEnvInitLev, "PitchEnvInitLev", 0, 0.5f, "Pitch Env Init-Lev", &biPercent},
    {PitchEnvInitTime, "PitchEnvInitTime", 0, 0.0f, "Pitch Env Init-Time", &pitchEnvTimeType},
    {PitchEnvSlope, "PitchEnvSlope", 0, 0.5f, "Pitch Env Slope", &biPercent},
    {PitchEnvSlopeRel, "PitchEnvSlopeRel", 0, 0.5f, "Pitch Env Slope Rel", &biPercent},
    {LFOVibDep, "LFOVibDep", 0, 0.25f, "LFO Vib Depth", &percent},
    {LFOHarmDep, "LFOHarmDep", 0, 0.0f, "LFO FM Depth", &percent},
    {LFOFiltDep, "LFOFiltDep", 0, 0.0f, "LFO Filt Depth", &percent},
    {LFOSync, "LFOSync", 0, 0.0f, "LFO Sync", &onOff},
    {LFORate, "LFORate", 0, 0.8f, "LFO Rate", &SharedTypes::fastLfoRate},
    {LFOShape, "LFOShape", 0, 0.0f, "LFO Shape", &SharedTypes::lfoShape},
    {LFOTriggerMode, "LFOTriggerMode", 0, 1.0f, "LFO Trigger Mode", &SharedTypes::triggerMode},
    {LFOFade, "LFOFade", 0, 0.5f, "LFO Fade", &SharedTypes::lfoFade},
    {HLFOModDest, "HLFOModDest", 0, 0.0f, "LFO FM Mod Dest", &destinationType},
    {LFOMW, "LFOMW", 0, 1.0f, "LFO MW", &onOff},
    {Velo2Amp, "Velo2Amp", 0, 1.0f, "Velo to Amp", &percent},
    {Velo2Harm, "Velo2Harm", 0, 0.0f, "Velo to FM", &percent},
    {Velo2Filter, "Velo2Filter", 0, 0.0f, "Velo to Filter", &percent},
    {Velo2Spike, "Velo2Spike", 0, 0.0f, "Kick-In Velocity", &percent},
    {HVeloModDest, "HVeloModDest", 0, 1.0f, "FM Velo Mod Dest", &destinationType},
    {RandMode, "RandMode", 0, 0.0f, "Rand Mode", &SharedTypes::timeMode},
    {RandRate, "RandRate", 0, 0.5f, "Rand Rate", &SharedTypes::fallingTime},
    {RandFade, "RandFade", 0, 0.5f, "Rand Fade", &SharedTypes::lfoFade},
    {RandSmooth, "RandSmooth", 0, 0.0f, "Rand Smooth", &percent},
    {RandDrift, "RandDrift", 0, 0.0f, "Rand Drift", &percent},
    {RandFiltDep, "RandFiltDep", 0, 0.0f, "Rand Filt Depth", &percent},
    {RandHarmDep, "RandHarmDep", 0, 0.0f, "Rand FM Depth", &percent},
    {HRandModDest, "HRandModDest", 0, 0.0f, "Rand FM Mod Dest", &destinationType},
    {GlideTime, "GlideTime", 0, 0.3f, "Glide Time", &glideTimeType},
    {GlideMode, "GlideMode", 0, 0.5f, "Glide Mode", &glideModeType},
    {BendRangeDown, "BendRangeDown", 0, 0.5f, "PW Range Down", &bendRangeType, ""},
    {BendRangeUp, "BendRangeUp", 0, 0.5f, "PW Range Up", &bendRangeType, ""},
    {Transpose, "Transpose", 0, 0.5f, "Transpose", &transposeType},
    {Polyphony, "Polyphony", 0, 1.0f, "Polyphony", &polyphonyType},
    {Unison, "Unison", 0, 0.0f, "Unison", &onOff, ""},
    {UnisonVoices, "UnisonVoices", 0, 0.0f, "Unison Voices", &unisonVoicesType, ""},
    {UnisonDetune, "UnisonDetune", 0, 0.25f, "Unison Detune", &percent, ""},
    {UnisonSpread, "UnisonSpread", 0, 1.0f, "Unison Spread", &percent, ""},
    {MasterVol, "MasterVol", 0, 0.7071f, "Master Vol", &levelTo6dB},
    {Reserv1, "Reserv1", 0, 0.0f, "Reserv1", &percent},
    {Reserv2, "Reserv2", 0, 0.0f, "Reserv2", &percent},
    {Reserv3, "Reserv3", 0, 0.0f, "Reserv3", &percent},
    {Reserv4, "Reserv4", 0, 0.0f, "Reserv4", &percent},
    {Reserv5, "Reserv5", 0, 0.0f, "Reserv5", &percent},
    {Reserv6, "Reserv6", 0, 0.0f, "Reserv6", &percent},
    {Reserv7, "Reserv7", 0, 0.0f, "Reserv7", &percent},
    {Reserv8, "Reserv8", 0, 0.0f, "Reserv8", &percent},
    {Reserv9, "Reserv9", 0, 0.0f, "Reserv9", &percent},
    {Reserv10, "Reserv10", 0, 0.0f, "Reserv10", &percent},
};

// Has to stay below the table. Objects in one source file are initialised from top to bottom, and
// this one reads a finished row.
const kxParameterInfo syncedLfoRate = variant(parameters[LFORate], &SharedTypes::noteValueLongFirst);
// getParameterInfo recognises a synced random mode by comparing type pointers with this row, so it
// must point to the very object that RandomModulatorSettings reports, not to an equal one.
const kxParameterInfo syncedRandRate = variant(parameters[RandRate], &SharedTypes::noteValueLongFirst);

}  // namespace Zel::H3M::FMBass
