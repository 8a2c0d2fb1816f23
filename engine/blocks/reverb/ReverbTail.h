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
        size = density = 1.0f;
        glides = false;
        applyRoom();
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
        size = x;
        applyRoom();
    }
    void setDensity(float x) {
        density = x;
        applyRoom();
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
    void applyRoom() {
        const float scale = (size * 0.99f + 0.01f) * sampleRate / 48000.0f;
        const int32_t glide = glides ? int32_t(0.4f * sampleRate) : 0;
        AllpassDiffuser::Values delays, coefficients;
        for (size_t k = 0; k < lineCount; ++k) {
            for (size_t stage = 0; stage < delays.size(); ++stage) {
                delays[stage] = room.lengths[k][stage] * scale;
                coefficients[stage] = density * room.coefficients[stage];
            }
            lines[k].setDelays(delays, glide);
            lines[k].setCoefficients(coefficients, glide);
        }
    }

    const Room& room;
    float size = 1.0f;
    float density = 1.0f;
    bool glides = true;
};

}  // namespace Zel::H3M
