#pragma once

#include <cmath>
#include <cstdint>

#include "engine/blocks/filters/FirstOrder.h"
#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// The distortion behind the saturating ladder filters: a band of the signal goes through a waveshaper, a
// quantiser or a rectifier and joins the clean signal; or the result is downsampled by sample and hold, as in
// an old sampler. Sample: float, or Float4 with a channel in each lane.
template <class Sample>
class BasicLadderDrive {
public:
    enum Mode : int32_t { Resample, BitCrush, Rectify, HardClip, Distort, Overdrive };

    void prepare(float samplePeriod);                 // seconds; silences it
    void setMode(int32_t mode);                       // an unknown mode is silent; goes with setAmount
    void setAmount(float amount);                     // 0 to 1
    float getInputGain() const { return inputGain; }  // the filter in front gets this much more
    void flush();                                     // once a block: flushes a tiny state to zero

    void clearFilters();

    Sample process(Sample x) {
        const Sample y = distort(x, rectified);
        holdPhase += holdStep;
        if (holdPhase >= 0.5f) {
            held = y;
            holdPhase -= 1.0f;
        }
        return directLevel * y + heldLevel * held;
    }
    // Cheaper paths. The first is silent in Resample; the second doesn't hold and doesn't rectify.
    Sample processWithoutHold(Sample x) { return directLevel * distort(x, rectified); }
    Sample processCurveOnly(Sample x) { return (directLevel + heldLevel) * distort(x, 0.0f); }

private:
    Sample distort(Sample x, float rectifiedGain) {
        if (offsetsMoving) smoothOffsets();
        const Sample band = lowPass.process(x);
        // In Bit Crush the two offsets cancel out, but leave only the coarse steps of large floats.
        const Sample driven = (band * gain + offsetB) + offsetA;
        const Sample clipped = absolute(driven + 1.0f) - absolute(driven - 1.0f);  // -2 to 2
        const Sample bent = absolute(band * rectifiedGain) + (12.0f - clipped * clipped) * clipped * 0.015f;
        return x * cleanLevel + highPass.process(bent);
    }
    void smoothOffsets();

    int32_t mode = Overdrive;
    float samplePeriod = 1.0f / 44100.0f;
    FirstOrderLowPass<float, Sample> lowPass;    // before the curve
    FirstOrderHighPass<float, Sample> highPass;  // behind it

    float inputGain = 1.0f;
    float gain = 0.0f, rectified = 0.0f;
    float cleanLevel = 0.0f, directLevel = 0.0f, heldLevel = 0.0f;

    float offsetA = 0.0f, offsetB = 0.0f;  // smoothed to their targets after a change of mode
    float targetA = 0.0f, targetB = 0.0f;
    bool offsetsMoving = false;

    float holdPhase = 0.0f, holdStep = 0.0f;
    Sample held{};
};

using LadderDrive = BasicLadderDrive<float>;

}  // namespace Zel::H3M
