#pragma once

#include <algorithm>
#include <cstdint>

namespace Zel::H3M {

class ModulatorParams;

// A voice's position in the shape of a modulator. Audio.
class ModulatorState {
public:
    // Starts with a note and returns the first output. firstNote: no other note is held.
    float start(ModulatorParams& params, bool firstNote);
    // Leaves the loop for the points after it, if there are any.
    void release();
    // Applies changed settings. Cheap when there are none.
    void refresh();

    // Advances by one control tick, at a multiple of the rate, and returns the output.
    float tick(float rateFactor = 1.0f) {
        level = std::min(level + levelStep, 1.0f);
        const float step = rate * rateFactor;
        remaining -= step < maximumStep ? step : maximumStep;  // also when step is NaN
        if (remaining < 0.0f) nextSegment();
        return output();
    }

private:
    static constexpr float maximumStep = 1000.0f;  // cycles

    float output() const {
        return level > 0.0f ? std::clamp(slope * remaining + value, -1.0f, 1.0f) * level : 0.0f;
    }
    void nextSegment();
    void enterSegment();
    void hold();
    void drawRate();
    void drawDepth();

    float value = 0.0f;      // at the end of the segment, or all through it in step mode
    float slope = 0.0f;      // value for each unit of phase that remains
    float remaining = 0.0f;  // phase left in the segment
    float rate = 0.0f;       // phase for each control tick
    float level = 0.0f;      // below 0 during the delay, then fading in to 1
    float levelStep = 0.0f;
    int32_t segment = 0;
    float randomRate = 1.0f;  // random factors drawn for this voice
    float randomDepth = 1.0f;
    ModulatorParams* params = nullptr;
    int32_t seenChanges = 0;
};

}  // namespace Zel::H3M
