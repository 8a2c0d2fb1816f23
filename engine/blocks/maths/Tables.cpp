#include "engine/blocks/maths/Tables.h"

#include "engine/blocks/maths/ConstantMaths.h"

namespace Zel::H3M {

constinit const std::array<float, 10001> polySineTable = [] {
    std::array<float, 10001> table{};
    for (int i = 0; i <= 10000; ++i) {
        const double r = 2.0 * i / 10000.0 - 1.0;
        table[size_t(i)] = float(3.047619 * (r - 1.5 * r * r * r + 0.5 * r * r * r * r * r));
    }
    return table;
}();

constinit const std::array<float, 1025> sineTable = [] {
    std::array<float, 1025> table{};
    for (size_t i = 0; i <= 1024; ++i)
        table[i] = float(ConstantMaths::sine(ConstantMaths::pi * double(i) / 512.0));
    return table;
}();

constinit const std::array<float, 256> semitoneTable = [] {
    std::array<float, 256> table{};
    for (size_t i = 0; i < 256; ++i) table[i] = float(ConstantMaths::powerOf2((double(i) - 128.0) / 12.0));
    return table;
}();

constinit const std::array<float, 256> fineSemitoneTable = [] {
    std::array<float, 256> table{};
    for (size_t i = 0; i < 256; ++i) table[i] = float(ConstantMaths::powerOf2(double(i) / 3072.0));
    return table;
}();

}  // namespace Zel::H3M
