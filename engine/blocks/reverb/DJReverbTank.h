#pragma once

#include "engine/blocks/reverb/AllpassStages.h"
#include "engine/blocks/reverb/TankFeedback.h"

namespace Zel::H3M {

// A diffuser whose delays are ramped, so that a room can grow while it sounds.
class GlidingAllpassDiffuser : public AllpassStages {
public:
    using Delays = std::array<float, stageCount>;  // samples

    void setDelays(const Delays& samples);  // at once
    void glideTo(const Delays& samples);    // within 8000 samples

    void processRun(float* samples, int32_t frames) {  // in place
        int32_t i = 0;
        for (; i < frames && rampFramesLeft > 0; ++i) samples[i] = processLines<1>(this, {samples[i]})[0];
        runStageByStage(samples + i, frames - i, reads);
    }

    template <size_t lineCount>
    static std::array<float, lineCount> processLines(GlidingAllpassDiffuser* lines,
                                                     const std::array<float, lineCount>& x) {
        bool isRamping = false;
        for (size_t k = 0; k < lineCount; ++k) {
            if (lines[k].rampFramesLeft == 0) continue;
            lines[k].advanceRamp();
            isRamping = true;
        }
        if (isRamping) return run(lines, x, [&](size_t k, int stage) { return lines[k].readBetween(stage); });
        return run(lines, x,
                   [&](size_t k, int stage) { return lines[k].read(stage, lines[k].reads[stage]); });
    }

private:
    void setTargets(const Delays& samples);
    void advanceRamp();
    // Delays that ramp without interpolation would crackle.
    float readBetween(int stage) const {
        const float near = read(stage, reads[stage]), far = read(stage, reads[stage] + 1);
        return near + (far - near) * (delays[stage] - float(reads[stage]));
    }

    Delays delays{}, targets{}, steps{};
    int32_t reads[stageCount] = {};  // the delays in whole samples, as they are at rest
    int32_t rampFramesLeft = 0;
};

// The tail of a DJ's reverb: four diffusing lines in a loop, whose room can be turned while it sounds. Two
// cheaper forms use fewer lines.
class DJReverbTank {
public:
    DJReverbTank() { prepare(44100.0f); }

    void prepare(float newSampleRate);  // message thread; resets all settings
    void clear();                       // the settings stay

    // audio; all settings run from 0 to 1
    void setRoomSize(float x);     // ramped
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
    void processMono(float& left, float& right);                   // one line
    void processTwoLines(float& left, float& right, float width);  // two; a width of 1 is mono

private:
    GlidingAllpassDiffuser::Delays delaysOf(size_t line) const;
    void flush();

    std::array<GlidingAllpassDiffuser, 4> lines;
    std::array<float, 4> last{};  // output of each line at the last sample
    TankFeedback<4> feedback;
    Ambience ambience;
    float sampleRate = 44100.0f;  // 32000 or more
    float size = 1.0f;
    int32_t untilFlush = 1;  // frames
};

}  // namespace Zel::H3M
