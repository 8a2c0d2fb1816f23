/*
 * Narrows the input to a band, clips it softly at a higher sample rate, and filters the result
 * again. The wet sound is then scaled by a factor that falls with the square of the dry input.
 * That factor needs the block as it came in, so the dry and wet sound are mixed only after it.
 */
#include "fixed_block_fx/common/Oversampler.h"
#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/distortion/ToneFilters.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Drive, Tone, Output };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f},
    {"Drive", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Tone", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Output", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
};

// A band-pass into the soft clipper. The wet level sags with the input, and turns negative where that is
// loud.
struct DistortionOverdriveState : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Drive) target = target * 64.0f + 0.25f;
        // The default of 50 gives 0.875, and 100 gives 1.75.
        if (index == Output) target *= 1.75f;
    }

    void reset() {
        oversampler = {};
        initFilterState(tone.bandPass, FilterType::Bandpass, 1, Channels::Stereo, 0.0f, 0.05f);
        initFilterState(tone.highPass, FilterType::Highpass, 0, Channels::Stereo);
        initFilterState(tone.lowPass, FilterType::Ladder3, 1, Channels::Stereo, 0.0f, 0.1f);
    }

    void process(StereoBlock& block) {
        tone.toneSweep(smooth(Tone));
        StereoBlock wet = block;
        tone.bandPass.run(wet);
        oversampler.process(wet, smooth(Drive, driveSmoothing), [](OversampledBlock& oversampled) {
            asymmetricSoftClip(samplesOf(oversampled));
        });
        tone.highPass.run(wet);
        tone.lowPass.run(wet);

        const float output = smooth(Output);
        for (int n = 0; n < blockFrames; ++n) {
            const float sum = block[n][0] + block[n][1];
            // Both sides share one factor, taken from their sum: a sum of 0.5 gives 0.825, 1 gives
            // 0.3, and beyond about 1.195 the sign flips. Opposite signals on the two sides
            // cancel, and leave the level alone.
            wet[n] *= (1.0f - 0.7f * (sum * sum)) * output;
        }
        mixDryWet(block, wet, smooth(DryWet));
    }

    Oversampler oversampler;
    ToneFilters tone;
};

}  // namespace

constexpr EffectDescriptor distortionOverdrive =
    describe<DistortionOverdriveState, parameters>("Distortion Overdrive");

}  // namespace Zel::FixedBlock
