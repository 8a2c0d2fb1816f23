/*
 * Chooses which states a tick puts out and turns the settings into tuning and damping. The tuning
 * depends on the mode and on how loudly the channels ring, so setFrequencyAndResonance has to
 * follow a setMode and be repeated while the filter resonates.
 */
#include "engine/blocks/filters/StateVariableFilter.h"

#include <algorithm>

namespace Zel::H3M {

void StateVariableFilter::reset() {
    setMode(Lowpass);
    // Replaces the choice of setMode, which is the input, until the mode is set again.
    secondOutput = output;
    follower = 1e-8f;
    channels = {};
}

void StateVariableFilter::setMode(Mode newMode) {
    mode = newMode;
    constexpr float Channel::* outputs[][2] = {
        {&Channel::secondLow, &Channel::low},       // SteepLowpass
        {&Channel::low, &Channel::previous},        // Lowpass
        {&Channel::gentleLow, &Channel::previous},  // GentleLowpass
        {&Channel::secondBand, &Channel::band},     // SteepBandpass
        {&Channel::band, &Channel::previous},       // Bandpass
        {&Channel::secondHigh, &Channel::high},     // SteepHighpass
        {&Channel::high, &Channel::previous},       // Highpass
    };
    const auto& chosen = outputs[mode >= SteepLowpass && mode <= Highpass ? mode : SteepLowpass];
    output = chosen[0];
    secondOutput = chosen[1];
}

float StateVariableFilter::ringingEnergy() const {
    float energy = 0.0f;
    // The loudest channel counts, as all of them share one damping.
    for (const Channel& c : channels) energy = std::max(energy, c.low * c.low + c.band * c.band);
    return energy;
}

void StateVariableFilter::setFrequencyAndResonance(float shareOfNyquist, float resonance) {
    const float w = 3.1415927f * std::clamp(shareOfNyquist, 0.0f, 1.0f);
    // Close to 2 sin(w / 2); both branches give 1.85 at w = 2.5, so a sweep meets no step.
    float tuning = w < 2.5f ? w - 0.0416f * w * w * w : w - 0.65f;

    const float u = 1.0f - std::clamp(resonance, 0.0f, 1.0f);
    const float k = mode == SteepLowpass ? 4.4f : 3.2f;
    damping = (k - (k - 1.0f) * u) * 1.5f * u * u * u;
    if (damping < 0.2f) {
        const float wanted = 0.05f * ringingEnergy() - 0.05f;
        // Rises at once, up to 1, but falls by only a fifth of the distance in each call.
        follower = wanted > follower ? std::min(wanted, 1.0f) : follower + 0.2f * (wanted - follower);
        damping = std::max(damping, follower);
    }

    // Near the top of the range the damping is limited first and then the tuning, to keep the filter stable.
    const float excess = tuning - (1.95f - 0.8f * damping);
    // For example, Lowpass at full frequency without resonance has a tuning of 2.49 and a damping
    // of 1.5: the damping drops to 0.72, which raises the limit of the tuning from 0.75 to 1.37.
    if (excess > 0.0f) {
        const float highestDamping = mode <= Lowpass ? 0.72f : 0.25f;
        damping += (highestDamping - damping) * std::min(1.0f, excess);
        tuning = std::min(tuning, 1.95f - 0.8f * damping);
    }

    bandTuning = lowTuning = tuning;
    // Both factors are 1 at a damping of 1, so they set in without a jump.
    if (damping > 1.0f) {
        if (mode == SteepLowpass) lowTuning *= 2.1f - 1.1f * damping;
        if (mode == Lowpass || mode == GentleLowpass) lowTuning *= 1.5f - 0.5f * damping;
    }
    limitedTuning = std::min(tuning, 1.0f);
}

}  // namespace Zel::H3M
