/*
 * Cuts the lows of the input and feeds the result to two paths: first reflections, gathered in a
 * buffer of their own, and a tail that a dense start and a tank make in place. makeWet() sums both
 * with smoothed gains. Parameter changes set the targets of ramps or go straight to a block; the
 * ramps move during the runs, and settle() ends them at once. build() hands out the sample rate,
 * so it has to come before either.
 */
#include "engine/effects/reverb/StereoReverb.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

// The class sets the bound of this array, so a parameter without a row would still compile and
// leave an empty entry at the end.
const kxParameterInfo StereoReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.25f, "Pre-Delay", &preDelayType},
    {RTimeMain, "RTimeMain", 0, 0.45f, "Time", &timeType},
    {RoomSize, "RoomSize", 0, 0.6f, "Size", &SharedTypes::percent},
    {RTimeHigh, "RTimeHigh", 0, 0.42f, "High Time", &bandTimeType, "How long the highs last"},
    {Mix, "Mix", 0, 0.25f, "Mix", &SharedTypes::percent},
    {Room, "Room", 0, 5 / 15.0f, "Room", &SharedTypes::room, "Pattern of the first reflections",
     ParameterFlags::character},
    {Early, "Early", 0, 0.5f, "Reflections", &SharedTypes::percent, "Level of the first reflections"},
    {ReverbDelay, "ReverbDelay", 0, 0.2f, "Tail Delay", &preDelayType, "From the reflections to the tail"},
    {RTimeLow, "RTimeLow", 0, 0.5f, "Low Time", &bandTimeType, "How long the lows last"},
    {RTFreqLow, "RTFreqLow", 0, 0.6f, "Low Split", &SharedTypes::lowFrequency},
    {RTFreqHigh, "RTFreqHigh", 0, 0.6f, "High Split", &SharedTypes::highFrequency},
    {Density, "Density", 0, 0.5f, "Density", &SharedTypes::percent},
    {Ambience, "Ambience", 0, 0.5f, "Ambience", &SharedTypes::percent,
     "Shifts the tail from its start to its end"},
    {LowCut, "LowCut", 0, 0.4f, "Low Cut", &SharedTypes::lowFrequency},
};

void StereoReverb::build() {
    reflections.prepare(sampleRate);
    reflections.setDeferred(false);
    room.prepare(sampleRate);
    denseStart.prepare(sampleRate);
    lowCut.reset();
    lowCut.setMode(StateVariableFilter::Highpass);
    lowCutTick.start(int32_t(0.001f * sampleRate + 0.5f));
    setLongestPause(0.5f);
}

void StereoReverb::settle() {
    reflections.setDeferred(false);
    room.settle();
    snapSmoothers(early, tail, lowCutHz);
    lowCut.setFrequencyAndResonance(2.0f * inverseSampleRate * lowCutHz.get(), 0.0f);
}

void StereoReverb::setParameter(int32_t index, float value) {
    // The base class comes first, as plain() and updateRoom() read the stored value back.
    ReverbEffect::setParameter(index, value);
    const float nyquist = 0.5f * sampleRate;
    switch (index) {
        case Room:
            reflections.setType(SharedTypes::room.toStep(value));
            break;
        case Early:
            early.set(value);
            break;
        case ReverbDelay:
            reflections.setReverbDelay(value * value);
            break;
        case RTimeLow:
            updateRoom();
            break;
        case RTFreqLow:
            room.tank.setLowCrossover(plain(index) / nyquist);
            break;
        case RTFreqHigh:
            room.setHighSplit(plain(index) / nyquist);
            break;
        case Density:
            room.tank.setDensity(value);
            break;
        case Ambience:
            room.setAmbience(value);
            break;
        case LowCut:
            lowCutHz.set(plain(index));
            break;
    }
}

void StereoReverb::updatePreDelay() {
    reflections.setPreDelay(getParameter(PreDelay) * getParameter(PreDelay));
}

// The size is compared rather than the knob because the time limits it too: the scale is at most
// seconds / 0.86 with this tuning, so 0.43 s holds it at 0.5 or less however large the room is
// set. After prepare() the size is -1, so the first call sets the spread.
void StereoReverb::updateRoom() {
    const float size = room.getSize();
    room.setRoom(plain(RTimeMain), getParameter(RoomSize), plain(RTimeLow) * 0.01f, plain(RTimeHigh) * 0.01f);
    // level() falls as the decay rises: 1 at a decay of 0 and about 0.66 at 0.9, which makes a
    // gain of 0.4.
    tail.set(0.6f * room.getLevel());
    if (room.getSize() != size) reflections.setSpread(room.getSize());
}

void StereoReverb::cutLows(float* const* channels, int32_t frames) {
    if (!lowCutHz.beginChange(smoothingSpeed()))
        return lowCut.highpassStereo(channels[0], channels[1], frames);
    for (int32_t i = 0; i < frames; ++i) {
        lowCutHz.next();
        // The frequency moves with each frame, but the filter's coefficients are worked out only
        // on the tick, about once a millisecond.
        if (lowCutTick.next())
            lowCut.setFrequencyAndResonance(2.0f * inverseSampleRate * lowCutHz.get(), 0.0f);
        for (int32_t channel = 0; channel < 2; ++channel)
            channels[channel][i] = lowCut.tick(channel, channels[channel][i]);
    }
}

void StereoReverb::makeWet(float* const* channels, int32_t frames) {
    reflections.setDeferred(true);
    cutLows(channels, frames);

    // A run may have at most longestRun frames, or this buffer and the gains below overflow.
    float first[2][longestRun] = {};
    reflections.process({channels[0], channels[1]}, {first[0], first[1]}, frames);
    denseStart.process(channels, frames);
    // While settings move, the room calls this in steps of up to 8 frames, so 20 frames come as 8,
    // 8 and 4, and start has to be added.
    room.process(frames, smoothingSpeed(), [&](int32_t start, int32_t count) {
        room.tank.process(channels[0] + start, channels[1] + start, count);
    });
    beginSmoothers(smoothingSpeed(), early, tail);
    float earlyGains[longestRun], tailGains[longestRun];
    early.fill(earlyGains, frames);
    tail.fill(tailGains, frames);
    for (int32_t channel = 0; channel < 2; ++channel)
        for (int32_t i = 0; i < frames; ++i)
            channels[channel][i] = tailGains[i] * channels[channel][i] + earlyGains[i] * first[channel][i];
}

}  // namespace Zel::H3M
