#pragma once

#include <cstdint>

#include "engine/blocks/maths/Float4.h"
#include "engine/instruments/fm/OperatorBank.h"
#include "engine/modulation/Envelope.h"
#include "engine/modulation/EnvelopeTypes.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// An envelope with the four stages that the FM instruments offer.
class FmEnvelope : public EnvelopeParams {
public:
    enum Stage : int32_t { Attack, Decay, Sustain, Release };
    static constexpr int32_t stageCount = 4;

    FmEnvelope();
    void setStage(int32_t stage, float value);
};

// What all voices of an FM instrument share about their operators. Audio.
struct FmSettings {
    // In the order in which instruments list them.
    enum Parameter : int32_t { Ratio, Fine, Level, Velocity, KeyScale, FirstStage };

    void setOperatorParameter(int32_t index, int32_t parameter, float value);
    void setTickRate(float ticksPerSecond);

    // A SIMD lane for each operator.
    Float4 ratios = broadcast(1.0f);  // to the frequency of the note
    Float4 fines = broadcast(1.0f);   // factors near 1
    Float4 levels = {};               // 0..1, the square root of the gain
    Float4 velocities = {};           // 0..1, how much softer soft notes are
    Float4 keyScales = {};            // octaves of gain for each semitone above key 60

    FmEnvelope envelopes[OperatorBank::operatorCount];
    const FmAlgorithm* algorithm = fmAlgorithms;
    float feedback = 0.0f;  // 0..1
};

// Types of their parameters.
namespace FmTypes {
extern const kxParameterTypeString algorithm;
extern const NumberListType ratio;
inline constexpr H3EnvelopeTime stageTime{100.0f};
}  // namespace FmTypes

}  // namespace Zel::H3M
