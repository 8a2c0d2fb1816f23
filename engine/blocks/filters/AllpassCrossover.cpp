#include "engine/blocks/filters/AllpassCrossover.h"

#include "engine/blocks/filters/FirstOrder.h"

namespace Zel::H3M {

template <class Sample>
void AllpassCrossoverOf<Sample>::reset() {
    *this = AllpassCrossoverOf();
}

template <class Sample>
void AllpassCrossoverOf<Sample>::setFrequency(double shareOfNyquist) {
    pole = firstOrderPole(shareOfNyquist);
    first.design(0.1489, pole);
    second.design(0.6017, pole);
}

// Moves a section of a half-band filter to the frequency that the pole stands for.
template <class Sample>
void AllpassCrossoverOf<Sample>::Section::design(double prototype, double pole) {
    const double n = 1.0 / (pole * pole * prototype + 1.0);
    c1 = 2.0 * pole * (1.0 + prototype) * n;
    c2 = -(pole * pole + prototype) * n;
}

template class AllpassCrossoverOf<double>;
template class AllpassCrossoverOf<Double2>;

}  // namespace Zel::H3M
