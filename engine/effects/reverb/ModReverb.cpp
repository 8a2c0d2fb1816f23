/*
 * Sends two channels in place through a pre-delay, denseStart and a modulated tank. The base class
 * takes each parameter first; the rate and depth of the modulation are then passed on to the tank
 * together, and the room is worked out again.
 */
#include "engine/effects/reverb/ModReverb.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp rateType{0.05f, 5, "Hz", "%.2f"};
}  // namespace

const kxParameterInfo ModReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.3f, "Pre-Delay", &preDelayType},
    {RTimeMain, "RTimeMain", 0, 0.6f, "Time", &timeType},
    {RoomSize, "RoomSize", 0, 0.8f, "Size", &SharedTypes::percent},
    {RTimeHigh, "RTimeHigh", 0, 0.4f, "High Time", &bandTimeType, "How long the highs last"},
    {Mix, "Mix", 0, 0.35f, "Mix", &SharedTypes::percent},
    {ModRate, "ModRate", 0, 0.5f, "Mod Rate", &rateType},
    {ModDepth, "ModDepth", 0, 0.5f, "Mod Depth", &SharedTypes::percent, "How far the walls move"},
};

ModReverb::ModReverb(kxDSP_Parent* owner, H3ProcessContext* context)
    : TankReverb(owner, context, parameters, parameterCount, TankTunings::animated, 0.6f) {
    room.tank.setMode(8);
}

void ModReverb::build() {
    TankReverb::build();
    room.tank.setDensity(0.6f);
    denseStart.prepare(sampleRate);
}

void ModReverb::setParameter(int32_t index, float value) {
    TankReverb::setParameter(index, value);
    // The other parameters are already dealt with by the base class.
    if (index != ModRate && index != ModDepth) return;
    const float depth = getParameter(ModDepth);
    // Squaring gives finer steps near zero: a depth of 0.5 passes 0.0025, and 1 passes 0.01. The
    // tank takes both values at once, so a change of either reads both.
    room.tank.setModulation(plain(ModRate), 0.01f * depth * depth);
    updateRoom();
}

void ModReverb::makeWet(float* const* channels, int32_t frames) {
    preDelay.process(channels, frames);
    denseStart.process(channels, frames);
    room.process(frames, smoothingSpeed(), [&](int32_t start, int32_t count) {
        room.tank.process(channels[0] + start, channels[1] + start, count);
    });
}

}  // namespace Zel::H3M
