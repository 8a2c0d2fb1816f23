#pragma once

#include <array>
#include <cstdint>

#include "engine/blocks/filters/FirstOrder.h"
#include "engine/blocks/filters/LadderDrive.h"
#include "engine/blocks/filters/LadderResponses.h"

namespace Zel::H3M {

// A ladder of four stages behind a soft, asymmetric clipper, with 23 responses and a distortion behind it:
// rougher than the MultimodeLadderFilter. One channel. Audio thread.
class SaturatingLadderFilter {
public:
    SaturatingLadderFilter() { prepare(1.0f / 44100.0f); }

    void prepare(float samplePeriod);  // seconds; silences it, the settings stay

    // Applied by applyPendingModes, and the drive by updateDistortion.
    void setResponse(int32_t type) { requestedResponse = type; }      // of ladderResponses
    void setDistortion(int32_t mode) { requestedDistortion = mode; }  // of LadderDrive::Mode
    void setDrive(float amount);                                      // 0 to 1

    void setCutoff(float cyclesPerSampleCubed);
    void setResonance(float x);  // 0 to 1

    void applyPendingModes();  // once a block, and before the first sample
    void updateDistortion();   // after applyPendingModes, and after each setDrive or setResonance

    float processSample(float x) { return drive.process(filter(x)) * 4.15f; }

private:
    float filter(float x);

    LadderResponse response{};
    int32_t appliedResponse = -1, requestedResponse = 0;
    int32_t appliedDistortion = -1, requestedDistortion = 0;
    LadderDrive drive;
    float driveAmount = 0.0f;
    float inputGain = 0.0f;

    float cutoff = 0.01f, smoothedCutoff = 0.01f;  // as fractions of the Nyquist frequency
    float resonance = 0.0f;
    float feedback = 0.0f;  // output of the last stage without its DC
    FirstOrderHighPass<> dcBlocker;
    std::array<float, 4> stages{};
};

}  // namespace Zel::H3M
