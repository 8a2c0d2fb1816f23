#pragma once

#include <cstdint>

#include "engine/blocks/delay/DelayRing.h"
#include "engine/effects/pitch/PeriodDetector.h"
#include "engine/effects/pitch/SplicedTap.h"

namespace Zel::H3M {

// How the voices of a doubler stray from the lead.
struct DoublerVariation {
    float sharpest = 0.0f;      // pitch ratio - 1
    float flattest = 0.0f;      // the same, 0 or less
    float wanderWidth = 1.0f;   // in these
    float wanderSpeed = 1.0f;   // share of each pitch change that a voice makes at once
    float longestDelay = 0.0f;  // samples
};

// One more singer, who is always a little sharp or a little flat, and delayed by a time that changes. Audio.
class VocalDoublerVoice {
public:
    void reset(bool alwaysSharp, float sampleRate, bool sounds);
    void setWanted(bool isWanted);  // fades in or out
    void setGains(float left, float right) { targetGains[0] = left, targetGains[1] = right; }
    bool isSounding() const { return fadeGain > 0.0f || fadeStep > 0.0f; }

    void update(int32_t frames, const DoublerVariation& variation);
    void render(const DelayRing& ring, const PeriodDetector& detector, float& left, float& right);  // adds

private:
    class Interval {
    public:
        void start(float samples) { counter = length = int32_t(samples); }  // the first block is due
        bool isOver(int32_t frames) {
            counter += frames;
            if (counter <= length) return false;
            counter -= length;
            return true;
        }

    private:
        int32_t length = 0, counter = 0;
    };

    void start();
    void keepNearDelay(const PeriodDetector& detector, float longest);
    void spliceBack(float period, float longest);
    void spliceForward(float period, float latest, float shortest);

    SplicedTap tap;
    Interval pitchInterval, delayInterval;
    bool isSharp = false;
    bool isStarting = true;                  // the next block begins at the full deviation and delay
    float drift = 0.0f, driftTarget = 0.0f;  // pitch ratio - 1
    float delay = 0.0f;                      // samples; the tap stays near it
    float sampleRate = 44100.0f;
    float crossfade = 1.0f;  // samples, from one period to another, and of a voice that comes or goes
    float gains[2] = {}, targetGains[2] = {};
    float fadeGain = 0.0f, fadeStep = 0.0f;
};

}  // namespace Zel::H3M
