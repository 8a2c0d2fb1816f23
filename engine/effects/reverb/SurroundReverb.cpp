/*
 * Dulls five channels with a high cut, then makes their first reflections in a separate buffer and
 * their tail in place, and sums the two with smoothed gains. The LFE is not among the channels
 * that makeWet() gathers, so it is not touched there. Gains, cutoff and room settings are only
 * given targets when a parameter changes; settle() jumps to them and makeWet() moves towards them.
 */
#include "engine/effects/reverb/SurroundReverb.h"

#include "engine/parameters/SharedTypes.h"

#include <cmath>

namespace Zel::H3M {

const kxParameterInfo SurroundReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.25f, "Pre-Delay", &preDelayType},
    {RTimeMain, "RTimeMain", 0, 0.5f, "Time", &timeType},
    {RoomSize, "RoomSize", 0, 0.7f, "Size", &SharedTypes::percent},
    {RTimeHigh, "RTimeHigh", 0, 0.42f, "High Time", &bandTimeType, "How long the highs last"},
    {Mix, "Mix", 0, 0.3f, "Mix", &SharedTypes::percent},
    {Room, "Room", 0, 7 / 15.0f, "Room", &SharedTypes::room, "Pattern of the first reflections",
     ParameterFlags::character},
    {Early, "Early", 0, 0.5f, "Reflections", &SharedTypes::percent, "Level of the first reflections"},
    {RTFreqHigh, "RTFreqHigh", 0, 0.6f, "High Split", &SharedTypes::highFrequency},
    {HighCut, "HighCut", 0, 0.8f, "High Cut", &SharedTypes::highFrequency},
};

SurroundReverb::SurroundReverb(kxDSP_Parent* owner, H3ProcessContext* context)
    : ReverbEffect(owner, context, parameters, parameterCount, parameterCount), room(TankTunings::surround) {
    useSurround();
}

void SurroundReverb::build() {
    // This drops the cutoff along with the filter's state, and settle() sets it again.
    highCut = {};
    reflections.prepare(sampleRate);
    reflections.setDeferred(false);
    room.prepare(sampleRate);
    denseStart.prepare(sampleRate);
    room.tank.setDensity(0.5f);  // a denser one would ring
    setLongestPause(0.5f);
}

void SurroundReverb::settle() {
    reflections.setDeferred(false);
    room.settle();
    snapSmoothers(early, tail, cutoff);
    highCut.setCutoff(std::exp(cutoff.get()));
}

void SurroundReverb::setParameter(int32_t index, float value) {
    ReverbEffect::setParameter(index, value);
    const float nyquist = 0.5f * sampleRate;
    if (index == Room) reflections.setType(SharedTypes::room.toStep(value));
    if (index == Early) early.set(value);
    if (index == RTFreqHigh) room.setHighSplit(plain(index) / nyquist);
    // Ramping the logarithm moves the cutoff by ratios: half way from 0.25 to 1 it is at 0.5, not
    // 0.625.
    if (index == HighCut) cutoff.set(std::log(plain(index) / nyquist));
}

void SurroundReverb::updatePreDelay() {
    reflections.setPreDelay(getParameter(PreDelay) * getParameter(PreDelay));
}

void SurroundReverb::updateRoom() {
    const float size = room.getSize();
    // A low ratio of 1 gives a band decay of 0.5, which is a band gain of 1: the lows last as long
    // as the rest.
    room.setRoom(plain(RTimeMain), getParameter(RoomSize), 1.0f, plain(RTimeHigh) * 0.01f);
    tail.set(0.8f * room.getLevel());
    if (room.getSize() != size) reflections.setSpread(room.getSize());
}

void SurroundReverb::makeWet(float* const* channels, int32_t frames) {
    reflections.setDeferred(true);
    const std::array<float*, 5> sound = {channels[Channel::left], channels[Channel::right],
                                         channels[Channel::centre], channels[Channel::leftSurround],
                                         channels[Channel::rightSurround]};
    float first[5][longestRun] = {};
    // The cutoff moves once for the whole run, which costs one exponential instead of one for each
    // frame.
    if (cutoff.beginChange(smoothingSpeed())) {
        cutoff.advance(frames);
        highCut.setCutoff(std::exp(cutoff.get()));
    }
    highCut.process(sound, frames);
    reflections.process(sound, {first[0], first[1], first[2], first[3], first[4]}, frames);
    denseStart.process(sound.data(), frames);
    room.process(frames, smoothingSpeed(), [&](int32_t start, int32_t count) {
        // A copy is moved, because the room may call this several times with a start counted from
        // the beginning of the run, and the sum below needs the first pointers.
        std::array<float*, 5> step = sound;
        for (float*& channel : step) channel += start;
        room.tank.process(step, count);
    });
    beginSmoothers(smoothingSpeed(), early, tail);
    for (int32_t i = 0; i < frames; ++i) {
        const float earlyNow = early.next(), tailNow = tail.next();
        for (size_t channel = 0; channel < sound.size(); ++channel)
            sound[channel][i] = tailNow * sound[channel][i] + earlyNow * first[channel][i];
    }
}

}  // namespace Zel::H3M
