#include "engine/blocks/modulators/ModulatorTiming.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/NoteValues.h"

namespace Zel::H3M {

constinit const std::array<float, 23> noteLengths =
    valuesOfNotes<23>(longNotesFirst, [](double beats) { return float(2.0 * beats); });

void ModulatorFade::start(float setting, float controlPeriod, bool legato) {
    gain = target = 1.0f;
    step = 0.0f;
    if (legato) return;
    if (setting > 0.505f) {
        gain = 0.0f;
        step = std::min(controlPeriod / ((setting - 0.5f) * 40.0f), 1.0f);
    } else if (setting < 0.495f) {
        target = 0.0f;
        step = -std::min(controlPeriod / std::max(40.0f * setting * setting, 1e-9f), 1.0f);
    }
}

float ModulatorFade::next() {
    if (step != 0.0f) {
        gain += step;
        if (std::abs(target - gain) < std::abs(step)) {
            gain = target;
            step = 0.0f;
        }
    }
    return gain;
}

float freeRateMultiplier(float modulation) {
    return modulation > 0.0f ? 1.0f + 32.0f * modulation : 1.0f / (1.0f - 32.0f * modulation);
}

float syncedRateMultiplier(float modulation) {
    static constexpr float ratios[] = {1.0f, 1.25f, 1.5f,  2.0f,  3.0f,  4.0f,
                                       6.0f, 8.0f,  12.0f, 16.0f, 24.0f, 32.0f};
    const float ratio = ratios[size_t(11.0f * std::min(std::abs(modulation), 1.0f) + 0.5f)];
    return modulation >= 0.0f ? ratio : 1.0f / ratio;
}

double positionInCycle(double position, double length) {
    const double rest = std::fmod(position, length);
    if (!std::isfinite(rest)) return 0.0;  // no tempo
    return rest < 0.0 ? rest + length : rest;
}

}  // namespace Zel::H3M
