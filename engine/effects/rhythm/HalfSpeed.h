#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/filters/SweptFilter.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Plays everything slower and lower, and catches up with the song at the start of each loop. The lows and
// highs can stay as they were.
class HalfSpeed final : public H3Effect {
public:
    HalfSpeed(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void notify(uint32_t flags, double value) override;      // audio
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        On,
        LoopLength,
        Mode,
        FadeInTime,
        FadeOutTime,
        Smooth,
        HPF,
        LPF,
        Band,
        Mix,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    static constexpr int32_t pieceLength = 32;  // samples that go through the filters at once
    struct Piece {
        float samples[2][pieceLength];
    };

    void updateTempo();
    void updateBands();
    double samplesToRestart(int32_t samplesFromBlockStart);
    void restart();
    float fadeStep(Parameter time) const;
    float readSlowed(int side) const;
    void playSlowed(float** in, int32_t frames, int32_t offset, int32_t samplesFromBlockStart);
    void mixPiece(float** in, float** out, int32_t frames, int32_t offset);

    DelayRing recording[2];
    float slowdown = 0.5f;                     // by which the delay grows each sample
    float delay = 0.0f, previousDelay = 0.0f;  // samples
    float blend = 1.0f, blendStep = 0.0f;      // from the previous loop to this one
    float longestDelay = 0.0f;

    double tempoFactor = 1.0;         // slow songs count as twice as fast, or more
    double samplesPerBeat = 22050.0;  // at that tempo
    double loopBeats = 4.0;
    double untilRestart = 0.0;  // samples
    bool isDue = false;         // a restart that waits for the last one to fade
    bool hasRestarted = false;  // just now
    bool hasJumped = false;     // the song

    float presence = 1.0f;  // of the effect: 0 off, 1 on
    BlockSmoother wet, dry, lowShare, highShare;
    SweptFilter highpass{SweptFilter::Highpass}, lowpass{SweptFilter::Lowpass};          // of the slow sound
    SweptFilter liveHighpass{SweptFilter::Highpass}, liveLowpass{SweptFilter::Lowpass};  // of the rest
    Piece slowed, lows, highs;
};

}  // namespace Zel::H3M
