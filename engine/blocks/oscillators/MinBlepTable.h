#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Zel::H3M {

// Designs a minimum-phase band-limited step (minBLEP) that rises from 0 to 1, and returns it as the text that
// the tables read: lines for the corner, the oversampling, the zero crossings and the size, then one for each
// value.
std::string makeMinBlepText();

// The step in floats.
struct MinBlepTableQZ {
    explicit MinBlepTableQZ(std::string_view text);

    float corner = 0.0f;        // share of Nyquist
    float oversampling = 0.0f;  // values per sample
    float zeroCrossings = 0.0f;
    float twiceZeroCrossings = 0.0f;
    std::vector<float> values;
};

// The same in fixed point.
struct MinBlepTable {
    explicit MinBlepTable(std::string_view text);

    float corner = 0.0f;
    float oversampling = 0.0f;
    float zeroCrossings = 0.0f;
    int64_t twiceZeroCrossings = 0;  // 29 fraction bits
    std::vector<int32_t> values;     // 25 fraction bits
};

// Built at start-up, for oscillators to come: those of today have tables of their own.
extern const MinBlepTable minBlepTable;
extern const MinBlepTableQZ minBlepTableQZ;

}  // namespace Zel::H3M
