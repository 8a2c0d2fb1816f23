/*
 * Computes the sine table at compile time, so even static initialisers can read it.
 */
#include "engine/blocks/common/Tables.h"

namespace Zel::H3M {

constinit const std::array<float, 10001> polySineTable = [] {
    std::array<float, 10001> table{};
    for (int i = 0; i <= 10000; ++i) {
        const double r = 2.0 * i / 10000.0 - 1.0;
        // i = 2500: r = -0.5, giving about -1.
        table[size_t(i)] = float(3.047619 * (r - 1.5 * r * r * r + 0.5 * r * r * r * r * r));
    }
    return table;
}();

}  // namespace Zel::H3M
