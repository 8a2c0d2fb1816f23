/*
 * Sends two channels in place through a pre-delay, denseStart and a two-line tank, then scales how
 * far the channels differ. The base class looks after the common parameters and the room, so
 * build, settle and setParameter call it first. A new width only sets a target, which makeWet
 * approaches frame by frame and settle reaches at once.
 */
#include "engine/effects/reverb/EconomyReverb.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo EconomyReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.2f, "Pre-Delay", &preDelayType},
    {RTimeMain, "RTimeMain", 0, 0.4f, "Time", &timeType},
    {RoomSize, "RoomSize", 0, 0.7f, "Size", &SharedTypes::percent},
    {RTimeHigh, "RTimeHigh", 0, 0.4f, "High Time", &bandTimeType, "How long the highs last"},
    {Mix, "Mix", 0, 0.25f, "Mix", &SharedTypes::percent},
    {Width, "Width", 0, 0.8f, "Width", &SharedTypes::percent},
};

EconomyReverb::EconomyReverb(kxDSP_Parent* owner, H3ProcessContext* context)
    : TankReverb(owner, context, parameters, parameterCount, TankTunings::djTwoLines, 0.55f) {}

void EconomyReverb::build() {
    TankReverb::build();
    room.tank.setDensity(0.35f);  // a denser one would ring
    denseStart.prepare(sampleRate);
}

void EconomyReverb::settle() {
    TankReverb::settle();
    width.snap();
}

void EconomyReverb::setParameter(int32_t index, float value) {
    TankReverb::setParameter(index, value);
    if (index == Width) width.set(value);
}

void EconomyReverb::makeWet(float* const* channels, int32_t frames) {
    preDelay.process(channels, frames);
    width.begin(smoothingSpeed());
    denseStart.process(channels, frames);
    // The room may hand out the block in pieces, so both pointers move on by start.
    room.process(frames, smoothingSpeed(), [&](int32_t start, int32_t count) {
        room.tank.processTwoLines(channels[0] + start, channels[1] + start, count, 0.0f);
    });
    for (int32_t i = 0; i < frames; ++i) {
        const float middle = 0.5f * (channels[0][i] + channels[1][i]);
        // With 1 on the left, 0 on the right and a width of 0.8, middle is 0.5 and side 0.4, so
        // 0.9 and 0.1 come out. Width 0 gives mono.
        const float side = 0.5f * (channels[0][i] - channels[1][i]) * width.next();
        channels[0][i] = middle + side;
        channels[1][i] = middle - side;
    }
}

}  // namespace Zel::H3M
