#include "engine/instruments/fm/FMSynth.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float unison = 3.0f / 23.0f;  // ratio 1
}  // namespace

const kxParameterInfo FMSynth::parameterTable[] = {
    {Algorithm, "Algorithm", 0, 0.0f, "Algorithm", &FmTypes::algorithm, "Which operators modulate which",
     ParameterFlags::character},
    {Feedback, "Feedback", 0, 0.0f, "Feedback", &SharedTypes::percent,
     "How much operator 4 modulates itself"},
    {Op1Ratio, "Op1Ratio", 0, unison, "Op 1 Ratio", &FmTypes::ratio},
    {Op1Ratio + 1, "Op2Ratio", 0, unison, "Op 2 Ratio", &FmTypes::ratio},
    {Op1Ratio + 2, "Op3Ratio", 0, unison, "Op 3 Ratio", &FmTypes::ratio},
    {Op1Ratio + 3, "Op4Ratio", 0, unison, "Op 4 Ratio", &FmTypes::ratio},
    {Op1Level, "Op1Level", 0, 1.0f, "Op 1 Level", &SharedTypes::percent},
    {Op1Level + 1, "Op2Level", 0, 0.45f, "Op 2 Level", &SharedTypes::percent},
    {Op1Level + 2, "Op3Level", 0, 0.0f, "Op 3 Level", &SharedTypes::percent},
    {Op1Level + 3, "Op4Level", 0, 0.0f, "Op 4 Level", &SharedTypes::percent},
    {Attack, "Attack", 0, 0.0f, "Attack", &FmTypes::stageTime},
    {Decay, "Decay", 0, 0.5f, "Decay", &FmTypes::stageTime},
    {Sustain, "Sustain", 0, 0.7f, "Sustain", &SharedTypes::percent},
    {Release, "Release", 0, 0.25f, "Release", &FmTypes::stageTime},
};

FMSynth::FMSynth(kxDSP_Parent* owner, H3ProcessContext* context)
    : FmInstrument(owner, context, parameterCount) {
    registerParameters(parameterTable, parameterCount, parameterCount);
    settings.velocities = broadcast(0.3f);
    applyParameters();
}

void FMSynth::applyParameter(int32_t index, float value) {
    if (index == Algorithm) {
        settings.algorithm = &fmAlgorithms[FmTypes::algorithm.toStep(value)];
    } else if (index == Feedback) {
        settings.feedback = value;
    } else if (index < Op1Level) {
        settings.setOperatorParameter(index - Op1Ratio, FmSettings::Ratio, value);
    } else if (index < Attack) {
        settings.setOperatorParameter(index - Op1Level, FmSettings::Level, value);
    } else {
        for (FmEnvelope& envelope : settings.envelopes) envelope.setStage(index - Attack, value);
    }
}

void FMSynth::modulate(FmVoice& voice, int32_t frames) {
    static_cast<Voice&>(voice).gain.aim(outputGain(voice) * settings.algorithm->carrierGain, frames);
}

uint32_t FMSynth::mix(std::span<FmVoice* const> group, OperatorBank::Sound* sounds, int32_t frames,
                      float* const* buses) {
    for (size_t i = 0; i < group.size(); ++i) {
        auto& voice = *static_cast<Voice*>(group[i]);
        float sum[OperatorBank::longestChunk] = {};
        for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
            if (!(settings.algorithm->carriers >> index & 1) || !voice.operators.sounded(index)) continue;
            for (int32_t frame = 0; frame < frames; ++frame) sum[frame] += sounds[i][index][frame];
        }
        for (int32_t frame = 0; frame < frames; ++frame) {
            sum[frame] *= voice.gain.at(frame);
            buses[0][frame] += sum[frame];
            buses[1][frame] += sum[frame];
        }
        voice.lastLeft = voice.lastRight = sum[frames - 1];
        voice.gain.advance(frames);
    }
    return 1;
}

}  // namespace Zel::H3M
