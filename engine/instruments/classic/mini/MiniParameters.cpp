#include "engine/instruments/classic/mini/MiniParameters.h"

#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::Mini {

const kxParameterInterpolated<kxParameterTypeExp> cutoffType{40.0f, 20000.0f, "Hz", "%.2f"};

namespace {

// The seconds that were measured at positions of the envelope knobs.
using Point = kxParameterTypeCustomMeasurements::Point;
constexpr Point ampAttacks[] = {{0.0f, 0.001f}, {0.1f, 0.01f}, {0.15f, 0.1f}, {0.2f, 0.2f},
                                {0.3f, 0.3f},   {0.4f, 0.4f},  {0.5f, 0.5f},  {0.6f, 0.6f},
                                {0.7f, 3.0f},   {0.8f, 6.0f},  {0.9f, 8.0f},  {1.0f, 25.0f}};
constexpr Point ampDecays[] = {{0.0f, 0.001f}, {0.05f, 0.1f}, {0.1f, 0.2f},  {0.2f, 0.6f},
                               {0.3f, 1.0f},   {0.4f, 1.5f},  {0.5f, 2.0f},  {0.6f, 2.5f},
                               {0.7f, 10.0f},  {0.8f, 20.0f}, {0.9f, 25.0f}, {1.0f, 30.0f}};
constexpr Point ampReleases[] = {{0.0f, 0.001f}, {0.05f, 0.1f},  {0.1f, 0.2f},   {0.2f, 0.6f},  {0.3f, 1.0f},
                                 {0.4f, 1.5f},   {0.5f, 2.0f},   {0.6f, 2.5f},   {0.7f, 10.0f}, {0.8f, 20.0f},
                                 {0.9f, 25.0f},  {0.99f, 30.0f}, {1.0f, 3600.0f}};
constexpr Point filterAttacks[] = {{0.0f, 0.001f}, {0.1f, 0.01f}, {0.15f, 0.1f}, {0.2f, 0.2f},
                                   {0.3f, 0.3f},   {0.4f, 0.4f},  {0.5f, 0.5f},  {0.6f, 0.6f},
                                   {0.7f, 3.0f},   {0.8f, 6.0f},  {0.9f, 8.0f},  {1.0f, 10.0f}};
constexpr Point filterFalls[] = {{0.0f, 0.001f}, {0.05f, 0.01f}, {0.1f, 0.1f}, {0.2f, 0.2f},
                                 {0.3f, 0.3f},   {0.4f, 0.4f},   {0.5f, 0.5f}, {0.6f, 0.6f},
                                 {0.7f, 3.0f},   {0.8f, 5.0f},   {0.9f, 7.0f}, {1.0f, 10.0f}};

using MeasuredTime = kxParameterInterpolated<kxParameterTypeCustomMeasurements>;
const MeasuredTime ampAttackType{ampAttacks, "s"};
const MeasuredTime ampDecayType{ampDecays, "s"};
const MeasuredTime ampReleaseType{ampReleases, "s"};
const MeasuredTime filterAttackType{filterAttacks, "s"};
const MeasuredTime filterFallType{filterFalls, "s"};

using SharedTypes::bendRange;
using SharedTypes::onOff;
using SharedTypes::percent;
const kxParameterTypeBiSquared pitchType{-7.0f, 7.0f, "%+.2f", "semi"};
const kxParameterTypeBiSquared globalPitchType{-12.0f, 12.0f, "%+.2f", "semi"};
const kxParameterInterpolated<kxParameterTypeExp> lfoSpeedType{0.1f, 50.0f, "Hz", "%.2f"};
const kxParameterTypeString polyphonyType{"Legato|Retrigger|2 Voices|3 Voices|4 Voices|Unison"};
const kxParameterTypeString glideModeType{"Off|Legato|All"};
const kxParameterTypeString rangeType{"LFO|32'|16'|8'|4'|2'"};
const kxParameterTypeString shapeType{"Tri|FatTri|HalfSaw|Ramp|Saw|Square|Pulse25|Pulse75"};
const kxParameterTypeString noiseColourType{"White|Brown|Pink"};
const kxParameterTypeString lfoShapeType{
    "Ramp Up|Ramp Down|Triangle|Sine|Square|RND1|RND2|Steps1|Steps2|Steps3|Steps4|Steps5|Steps6|Steps7|"
    "Steps8|Steps9|Steps10|Steps11|Steps12"};
const kxParameterTypeString syncType{"8/4|7/4|6/4|5/4|4/4|3/4|1T|2|4D|2T|4|8D|4T|8|16D|8T|16"};
const kxParameterTypeString modSourceType{
    "OSC1|OSC2|OSC3|LFO|NOISE|AMPG EG|FILTER EG|VELOCITY|PRESSURE|RANDOM"};
const kxParameterTypeString priorityType{"Last|First|Low|High"};
const kxParameterTypeString filterModelType{"Modern|Classic"};
const kxParameterTypeString directionType{"Up|Down|Both"};

}  // namespace

