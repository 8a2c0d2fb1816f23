#include "engine/blocks/filters/MultimodeLadderFilter.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

template <class Sample>
void BasicMultimodeLadder<Sample>::setSamplePeriod(float seconds) {
    lowestResonantCutoff = 200.0f * seconds;  // 100 Hz
    dcBlocker.setFrequency(80.0f * seconds, 0.0002f);
    drive.prepare(seconds);
    appliedDistortion = -1;
}

template <class Sample>
void BasicMultimodeLadder<Sample>::setCutoff(float cyclesPerSampleCubed) {
    cutoff = std::clamp(std::pow(std::max(cyclesPerSampleCubed, 0.0f), 0.33f) * 1.95f, 4e-6f, 0.99f);
}

template <class Sample>
void BasicMultimodeLadder<Sample>::setDrive(float amount) {
    driveAmount = std::clamp(amount, 0.0f, 1.0f);
}

template <class Sample>
void BasicMultimodeLadder<Sample>::setResonance(float x) {
    const float r = 0.8f * std::clamp(x, 0.0f, 1.0f);
    resonance = ((r - 3.0f) * r + 3.0f) * r + 0.042f;
}

template <class Sample>
void BasicMultimodeLadder<Sample>::applyModes() {
    if (appliedDistortion != requestedDistortion) {
        appliedDistortion = requestedDistortion;
        drive.setMode(appliedDistortion);
        drive.clearFilters();
    }
    if (appliedResponse != requestedResponse) {
        appliedResponse = requestedResponse;
        response = getLadderResponse(appliedResponse);
    }
    drive.flush();
    dcBlocker.flush();
}

template <class Sample>
void BasicMultimodeLadder<Sample>::updateCoefficients(bool smooth) {
    smoothedCutoff = smooth ? 0.95f * smoothedCutoff + 0.05f * cutoff : cutoff;
    followerFloor = smoothedCutoff < lowestResonantCutoff ? 1.0f : 0.001f;
    const float t = smoothedCutoff - 0.5f, square = t * t;
    pole = t * (-1.576857f +
                square * (-1.1424173f - 2.200619f * square));  // close to that of the bilinear transform
    stageGain = (1.0f - pole) * 0.5f;
    feedbackGain = (1.0f - pole * pole) * 0.5f;
}

template class BasicMultimodeLadder<float>;
template class BasicMultimodeLadder<Float4>;

}  // namespace Zel::H3M
