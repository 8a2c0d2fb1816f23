/*
 * Holds a peak and lets it fall. Inner changes arrive in sourceChanged, which raises the peak or
 * starts over, while periodic calls of update do the falling and report it. Both work on the value
 * shown and on the latest inner value, towards which it falls.
 */
#include "ui/binding/decorators/HoldingElement.h"

#include <cmath>
#include <utility>

namespace Zel {

HoldingElement::HoldingElement(ElementPointer inner, Clock clock)
    : ReadOnlyElement(std::move(inner)), clock(std::move(clock)) {
    restart();
}

bool HoldingElement::isValid() const {
    const auto [start, end] = inner->getValueRange();
    return inner->isValid() && start <= 0.0 && end >= 0.0;
}

void HoldingElement::sourceChanged(ElementChange change) {
    using enum ElementChange;
    if (change == Value) followValue();
    if (change == Range || change == Validity) restart();
    if (change == Everything) catchUp();
    notify(change);
    // isValid() depends on the range containing 0, so a new range may change the validity too.
    if (change == Range) notify(Validity);
}

void HoldingElement::catchUp() {
    if (inner->isValid() != innerWasValid || innerRange() != range)
        restart();
    else
        followValue();
}

void HoldingElement::restart() {
    innerWasValid = inner->isValid();
    range = innerRange();
    latest = innerValue();
    holdAt(latest);
}

void HoldingElement::followValue() {
    latest = innerValue();
    // Magnitudes are compared, so -0.8 replaces a held 0.5. A held NaN fails the comparison and
    // needs its own test to be replaced.
    if (std::abs(latest) >= std::abs(held) || std::isnan(held)) holdAt(latest);
}

void HoldingElement::holdAt(double value) {
    held = holdStart = value;
    holdStartTime = clock();
}

void HoldingElement::update() {
    constexpr double holdSeconds = 3.0, fallSeconds = 3.0;
    // While the peak is still current, its hold hasn't begun to run out.
    if (std::abs(held) <= std::abs(latest)) return holdAt(held);
    const double secondsFalling =
        std::chrono::duration<double>(clock() - holdStartTime).count() - holdSeconds;
    if (secondsFalling <= 0.0) return;

    // Over 0 to 1, a peak of 0.9 is four seconds after its start one second into the fall, and has
    // lost 1/3.
    const double distance = range.span() * secondsFalling / fallSeconds;
    const double candidate = holdStart > 0.0 ? holdStart - distance : holdStart + distance;
    const double floor = holdStart > 0.0 ? latest : range.start;
    const double ceiling = holdStart > 0.0 ? range.end : latest;
    // The floor is tested first and wins if the bounds cross, a case that std::clamp leaves
    // undefined.
    const double fallen = floor > candidate ? floor : std::min(candidate, ceiling);
    if (std::exchange(held, fallen) != fallen) notify(ElementChange::Value);
}

}  // namespace Zel
