/*
 * Clips the sound hard between tone filters and then raises the wet level where the input has
 * attacks and decays. The transients are measured on the dry block, before the mix at the end
 * overwrites it. A high-pass and a band-pass shape what reaches the clipper, and a low-pass dulls
 * what comes out.
 */
#include <algorithm>
#include <cmath>

#include "fixed_block_fx/common/Detectors.h"
#include "fixed_block_fx/common/Oversampler.h"
#include "fixed_block_fx/distortion/ToneFilters.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Drive, Tone, Dynamics, Output };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f}, {"Drive", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Tone", UnitPercent, 0, 0, 50, 0, 100, 1.0f},     {"Dynamics", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
    {"Output", UnitPercent, 0, 0, 50, 0, 100, 1.0f},
};

void clipHard(OversampledBlock& block) {
    // The unequal limits make the two half-waves differ: a swing of 1 both ways comes out as 0.15
    // up and 0.35 down.
    for (float& x : samplesOf(block)) x = std::min(std::max(x, -0.35f), 0.15f);
}

// An asymmetric hard clipper between tone filters. "Dynamics" gives it back the attacks and decays of the
// left input channel.
struct DistortionAmpState : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        // Runs from 0.25 to 32.25, so the setting 0 still passes sound; 50 gives 16.25.
        if (index == Drive) target = target * 32.0f + 0.25f;
        if (index == Dynamics) target *= 16.0f;
        if (index == Output) target *= 2.5f;
    }

    void reset() {
        detector.reset();
        oversampler = {};
        initFilterState(tone.highPass, FilterType::Highpass, 0, Channels::Stereo);
        initFilterState(tone.bandPass, FilterType::Bandpass, 1, Channels::Stereo, 0.0f, 0.05f);
        initFilterState(tone.lowPass, FilterType::Ladder4, 1, Channels::Stereo);
    }

    void process(StereoBlock& block) {
        MonoBlock levels;
        for (int n = 0; n < blockFrames; ++n) levels[n] = std::abs(block[n][0]);
        const Transients transients = detector.detectTransients(levels);

        // Tunes all three filters, so it must come before the first of them runs.
        tone.toneSweep(smooth(Tone));
        StereoBlock wet = block;
        tone.highPass.run(wet);
        tone.bandPass.run(wet);
        oversampler.process(wet, smooth(Drive, driveSmoothing), clipHard);
        tone.lowPass.run(wet);

        const float dynamics = smooth(Dynamics), wetShare = smooth(DryWet), level = wetShare * smooth(Output);
        for (int n = 0; n < blockFrames; ++n) {
            // The 1 keeps the plain level when Dynamics is 0. With an attack of 0.1, no decay and
            // the default dynamics of 8, the gain is 0.15 * 8 + 1 = 2.2.
            const float gain = (1.5f * transients.attack[n] + transients.decay[n]) * dynamics + 1.0f;
            block[n] = (1.0f - wetShare) * block[n] + gain * wet[n] * level;
        }
    }

    TransientDetector detector;
    Oversampler oversampler;
    ToneFilters tone;
};

}  // namespace

constexpr EffectDescriptor distortionAmp = describe<DistortionAmpState, parameters>("Distortion Amp");

}  // namespace Zel::FixedBlock
