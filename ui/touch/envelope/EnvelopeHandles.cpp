/*
 * Keeps one set of handles for all envelope types and adapts it to the current one. The table
 * envelopeValues decides which handles a type shows, updateHandleMappers swaps the value mappers
 * that depend on the type, and decayHandleOffset gives the layout a distance computed from current
 * handle heights and the sustain level.
 */
#include "ui/touch/envelope/EnvelopeHandles.h"

#include "ui/touch/records/envelope/EnvelopeValues.h"

namespace Zel {

using namespace TouchEnvelopeTypes;

namespace {

constexpr auto horizontal = TouchDraggableHandle::Axis::Horizontal;
constexpr auto vertical = TouchDraggableHandle::Axis::Vertical;

}  // namespace

// The mappers are declared ahead of the handles, so fadeMapper already exists when fade takes its
// address.
EnvelopeHandles::EnvelopeHandles(Type type, float interval, float fontHeight)
    : delay("De", fontHeight, interval, horizontal),
      attack("A", fontHeight, interval, false, !isPumper(type)),
      hold("H", fontHeight, interval, horizontal),
      decay1("D1", fontHeight, interval),
      decay(hasTwoDecays(type) ? "D2" : "D", fontHeight, interval, horizontal),
      sustain("S", fontHeight, interval, vertical),
      fade("F", fontHeight, interval, vertical, TouchDraggableHandle::Direction::Normal, &fadeMapper),
      release("R", fontHeight, interval, horizontal),
      attackShape("", fontHeight, interval, horizontal),
      decay1Shape("S", fontHeight, interval, vertical),
      decayShape("", fontHeight, interval, horizontal),
      releaseShape("", fontHeight, interval, horizontal),
      pitchLevel1("L", fontHeight, interval),
      pitchDelay("D2", fontHeight, interval),
      pitchAttack("A3", fontHeight, interval),
      pitchDecay("DS", fontHeight, interval),
      pitchRelease("R5", fontHeight, interval) {}

bool EnvelopeHandles::isShownFor(Id id, Type type) {
    if (isShape(id) && !hasShapeHandles(type)) return false;
    return std::ranges::any_of(envelopeValues, [&](const EnvelopeValue& value) {
        return value.handle == id && value.isPresent(type);
    });
}

// Assigns null as well as mappers, so a change of type leaves no mapper of the previous type
// behind.
void EnvelopeHandles::updateHandleMappers(Type type) {
    attack.mapperY.set(isPumper(type) ? &depthMapper : nullptr);
    attack.invertY.set(!isPumper(type));
    hold.mapper = release.mapper = isPumper(type) ? &squareMapper : nullptr;
    attackShape.mapper = decayShape.mapper = releaseShape.mapper =
        sharesReleaseShape(type) ? &invertingMapper : nullptr;
}

// Positive is downwards. With rows 20 high, level 1 gives 40 if there is a hold handle, and level
// 0 with two decays gives -20. In between, the two parts blend linearly.
float EnvelopeHandles::decayHandleOffset(Type type) const {
    const float level = sustain.getValue();
    const int rowsAbove = attack.getHeight() + (hasHold(type) ? hold.getHeight() : 0);
    const int rowsBelow = hasTwoDecays(type) ? delay.getHeight() : 0;
    return float(rowsAbove) * level - float(rowsBelow) * (1.0f - level);
}

}  // namespace Zel
