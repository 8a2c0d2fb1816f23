#pragma once

#include <array>
#include <cstdint>

#include "engine/blocks/filters/FirstOrder.h"
#include "engine/blocks/filters/LadderDrive.h"
#include "engine/blocks/filters/LadderResponses.h"

namespace Zel::H3M {

// A ladder of four stages whose resonance saturates softly, with 23 responses and a distortion behind it.
// Sample: float, or Float4 with a channel in each lane. Audio thread.
template <class Sample>
class BasicMultimodeLadder {
public:
    BasicMultimodeLadder() { setSamplePeriod(1.0f / 44100.0f); }

    void reset() { *this = {}; }
    void setSamplePeriod(float seconds);  // also silences the distortion

    // Applied by applyModes, and the drive by applyDistortionMode.
    void setResponse(int32_t type) { requestedResponse = type; }      // of ladderResponses
    void setDistortion(int32_t mode) { requestedDistortion = mode; }  // of LadderDrive::Mode
    void setDrive(float amount);                                      // 0 to 1

    void setCutoff(float cyclesPerSampleCubed);
    void setResonance(float x);  // 0 to 1

    void applyModes();  // once a block, and before the first sample
    void applyDistortionMode() { drive.setAmount(driveAmount); }
    void updateCoefficients(bool smooth);
    void updateNow() {  // for voices, which set the cutoff once every few samples
        applyDistortionMode();
        updateCoefficients(false);
    }

    Sample process(Sample x) {
        updateCoefficients(true);
        return drive.process(0.2f * dcBlocker.process(filter(x))) * 5.4f;
    }
    Sample processVoiceSample(Sample x) {  // without the hold stage, so Resample is silent
        return drive.processWithoutHold(0.2f * dcBlocker.process(filter(x))) * 5.4f;
    }
    Sample processSampleSmoothed(Sample x) {  // single frames, without the hold stage and the rectifier
        updateCoefficients(true);
        return drive.processCurveOnly(0.2f * filter(x)) * 5.4f;
    }

private:
    Sample filter(Sample x) {
        const Sample u = x * 0.25f * drive.getInputGain() + 1e-15f;  // with an offset against denormals

        const Sample r = (0.96f * resonance - 0.04f * follower) * feedbackGain;
        const Sample p = (2.72f * r + 0.64f) * r + 1.0f;
        const Sample q = p * r;
        const Sample feedback = (q + 2.0f - p) * q * (s1 + u);
        const Sample c = clampLanes(s1 + feedback, -4.0f, 4.0f);
        s1 = 2.0f * pole * c + s2;
        s2 = -pole * pole * c - feedback;
        follower = 0.995f * follower + 0.005f * (c * c + followerFloor);

        Sample in = u + c, before = previous;
        Sample mix = response[0] * in;
        previous = in;
        for (size_t i = 0; i < 4; ++i) {
            const Sample old = stages[i];
            stages[i] = stageGain * in + (stageGain * before + pole * old);
            in = stages[i];
            before = old;
            mix += response[i + 1] * in;
        }
        return mix;
    }

    LadderResponse response{};
    int32_t appliedResponse = -1, requestedResponse = 0;
    int32_t appliedDistortion = -1, requestedDistortion = 0;
    BasicLadderDrive<Sample> drive;
    float driveAmount = 0.0f;
    FirstOrderHighPass<float, Sample> dcBlocker;

    // Frequencies as fractions of the Nyquist frequency.
    float cutoff = 0.01f, smoothedCutoff = 0.01f;
    float lowestResonantCutoff = 0.0f;  // below it the resonance is reduced
    float pole = 0.0f, stageGain = 0.0f, feedbackGain = 0.0f;
    float resonance = 0.042f;
    Sample follower{};  // how hard the resonance is driven
    float followerFloor = 0.001f;
    Sample s1{}, s2{};  // of the feedback
    Sample previous{};  // input of the first stage
    std::array<Sample, 4> stages{};
};

using MultimodeLadderFilter = BasicMultimodeLadder<float>;

}  // namespace Zel::H3M
