#pragma once

#include <algorithm>
#include <atomic>

#include "engine/blocks/delay/CrossfadedTaps.h"
#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/chains/SynthMultiRun.h"
#include "engine/effects/common/ReadOut.h"
#include "engine/effects/dynamics/Compressor.h"

namespace Zel::H3M {

// The echoes of a SynthMulti. The feedback signal is filtered, swept by a resonance, saturated and limited.
// The amount of feedback follows the input level, and can make room for each new phrase.
class SynthMultiDelay {
public:
    enum TapMode : int32_t { Single, Dual, Cross };
    static constexpr float longestSeconds = 4.05f;

    SynthMultiDelay(kxDSP_Parent* owner, H3ProcessContext* context) : limiter(owner, context) {}

    // Message thread. Clears the state; the owner then sets everything and calls settle.
    void prepare(H3ProcessContext* context, float newSampleRate);
    void settle();  // in silence: snaps the smoothers and clears the lines

    // Audio.
    void process(SynthMultiRun& run);
    void clear() { isClearing = true; }  // the echoes fade within 5 ms

    // In samples: the length of the feedback loop, and the left and right taps.
    void setTimes(float round, float left, float right);
    void setTapMode(TapMode mode, float width);
    void setLevels(float throughGain, float wetGain) {
        through.set(throughGain);
        wet.set(wetGain);
    }
    void setPitched(bool on) { pitched.set(on ? 1.0f : 0.0f); }  // echoes of the shifted copy too

    void setFeedback(float gain) { feedback.set(gain); }
    void setEnvelopeFeedback(float amount) { envelopeFeedback = amount; }
    void setAutoClear(bool on, float ratio) {
        hasAutoClear = on;
        onset.ratio = ratio;
    }

    // In the feedback path; x from 0 to 1.
    void setLowCut(float hz) { highPass.setOnePoleHighpass(hz, sampleRate, false); }
    void setHighCut(float hz);
    void setResonance(float x) { resonanceGain = 3.0f * x * x + 1.0f; }
    void setResonancePlace(float x) { resonancePlace = x; }
    void setSweepDepth(float x) { sweepDepth = 0.5f * x * x; }
    void setSweepRate(float hz) { sweepRate = hz; }
    void setDrive(float x) { ceiling.set(3.95f * (1.0f - x) * (1.0f - x) + 0.05f); }
    void setLimit(float x) { limit.set(3.95f * (1.0f - x) + 0.05f); }

    // Message thread.
    const float* readEnvelope(int32_t* size) { return shownEnvelope.read(size); }
    const float* readAutoClear(int32_t* size);  // 1 for the first five times after it acted

private:
    enum Tap { Round, Left, Right, tapCount };
    struct Frame {
        float left = 0.0f, right = 0.0f;
    };

    // Detects the onset of a new phrase.
    struct Onset {
        DcBlocker lowCut;
        float peakFall = 0.0f, fastSpeed = 0.0f, slowSpeed = 0.0f;  // coefficients
        float peak = 1.0f, fast = 0.0f, slow = 0.0f;
        float ratio = 2.0f;  // 1 or more: of a new phrase to what was before

        void prepare(float sampleRate);
        bool next(float x);
    };

    void forget();
    Frame readEchoes();
    void follow(Frame input);
    void makeRoom(Frame input);
    void write(Frame input, Frame back);
    float saturate(float x, float top) const;
    void sweepResonance();
    void designResonance(bool reset);
    void movePresence();

    float sampleRate = 44100.0f;
    DelayRing lines[2];
    CrossfadedTaps<tapCount> taps;
    bool isCross = false;
    BlockSmoother rightOnLeft, leftOnRight, ownRight;  // gains of the right and the left tap on the sides
    BlockSmoother narrowing;                           // 0 wide, 1 mono
    BlockSmoother through, wet, pitched;

    float presence = 0.0f;  // of what goes into the lines and comes out; 0 when they are cleared
    bool isClearing = false;

    BlockSmoother feedback;
    float envelopeFeedback = 0.0f;
    float hold = 0.0f, envelope = 0.0f;
    float attack = 0.0f, release = 0.0f;
    ReadOut shownEnvelope;

    bool hasAutoClear = false;
    Onset onset;
    float room = 1.0f, wantedRoom = 1.0f, roomSpeed = 0.0f;  // for a new phrase: 0 stops the feedback
    int32_t roomSamples = 0;
    std::atomic<int32_t> autoClearReads = 0;
    float autoClearResult = 0.0f;

    BlockSmoother highCut, highCutBlend;
    Frame highCutState;
    Biquad highPass, resonance;
    float resonanceGain = 1.0f, resonancePlace = 0.5f;
    float designedGain = 0.0f, designedPlace = 0.0f;
    ControlTick tick;
    float sweep = 0.0f, sweepDirection = 1.0f, sweepDepth = 0.0f, sweepRate = 0.0f;
    BlockSmoother ceiling, limit;
    Compressor limiter;
};

}  // namespace Zel::H3M
