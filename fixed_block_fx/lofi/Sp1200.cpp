#include "fixed_block_fx/common/Oversampler.h"
#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "fixed_block_fx/frame/Describe.h"
#include "fixed_block_fx/lofi/Requantise.h"

namespace Zel::FixedBlock {

namespace {

void shapeAndRequantise(StereoBlock& block) {
    asymmetricSoftClip(samplesOf(block));
    for (float& sample : samplesOf(block)) sample = requantise(sample, 12);
}

// Unlike HoldStage, it blends a new value with the previous input.
struct OversampledHold {
    static constexpr float holdStep = 26000.0f / sampleRate;  // for each oversampled frame

    void process(OversampledBlock& block) {
        for (Frame& frame : block) {
            phase += holdStep;
            if (phase >= 1.0f) {
                phase -= 1.0f;
                held = frame * phase + (1.0f - phase) * lastInput;
            }
            lastInput = frame;
            frame = held;
        }
    }

    Frame lastInput = {}, held = {};
    float phase = 0.0f;
};

// A 12-bit sampler: less bass, soft clipping at both converters, and a sample-and-hold between them.
struct Sp1200State : Effect {
    void reset() {
        constexpr float cut = -0.30015799f;  // 3.1 dB
        initFilterState(lowShelf, FilterType::LowShelf, 1, Channels::Stereo, positionOfHz(85.0f), 0.0f, cut);
        oversampler = {};
        hold = {};
    }

    void process(StereoBlock& block) {
        lowShelf.run(block);
        shapeAndRequantise(block);
        oversampler.process(block, 1.0f,
                            [this](OversampledBlock& oversampled) { hold.process(oversampled); });
        shapeAndRequantise(block);
    }

    FilterState lowShelf;
    Oversampler oversampler;
    OversampledHold hold;
};

}  // namespace

constexpr EffectDescriptor sp1200 = describe<Sp1200State>("SP1200");

}  // namespace Zel::FixedBlock
