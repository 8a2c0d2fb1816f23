#pragma once

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/filters/CombPhaser.h"
#include "engine/blocks/filters/MultimodeLadderFilter.h"
#include "engine/blocks/filters/SallenKeyFilter.h"
#include "engine/blocks/filters/VoiceLadderFilter.h"
#include "engine/blocks/shapers/SoftKneeClipper.h"
#include "engine/instruments/classic/modern/SaturatingSvf.h"

// The two stereo filters of a voice. Each keeps the mode that its note started with. Audio thread.
namespace Zel::H3M::Modern {

// A stereo frame: left and right are the first two lanes.
using Frame = Float4;

// A soft clipper at twice the sample rate: it also clips the point halfway from the previous sample.
class OversampledClipper {
public:
    void setup(float gain, float knee, float newOutputScale) {
        clipper.setup(gain, gain, knee);
        outputScale = newOutputScale;
    }
    Frame process(Frame x) {
        const Frame between = (x + previous) * 0.5f;
        previous = x;
        return (clip(between) + clip(x)) * (0.5f * outputScale);
    }

private:
    Frame clip(Frame x) const { return Frame{clipper.process(x[0]), clipper.process(x[1])}; }

    SoftKneeClipper clipper;
    float outputScale = 1.0f;
    Frame previous{};
};

// The cutoff knobs span 20 Hz to 40 kHz.
inline constexpr float logOfLowestCutoff = 2.9957323f;
inline constexpr float logCutoffRange = 7.6009f;

struct FilterTuning {
    float logHz = 0.0f;
    float resonance = -1.0f;
    // Filter 1: the SVF's mode and band amount. Filter 2: the distortion and the knee of the Sallen modes.
    float character[2] = {};

    bool operator==(const FilterTuning&) const = default;
};

class SallenKeyPair {
public:
    void start(bool isHighpass) {
        *this = {};
        highpass = isHighpass;
    }
    void tune(float cyclesPerSample, float resonance) {
        for (SallenKeyFilter& side : sides) side.setCutoffAndResonance(cyclesPerSample, resonance);
    }
    void click(float height) {
        for (SallenKeyFilter& side : sides) side.setStageStates(height);
    }
    Frame process(Frame x) {
        const auto left = sides[0].process(x[0]), right = sides[1].process(x[1]);
        return highpass ? Frame{left.high, right.high} : Frame{left.low, right.low};
    }

private:
    SallenKeyFilter sides[2];
    bool highpass = false;
};

// Ladder, Sallen-Key, state-variable, comb, phaser or bell.
class Filter1 {
public:
    // analog: the ladder is driven four times as hard.
    void start(int32_t mode, bool analog, float sampleRate);
    void click(float height);  // before the first frame
    void tune(const FilterTuning& tuning);

    Frame process(Frame x) {
        switch (kernel) {
            case Kernel::Ladder:
                return ladder.process(x * ladderDrive) * ladderMakeUp;
            case Kernel::SallenKey:
                return sallenKey.process(x);
            case Kernel::Svf:
                return Frame{svfs[0].process(x[0]), svfs[1].process(x[1])};
            case Kernel::Comb:
                return Frame{combs[0].processComb(x[0]), combs[1].processComb(x[1])};
            case Kernel::Phaser:
                return Frame{combs[0].processPhaser(x[0]), combs[1].processPhaser(x[1])};
            default:
                float left, right;
                bell.processStereo(x[0], x[1], left, right);
                return Frame{left, right};
        }
    }

private:
    enum class Kernel { Ladder, SallenKey, Svf, Comb, Phaser, Bell };

    void tuneBell(float hz, float resonance);

    Kernel kernel = Kernel::Ladder;
    int32_t mode = 0;
    float sampleRate = 44100.0f;
    FilterTuning applied;
    float ladderDrive = 1.0f;
    float ladderMakeUp = 1.0f;
    BasicVoiceLadder<Frame> ladder;
    SallenKeyPair sallenKey;
    SaturatingSvf svfs[2];
    Biquad bell;
    CombPhaser combs[2];
};

// A hybrid ladder or a Sallen-Key filter, each with distortion behind it.
class Filter2 {
public:
    void start(int32_t mode, int32_t distortionMode, float sampleRate);
    void beginBlock();
    void tune(const FilterTuning& tuning);

    Frame process(Frame x) {
        if (isSallenKey) return clipper.process(sallenKey.process(x));
        return hybrid.processVoiceSample(2.0f * x) * 0.5f;
    }

private:
    bool isSallenKey = false;
    float sampleRate = 44100.0f;
    FilterTuning applied;
    BasicMultimodeLadder<Frame> hybrid;
    SallenKeyPair sallenKey;
    OversampledClipper clipper;
};

}  // namespace Zel::H3M::Modern
