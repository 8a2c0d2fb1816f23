#pragma once

#include <algorithm>
#include <cmath>

#include "engine/blocks/filters/OnePole.h"
#include "engine/core/kxDSP.h"

namespace Zel::H3M {

// The base of every effect. An effect keeps sounding for a fixed time after its input fell silent, and then
// rests. All parameters arrive on the audio side, so its state needs no locking. Each effect keeps its own
// parameters from clicking: with a smoother, a crossfade, or a Seam in its wet path.
class H3Effect : public kxDSP {
public:
    H3Effect(kxDSP_Parent* owner, H3ProcessContext* context);

    // Each effect calls this first, then re-derives what depends on the sample rate, clears its state, and
    // ends with rest(0).
    bool prepare(H3ProcessContext* context) override;
    void process(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) final;  // audio

    static float onePoleCoefficient(float cyclesPerSample) {
        return H3M::onePoleCoefficient(cyclesPerSample);
    }
    // Whether no sample of the channels is louder than -120 dB. Checks at least one channel.
    static bool isSilent(const float* const* channels, int32_t frames, int32_t offset, int32_t channelCount);
    // 0 dB is 1, -100 dB and less is 0.
    static float gainToMeter(float gain);

    // How much `current` moves in each sample of this block on its way to the
    // target; once it is close it snaps there.
    float smoothingStep(float& current, float target) const;
    float smoothingStepWithFlag(float& current, float target,
                                bool& changed) const;  // sets the flag while it moves

protected:
    // Renders a block, also in silence until the tail is over. Audio.
    virtual void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) = 0;
    // Takes the place of render after the tail. Whatever is on its way to a new setting arrives: the next
    // note sounds as if all knobs had always stood there. What runs by itself, such as an LFO, runs on for
    // these frames. Audio.
    virtual void rest(int32_t) {}
    // For effects that play without input or follow the song in silence too: they never rest, and set the
    // flags themselves.
    virtual bool alwaysRenders() const { return false; }

    // The start of a block. Returns whether to render it; false when the input has been silent for the whole
    // tail, and then the output counts as silent.
    bool updateTail(int32_t frames, int32_t& flags);
    void stayAwake() { tailCounter = std::max(tailCounter, 1); }  // renders the next block, too
    // The end of a block: while the input is silent, the tail restarts as long as the output is audible.
    void keepTail(const float* const* outputs, int32_t frames, int32_t flags, int32_t offset);
    // Sends every stored value through setParameter again, in order: for prepare.
    void reapplyParameters();

    // For filter formulas that hold down to a sample rate of 22.05 kHz. At lower ones, which headsets have in
    // calls, the top of a range would make the filter unstable: frequencies stop where it lies at 22.05 kHz.
    float cyclesPerSample(float hz, float highestHz) const {
        return std::min(hz / sampleRate, highestHz / 22050.0f);
    }

    int32_t tailCounter = 0;  // samples left to sound
    int32_t tailLength = 0;   // 0.2 seconds, unless the effect says more
    float smoothingCoefficient = 0.0f;
    float sampleRate = 0.0f;
    float inverseSampleRate = 0.0f;

private:
    void adopt(const H3ProcessContext* context);
};

}  // namespace Zel::H3M
