/*
 * Runs a feedback loop whose delays add up to one period of the note: a delay line read between
 * samples, an allpass, a low-pass mixed in by damping, and a DC blocker. setPitch() shortens the
 * line by what the filters delay; setTone() changes the low-pass and voids that tuning, so the
 * next setPitch() computes it again. tick() advances a clock that runs step() at up to the output
 * rate and interpolates between the last two results. start() comes first, as the coefficients
 * depend on the sample rate.
 */
#include "engine/blocks/oscillators/models/DispersiveWaveguide.h"

#include <complex>
#include <iterator>
#include <numbers>

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {
constexpr float longestPeriod = 900.0f;  // samples of the loop; the DC blocker asks for a longer line
// The interpolation reads two samples past the whole delay, which has to stay inside the 1024 of
// the ring.
constexpr float longestDelay = 1020.0f;
constexpr int32_t shortestAllpass = 4;
}  // namespace

void DispersiveWaveguide::start(float newSampleRate) {
    sampleRate = newSampleRate;
    std::fill(std::begin(line), std::end(line), 0.0f);
    std::fill(std::begin(allpass), std::end(allpass), 0.0f);
    writeIndex = allpassIndex = 0;
    loopFilter.clear();
    dc.setFrequency(20.0f / sampleRate);
    periodCoefficient = onePoleCoefficient(20.0f / (sampleRate / 8.0f));
    first = true;
    limiterGain = 1.0f;
    slowCoefficient = onePoleCoefficient(5.0f / sampleRate);
    fastCoefficient = onePoleCoefficient(50.0f / sampleRate);
    latest = 0.0f;
}

void DispersiveWaveguide::setTone(float damping, float noteIncrement) {
    // How far the filter is above the note.
    const float semitones = std::min((1.0f - damping) * 88.0f + 24.0f, 100.0f);
    // For a low note the loop runs slower, so per loop sample the note moves by no less than
    // 1/900.
    const float loopIncrement = std::max(noteIncrement, 1.0f / longestPeriod);
    loopFilter.designLoop(std::min(semitoneRatio(semitones) * loopIncrement, 0.5f));
    // From a damping of 0.05 the filter is fully in; at 0 the loop bypasses it.
    filterMix = std::min(20.0f * damping, 1.0f);
    tunedPeriod = 0.0f;
}

void DispersiveWaveguide::setPitch(float dispersion, float noteIncrement) {
    const float target = std::clamp(1.0f / std::max(noteIncrement, lowestIncrement), 4.0f, longestPeriod);
    // A note of 1800 samples gets a loop of 900 and an increment of 0.5, so the loop steps at
    // every second output sample. Notes that fit step at each one, with the phase held at 1 so
    // that tick() returns the latest sample as it is.
    clockIncrement = target * noteIncrement;
    if (clockIncrement >= 0.9999f) clockPhase = clockIncrement = 1.0f;
    period += (target - period) * (first ? 1.0f : periodCoefficient);
    first = false;
    if (period == tunedPeriod && dispersion == tunedDispersion) return;
    tunedPeriod = period;
    tunedDispersion = dispersion;

    // With a period of 200 and a dispersion of 0.5 this is 200 * 1.5 * 0.5 * 0.225 = 33 samples.
    // The longest, 900 * 0.225 = 202, still fits the ring of 256.
    allpassDelay = int32_t(period * (2.0f - dispersion) * dispersion * 0.225f);
    if (allpassDelay < shortestAllpass) allpassDelay = 0;
    allpassCoefficient = -0.618f * dispersion / (dispersion + 0.15f);
    // The lower bound of 2 keeps the earliest point of the interpolation on a sample already
    // written.
    lineDelay = std::clamp(period - delayOfFilters(), 2.0f, longestDelay);
}

// By how many samples the filters of the loop delay the note's own frequency.
float DispersiveWaveguide::delayOfFilters() const {
    using Response = std::complex<float>;
    // The phase delay: the responses of the three filters are multiplied at the note's frequency,
    // and the phase of the product divided by the angle per sample. With allpassDelay at 0 the
    // allpass factor becomes 1, which matches step() leaving it out.
    const float angle = 2.0f * std::numbers::pi_v<float> / period;
    const Response sample = std::polar(1.0f, -angle);
    const Response spread = std::polar(1.0f, -angle * float(allpassDelay));
    const Response response = (spread - allpassCoefficient) / (1.0f - allpassCoefficient * spread) *
                              (1.0f + (loopFilter.responseAt(sample) - 1.0f) * filterMix) *
                              dc.responseAt(sample);
    return -std::arg(response) / angle;
}

// With cubic interpolation.
float DispersiveWaveguide::readLine() const {
    const auto whole = int32_t(lineDelay);
    const float t = lineDelay - float(whole);
    const int32_t at = writeIndex + whole;
    const float before = line[(at - 1) & 1023], here = line[at & 1023];
    const float next = line[(at + 1) & 1023], after = line[(at + 2) & 1023];
    const float slope = (next - before) * 0.5f;
    const float bend = here - next;
    const float twist = slope + bend;
    const float curve = twist + bend + (after - here) * 0.5f;
    return ((curve * t - (twist + curve)) * t + slope) * t + here;
}

float DispersiveWaveguide::disperse(float x) {
    const float delayed = allpass[(allpassIndex + allpassDelay) & 255];
    const float input = delayed * allpassCoefficient + x;
    allpass[allpassIndex] = input;
    allpassIndex = (allpassIndex - 1) & 255;
    return delayed - input * allpassCoefficient;
}

void DispersiveWaveguide::limit(float x) {
    // An input of 2 allows a gain of 0.5. The gain drops at the fast rate and recovers at the slow
    // one.
    const float allowed = 1.0f / std::max(std::abs(x), 1.0f);
    const bool tooLoud = allowed < 1.0f && limiterGain > allowed;
    limiterGain += (allowed - limiterGain) * (tooLoud ? fastCoefficient : slowCoefficient);
}

void DispersiveWaveguide::step(float x) {
    const float delayed = allpassDelay > 0 ? disperse(readLine()) : readLine();
    const float out = dc.process(delayed + (loopFilter.tick(delayed) - delayed) * filterMix + x);
    // The line gets the sample before the limiter, so the limiter's gain does not build up round
    // the loop.
    line[writeIndex] = out;
    writeIndex = (writeIndex - 1) & 1023;
    limit(out);
    previous = latest;
    latest = limiterGain * out;
}

float DispersiveWaveguide::tick(float x) {
    clockPhase += clockIncrement;
    if (clockPhase > 1.0f) {
        clockPhase -= 1.0f;
        step(x);
    }
    return previous + (latest - previous) * clockPhase;
}

}  // namespace Zel::H3M
