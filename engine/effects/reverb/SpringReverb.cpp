/*
 * Widens the input, delays it, takes off its highs and deep lows and then feeds it to the spring
 * tank, all in place. Time, length, high time and tension go to the tank together, since each of
 * its delays and gains depends on several of them.
 */
#include "engine/effects/reverb/SpringReverb.h"

#include "engine/effects/reverb/TankTuning.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo SpringReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.0f, "Pre-Delay", &preDelayType},
    {RTimeMain, "RTimeMain", 0, 0.5f, "Time", &timeType},
    {RoomSize, "RoomSize", 0, 0.5f, "Length", &SharedTypes::percent, "Of the springs"},
    {RTimeHigh, "RTimeHigh", 0, 0.35f, "High Time", &bandTimeType, "How long the highs last"},
    {Mix, "Mix", 0, 0.3f, "Mix", &SharedTypes::percent},
    {Tension, "Tension", 0, 0.4f, "Tension", &SharedTypes::percent, "Slack springs chirp more"},
    {LowCut, "LowCut", 0, 0.5f, "Low Cut", &SharedTypes::lowFrequency},
};

void SpringReverb::build() {
    preDelay.prepare(sampleRate);
    springs.prepare(sampleRate);
    highCut.reset();
    // Just below the highest frequency of the springs, as a fraction of Nyquist: 4800 Hz at a rate
    // of 48000 Hz would give 0.19.
    highCut.setFrequency(0.95 * springs.getHighestFrequency() / (0.5 * sampleRate));
    for (auto& filter : lowCuts) filter.clear();
    setLongestPause(0.4f);
}

void SpringReverb::settle() {
    preDelay.settle();
    springs.settle();
}

void SpringReverb::setParameter(int32_t index, float value) {
    ReverbEffect::setParameter(index, value);
    // The base class doesn't know this parameter, yet it alters the delays in the tank.
    if (index == Tension) updateRoom();
    if (index == LowCut)
        for (auto& filter : lowCuts) filter.setFrequency(plain(index) / (0.5f * sampleRate));
}

void SpringReverb::updatePreDelay() {
    preDelay.set(plain(PreDelay));
}

void SpringReverb::updateRoom() {
    springs.set(plain(RTimeMain), plain(RTimeHigh) * 0.01f, getParameter(RoomSize), getParameter(Tension));
    // The power is the gain of one trip along an average spring at half size: about 0.037 s, times
    // 3 for a fall of 60 dB. A time of 1.1 s gives 0.79.
    setLevel(0.48f * TankTuning::level(std::pow(10.0f, -0.11f / plain(RTimeMain))));
}

void SpringReverb::makeWet(float* const* channels, int32_t frames) {
    widen(channels, frames);
    preDelay.process(channels, frames);
    auto high = highCut;  // copies stay in registers
    auto lows = lowCuts;
    for (int32_t i = 0; i < frames; ++i) {
        const Double2 low = high.lowBand(Double2{channels[0][i], channels[1][i]});
        for (size_t side = 0; side < 2; ++side) channels[side][i] = lows[side].process(float(low[side]));
    }
    // Without this the filters would start each block from an old state and click.
    highCut = high;
    lowCuts = lows;
    springs.process(channels[0], channels[1], frames, smoothingSpeed());
}

}  // namespace Zel::H3M
