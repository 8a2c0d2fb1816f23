#include "engine/blocks/oscillators/models/DispersiveWaveguide.h"

#include <array>
#include <iterator>

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/ConstantMaths.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {

// How much shorter the loop must be for a filter that lies this many semitones above the note.
constexpr ConstantMaths::Point rateFactorPoints[] = {
    {0, 0.75}, {20, 0.9029}, {40, 0.9685}, {56, 0.9875}, {72, 0.9950}, {100, 0.9991}, {103, 0.9992},
};
constinit const auto rateFactors = [] {
    std::array<float, 104> table{};
    for (size_t i = 0; i < table.size(); ++i) {
        table[i] = float(ConstantMaths::curveThrough(rateFactorPoints, double(i)));
    }
    return table;
}();

}  // namespace

void DispersiveWaveguide::start(float newSampleRate) {
    sampleRate = newSampleRate;
    std::fill(std::begin(line), std::end(line), 0.0f);
    std::fill(std::begin(allpass), std::end(allpass), 0.0f);
    writeIndex = allpassIndex = 0;
    loopFilter.clear();
    dc.setFrequency(20.0f / sampleRate);
    delay = 100.0f;
    delayCoefficient = onePoleCoefficient(20.0f / (sampleRate / 8.0f));
    first = true;
    limiterGain = 1.0f;
    slowCoefficient = onePoleCoefficient(5.0f / sampleRate);
    fastCoefficient = onePoleCoefficient(50.0f / sampleRate);
    latest = 0.0f;
}

void DispersiveWaveguide::setTone(float damping, float noteIncrement) {
    // How far the filter is above the note.
    const float semitones = std::min((1.0f - damping) * 88.0f + 24.0f, 100.0f);
    loopFilter.designLoop(std::min(semitoneRatio(semitones) * noteIncrement, 0.5f));
    filterMix = std::min(20.0f * damping, 1.0f);
    const auto index = size_t(semitones);
    rateFactor =
        rateFactors[index] + (rateFactors[index + 1] - rateFactors[index]) * (semitones - float(index));
}

void DispersiveWaveguide::setDelay(float dispersion, float noteIncrement) {
    const float target = std::clamp(rateFactor / std::max(noteIncrement, lowestIncrement), 4.0f, 1020.0f);
    clockIncrement = target * noteIncrement;
    if (clockIncrement >= 0.9999f) clockPhase = clockIncrement = 1.0f;

    const float correction = std::clamp(160.0f / sampleRate * target, 1.0f, 2.1f);
    const float share = (2.0f - dispersion) * dispersion * 0.225f;
    allpassCoefficient = -0.618f * dispersion / (dispersion + 0.15f);
    allpassDelay = delay * share;
    remainingDelay = delay - allpassDelay * (0.408f - 0.308f * share) * correction;
    delay += (target - delay) * (first ? 1.0f : delayCoefficient);
    first = false;
}

float DispersiveWaveguide::readDispersed() {
    const float delayed = allpass[(allpassIndex + int32_t(allpassDelay)) & 255];
    const float input = delayed * allpassCoefficient + line[(writeIndex + int32_t(remainingDelay)) & 1023];
    allpass[allpassIndex] = input;
    allpassIndex = (allpassIndex - 1) & 255;
    return delayed - input * allpassCoefficient;
}

float DispersiveWaveguide::readPlain() const {
    const auto whole = int32_t(delay);
    const float t = delay - float(whole);
    const int32_t at = writeIndex + whole;
    const float before = line[(at - 1) & 1023], here = line[at & 1023];
    const float next = line[(at + 1) & 1023], after = line[(at + 2) & 1023];
    const float slope = (next - before) * 0.5f;
    const float bend = here - next;
    const float twist = slope + bend;
    const float curve = twist + bend + (after - here) * 0.5f;
    return ((curve * t - (twist + curve)) * t + slope) * t + here;
}

void DispersiveWaveguide::limit(float x) {
    const float allowed = 1.0f / std::max(std::abs(x), 1.0f);
    const bool tooLoud = allowed < 1.0f && limiterGain > allowed;
    limiterGain += (allowed - limiterGain) * (tooLoud ? fastCoefficient : slowCoefficient);
}

void DispersiveWaveguide::step(float x) {
    const float delayed = allpassDelay >= 4.0f && remainingDelay >= 4.0f ? readDispersed() : readPlain();
    const float out = dc.process(delayed + (loopFilter.tick(delayed) - delayed) * filterMix + x);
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
