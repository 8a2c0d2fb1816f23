#pragma once

#include "ui/touch/envelope/TouchEnvelopeHandle.h"
#include "ui/touch/records/envelope/TouchEnvelopeTypes.h"

namespace Zel {

// The handles of all envelope types, with their value mappers. The envelope shows those that its type has.
struct EnvelopeHandles {
    using Type = TouchEnvelopeTypes::Type;
    using Id = TouchEnvelopeTypes::HandleId;
    using Linear = TouchEnvelopeHandle<TouchDraggableHandle>;
    using XY = TouchEnvelopeHandle<TouchDraggableXYHandle>;

    EnvelopeHandles(Type type, float interval, float fontHeight);

    static bool isShape(Id id) { return id >= Id::AttackShape && id <= Id::ReleaseShape; }
    static bool isShownFor(Id id, Type type);
    // These types have one shape for the decay and the release.
    static bool sharesReleaseShape(Type type) { return type == Type::DADSR || type == Type::DAHDSR; }
    // The handle whose value and gestures this one stands for; usually that is itself.
    static Id roleOf(Id id, Type type) {
        return id == Id::DecayShape && sharesReleaseShape(type) ? Id::ReleaseShape : id;
    }

    void updateHandleMappers(Type type);

    // How far the decay handle lies below the sustain level. At a high level it clears the rows of the attack
    // and hold handles, and with two decays it stays above the delay handle's row at a low one.
    float decayHandleOffset(Type type) const;

    // Calls function(id, handle) for each handle, in the order of the ids.
    template <class Function>
    void forEach(Function function) {
        int32_t index = 0;
        const auto visitAll = [&](auto&... handle) { (function(Id(index++), handle), ...); };
        visitAll(delay, attack, hold, decay1, decay, sustain, fade, release, attackShape, decay1Shape,
                 decayShape, releaseShape, pitchLevel1, pitchDelay, pitchAttack, pitchDecay, pitchRelease);
    }

    RecentreHandleValueMapper fadeMapper;
    PumperDepthHandleValueMapper depthMapper;
    SquareHandleValueMapper squareMapper;
    InvertingHandleValueMapper invertingMapper;

    Linear delay;
    XY attack;  // its level is the depth of "Pumper"; in other types it only moves sideways
    Linear hold;
    XY decay1;
    Linear decay, sustain, fade, release;
    Linear attackShape, decay1Shape, decayShape, releaseShape;
    XY pitchLevel1, pitchDelay, pitchAttack, pitchDecay, pitchRelease;
};

}  // namespace Zel