const kxParameterInfo parameters[parameterCount] = {
    {Polyphony, "Polyphony", 0, 0.0f, "Polyphony", &polyphonyType},
    {GlideMode, "GlideMode", 0, 0.0f, "Glide Mode", &glideModeType},
    {GlideTime, "GlideTime", 0, 0.0f, "Glide Time", &percent},
    {OutputVolume, "OutputVolume", 0, 0.5f, "Gain", &percent},
    {ExternalInputVolume, "ExternalInputVolume", 0, 0.0f, "Feedback", &percent},
    {ExternalInputInvert, "ExternalInputInvert", 0, 0.0f, "External Input Invert", &onOff},
    {Osc1Range, "Osc1Range", 1, 0.6f, "Osc 1 Range", &rangeType},
    {Osc1Shape, "Osc1Shape", 1, 0.57143f, "Osc 1 Shape", &shapeType},
    {Osc1Volume, "Osc1Volume", 1, 1.0f, "Osc 1 Volume", &percent},
    {Osc1ToOutput, "Osc1ToOutput", 1, 1.0f, "Osc 1 Mixer On", &onOff},
    {Osc2Pitch, "Osc2Pitch", 2, 0.5f, "Osc 2 Pitch", &pitchType},
    {Osc2Range, "Osc2Range", 2, 0.6f, "Osc 2 Range", &rangeType},
    {Osc2Shape, "Osc2Shape", 2, 0.57143f, "Osc 2 Shape", &shapeType},
    {Osc2Volume, "Osc2Volume", 2, 0.0f, "Osc 2 Volume", &percent},
    {Osc2ToOutput, "Osc2ToOutput", 2, 1.0f, "Osc 2 Mixer On", &onOff},
    {Osc3Pitch, "Osc3Pitch", 3, 0.5f, "Osc 3 Pitch", &pitchType},
    {Osc3Range, "Osc3Range", 3, 0.6f, "Osc 3 Range", &rangeType},
    {Osc3Shape, "Osc3Shape", 3, 0.57143f, "Osc 3 Shape", &shapeType},
    {Osc3Volume, "Osc3Volume", 3, 0.0f, "Osc 3 Volume", &percent},
    {Osc3ToOutput, "Osc3ToOutput", 3, 1.0f, "Osc 3 Mixer On", &onOff},
    {Osc3Control, "Osc3Control", 3, 1.0f, "Osc 3 Keyboard Control", &onOff},
    {NoiseVolume, "NoiseVolume", 4, 0.0f, "Noise Volume", &percent},
    {NoiseToOutput, "NoiseToOutput", 4, 1.0f, "Noise Mixer On", &onOff},
    {NoiseColor, "NoiseColor", 4, 0.0f, "Noise Color", &noiseColourType},
    {LpfCutoff, "LpfCutoff", 5, 1.0f, "LPF Cutoff", &cutoffType},
    {LpfReso, "LpfReso", 5, 0.0f, "LPF Reso", &percent},
    {LpfContourAmount, "LpfContourAmount", 5, 1.0f, "LPF Contour Amount", &percent},
    {LpfKeyboardControl1, "LpfKeyboardControl1", 5, 0.0f, "LPF Keyboard Control1", &onOff},
    {LpfKeyboardControl2, "LpfKeyboardControl2", 5, 0.0f, "LPF Keyboard Control2", &onOff},
    {Env1Attack, "Env1Attack", 6, 0.1f, "Amp Attack", &ampAttackType},
    {Env1Decay, "Env1Decay", 6, 0.5f, "Amp Decay", &ampDecayType},
    {Env1Sustain, "Env1Sustain", 6, 1.0f, "Amp Sustain", &percent},
    {Env1Release, "Env1Release", 6, 0.25f, "Amp Release", &ampReleaseType},
    {FltAttack, "FltAttack", 6, 0.1f, "Flt Attack", &filterAttackType},
    {FltDecay, "FltDecay", 6, 0.5f, "Flt Decay", &filterFallType},
    {FltSustain, "FltSustain", 6, 0.5f, "Flt Sustain", &percent},
    {FltRelease, "FltRelease", 6, 0.25f, "Flt Release", &filterFallType},
    {LfoShape, "LfoShape", 7, 0.0f, "Lfo Shape", &lfoShapeType},
    {LfoSync, "LfoSync", 7, 0.0f, "Lfo Sync", &onOff},
    {LfoSpeed, "LfoSpeed", 7, 0.0f, "Lfo Speed", &lfoSpeedType},
    {ModSourceLeft, "ModSourceLeft", 7, 0.0f, "Mod Source 1", &modSourceType},
    {ModSourceRight, "ModSourceRight", 7, 1.0f, "Mod Source 2", &modSourceType},
    {ModMix, "ModMix", 7, 0.5f, "Mod Mix", &percent},
    {Oscillator1Modulation, "Oscillator1Modulation", 7, 0.0f, "Osc1 Modulation", &onOff},
    {FilterModulation, "FilterModulation", 7, 0.0f, "Filter Modulation", &onOff},
    {AnalogueNess, "AnalogueNess", 0, 0.0f, "Analog", &percent},
    {UnisonDetuneAmount, "UnisonDetuneAmount", 0, 0.0f, "Unison Detune", &percent},
    {ModWheelParameter, "ModWheelParameter", 0, 0.0f, "Mod Wheel", &percent},
    {PatchVolumeParameter, "PatchVolumeParameter", 0, 0.5f, "Volume", &percent},
    {LegatoPriority, "LegatoPriority", 0, 0.0f, "Note Priority", &priorityType},
    {FilterModel, "FilterModel", 5, 0.0f, "Filter Model", &filterModelType},
    {ExternalInputEnabled, "ExternalInputEnabled", 0, 0.0f, "External Input On", &onOff},
    {PitchBendUpRange, "PitchBendUpRange", 0, 0.0833333f, "Pitch Bend Up", &bendRange},
    {PitchBendDownRange, "PitchBendDownRange", 0, 0.0833333f, "Pitch Bend Down", &bendRange},
    {ModWheelTrim, "ModWheelTrim", 0, 1.0f, "Mod Wheel Trim", &percent},
    {Oscillator2Modulation, "Oscillator2Modulation", 7, 0.0f, "Osc2 Modulation", &onOff},
    {Oscillator3Modulation, "Oscillator3Modulation", 7, 0.0f, "Osc3 Modulation", &onOff},
    {GlobalPitchTune, "GlobalPitchTune", 0, 0.5f, "Global Pitch", &globalPitchType},
    {LfoDirection, "LfoDirection", 7, 1.0f, "Lfo Direction", &directionType},
    {LfoLevel, "LfoLevel", 7, 1.0f, "Lfo Range", &percent},
    {VcaModulation, "VcaModulation", 7, 0.0f, "VCA Modulation", &onOff},
};
const kxParameterInfo syncedLfoSpeedRow = variant(parameters[LfoSpeed], &syncType);

}  // namespace Zel::H3M::Mini
