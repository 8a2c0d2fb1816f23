#pragma once

#include <array>
#include <cstdint>

#include "engine/blocks/spectral/OverlapFFT.h"

namespace Zel::H3M {

// What both sides of a Spectral do. Frequencies are in half bins.
struct SpectralSettings {
    float lowest = 0.0f, highest = 0.0f;  // when they are crossed, what lies between them goes
    float leastPower = 0.0f, mostPower = 1.0f;
    float attack = 1.0f, release = 1.0f;  // smoothing coefficient of the gains, per frame
    float dropProbability = 0.0f;
    float drawsPerFrame = 1.0f;  // how often the bins that drop out are chosen again at random
    bool isHarmonic = false;
    float harmonicTolerance = 0.0f;
    float fundamental = 0.0f;
};

// One side of a Spectral.
class SpectralOverlapFFT final : public OverlapFFT {
public:
    static constexpr int32_t frameSize = 2048;
    static constexpr int32_t overlap = 3;
    static constexpr int32_t hop = frameSize / overlap;  // samples from frame to frame

    SpectralOverlapFFT(const SpectralSettings& settings, int32_t side);

    void prepare();  // message thread
    // Rotates the phases above a bin at random, by up to half a cycle for an amount of 1. Audio.
    void setDelink(float amount, int32_t firstBin);
    // Lets the next draw fall on the beginning of the song's next cycle; the phase is 0 to 1. Audio.
    void followSong(float phase);

private:
    static constexpr int32_t binCount = frameSize / 2;

    void processSpectrum(float* bins, int32_t points) override;
    void drawDrops();
    bool isInRange(float frequency) const;
    bool isNearOvertone(float frequency) const;

    const SpectralSettings& settings;
    std::array<float, frameSize> randomPhases;  // always the same ones
    std::array<float, frameSize> phaseTurns = {};
    std::array<float, binCount> gains = {};
    std::array<bool, binCount> isDropped = {};
    float drawPhase = 0.0f;  // above 1 it is time for a draw
    bool isFirstFrame = true;
};

}  // namespace Zel::H3M
