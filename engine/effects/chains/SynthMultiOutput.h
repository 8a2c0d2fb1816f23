#pragma once

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/filters/SweptFilter.h"
#include "engine/blocks/reverb/ReverbTank.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/chains/SynthMultiRun.h"
#include "engine/effects/common/MixLaw.h"
#include "engine/effects/dynamics/Compressor.h"
#include "engine/effects/reverb/PreDelayLine.h"

namespace Zel::H3M {

// The back half of a SynthMulti: adds the reverb to the echoes, gives them a tone and a pan position, and
// mixes them with the dry sound. A compressor acts on the mix or the echoes, or lets the sound duck them.
class SynthMultiOutput {
public:
    enum Routing : int32_t { Everything, Sidechain, Echoes };

    SynthMultiOutput(kxDSP_Parent* owner, H3ProcessContext* context) : compressor(owner, context) {}

    // Message thread. Clears the state; the owner then sets everything and calls settle.
    void prepare(H3ProcessContext* context, float newSampleRate);
    void settle();  // in silence: snaps the smoothers

    // Audio.
    void process(SynthMultiRun& run, float* left, float* right);
    void limitPeaks(float* left, float* right, int32_t frames);

    void setSpace(int32_t mode);
    void setReverbTime(float x) {
        reverbTime = x;
        updateDecay();
    }
    void setDamping(float x) { highDecay.set(1.0f - x); }
    void setPreDelay(float milliseconds) { preDelay.set(milliseconds); }
    void setReverbMix(float mix) {  // from the echoes to the reverb
        echoGain.set(firstGain(mix));
        reverbGain.set(secondGain(mix));
    }

    // Of echoes and reverb. Shelf gains are square roots of what they reach.
    void setEqualiser(bool on) { equalised.set(on ? 1.0f : 0.0f); }
    void setLowShelf(float gain) { lowShelfGain.set(gain); }
    void setHighShelf(float gain) { highShelfGain.set(gain); }
    void setLowCut(float hz) { highPass.setFrequency(hz); }
    void setHighCut(float hz) { lowPassHz.set(hz); }
    void setBalance(float x);
    void setWidth(float x) { width.set(x); }

    void setCompressor(Routing newRouting, float depth, float makeUpGain);
    void setAttack(float x) { compressor.setParameter(Compressor::Attack, 0.7f * x + 0.1f); }
    void setRelease(float x) { compressor.setParameter(Compressor::Release, 0.4f * x + 0.4f); }

    void setMix(float x) { mix = x; }
    void setEnvelopeMix(float amount) { envelopeMix = amount; }
    void setHasEchoes(bool on) { hasEchoes = on; }  // neither delay nor reverb: only the sound

    void setOutput(float gain, float stereoWidth) {
        outputGain.set(gain);
        outputWidth.set(stereoWidth);
    }
    void setLimiter(bool on, float decibels);

private:
    struct Frame {
        float left = 0.0f, right = 0.0f;
    };

    void updateDecay();
    void updateThreshold();
    float moveRouting();
    void smoothSettings(int32_t frames);
    Frame equalise(Frame x);
    Frame place(Frame x);
    Frame blend(Frame dry, Frame wet, float envelope);
    void compress(Frame& x, Frame key);
    void holdDucked(Frame& x);

    float sampleRate = 44100.0f;
    ReverbTank tank;
    PreDelayLine preDelay;
    int32_t space = 0;
    float reverbTime = 0.0f;
    BlockSmoother decay, lowDecay, highDecay, ambience;
    BlockSmoother echoGain, reverbGain;

    BlockSmoother equalised;  // 0 off
    BlockSmoother lowShelfGain{1.0f}, highShelfGain{1.0f}, lowPassHz{20000.0f};
    Biquad lowShelf, highShelf, lowPass;
    SweptFilter highPass{SweptFilter::Highpass, 0.7f};
    BlockSmoother balanceLeft, balanceRight, width;

    Compressor compressor;
    Routing routing = Everything, wantedRouting = Everything;
    float presence = 1.0f;  // 0 while the routing changes
    BlockSmoother thresholdDb;
    BlockSmoother threshold{1.0f};  // the same as a gain
    BlockSmoother makeUp{1.0f}, trim{1.0f};
    float duckedLevel = 0.0f, duckedRise = 0.0f, duckedFall = 0.0f;

    float mix = 0.5f, envelopeMix = 0.0f;
    bool hasEchoes = false;
    float dryGain = 1.0f, wetGain = 0.0f, mixSpeed = 0.0f;

    BlockSmoother outputGain, outputWidth;
    bool isLimited = false;
    BlockSmoother ceiling;
    float excess = 0.0f, limiterRelease = 0.0f;
};

}  // namespace Zel::H3M
