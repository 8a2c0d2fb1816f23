#pragma once

#include <atomic>

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Seam.h"
#include "engine/effects/pitch/PeriodDetector.h"
#include "engine/effects/pitch/SplicedTap.h"

namespace Zel::H3M {

// Plays a sound up to two octaves higher or lower, as fast as before. It repeats or leaves out whole periods
// of it; the modes know what to look for in a voice, a bass, beats, chords or a texture.
class PitchShifter final : public H3Effect {
public:
    enum Parameter : int32_t { Shift, Mode, Mix, parameterCount };

    static constexpr float longestSeconds = 0.12f;  // that its sound is late

    PitchShifter(kxDSP_Parent* owner, H3ProcessContext* context);

    // "revb" takes a mode that is made for reverb tails and leaves the parameter Mode without effect; "nrvb"
    // gives it back its effect from the next time it is set. Audio.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped
    // Completes a change of mode: until then the effect is silent. Message thread.
    void idle() override;
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    static const kxParameterInfo parameters[parameterCount];
    using StereoSample = float __attribute__((vector_size(8)));

    void setupMode();
    void followMode();
    void leaveRingsToIdle();
    void beginBlock(int32_t frames);
    StereoSample playTaps();
    void spliceUp();
    void spliceDown();
    StereoSample turnRound(StereoSample shifted, StereoSample input);

    DelayRing left, right;
    PeriodDetector detector;
    SplicedTap tap;
    BlockSmoother dry{1.0f}, wet;

    // Of the mode that sounds
    float longestDelay = 0.0f;  // samples; the taps stay below it
    float crossfade = 0.0f;     // samples
    bool splicesFar = false;

    float drift = 0.0f;  // pitch ratio - 1: how much the taps catch up in each sample
    float driftTarget = 0.0f;
    float tapDrift = 0.0f;  // the one in use, which stays behind while the taps reverse
    bool isUp = true;
    float turn = 0.0f;      // 1 is the input, behind which the taps reverse
    float turnStep = 0.0f;  // 0 unless the direction changes

    int32_t mode = 0;
    int32_t soundingMode = 0;
    bool isForReverb = false;
    float fadeGain = 1.0f;  // 0 while the mode changes
    float fadeStep = 0.0f;
    // The message thread clears the rings, which are its own until then, in the last of these calls of idle.
    std::atomic<int32_t> idleCalls = 0;
    Seam seam;  // for a splice that has no room for a crossfade
};

}  // namespace Zel::H3M
