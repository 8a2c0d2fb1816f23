#pragma once

#include "engine/blocks/reverb/AllpassDiffuser.h"
#include "engine/blocks/reverb/TankFeedback.h"

namespace Zel::H3M {

// The tail of a DJ's reverb: four diffusing lines in a loop, whose room can be turned while it sounds. Two
// cheaper forms use fewer lines.
class DJReverbTank {
public:
    DJReverbTank() { prepare(44100.0f); }

    void prepare(float newSampleRate);  // message thread; resets all settings
    void clear();                       // the settings stay

    void setDeferred(bool on);  // off: a new room size is there at once, and a glide ends

    // audio; all settings run from 0 to 1
    void setRoomSize(float x);     // glides there
    void jumpToRoomSize(float x);  // at once
    void setDensity(float x);
    void setDecay(float x) { feedback.setDecay(x); }
    void setLowDecay(float x) { feedback.setLowDecay(x); }          // 0.5 as the rest
    void setHighDecay(float x) { feedback.setHighDecay(x); }        // 0.5 as the rest
    void setLowCrossover(float x) { feedback.setLowCrossover(x); }  // fraction of Nyquist
    void setHighCrossover(float x) { feedback.setHighCrossover(x); }
    void setAmbience(float x) { ambience.set(x); }  // 0 early, 1 late

    // audio; replace a frame by its reverb
    void processStereo(float& left, float& right);
    void processMono(float& left, float& right);  // one line
    // Two lines, for a run of frames; a width of 1 is mono.
    void processTwoLines(float* left, float* right, int32_t frames, float width);

private:
    AllpassDiffuser::Values delaysOf(size_t line) const;
    void flush();

    std::array<AllpassDiffuser, 4> lines;
    std::array<float, 4> last{};  // output of each line at the last sample
    TankFeedback<4> feedback;
    Ambience ambience;
    float sampleRate = 44100.0f;  // 32000 or more
    float size = 1.0f;
    int32_t glide = 0;       // frames
    int32_t untilFlush = 1;  // frames
};

}  // namespace Zel::H3M
