#pragma once

#include <cmath>
#include <cstdint>

#include "engine/core/Noise.h"

namespace Zel::H3M {

// When the needle of a record player hits something: crackle that comes back
// with each turn, and pops in between.
class RecordSurface {
public:
    void prepare(float newSampleRate) {
        *this = RecordSurface();
        sampleRate = newSampleRate;
        turnCountdown = int32_t(whiteNoiseUnipolar() * sampleRate);
    }

    // Each sample, with a random number from 0 to 1. A hit pushes the needle aside, from where it drifts
    // back, and uses the number up: returns it or a new one.
    float crackle(float random, float strength, float turnSeconds = 1.0f) {
        --turnCountdown;
        const bool isNewTurn = turnCountdown < 0;
        if (isNewTurn || turnCountdown == secondHit) {
            drift += (random - 0.5f) * 4.0f * strength;
            if (isNewTurn) turnCountdown = int32_t((random + 0.8f) * turnSeconds * sampleRate);
            random = whiteNoiseUnipolar();
            secondHit = random > 0.75f ? -1 : int32_t(0.04f * sampleRate * random + 0.02f);
            isDeep = secondHit % 2 != 0;
        }
        return random;
    }
    void driftBack() { drift -= drift * 32.0f / sampleRate; }

    // At the start of a block: a pop is due at once after a change, and never later than the longest pause.
    void hurryPops(bool changed, float longestPause) {
        if (changed || float(popCountdown) > longestPause * sampleRate) popCountdown = 0;
    }
    bool popIsDue(float random, float longestPause) {  // each sample
        if (--popCountdown >= 0) return false;
        const float square = random * random;
        popCountdown = int32_t(square * square * longestPause * sampleRate);
        return true;
    }
    static float longestPause(float density) { return std::exp(1.69f - 4.69f * density); }  // seconds

    // Where the needle is, as a part of the rumble or of the crackle.
    float deepDrift() const { return isDeep ? drift : 0.0f; }
    float brightDrift() const { return isDeep ? 0.0f : drift; }

private:
    float sampleRate = 44100.0f;
    float drift = 0.0f;
    bool isDeep = false;
    int32_t turnCountdown = 0;
    int32_t secondHit = -1;  // at this count
    int32_t popCountdown = 0;
};

// The factor for each sample by which noise fades out, from a parameter that shows 0.01 to 10 s.
inline float noiseRelease(float value, float sampleRate) {
    return std::exp(-std::exp(5.44f - 6.9077f * value) / sampleRate);
}

}  // namespace Zel::H3M
