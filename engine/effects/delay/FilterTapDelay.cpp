/*
 * Plays four taps of one mono delay line, each through its own band-pass filter, level and pan,
 * and sums them to stereo. The base class supplies the taps, while this class smooths the colours
 * and the resonance and retunes the filters once per run. The feedback reads the line at a time of
 * its own, so the pattern and its repeats are timed separately. The filtered taps do not enter the
 * loop.
 */
#include "engine/effects/delay/FilterTapDelay.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp feedbackTimeType{0.002f, 2.0f, "s"};
const kxParameterTypeExp colourType{80, 12000, "Hz"};
}  // namespace

// Each tap has four rows in the order place, level, pan, colour, so tap t, counted from 0, starts
// at FirstTap + 4 * t. The colour of the third tap is at 2 * 4 + 3 = 11.
const kxParameterInfo FilterTapDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(16), "Time", &timeType, "Of the whole pattern"},
    {Feedback, "Feedback", 0, 0.35f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.3f, "Low Cut", &SharedTypes::lowFrequency},
    {HighCut, "HighCut", 0, 0.8f, "High Cut", &SharedTypes::highFrequency},
    {Mix, "Mix", 0, 0.4f, "Mix", &SharedTypes::percent},
    {FeedbackTime, "FeedbackTime", 0, 0.8f, "Feedback Time", &feedbackTimeType, "Short ones ring"},
    {Resonance, "Resonance", 0, 0.5f, "Resonance", &SharedTypes::percent, "Of all colours"},
    {FirstTap + 0, "Tap1Place", 0, sixteenth(2), "Tap 1", &placeType, "Place in the pattern"},
    {FirstTap + 1, "Tap1Level", 0, 1.0f, "Tap 1 Level", &SharedTypes::levelTable},
    {FirstTap + 2, "Tap1Pan", 0, 0.3f, "Tap 1 Pan", &SharedTypes::pan},
    {FirstTap + 3, "Tap1Colour", 0, 0.3f, "Tap 1 Colour", &colourType},
    {FirstTap + 4, "Tap2Place", 0, sixteenth(5), "Tap 2", &placeType, "Place in the pattern"},
    {FirstTap + 5, "Tap2Level", 0, 1.0f, "Tap 2 Level", &SharedTypes::levelTable},
    {FirstTap + 6, "Tap2Pan", 0, 0.7f, "Tap 2 Pan", &SharedTypes::pan},
    {FirstTap + 7, "Tap2Colour", 0, 0.45f, "Tap 2 Colour", &colourType},
    {FirstTap + 8, "Tap3Place", 0, sixteenth(8), "Tap 3", &placeType, "Place in the pattern"},
    {FirstTap + 9, "Tap3Level", 0, 1.0f, "Tap 3 Level", &SharedTypes::levelTable},
    {FirstTap + 10, "Tap3Pan", 0, 0.1f, "Tap 3 Pan", &SharedTypes::pan},
    {FirstTap + 11, "Tap3Colour", 0, 0.6f, "Tap 3 Colour", &colourType},
    {FirstTap + 12, "Tap4Place", 0, sixteenth(11), "Tap 4", &placeType, "Place in the pattern"},
    {FirstTap + 13, "Tap4Level", 0, 1.0f, "Tap 4 Level", &SharedTypes::levelTable},
    {FirstTap + 14, "Tap4Pan", 0, 0.9f, "Tap 4 Pan", &SharedTypes::pan},
    {FirstTap + 15, "Tap4Colour", 0, 0.75f, "Tap 4 Colour", &colourType},
};

void FilterTapDelay::build() {
    PatternDelay::build();
    for (StateVariableFilter& filter : filters) {
        filter.reset();
        filter.setMode(StateVariableFilter::Bandpass);
    }
}

void FilterTapDelay::settle() {
    PatternDelay::settle();
    resonance.snap();
    for (BlockSmoother& colour : colours) colour.snap();
}

void FilterTapDelay::setParameter(int32_t index, float value) {
    PatternDelay::setParameter(index, value);
    if (index == FeedbackTime) updateTimes();
    // Scaled to at most 0.75, which also keeps the level in makeWet positive.
    if (index == Resonance) resonance.set(value * 0.75f);
    for (int32_t tap = 0; tap < tapCount; ++tap)
        if (index == rowOf(tap, Colour)) colours[tap].set(value);
}

void FilterTapDelay::updateTimes() {
    PatternDelay::updateTimes();
    const float back = feedbackTimeType.toPlain(getParameter(FeedbackTime)) * sampleRate;
    // Comes after the base call, so that nothing there can override the feedback time.
    core.setTimes(back, back);
}

void FilterTapDelay::tune() {
    // This runs once per run, so each smoother covers a whole longestRun in a single step.
    resonance.approach(smoothingSpeed() * longestRun);
    for (int32_t tap = 0; tap < tapCount; ++tap) {
        const float hertz = colourType.toPlain(colours[tap].approach(smoothingSpeed() * longestRun));
        // The frequency is a fraction of half the sample rate: 12000 Hz at 44100 gives 0.54. The
        // limit of 0.9 takes hold only at low sample rates.
        filters[tap].setFrequencyAndResonance(std::min(2.0f * hertz / sampleRate, 0.9f), resonance.get());
    }
}

void FilterTapDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    pattern.beginRun(smoothingSpeed());
    tune();
    // Needs the resonance that tune has just moved: the level is 1.9 without resonance and 0.325
    // at the full 0.75.
    const float level = 1.9f - 2.1f * resonance.get();  // narrow filters would be louder
    for (int32_t i = 0; i < frames; ++i) {
        Gains sum{};
        for (size_t tap = 0; tap < tapCount; ++tap)
            pattern.place(tap, level * filters[tap].tick(0, pattern.read(tap, core.getLeft())), sum);
        const float middle = 0.5f * (channels[0][i] + channels[1][i]);
        // Both sides get the same mono signal and the same times, which is why the taps read only
        // getLeft.
        core.write({middle, middle}, core.read());
        pattern.next();
        channels[0][i] = sum[0];
        channels[1][i] = sum[1];
    }
}

}  // namespace Zel::H3M
