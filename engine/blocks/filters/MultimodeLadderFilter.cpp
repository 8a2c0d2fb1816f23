#include "engine/blocks/filters/MultimodeLadderFilter.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

void MultimodeLadderFilter::setSamplePeriod(float seconds) {
    lowestResonantCutoff = 200.0f * seconds;  // 100 Hz
    dcBlocker.setFrequency(80.0f * seconds, 0.0002f);
    drive.prepare(seconds);
    appliedDistortion = -1;
}

void MultimodeLadderFilter::setCutoff(float cyclesPerSampleCubed) {
    cutoff = std::clamp(std::pow(std::max(cyclesPerSampleCubed, 0.0f), 0.33f) * 1.95f, 4e-6f, 0.99f);
}

void MultimodeLadderFilter::setDrive(float amount) {
    driveAmount = std::clamp(amount, 0.0f, 1.0f);
}

void MultimodeLadderFilter::setResonance(float x) {
    const float r = 0.8f * std::clamp(x, 0.0f, 1.0f);
    resonance = ((r - 3.0f) * r + 3.0f) * r + 0.042f;
}

void MultimodeLadderFilter::applyModes() {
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

void MultimodeLadderFilter::updateCoefficients(bool smooth) {
    smoothedCutoff = smooth ? 0.95f * smoothedCutoff + 0.05f * cutoff : cutoff;
    followerFloor = smoothedCutoff < lowestResonantCutoff ? 1.0f : 0.001f;
    const float t = smoothedCutoff - 0.5f, square = t * t;
    pole = t * (-1.576857f +
                square * (-1.1424173f - 2.200619f * square));  // close to that of the bilinear transform
    stageGain = (1.0f - pole) * 0.5f;
    feedbackGain = (1.0f - pole * pole) * 0.5f;
}

float MultimodeLadderFilter::filter(float x) {
    const float u = x * 0.25f * drive.getInputGain() + 1e-15f;  // with an offset against denormals

    const float r = (0.96f * resonance - 0.04f * follower) * feedbackGain;
    const float p = (2.72f * r + 0.64f) * r + 1.0f;
    const float q = p * r;
    const float feedback = (q + 2.0f - p) * q * (s1 + u);
    const float c = std::clamp(s1 + feedback, -4.0f, 4.0f);
    s1 = 2.0f * pole * c + s2;
    s2 = -pole * pole * c - feedback;
    follower = 0.995f * follower + 0.005f * (c * c + followerFloor);

    float in = u + c, before = previous;
    float mix = response[0] * in;
    previous = in;
    for (size_t i = 0; i < 4; ++i) {
        const float old = stages[i];
        stages[i] = stageGain * in + (stageGain * before + pole * old);
        in = stages[i];
        before = old;
        mix += response[i + 1] * in;
    }
    return mix;
}

}  // namespace Zel::H3M
