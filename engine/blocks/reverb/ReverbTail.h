#pragma once

#include <algorithm>

#include "engine/blocks/reverb/AllpassDiffuser.h"
#include "engine/blocks/reverb/TankFeedback.h"

namespace Zel::H3M {

// What the reverb tails have in common: diffusing lines that feed each other, and their settings. The room
// glides to a new size or density; the others change at once.
template <class Line, size_t lineCount>
class ReverbTail {
public:
    void prepare(float newSampleRate) {  // message thread; resets all settings
        sampleRate = std::max(newSampleRate, 32000.0f);
        const float scale = sampleRate / 48000.0f;
        const auto spare = int32_t(room.spare * scale);
        for (int stage = 0; stage < AllpassStages::stageCount; ++stage) {
            for (size_t k = 0; k < lineCount; ++k) {
                lines[k].setLongestDelay(stage, 1 + int32_t(room.lengths[k][stage] * scale) + spare);
            }
        }
        feedback = {};
        ambience = {};
        last = {};
        glides = false;
        setRoomSize(1.0f);
        setDensity(1.0f);
        glides = true;
    }
    void clear() {  // the settings stay
        for (auto& line : lines) line.clear();
    }
    // Off: room size and density act at once too, and a glide ends.
    void setDeferred(bool on) {
        glides = on;
        if (on) return;
        for (auto& line : lines) line.settle();
    }

    // audio; all settings run from 0 to 1
    void setRoomSize(float x) {
        const float scale = (x * 0.99f + 0.01f) * sampleRate / 48000.0f;
        for (size_t k = 0; k < lineCount; ++k) {
            AllpassDiffuser::Values delays;
            for (size_t stage = 0; stage < delays.size(); ++stage)
                delays[stage] = room.lengths[k][stage] * scale;
            lines[k].setDelays(delays, glideFrames());
        }
    }
    void setDensity(float x) {
        AllpassDiffuser::Values coefficients;
        for (size_t stage = 0; stage < coefficients.size(); ++stage)
            coefficients[stage] = x * room.coefficients[stage];
        for (auto& line : lines) line.setCoefficients(coefficients, glideFrames());
    }
    void setDecay(float x) { feedback.setDecay(x); }
    void setLowDecay(float x) { feedback.setLowDecay(x); }          // 0.5 as the rest
    void setHighDecay(float x) { feedback.setHighDecay(x); }        // 0.5 as the rest
    void setLowCrossover(float x) { feedback.setLowCrossover(x); }  // fraction of Nyquist
    void setHighCrossover(float x) { feedback.setHighCrossover(x); }
    void setAmbience(float x) { ambience.set(x); }  // 0 early, 1 late

protected:
    // What a full-sized room is made of.
    struct Room {
        float lengths[lineCount][AllpassStages::stageCount];  // samples at 48 kHz
        float coefficients[AllpassStages::stageCount];
        float spare = 0.0f;  // samples at 48 kHz that reads may go beyond the longest delay
    };

    explicit ReverbTail(const Room& room) : room(room) {}

    std::array<Line, lineCount> lines;
    std::array<float, lineCount> last{};  // output of each line at the last sample
    TankFeedback<lineCount> feedback;
    Ambience ambience;
    float sampleRate = 44100.0f;  // 32000 or more

private:
    int32_t glideFrames() const { return glides ? int32_t(0.4f * sampleRate) : 0; }

    const Room& room;
    bool glides = true;
};

}  // namespace Zel::H3M
