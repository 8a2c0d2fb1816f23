#pragma once

#include <cstdint>

#include "ui/values/EnumNames.h"

namespace Zel {

// The kinds of envelope that the editor draws, and the segments that each of them has.
namespace TouchEnvelopeTypes {

enum class Type : int32_t { AD, AHDS, AHDSR, ADSR, ADSFR, Pitch, DADDSR, DADSR, DAHDSR, Pumper };
enum class Style : int32_t { WithHeader, WithoutHeader };
enum class HandleShape : int32_t { Circle, Square };

enum class HandleId : int32_t {
    Delay,
    Attack,
    Hold,
    Decay1,
    Decay,
    Sustain,
    Fade,
    Release,
    AttackShape,
    Decay1Shape,
    DecayShape,
    ReleaseShape,
    PitchLevel1,
    PitchDelay,
    PitchAttack,
    PitchDecay,
    PitchRelease
};
inline constexpr size_t handleCount = size_t(HandleId::PitchRelease) + 1;

template <class... Types>
constexpr bool isOneOf(Type type, Types... types) {
    return ((type == types) || ...);
}

constexpr bool isAD(Type type) {
    return type == Type::AD;
}
constexpr bool isPitch(Type type) {
    return type == Type::Pitch;
}
constexpr bool isPumper(Type type) {
    return type == Type::Pumper;
}
constexpr bool hasDelay(Type type) {
    return isOneOf(type, Type::DADDSR, Type::DADSR, Type::DAHDSR);
}
constexpr bool hasAttack(Type type) {
    return !isPitch(type);
}
constexpr bool hasHold(Type type) {
    return isOneOf(type, Type::AHDS, Type::AHDSR, Type::DAHDSR, Type::Pumper);
}
constexpr bool hasTwoDecays(Type type) {
    return type == Type::DADDSR;
}
constexpr bool hasDecay(Type type) {
    return !isOneOf(type, Type::Pitch, Type::Pumper);
}
constexpr bool hasSustain(Type type) {
    return hasDecay(type) && !isAD(type);
}
constexpr bool hasFade(Type type) {
    return type == Type::ADSFR;
}
constexpr bool hasRelease(Type type) {
    return !isOneOf(type, Type::AD, Type::AHDS, Type::Pitch);
}
constexpr bool hasReleaseShape(Type type) {
    return hasRelease(type) && !hasFade(type);
}
// The attack and the decay have a shape value.
constexpr bool hasSegmentShapes(Type type) {
    return hasDecay(type) && !hasFade(type);
}
// The shapes can be dragged on the curve.
constexpr bool hasShapeHandles(Type type) {
    return hasSegmentShapes(type) && !hasTwoDecays(type);
}

}  // namespace TouchEnvelopeTypes

template <>
inline constexpr auto enumNames<TouchEnvelopeTypes::Type> =
    std::array{"AD", "AHDS", "AHDSR", "ADSR", "ADSFR", "Pitch", "DADDSR", "DADSR", "DAHDSR", "Pumper"};
template <>
inline constexpr auto enumNames<TouchEnvelopeTypes::Style> = std::array{"WithHeader", "WithoutHeader"};
template <>
inline constexpr auto enumNames<TouchEnvelopeTypes::HandleShape> = std::array{"Circle", "Square"};

}  // namespace Zel
