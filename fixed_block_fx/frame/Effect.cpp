/*
 * Holds the shared smoothing poles, and converts a parameter's setting into the unit its effect
 * computes with.
 */
#include "fixed_block_fx/frame/Effect.h"

#include <algorithm>
#include <cmath>

float blockSmoothing = 0.0f;
float sampleSmoothing = 0.0f;
float driveSmoothing = 0.0f;

namespace Zel::FixedBlock {

namespace {

float gainOfDb(float db) {
    return float(std::pow(10.0, double(db / 20.0f)));
}

}  // namespace

float convertParameterUnits(const EffectParameter& parameter, int32_t setting, float offset) {
    const float minimum = float(parameter.minimum), maximum = float(parameter.maximum);
    // An offset of 1 moves by half the range: with limits of 0 and 100, a setting of 40 and an
    // offset of 0.5 give 40 + 25 = 65.
    const float modulation = std::isfinite(offset) ? (maximum - minimum) * offset * 0.5f : 0.0f;
    const float x = std::clamp(float(setting) + modulation, minimum, maximum) * parameter.scale;
    // Bit 15 is masked off, so it has no influence on the unit.
    switch (parameter.kind & ~0x8000) {
        case UnitEmpty:
            return 0.0f;
        case UnitPercent:
        case UnitWetShare:
        case UnitFraction:
            return x * 0.01f;
        case UnitMilliseconds:
            return x * sampleRate * 0.001f;
        case UnitFilterGain:
            // 0 dB gives 0, so a filter that adds its scaled output to the input then leaves the
            // signal unchanged.
            return gainOfDb(x) - 1.0f;
        case UnitFrequency:
            return x * (1.0f / 65535.0f);
        case UnitGain:
            return gainOfDb(x);
        default:
            return x;
    }
}

}  // namespace Zel::FixedBlock
