#pragma once

#include <cstdint>
#include <vector>

namespace Zel::H3M {

// Finds the period of a sound by autocorrelation.
class PitchDetector {
public:
    // windowSize: samples compared; maxLag: longest period looked for. Allocates: never on the audio thread.
    void setup(int32_t windowSize, int32_t maxLag);

    // Samples from one period to the next, looked for in 1 <= minLag <= lag < maxLag; maxLag when there is
    // none. input holds windowSize + maxLag - 1 samples. confidence: 0 to 1, may be null. Audio.
    float detectPeriod(const float* input, int32_t minLag, int32_t maxLag, float* confidence);

private:
    std::vector<float> window;       // tapers both ends of the compared samples
    std::vector<float> frame;        // windowed input
    std::vector<float> correlation;  // for each lag
};

}  // namespace Zel::H3M
