/*
 * Plays four taps of one delay line, each with its own gain for left and right, over a mono mix of
 * the input. PatternDelay turns the rows of the table into tap places and gains, and makeWet
 * applies them to each sample. The shared core holds the sound and repeats the whole pattern
 * through its feedback.
 */
#include "engine/effects/delay/MultiTapDelay.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

// A tap takes three rows in the order Place, Level, Pan, because rowOf computes their index: the
// pan of Tap 2 is FirstTap + 1 * 3 + 2. Levels are square roots of gains, so 0.9 gives a gain of
// 0.81.
const kxParameterInfo MultiTapDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(16), "Time", &timeType, "Of the whole pattern"},
    {Feedback, "Feedback", 0, 0.3f, "Feedback", &SharedTypes::percent, "How loud the pattern comes back"},
    {LowCut, "LowCut", 0, 0.4f, "Low Cut", &SharedTypes::lowFrequency},
    {HighCut, "HighCut", 0, 0.7f, "High Cut", &SharedTypes::highFrequency},
    {Mix, "Mix", 0, 0.3f, "Mix", &SharedTypes::percent},
    {FirstTap + 0, "Tap1Place", 0, sixteenth(3), "Tap 1", &placeType, "Place in the pattern"},
    {FirstTap + 1, "Tap1Level", 0, 1.0f, "Tap 1 Level", &SharedTypes::levelTable},
    {FirstTap + 2, "Tap1Pan", 0, 0.2f, "Tap 1 Pan", &SharedTypes::pan},
    {FirstTap + 3, "Tap2Place", 0, sixteenth(6), "Tap 2", &placeType, "Place in the pattern"},
    {FirstTap + 4, "Tap2Level", 0, 0.9f, "Tap 2 Level", &SharedTypes::levelTable},
    {FirstTap + 5, "Tap2Pan", 0, 0.8f, "Tap 2 Pan", &SharedTypes::pan},
    {FirstTap + 6, "Tap3Place", 0, sixteenth(10), "Tap 3", &placeType, "Place in the pattern"},
    {FirstTap + 7, "Tap3Level", 0, 0.8f, "Tap 3 Level", &SharedTypes::levelTable},
    {FirstTap + 8, "Tap3Pan", 0, 0.35f, "Tap 3 Pan", &SharedTypes::pan},
    {FirstTap + 9, "Tap4Place", 0, sixteenth(12), "Tap 4", &placeType, "Place in the pattern"},
    {FirstTap + 10, "Tap4Level", 0, 0.7f, "Tap 4 Level", &SharedTypes::levelTable},
    {FirstTap + 11, "Tap4Pan", 0, 0.65f, "Tap 4 Pan", &SharedTypes::pan},
};

void MultiTapDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    pattern.beginRun(smoothingSpeed());
    for (int32_t i = 0; i < frames; ++i) {
        Gains sum{};
        // The taps are read before core.write pushes a sample, since setPlace has already taken
        // one sample off their distance.
        for (size_t tap = 0; tap < tapCount; ++tap)
            pattern.place(tap, pattern.read(tap, core.getLeft()), sum);
        const float middle = 0.5f * (channels[0][i] + channels[1][i]);
        // The echo fed back is the one a whole pattern old, not the sum of the taps, so the rhythm
        // returns as it was.
        core.write({middle, middle}, core.read());
        pattern.next();
        channels[0][i] = sum[0];
        channels[1][i] = sum[1];
    }
}

}  // namespace Zel::H3M
