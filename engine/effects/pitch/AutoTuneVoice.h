#pragma once

#include <cstdint>

#include "engine/effects/pitch/AutoTuneGrain.h"
#include "engine/effects/pitch/PeriodTracker.h"

namespace Zel::H3M {

// Chooses the note that an AutoTuneVoice sings.
class AutoTuneVoiceUser {
public:
    virtual ~AutoTuneVoiceUser() = default;
    // Returns the frequency to play instead of this one, once for each period that was found, which is so
    // many milliseconds long. While there is no pitch it is called with isVoiced false, and the result is
    // ignored.
    virtual float correctPitch(int32_t voice, bool isVoiced, float hz, float milliseconds) = 0;
};

// Shifts a voice to another pitch: it tracks the voice in its input, takes out one period at a time and
// repeats it as often as the wanted note needs. What has no pitch passes unchanged.
class AutoTuneVoice {
public:
    // Message thread. Allocates when the sample rate changed.
    void setup(float sampleRate, float humanizeSeconds = 0.0f);
    void setSources(AutoTuneVoiceUser* newUser, int32_t newIndex, const PitchTrackingInput* newInput);

    // Audio, as all below. The input holds 0.1 seconds, and as much again for a humanized time.
    void setRange(float lowestHz, float highestHz);
    void setDetection(int32_t strictness);  // 0 takes nearly everything for a note, 4 almost nothing
    void setFineSearch(bool isOn) { tracker.setFineSearch(isOn); }
    void setFormantMode(bool isOn) { keepsFormants = isOn; }  // preserves the formants at other pitches
    void setFormantFactor(float factor) { formantFactor = factor; }
    void setTimeHumanize(float depth) { timeHumanize = depth; }  // 0 to 1: delayed by up to 0.1 seconds
    void setTuneHumanize(float depth) { tuneHumanize = 0.04f * depth; }

    float tick();  // once for each sample, after the input has taken it

private:
    void analyse();
    bool keepNearCentre(const AutoTuneGrain& playing);
    void retune(AutoTuneGrain& grain, float ratio) const;
    float crossfadeLength(bool wasLocked, bool hasJumped) const;

    AutoTuneVoiceUser* user = nullptr;
    const PitchTrackingInput* input = nullptr;
    int32_t index = 0;
    float sampleRate = 44100.0f;

    PeriodTracker tracker;
    float enoughConfidence = 0.4f;  // to count a period towards the lock
    float fullConfidence = 0.6f;    // to lock at once
    int32_t lock = 0;               // periods with a pitch in a row

    AutoTuneGrain grains[2];
    int32_t current = 0;  // the newer grain, to which the sound crossfades
    float fade = 1.0f;    // 1 when the newer one sounds alone
    float fadeStep = 0.0f;
    int32_t countdown = 0;    // samples to the next analysis
    int32_t hop = 0;          // samples between the last two
    float baseDelay = 0.0f;   // samples; room for two periods of the lowest note
    float delay = 0.0f;       // samples, of the point where periods are taken
    float correction = 1.0f;  // of the last period's length, see PeriodTracker

    bool keepsFormants = false;
    float formantFactor = 1.0f;
    float humanizePhase = 0.0f, humanizeStep = 0.0f;  // 0 to 1
    float timeHumanize = 0.0f, tuneHumanize = 0.0f;
};

}  // namespace Zel::H3M
