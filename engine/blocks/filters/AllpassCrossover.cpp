#include "engine/blocks/filters/AllpassCrossover.h"

#include "engine/blocks/common/FirstOrder.h"

namespace Zel::H3M {

void AllpassCrossover::reset() {
    *this = AllpassCrossover();
}

void AllpassCrossover::setFrequency(double fraction) {
    pole = firstOrderPole(fraction);
    first.design(0.1489, pole);
    second.design(0.6017, pole);
}

// Moves a section of a half-band filter to the frequency that the pole stands for.
void AllpassCrossover::Section::design(double prototype, double pole) {
    const double n = 1.0 / (pole * pole * prototype + 1.0);
    c1 = 2.0 * pole * (1.0 + prototype) * n;
    c2 = -(pole * pole + prototype) * n;
}

}  // namespace Zel::H3M
