#pragma once

#include <optional>

#include "ui/touch/records/envelope/EnvelopeProperties.h"
#include "ui/touch/records/envelope/TouchEnvelopeTypes.h"

namespace Zel {

// One of the values that an envelope can have. The page reader, the overlay's fields and the bindings all
// loop over the table of these.
struct EnvelopeValue {
    const char* key;  // of its handle name in a page file
    const char* defaultHandleName;
    bool (*isPresent)(TouchEnvelopeTypes::Type);
    Property<float> EnvelopeProperties::* property;      // null for decayFromEnd, which is a bool
    std::optional<TouchEnvelopeTypes::HandleId> handle;  // the one that drags it
    bool isLevel = false;  // the vertical one of the two values of a handle that moves both ways
};

inline constexpr auto envelopeValues = [] {
    using namespace TouchEnvelopeTypes;
    using enum HandleId;
    using P = EnvelopeProperties;
    constexpr bool level = true;
    return std::to_array<EnvelopeValue>({
        {"delayHandle", "Delay", hasDelay, &P::delay, Delay},
        {"attackHandle", "Attack", hasAttack, &P::attack, Attack},
        {"holdHandle", "Hold", hasHold, &P::hold, Hold},
        {"decay1Handle", "Decay1", hasTwoDecays, &P::decay1, Decay1},
        {"level1Handle", "Level1", hasTwoDecays, &P::level1, Decay1, level},
        {"decayHandle", "Decay", hasDecay, &P::decay, Decay},
        {"sustainHandle", "Sustain", hasSustain, &P::sustain, Sustain},
        {"fadeHandle", "Fade", hasFade, &P::fade, Fade},
        {"releaseHandle", "Release", hasRelease, &P::release, Release},
        {"decayFromEndHandle", "DecayFromEnd", isAD, nullptr, std::nullopt},
        {"pitchEnvelopeLevel1Handle", "PitchEnvelopeLevel1", isPitch, &P::pitchLevel1, PitchLevel1, level},
        {"pitchEnvelopeDelayHandle", "PitchEnvelopeDelay", isPitch, &P::pitchDelay, PitchDelay},
        {"pitchEnvelopeLevel2Handle", "PitchEnvelopeLevel2", isPitch, &P::pitchLevel2, PitchDelay, level},
        {"pitchEnvelopeAttackHandle", "PitchEnvelopeAttack", isPitch, &P::pitchAttack, PitchAttack},
        {"pitchEnvelopeLevel3Handle", "PitchEnvelopeLevel3", isPitch, &P::pitchLevel3, PitchAttack, level},
        {"pitchEnvelopeDecayHandle", "PitchEnvelopeDecay", isPitch, &P::pitchDecay, PitchDecay},
        {"pitchEnvelopeSustainHandle", "PitchEnvelopeSustain", isPitch, &P::pitchSustain, PitchDecay, level},
        {"pitchEnvelopeReleaseHandle", "PitchEnvelopeRelease", isPitch, &P::pitchRelease, PitchRelease},
        {"pitchEnvelopeLevel5Handle", "PitchEnvelopeLevel5", isPitch, &P::pitchLevel5, PitchRelease, level},
        {"attackShapeHandle", "AttackShape", hasSegmentShapes, &P::attackShape, AttackShape},
        {"decay1ShapeHandle", "Decay1Shape", hasTwoDecays, &P::decay1Shape, Decay1Shape},
        {"decayShapeHandle", "DecayShape", hasSegmentShapes, &P::decayShape, DecayShape},
        {"releaseShapeHandle", "ReleaseShape", hasReleaseShape, &P::releaseShape, ReleaseShape},
        {"currentPositionHandle", "CurrentPosition", isPumper, &P::currentPosition, std::nullopt},
        {"depthHandle", "Depth", isPumper, &P::depth, Attack, level},
    });
}();

// The row of a property; null gives that of decayFromEnd.
constexpr size_t envelopeValueIndex(Property<float> EnvelopeProperties::* property) {
    size_t index = 0;
    while (envelopeValues[index].property != property) ++index;
    return index;
}

}  // namespace Zel
