#include "engine/instruments/classic/mini/MiniSettings.h"

#include <algorithm>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instruments/classic/mini/MiniParameters.h"
#include "engine/instruments/common/Pitch.h"

namespace Zel::H3M::Mini {

namespace {

float squareOf(const kxDSP& values, int32_t index) {
    return values.getParameter(index) * values.getParameter(index);
}
float plainOf(const kxDSP& values, int32_t index) {
    return parameters[index].type->toPlain(values.getParameter(index));
}
// 0 or 1.
float switchOf(const kxDSP& values, int32_t index) {
    return float(stepOf(values, index));
}

// The four rows follow each other, from the attack on.
LinearEnvelopeSettings readEnvelope(const kxDSP& values, int32_t attack) {
    constexpr float curve = 0.95f;
    return {plainOf(values, attack),
            values.getParameter(attack + 2),
            plainOf(values, attack + 1),
            plainOf(values, attack + 3),
            curve,
            curve,
            curve};
}

}  // namespace

Settings::Settings(const kxDSP& values, const H3ProcessContext& context) : sampleRate(context.sampleRate) {
    const int32_t mode = stepOf(values, Polyphony);
    isUnison = mode == 5;
    retriggers = mode == 1;
    voiceLimit = isUnison ? 3 : std::max(mode, 1);
    unisonDetune = 0.999f * squareOf(values, UnisonDetuneAmount) + 0.001f;
    glide = Glide(stepOf(values, GlideMode));
    glideFactor = 0.99f * squareOf(values, GlideTime) + 0.01f;
    analog = values.getParameter(AnalogueNess);
    ampEnvelope = readEnvelope(values, Env1Attack);
    filterEnvelope = readEnvelope(values, FltAttack);
    readOscillators(values);
    readFilterAndOutput(values);
    readModulation(values, context);
}

void Settings::readOscillators(const kxDSP& values) {
    constexpr float rangeRatios[] = {0.03125f, 0.25f, 0.5f, 1.0f, 2.0f, 4.0f};
    constexpr struct {
        Parameter range, shape, modulation;
    } rows[oscillatorCount] = {{Osc1Range, Osc1Shape, Oscillator1Modulation},
                               {Osc2Range, Osc2Shape, Oscillator2Modulation},
                               {Osc3Range, Osc3Shape, Oscillator3Modulation}};
    const float semitones[oscillatorCount] = {0.0f, plainOf(values, Osc2Pitch), plainOf(values, Osc3Pitch)};
    for (int32_t i = 0; i < oscillatorCount; ++i) {
        shapes[i] = Shape(stepOf(values, rows[i].shape));
        frequencyRatios[i] = rangeRatios[stepOf(values, rows[i].range)] *
                             ratioOfSemitones(semitones[i] + plainOf(values, GlobalPitchTune));
        pitchModulation[i] = switchOf(values, rows[i].modulation);
    }
    // As a free LFO, oscillator 3 takes its frequency from its pitch knob.
    osc3FollowsKeys = stepOf(values, Osc3Control) != 0;
    if (!osc3FollowsKeys && stepOf(values, Osc3Range) == 0)
        frequencyRatios[2] = parameters[LfoSpeed].type->toPlain(values.getParameter(Osc3Pitch)) / 261.63f;

    constexpr Parameter volumeRows[] = {Osc1Volume, Osc2Volume, Osc3Volume,
                                        NoiseVolume};  // each before its switch
    for (int32_t i = 0; i < 4; ++i)
        volumes[i] = 0.25f * values.getParameter(volumeRows[i]) * switchOf(values, volumeRows[i] + 1);
    noiseColour = stepOf(values, NoiseColor);
}

void Settings::readFilterAndOutput(const kxDSP& values) {
    filter[Lane::Cutoff] = values.getParameter(LpfCutoff);
    filter[Lane::Resonance] = values.getParameter(LpfReso);
    isClassicFilter = stepOf(values, FilterModel) != 0;
    contourAmount = values.getParameter(LpfContourAmount);
    keytrack = (switchOf(values, LpfKeyboardControl1) + 2.0f * switchOf(values, LpfKeyboardControl2)) / 3.0f;

    const float feedback =
        4.0f * squareOf(values, ExternalInputVolume) * switchOf(values, ExternalInputEnabled);
    output[Lane::Feedback] = stepOf(values, ExternalInputInvert) != 0 ? -feedback : feedback;
    output[Lane::Gain] = 4.0f * squareOf(values, OutputVolume);
    output[Lane::Volume] = squareOf(values, PatchVolumeParameter);
    output[Lane::MixerSaturation] = squareOf(values, ExternalInputVolume);
}

void Settings::readModulation(const kxDSP& values, const H3ProcessContext& context) {
    // The list of note values is the start of synthDivisions.
    const auto division = size_t(syncedLfoSpeedRow.type->toStep(values.getParameter(LfoSpeed)));
    lfoCyclesPerSample = stepOf(values, LfoSync) != 0
                             ? float(context.beatsPerSample) * synthDivisions.cyclesPerBeat[division]
                             : plainOf(values, LfoSpeed) * context.inverseSampleRate;
    lfoShape = stepOf(values, LfoShape);
    // Up, Down, Both. The range narrows the swing around its middle.
    constexpr float swings[] = {1.0f, -1.0f, 2.0f}, middles[] = {0.5f, -0.5f, 0.0f};
    const int32_t direction = stepOf(values, LfoDirection);
    lfoScale = swings[direction] * values.getParameter(LfoLevel);
    lfoOffset = middles[direction] - 0.5f * lfoScale;

    modSources[0] = stepOf(values, ModSourceLeft);
    modSources[1] = stepOf(values, ModSourceRight);
    modMix = values.getParameter(ModMix);
    modAmount = values.getParameter(ModWheelParameter) * values.getParameter(ModWheelTrim);
    filterModulation = switchOf(values, FilterModulation);
    ampModulation = switchOf(values, VcaModulation);
}

}  // namespace Zel::H3M::Mini
