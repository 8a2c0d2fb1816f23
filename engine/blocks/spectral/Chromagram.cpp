#include "engine/blocks/spectral/Chromagram.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

namespace {

// The notes of a triad, counted in semitones from the strongest one.
struct TriadShape {
    int32_t root;
    bool minor;
    int32_t notes[3];
    float weights[3];
};
constexpr TriadShape shapes[] = {
    {0, false, {0, 4, 7}, {1.1f, 1, 1}},  // strongest: the root
    {4, false, {0, 3, 8}, {1, 1, 1.1f}},  // the third
    {7, false, {0, 5, 9}, {1, 1.1f, 1}},  // the fifth
    {0, true, {0, 3, 7}, {1, 1, 1}},     {3, true, {0, 4, 9}, {1, 1, 1}}, {7, true, {0, 5, 8}, {1, 1, 1}},
};

}  // namespace

void Chromagram::accumulate(const float* spectrum, int32_t firstBin, int32_t lastBin, float binWidthHz) {
    profile = {};
    double frequency = double(firstBin) * binWidthHz;
    for (int32_t bin = firstBin; bin <= lastBin; ++bin, frequency += binWidthHz) {
        if (frequency < 7.5) continue;  // below the lowest C
        const int32_t semitone = int32_t(std::log(frequency) * 17.31234 - 35.8763);
        // A note has overtones: where its octaves below are silent, a bin is likely one of them.
        profile[semitone % 12] += spectrum[bin] * spectrum[bin / 2] * spectrum[bin / 4];
    }
}

float Chromagram::normalise() {
    const float largest = std::max(0.0f, *std::ranges::max_element(profile));
    if (largest > 0.0f) {
        for (float& value : profile) value *= 1.0f / largest;
    }
    return largest;
}

Chromagram::Triad Chromagram::estimateTriad() const {
    const auto strongest = int32_t(std::ranges::max_element(profile) - profile.begin());
    const TriadShape* best = &shapes[0];
    float bestSum = 0.0f;
    for (const TriadShape& triad : shapes) {
        float sum = 0.0f;
        for (int i = 0; i < 3; ++i) sum += triad.weights[i] * profile[(strongest + triad.notes[i]) % 12];
        if (sum > bestSum) {
            bestSum = sum;
            best = &triad;
        }
    }
    return {(strongest - best->root + 12) % 12, best->minor};
}

}  // namespace Zel::H3M
