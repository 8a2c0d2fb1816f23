/*
 * Turns the instrument's stored parameters into a matrix of modulation depths, by source and
 * target. A constant table says which pairs are connected, how the knob's value becomes a depth,
 * and which parameters hold the amount and the switch. update walks that table, writes the depths,
 * and then sums up by rows of four targets whether an envelope or an LFO has any effect there.
 * Voices read the result through depth, row and isRowMoving, so a change of a parameter has no
 * effect on them until update has run again.
 */
#include "engine/instruments/obsynth/ModulationRoutes.h"

#include "engine/instruments/obsynth/OBSynthParameters.h"

namespace Zel::H3M::OBSynth {

namespace {

// How the value of an amount, 0 to 1, becomes its depth.
enum Law {
    Raw,      // 0 to 1
    Centred,  // -0.5 to 0.5
    Bipolar,  // -1 to 1
    Doubled,  // -2 to 2
};

// Marks a route without a switch. Parameter numbers start at 0, so -1 can't be mistaken for one.
constexpr int32_t alwaysOn = -1;

// One line of the table. source and target are the From and To numbers, which index the matrix
// directly.
struct Route {
    int32_t source;
    int32_t target;
    Law law;
    int32_t amount;  // these two are parameters
    // The default lets a row leave out its last value, as the mod wheel and aftertouch rows do.
    int32_t onOff = alwaysOn;
};

// A pair may stand here once: update assigns rather than adds, so a second row for the same pair
// would replace the first. Pairs that are not listed stay at the 0 they were initialised with. The
// law also decides which knob position means no effect: 0 for Raw, 0.5 for the others. Env3 to
// FilterMode is Raw, for example, while both LFOs reach the same target as Bipolar.
constexpr Route routes[] = {
    {From::Env3, To::GlobalLfoDepth, Raw, Env3GlobalLfoAmount, Env3GlobalLfoOnOff},
    {From::Env3, To::Osc1Pitch, Centred, Env3Osc1PitchAmount, Env3Osc1PitchOnOff},
    {From::Env3, To::Osc2Pitch, Centred, Env3Osc2PitchAmount, Env3Osc2PitchOnOff},
    {From::Env3, To::Cutoff, Bipolar, Env3CutoffAmount, Env3CutoffOnOff},
    {From::Env3, To::Resonance, Bipolar, Env3ResonanceAmount, Env3ResonanceOnOff},
    {From::Env3, To::Osc1PW, Bipolar, Env3Osc1PWAmount, Env3Osc1PWOnOff},
    {From::Env3, To::Osc2PW, Bipolar, Env3Osc2PWAmount, Env3Osc2PWOnOff},
    {From::Env3, To::Osc1Shape, Bipolar, Env3Osc1ShapeAmount, Env3Osc1ShapeOnOff},
    {From::Env3, To::Osc2Shape, Bipolar, Env3Osc2ShapeAmount, Env3Osc2ShapeOnOff},
    {From::Env3, To::Osc1Level, Doubled, Env3Osc1LevelAmount, Env3Osc1LevelOnOff},
    {From::Env3, To::Osc2Level, Doubled, Env3Osc2LevelAmount, Env3Osc2LevelOnOff},
    {From::Env3, To::SubLevel, Doubled, Env3SubLevelAmount, Env3SubLevelOnOff},
    {From::Env3, To::NoiseLevel, Doubled, Env3NoiseLevelAmount, Env3NoiseLevelOnOff},
    {From::Env3, To::FilterMode, Raw, Env3FltModeAmount, Env3FltModeOnOff},
    {From::GlobalLfo, To::Osc1Pitch, Centred, GlobalLfoOsc1PitchAmount, GlobalLfoOsc1PitchOnOff},
    {From::GlobalLfo, To::Osc2Pitch, Centred, GlobalLfoOsc2PitchAmount, GlobalLfoOsc2PitchOnOff},
    {From::GlobalLfo, To::Osc1PW, Bipolar, GlobalLfoOsc1PWAmount, GlobalLfoOsc1PWOnOff},
    {From::GlobalLfo, To::Osc2PW, Bipolar, GlobalLfoOsc2PWAmount, GlobalLfoOsc2PWOnOff},
    {From::GlobalLfo, To::Osc1Shape, Bipolar, GlobalLfoOsc1ShapeAmount, GlobalLfoOsc1ShapeOnOff},
    {From::GlobalLfo, To::Osc2Shape, Bipolar, GlobalLfoOsc2ShapeAmount, GlobalLfoOsc2ShapeOnOff},
    {From::GlobalLfo, To::Osc1Level, Doubled, GlobalLfoOsc1LevelAmount, GlobalLfoOsc1LevelOnOff},
    {From::GlobalLfo, To::Osc2Level, Doubled, GlobalLfoOsc2LevelAmount, GlobalLfoOsc2LevelOnOff},
    {From::GlobalLfo, To::SubLevel, Doubled, GlobalLfoSubLevelAmount, GlobalLfoSubLevelOnOff},
    {From::GlobalLfo, To::NoiseLevel, Doubled, GlobalLfoNoiseLevelAmount, GlobalLfoNoiseLevelOnOff},
    {From::GlobalLfo, To::Cutoff, Bipolar, GlobalLfoCutoffAmount, GlobalLfoCutoffOnOff},
    {From::GlobalLfo, To::FilterMode, Bipolar, GlobalLfoFilterModeAmount, GlobalLfoFilterModeOnOff},
    {From::GlobalLfo, To::BandPassMix, Bipolar, GlobalLfoFilterModeBPMixAmount,
     GlobalLfoFilterModeBPMixOnOff},
    {From::GlobalLfo, To::Pan, Bipolar, GlobalLfoVoicePanAmount, GlobalLfoVoicePanOnOff},
    {From::VoiceLfo, To::Osc1Pitch, Centred, VoiceLfoOsc1PitchAmount, VoiceLfoOsc1PitchOnOff},
    {From::VoiceLfo, To::Osc2Pitch, Centred, VoiceLfoOsc2PitchAmount, VoiceLfoOsc2PitchOnOff},
    {From::VoiceLfo, To::Osc1PW, Bipolar, VoiceLfoOsc1PWAmount, VoiceLfoOsc1PWOnOff},
    {From::VoiceLfo, To::Osc2PW, Bipolar, VoiceLfoOsc2PWAmount, VoiceLfoOsc2PWOnOff},
    {From::VoiceLfo, To::Osc1Shape, Bipolar, VoiceLfoOsc1ShapeAmount, VoiceLfoOsc1ShapeOnOff},
    {From::VoiceLfo, To::Osc2Shape, Bipolar, VoiceLfoOsc2ShapeAmount, VoiceLfoOsc2ShapeOnOff},
    {From::VoiceLfo, To::Osc1Level, Doubled, VoiceLfoOsc1LevelAmount, VoiceLfoOsc1LevelOnOff},
    {From::VoiceLfo, To::Osc2Level, Doubled, VoiceLfoOsc2LevelAmount, VoiceLfoOsc2LevelOnOff},
    {From::VoiceLfo, To::SubLevel, Doubled, VoiceLfoSubLevelAmount, VoiceLfoSubLevelOnOff},
    {From::VoiceLfo, To::NoiseLevel, Doubled, VoiceLfoNoiseLevelAmount, VoiceLfoNoiseLevelOnOff},
    {From::VoiceLfo, To::Cutoff, Bipolar, VoiceLfoCutoffAmount, VoiceLfoCutoffOnOff},
    {From::VoiceLfo, To::Resonance, Bipolar, VoiceLfoResonanceAmount, VoiceLfoResonanceOnOff},
    {From::VoiceLfo, To::FilterMode, Bipolar, VoiceLfoFilterModeAmount, VoiceLfoFilterModeOnOff},
    {From::VoiceLfo, To::BandPassMix, Bipolar, VoiceLfoFilterModeBPMixAmount, VoiceLfoFilterModeBPMixOnOff},
    {From::VoiceLfo, To::Pan, Bipolar, VoiceLfoVoicePanAmount, VoiceLfoVoicePanOnOff},
    {From::Osc2, To::Osc1Level, Raw, Osc2XModTargetOsc1Level, Osc2XModTargetOsc1LevelOnOff},
    {From::Osc2, To::Osc1Phase, Centred, Osc2XModTargetOsc1Phase, Osc2XModTargetOsc1PhaseOnOff},
    {From::Osc2, To::Osc1Pitch, Bipolar, Osc2XModTargetOsc1Pitch, Osc2XModTargetOsc1PitchOnOff},
    {From::Osc2, To::Osc1Shape, Raw, Osc2XModTargetOsc1Shape, Osc2XModTargetOsc1ShapeOnOff},
    {From::Osc2, To::Osc1PW, Raw, Osc2XModTargetOsc1PW, Osc2XModTargetOsc1PWOnOff},
    {From::Osc1, To::Osc2Phase, Centred, Osc1XModTargetOsc2Phase, Osc1XModTargetOsc2PhaseOnOff},
    {From::Osc2, To::Cutoff, Raw, Osc2XModTargetFltCutoff, Osc2XModTargetFltCutoffOnOff},
    {From::Osc2, To::FilterMode, Raw, Osc2XModTargetFltMode, Osc2XModTargetFltModeOnOff},
    {From::Osc2, To::BandPassMix, Raw, Osc2XModTargetFltBPmix, Osc2XModTargetFltBPmixOnOff},
    {From::ModWheel, To::Cutoff, Bipolar, ModWheelCutoffAmount},
    {From::ModWheel, To::Resonance, Bipolar, ModWheelResonanceAmount},
    {From::ModWheel, To::FilterMode, Bipolar, ModWheelFilterModeAmount},
    {From::ModWheel, To::BandPassMix, Bipolar, ModWheelFilterModeBPMixAmount},
    {From::ModWheel, To::Osc1PW, Bipolar, ModWheelOsc1PWAmount},
    {From::ModWheel, To::Osc2PW, Bipolar, ModWheelOsc2PWAmount},
    {From::Aftertouch, To::Cutoff, Bipolar, AftertouchCutoffAmount},
    {From::Aftertouch, To::Resonance, Bipolar, AftertouchResonanceAmount},
    {From::Aftertouch, To::FilterMode, Bipolar, AftertouchFilterModeAmount},
    {From::Aftertouch, To::BandPassMix, Bipolar, AftertouchFilterModeBPMixAmount},
};

// Expects a value from 0 to 1. A value of 0.75 gives 0.75 as Raw, 0.25 as Centred, 0.5 as Bipolar
// and 1 as Doubled. For a pitch, where 1 is 48 semitones, Centred thus reaches 24 semitones either
// way and Bipolar the full 48.
float depthOf(Law law, float value) {
    if (law == Raw) return value;
    // The middle is subtracted first, so a value of exactly 0.5 gives exactly 0 under these three
    // laws. The test for movement in update relies on that.
    return (value - 0.5f) * (law == Centred ? 1.0f : law == Bipolar ? 2.0f : 4.0f);
}

}  // namespace

// Rewrites the depth of all listed routes, whatever changed, so it can be called at any time and
// as often as needed.
void ModulationRoutes::update(const kxDSP& synth) {
    for (const Route& route : routes) {
        // The comparison with alwaysOn comes first and keeps -1 from being used as a parameter
        // number.
        const bool isOn = route.onOff == alwaysOn || synth.getParameter(route.onOff) >= 0.5f;
        const bool isCrossModulation = route.source == From::Osc1 || route.source == From::Osc2;
        // One common amount scales the routes between the oscillators and from them to the filter.
        // At 0 it silences them all, whatever their own amounts and switches say.
        const float scale = isCrossModulation ? synth.getParameter(XModGlobalAmount) : 1.0f;
        // A route that is switched off has to be written as 0, or the depth from an earlier update
        // would stay in force.
        depths[route.source][route.target] =
            isOn ? scale * depthOf(route.law, synth.getParameter(route.amount)) : 0.0f;
    }
    // With 18 targets the division gives 4 rows. The two oscillator phases behind them fill no
    // whole row and have no flag, so isRowMoving must not be asked about them.
    for (int32_t row = 0; row < To::count / 4; ++row) {
        moving[row] = false;
        // The mod wheel, aftertouch and the oscillators are left out, so a row that only they
        // reach counts as not moving. A single depth other than 0 among the four lanes is enough
        // to set the flag.
        for (const int32_t source : {From::Env3, From::GlobalLfo, From::VoiceLfo})
            for (int32_t lane = 0; lane < 4; ++lane) moving[row] |= depths[source][4 * row + lane] != 0.0f;
    }
}

}  // namespace Zel::H3M::OBSynth
