#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// The base of delays and reverbs: they pass the dry signal and mix in the wet one. They go idle once that has
// decayed, however long it takes.
class DryWetEffect : public H3Effect {
public:
    bool prepare(H3ProcessContext* context) final;  // message thread, audio stopped

protected:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) final;  // audio
    void rest(int32_t) final;

    static constexpr int32_t longestRun = 64;  // frames

    using H3Effect::H3Effect;

    // What a type adds, in the order of the calls:
    virtual void build() = 0;  // for prepare: sizes everything for the sample rate, and clears it
    // Then all parameters are set.
    virtual void settle() = 0;  // in silence: snaps the smoothers and clears what is left
    // Replaces a run of frames by its wet signal. Audio.
    virtual void makeWet(float* const* channels, int32_t frames) = 0;

    // The level evens out how loud the types are.
    void setMix(float mix, float level = 1.0f);
    // The longest pause that the wet sound may make before it counts as over.
    void setLongestPause(float seconds) { tailLength = int32_t((seconds + 0.2f) * sampleRate); }
    void useSurround() { channels = 5; }  // for constructors; all but the LFE, which passes
    // Feeds both sides half from the middle, so that a part that is panned hard sounds on the other side too.
    static void widen(float* const* channels, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            const float shift = 0.25f * (channels[1][i] - channels[0][i]);
            channels[0][i] += shift;
            channels[1][i] -= shift;
        }
    }
    float smoothingSpeed() const { return 32.0f * inverseSampleRate; }  // for ramps that begin with each run

private:
    void processRun(float* const* in, float* const* out, int32_t frames, int32_t start, bool& sounds);

    int32_t channels = 2;  // in the order of Channel
    BlockSmoother dry{1.0f}, wet;
};

}  // namespace Zel::H3M
