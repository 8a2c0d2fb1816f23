/*
 * Filters the input, diffuses it and sends it through a small tank. The Depth knob alone sets
 * time, size and mix, while the other two knobs only reach the filter. As the filter sits before
 * the tank, turning it colours what enters from then on and leaves the tail that already sounds as
 * it is.
 */
#include "engine/effects/reverb/DJReverb.h"

#include "engine/parameters/DisplayTypes.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeStyleMix filterType{"Low", "High"};
}  // namespace

const kxParameterInfo DJReverb::parameters[] = {
    {Depth, "Depth", 0, 0.35f, "Depth", &SharedTypes::percent, "Size, time and level of the reverb at once"},
    {Filter, "Filter", 0, 0.5f, "Filter", &filterType, "Left lets lows pass, right lets highs pass"},
    {Resonance, "Resonance", 0, 0.3f, "Resonance", &SharedTypes::percent},
};

DJReverb::DJReverb(kxDSP_Parent* owner, H3ProcessContext* context)
    : DryWetEffect(owner, context), room(TankTunings::dj) {
    registerParameters(parameters, parameterCount, parameterCount);
}

void DJReverb::build() {
    denseStart.prepare(sampleRate);
    room.prepare(sampleRate);
    // The split is given as a fraction of the sample rate: 10 kHz at 48 kHz is about 0.21.
    room.setHighSplit(10000.0f / sampleRate);
    room.tank.setDensity(0.35f);  // a denser one would ring
    filter.prepare(sampleRate);
    filter.setBypassed(false);
    setLongestPause(0.5f);
}

void DJReverb::setParameter(int32_t index, float value) {
    DryWetEffect::setParameter(index, value);
    switch (index) {
        case Depth:
            // Exponential, so that equal turns multiply the time equally: 0.6 s at 0, about 2.7 s
            // at half, 12 s at full.
            room.setRoom(0.6f * std::pow(20.0f, value), 0.6f + 0.4f * value, 1.0f, 0.7f);  // up to 12 seconds
            // Has to follow setRoom(), since the level is read from the room just set.
            setMix(0.9f * value, 0.6f * room.getLevel());
            break;
        case Filter:
            filter.setPosition(value);
            break;
        case Resonance:
            filter.setResonance(value);
            break;
    }
}

void DJReverb::makeWet(float* const* channels, int32_t frames) {
    filter.process(channels, channels, frames);
    denseStart.process(channels, frames);
    room.process(frames, smoothingSpeed(), [&](int32_t start, int32_t count) {
        for (int32_t i = start; i < start + count; ++i)
            room.tank.processStereo(channels[0][i], channels[1][i]);
    });
}

}  // namespace Zel::H3M
