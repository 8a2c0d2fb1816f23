#include "engine/blocks/spectral/Chromagram.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

using namespace Zel::H3M;

namespace {

// Notes as keys, 60 the middle C; later ones are weaker. Each sounds with its octaves.
std::vector<float> spectrumOf(std::initializer_list<int> keys) {
    std::vector<float> spectrum(4096, 1e-3f);
    float level = 1.0f;
    for (int key : keys) {
        const auto bin = size_t(std::lround(440.0 * std::exp2((key - 69) / 12.0 + 2)));
        spectrum[bin] = spectrum[bin / 2] = spectrum[bin / 4] = level;
        level *= 0.95f;
    }
    return spectrum;
}

}  // namespace

TEST(Chromagram, NamesTriads) {
    const struct {
        std::initializer_list<int> keys;
        int32_t root;
        bool minor;
    } cases[] = {
        {{60, 64, 67}, 0, false},                           // C major
        {{67, 60, 64}, 0, false},                           // the same with a strong G
        {{64, 60, 67}, 0, false}, {{57, 60, 64}, 9, true},  // A minor
        {{60, 57, 64}, 9, true},
    };
    for (const auto& [keys, root, minor] : cases) {
        Chromagram chromagram;
        chromagram.accumulate(spectrumOf(keys).data(), 0, 4095, 1.0f);
        EXPECT_GT(chromagram.normalise(), 0.0f);
        EXPECT_EQ(chromagram.getBin(*keys.begin() % 12), 1.0f);
        const auto triad = chromagram.estimateTriad();
        EXPECT_EQ(triad.root, root) << *keys.begin();
        EXPECT_EQ(triad.minor, minor) << *keys.begin();
    }
}

TEST(Chromagram, TakesSilenceForC) {
    Chromagram chromagram;
    const std::vector<float> silence(100);
    chromagram.accumulate(silence.data(), 0, 99, 10.0f);
    EXPECT_EQ(chromagram.normalise(), 0.0f);
    EXPECT_EQ(chromagram.estimateTriad().root, 0);
    EXPECT_FALSE(chromagram.estimateTriad().minor);
}
