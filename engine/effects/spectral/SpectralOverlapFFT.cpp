/*
 * Gives each bin below the middle of the spectrum a gain and applies it to the bin's mirror image
 * as well. The gain glides from frame to frame towards a target set by the bin's level and a
 * random choice, and the frequency range and the overtones then decide whether it counts. Both
 * sides read the same settings by reference, but each has its own gains, drops and draw clock.
 */
#include "engine/effects/spectral/SpectralOverlapFFT.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Noise.h"

namespace Zel::H3M {

SpectralOverlapFFT::SpectralOverlapFFT(const SpectralSettings& settings, int32_t side) : settings(settings) {
    SimpleNoise noise;  // the sides alternate
    for (int32_t i = 0; i < 2 * frameSize; ++i) {
        const float phase = noise.nextBipolar() * std::numbers::pi_v<float>;
        if (i % 2 == side) randomPhases[i / 2] = phase;
    }
}

void SpectralOverlapFFT::prepare() {
    setSize(frameSize, overlap);
    gains.fill(1.0f);
    isDropped.fill(false);
    drawPhase = 0.0f;
    isFirstFrame = true;
}

void SpectralOverlapFFT::setDelink(float amount, int32_t firstBin) {
    // The mirrored bins at the end belong to the low frequencies too.
    phaseTurns.fill(0.0f);
    // For a firstBin of 100 this turns bins 101 to 1947, and 1947 mirrors 101. The turns are
    // zeroed beforehand because firstBin may have risen since the last call.
    for (int32_t bin = firstBin + 1; bin < frameSize - firstBin; ++bin) phaseTurns[bin] = randomPhases[bin];
    phaseTurn = {phaseTurns.data(), amount, firstBin};
}

void SpectralOverlapFFT::followSong(float phase) {
    // Takes the value nearest to the old one that has the song's fraction. From 0.9 with a song
    // phase of 0.1 it goes to 1.1, not back to 0.1, so the draw that was due still happens.
    drawPhase = phase + std::round(drawPhase - phase);
}

void SpectralOverlapFFT::processSpectrum(float* bins, int32_t) {
    const float attack = isFirstFrame ? 1.0f : settings.attack;
    const float release = isFirstFrame ? 1.0f : settings.release;
    isFirstFrame = false;
    drawPhase += settings.drawsPerFrame;
    if (drawPhase > 1.0f) drawDrops();

    for (int32_t bin = 0; bin < binCount; ++bin) {
        float* here = bins + 2 * bin;
        const auto frequency = float(2 * bin);
        float gain = 0.0f;
        // Outside the range the bin is silent at once, while its smoothed gain stands still and
        // carries on from there when the range comes back.
        if (isInRange(frequency)) {
            const float power = here[0] * here[0] + here[1] * here[1];
            float target = power > settings.mostPower ? settings.mostPower / power : 1.0f;
            if (power < settings.leastPower || isDropped[bin]) target = 1e-8f;
            gains[bin] += (target - gains[bin]) * (target > gains[bin] ? attack : release);
            gain = gains[bin];
        }
        if (settings.isHarmonic && !isNearOvertone(frequency)) gain = 0.0f;
        here[0] *= gain;
        here[1] *= gain;
        if (bin == 0) continue;
        float* mirrored = bins + 2 * (frameSize - bin);
        mirrored[0] *= gain;
        mirrored[1] *= gain;
    }
}

void SpectralOverlapFFT::drawDrops() {
    // Brings the phase into the range above 0 up to 1: 2.3 becomes 0.3 and 2.0 becomes 1.0.
    // Several cycles within one frame make a single draw.
    drawPhase -= std::ceil(drawPhase) - 1.0f;
    for (bool& drops : isDropped) drops = settings.dropProbability > whiteNoiseUnipolar();
}

bool SpectralOverlapFFT::isInRange(float frequency) const {
    if (settings.lowest <= settings.highest)
        return frequency >= settings.lowest && frequency <= settings.highest;
    return frequency <= settings.highest || frequency >= settings.lowest;
}

// The higher an overtone, the closer to it a frequency has to be. The fundamental isn't one.
bool SpectralOverlapFFT::isNearOvertone(float frequency) const {
    const float fundamental = settings.fundamental;
    float distance = 10000.0f;
    if (frequency > fundamental) {
        // With a fundamental of 100, a frequency of 290 lies between 200 and 300, so its distance
        // is 10. At 110 the lower neighbour is still 200, which makes the distance 90.
        const float below = fundamental * std::max(2.0f, std::floor(frequency / fundamental));
        distance = std::min(std::fabs(frequency - below), std::fabs(below + fundamental - frequency));
    }
    return frequency * distance <= settings.harmonicTolerance;
}

}  // namespace Zel::H3M
