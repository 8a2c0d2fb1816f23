#include "engine/blocks/filters/LadderDrive.h"

#include <algorithm>

namespace Zel::H3M {

namespace {
struct Band {
    float offset;  // makes the curve asymmetric
    float lowestHz, highestHz;
};
constexpr Band bands[] = {
    {-0.2f, 300, 700},    // Resample
    {0, 80, 16000},       // BitCrush
    {0, 40, 16000},       // Rectify
    {0, 80, 16000},       // HardClip
    {-0.05f, 120, 8000},  // Distort
    {-0.2f, 300, 700},    // Overdrive
};
}  // namespace

template <class Sample>
void BasicLadderDrive<Sample>::prepare(float newSamplePeriod) {
    samplePeriod = newSamplePeriod;
    clearFilters();
    offsetA = offsetB = 0.0f;
    holdPhase = 0.0f;
    held = Sample{};
}

template <class Sample>
void BasicLadderDrive<Sample>::clearFilters() {
    lowPass.clear();
    highPass.clear();
}

template <class Sample>
void BasicLadderDrive<Sample>::setMode(int32_t newMode) {
    mode = newMode;
    const Band& band = bands[std::clamp<int32_t>(mode, Resample, Overdrive)];
    highPass.setFrequency(2.0f * band.lowestHz * samplePeriod, 0.0002f);
    lowPass.setFrequency(2.0f * band.highestHz * samplePeriod, 0.0002f);
    if (mode == BitCrush) return;  // setAmount sets its offsets
    targetA = band.offset;
    targetB = 0.0f;
    offsetsMoving = true;
    if (std::abs(offsetA) > 1.0f) {  // from Bit Crush
        offsetA = targetA;
        offsetB = targetB;
    }
    if (mode == Resample) offsetB = 0.0f;
}

template <class Sample>
void BasicLadderDrive<Sample>::setAmount(float amount) {
    const float square = amount * amount;
    inputGain = 1.0f;
    gain = rectified = holdStep = heldLevel = 0.0f;
    directLevel = 1.0f;
    switch (mode) {
        case Resample:
            cleanLevel = 4.0f;
            directLevel = 0.0f;
            heldLevel = 1.0f;
            holdStep = 4000.0f * samplePeriod * (1.0f - amount);
            if (amount <= 0.1f) holdStep *= 11.0f - 100.0f * amount;
            holdStep = std::clamp(holdStep, 4e-6f, 1.0f);
            break;
        case BitCrush:
            cleanLevel = 0.0f;
            gain = 1.0f;
            directLevel = 10.0f;
            offsetA = targetA = 1050000.0f * square;
            offsetB = targetB = -offsetA;
            break;
        case Rectify:
            cleanLevel = 4.0f - 4.0f * amount;
            rectified = 8.0f * amount;
            break;
        case HardClip:
            cleanLevel = 4.0f - 4.0f * amount;
            gain = 500.0f * square * square;
            inputGain = 1.0f + 0.4f * amount;
            break;
        case Distort:
        case Overdrive:
            cleanLevel = 4.0f - (mode == Distort ? 3.5f : 2.5f) * amount;
            gain = 100.0f * square;
            inputGain = 1.0f + amount;
            break;
        default:
            directLevel = 0.0f;
    }
}

template <class Sample>
void BasicLadderDrive<Sample>::smoothOffsets() {
    offsetA += (targetA - offsetA) * 0.0001f;
    offsetB += (targetB - offsetB) * 0.0001f;
    if (std::abs(targetA - offsetA) < 0.0001f && std::abs(targetB - offsetB) < 0.0001f) {
        offsetA = targetA;
        offsetB = targetB;
        offsetsMoving = false;
    }
}

template <class Sample>
void BasicLadderDrive<Sample>::flush() {
    lowPass.flush();
    highPass.flush();
}

template class BasicLadderDrive<float>;
template class BasicLadderDrive<Float4>;

}  // namespace Zel::H3M
