/*
 * Places four taps of one delay line on a ring of five speakers. Whenever a row of a tap changes,
 * PatternDelay asks gainsAt for five gains and smooths towards them. In makeWet the taps are read
 * and summed for each speaker, then a mono mix of the input goes into the core together with the
 * echo of the whole pattern, and last the channels are overwritten.
 */
#include "engine/effects/delay/MultiTapSurround.h"

#include "engine/effects/surround/SpeakerRing.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

// The third row of a tap holds a direction where the stereo version has a pan; PatternDelay hands
// either of them to gainsAt without knowing the difference.
const kxParameterInfo MultiTapSurround::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(16), "Time", &timeType, "Of the whole pattern"},
    {Feedback, "Feedback", 0, 0.3f, "Feedback", &SharedTypes::percent, "How loud the pattern comes back"},
    {LowCut, "LowCut", 0, 0.4f, "Low Cut", &SharedTypes::lowFrequency},
    {HighCut, "HighCut", 0, 0.7f, "High Cut", &SharedTypes::highFrequency},
    {Mix, "Mix", 0, 0.3f, "Mix", &SharedTypes::percent},
    {FirstTap + 0, "Tap1Place", 0, sixteenth(4), "Tap 1", &placeType, "Place in the pattern"},
    {FirstTap + 1, "Tap1Level", 0, 1.0f, "Tap 1 Level", &SharedTypes::levelTable},
    {FirstTap + 2, "Tap1Direction", 0, 0.4f, "Tap 1 Direction", &SharedTypes::angle, "0 is in front"},
    {FirstTap + 3, "Tap2Place", 0, sixteenth(7), "Tap 2", &placeType, "Place in the pattern"},
    {FirstTap + 4, "Tap2Level", 0, 0.95f, "Tap 2 Level", &SharedTypes::levelTable},
    {FirstTap + 5, "Tap2Direction", 0, 0.6f, "Tap 2 Direction", &SharedTypes::angle, "0 is in front"},
    {FirstTap + 6, "Tap3Place", 0, sixteenth(10), "Tap 3", &placeType, "Place in the pattern"},
    {FirstTap + 7, "Tap3Level", 0, 0.9f, "Tap 3 Level", &SharedTypes::levelTable},
    {FirstTap + 8, "Tap3Direction", 0, 0.8f, "Tap 3 Direction", &SharedTypes::angle, "0 is in front"},
    {FirstTap + 9, "Tap4Place", 0, sixteenth(13), "Tap 4", &placeType, "Place in the pattern"},
    {FirstTap + 10, "Tap4Level", 0, 0.85f, "Tap 4 Level", &SharedTypes::levelTable},
    {FirstTap + 11, "Tap4Direction", 0, 0.2f, "Tap 4 Direction", &SharedTypes::angle, "0 is in front"},
};

// The knob runs from 0 to 1 with the front in its middle, so 0.5 is taken off: 0.5 becomes 0,
// straight at the centre speaker, and 0.2 becomes -0.3.
MultiTapSurround::Gains MultiTapSurround::gainsAt(float direction, float gain) const {
    SpeakerGains ring{};
    placeOnSpeakerRing(ring, Speaker::centre, direction - 0.5f, gain);
    // This array starts uninitialised, so each of its five entries needs an assignment below. They
    // are copied by name because the ring and the channels have index types of their own.
    Gains gains;
    gains[Channel::left] = ring[Speaker::left];
    gains[Channel::right] = ring[Speaker::right];
    gains[Channel::leftSurround] = ring[Speaker::leftSurround];
    gains[Channel::rightSurround] = ring[Speaker::rightSurround];
    gains[Channel::centre] = ring[Speaker::centre];
    return gains;
}

void MultiTapSurround::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    pattern.beginRun(smoothingSpeed());
    for (int32_t i = 0; i < frames; ++i) {
        Gains sum{};
        for (size_t tap = 0; tap < tapCount; ++tap)
            pattern.place(tap, pattern.read(tap, core.getLeft()), sum);
        // Half of each channel goes in: equal sound in left and right alone keeps its level, as in
        // 0.5 * 1 + 0.5 * 1 = 1, while the same sound in all five adds up to 2.5. This has to be
        // summed before the channels are overwritten below.
        float in = 0.0f;
        for (size_t channel = 0; channel < sum.size(); ++channel) in += 0.5f * channels[channel][i];
        core.write({in, in}, core.read());
        pattern.next();
        for (size_t channel = 0; channel < sum.size(); ++channel) channels[channel][i] = sum[channel];
    }
}

}  // namespace Zel::H3M
