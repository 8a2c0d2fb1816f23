#pragma once

#include <algorithm>

#include "engine/blocks/reverb/AllpassStages.h"
#include "engine/blocks/reverb/TankFeedback.h"
#include "engine/blocks/smoothing/FadedChanges.h"

namespace Zel::H3M {

// What the reverb tails have in common: diffusing lines that feed each other, and their settings. Room size
// and density change behind a short fade, the others at once.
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
        changes.reset(sampleRate);
        feedback = {};
        ambience = {};
        last = {};
        size = density = 1.0f;
        applyRoom();
        changes.setDeferred(true);
    }
    void clear() {  // the settings stay
        for (auto& line : lines) line.clear();
        changes.mute();
    }
    void setDeferred(bool on) { changes.setDeferred(on); }  // off: room size and density act at once too

    // audio; all settings run from 0 to 1
    void setRoomSize(float x) {
        size = x;
        if (!changes.postpone()) applyRoom();
    }
    void setDensity(float x) {
        density = x;
        if (!changes.postpone()) applyRoom();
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

    void endBlock() {
        if (changes.endBlock()) applyRoom();
        feedback.flushFilterStates();
    }

    std::array<Line, lineCount> lines;
    std::array<float, lineCount> last{};  // output of each line at the last sample
    TankFeedback<lineCount> feedback;
    FadedChanges changes{0.00001f};
    Ambience ambience;
    float sampleRate = 44100.0f;  // 32000 or more

private:
    void applyRoom() {
        const float scale = (size * 0.99f + 0.01f) * sampleRate / 48000.0f;
        for (int stage = 0; stage < AllpassStages::stageCount; ++stage) {
            for (size_t k = 0; k < lineCount; ++k) {
                lines[k].setDelay(stage, room.lengths[k][stage] * scale);
                lines[k].setCoefficient(stage, density * room.coefficients[stage]);
            }
        }
    }

    const Room& room;
    float size = 1.0f;
    float density = 1.0f;
};

}  // namespace Zel::H3M
