/*
 * Turns a filter mode into one running kernel for each of a voice's two filters, and keeps that
 * kernel tuned. A note first calls start(), which selects the kernel and resets its state; tune()
 * then passes on cutoff, resonance and character, and the header's process() runs the selected
 * kernel alone. Both tune() methods keep the last tuning in applied and return early when nothing
 * has changed, so they can be called often.
 */
#include "engine/instruments/classic/modern/ModernFilters.h"

#include "engine/instruments/classic/modern/ModernParameters.h"

namespace Zel::H3M::Modern {

namespace {

// Modes below 8 are ladder modes. The bells run from 13 to 17, and mode - 13 indexes the table
// below, so the two must change together.
enum Filter1Mode : int32_t {
    SallenLowpass = 8,
    SallenHighpass,
    Svf,
    Comb,
    Phaser,
    FirstBell,
    InvertedBell = 17
};

constexpr struct {
    float q, gainRange;
} bells[] = {{1.0f, 2.0f}, {2.0f, 3.0f}, {4.0f, 4.0f}, {8.0f, 6.0f}, {2.0f, 8.0f}};

// Indexed by mode. Responses 6 and 7 are left out, so mode 6 picks response 8.
constexpr int32_t hybridResponses[] = {0, 1, 2, 3, 4, 5, 8, 9, 10, 11};  // of ladderResponses

// The slope envelope can take a cutoff down without end, and no filter can be designed for 0 Hz.
float cyclesPerSample(const FilterTuning& tuning, float sampleRate) {
    // The upper limit stays just below half the sample rate: 40 kHz at 48 kHz would be 0.83 and
    // becomes 0.49.
    return std::clamp(std::exp(tuning.logHz) / sampleRate, 1e-6f, 0.49f);
}

}  // namespace

void Filter1::start(int32_t newMode, bool analog, float newSampleRate) {
    mode = newMode;
    sampleRate = newSampleRate;
    // The default resonance of -1 differs from any real one, so the first tune() of a note is not
    // skipped.
    applied = {};
    if (mode < SallenLowpass) {
        kernel = Kernel::Ladder;
        ladderDrive = analog ? 1.0f : 0.25f;
        // The inverse of the drive: 0.25 going in is met by 4 coming out.
        ladderMakeUp = 1.0f / ladderDrive;
        ladder.setMode(mode);
    } else if (mode < Svf) {
        kernel = Kernel::SallenKey;
        sallenKey.start(mode == SallenHighpass);
    } else if (mode == Svf) {
        kernel = Kernel::Svf;
        svfs[0] = svfs[1] = {};
    } else if (mode < FirstBell) {
        kernel = mode == Comb ? Kernel::Comb : Kernel::Phaser;
        for (CombPhaser& comb : combs) {
            comb.reset(sampleRate);
            if (mode == Comb) comb.clearDelay();
        }
    } else {
        kernel = Kernel::Bell;
        bell.prepare(sampleRate);
    }
}

// Sets filter states directly instead of adding an input pulse. It has to follow start(), which
// selects the kernel and would clear these states again. A bell is left as it is.
void Filter1::click(float height) {
    const float twice = 2.0f * height;
    if (kernel == Kernel::SallenKey) sallenKey.click(height);
    if (kernel == Kernel::Ladder)
        ladder.setStageStates({broadcast(twice * 0.7424f), broadcast(twice * 0.3672f),
                               broadcast(twice * 0.00248f), broadcast(twice * -0.18924f)});
    for (size_t side = 0; side < 2; ++side) {
        if (kernel == Kernel::Svf) svfs[side].setStates(height);
        if (kernel == Kernel::Comb || kernel == Kernel::Phaser) combs[side].setDcFollower(height);
    }
}

void Filter1::tune(const FilterTuning& tuning) {
    if (tuning == applied) return;
    applied = tuning;
    const float cutoff = cyclesPerSample(tuning, sampleRate), resonance = tuning.resonance;
    switch (kernel) {
        case Kernel::Ladder:
            ladder.setCutoff(cutoff, resonance);
            break;
        case Kernel::SallenKey:
            sallenKey.tune(cutoff, resonance);
            break;
        case Kernel::Svf:
            for (SaturatingSvf& svf : svfs)
                svf.setup(cutoff, resonance, tuning.character[0], tuning.character[1]);
            break;
        case Kernel::Comb:
            for (CombPhaser& comb : combs) comb.setComb(cutoff, resonance);
            break;
        // The phaser takes a position in the knob's range, not a frequency: 1 kHz gives (6.91 -
        // 3.00) / 7.60 = 0.51.
        case Kernel::Phaser:
            for (CombPhaser& comb : combs)
                comb.setPhaser(std::clamp((tuning.logHz - logOfLowestCutoff) / logCutoffRange, 0.0f, 1.0f),
                               resonance);
            break;
        case Kernel::Bell:
            // Back to Hz, but with the limits of cyclesPerSample() applied.
            tuneBell(cutoff * sampleRate, resonance);
            break;
    }
}

void Filter1::tuneBell(float hz, float resonance) {
    const auto [q, gainRange] = bells[mode - FirstBell];
    // At resonance 0.5, mode 15 boosts by 1 + 0.25 * 4 = 2, and mode 17 cuts to 1 / (1 + 0.25 * 8)
    // = 1/3. At resonance 0 the gain is 1.
    const float gain = 1.0f + resonance * resonance * gainRange;
    bell.setPeak(hz, mode == InvertedBell ? 1.0f / gain : gain, q, 1.0f, sampleRate, false);
}

void Filter2::start(int32_t mode, int32_t distortionMode, float newSampleRate) {
    sampleRate = newSampleRate;
    applied = {};
    isSallenKey = mode >= firstSallenModeOfFilter2;
    if (isSallenKey) {
        // Forgets the previous sample, which would otherwise enter the first halfway point of the
        // new note.
        clipper = {};
        return sallenKey.start(mode != firstSallenModeOfFilter2);
    }
    hybrid.reset();
    hybrid.setSamplePeriod(1.0f / sampleRate);
    hybrid.setResponse(hybridResponses[mode]);
    hybrid.setDistortion(5 - distortionMode);
}

void Filter2::beginBlock() {
    if (!isSallenKey) hybrid.applyModes();
}

void Filter2::tune(const FilterTuning& tuning) {
    if (tuning == applied) return;
    applied = tuning;
    const float cutoff = cyclesPerSample(tuning, sampleRate);
    const auto [distortion, knee] = tuning.character;
    if (isSallenKey) {
        // Distortion 0 gives a gain of 0.05, which the output scale of 20 makes up for. From a
        // gain of 1 upwards the scale stays 1, so more distortion is also louder going into the
        // clipper and is not turned down after it.
        const float gain = 2.0f * distortion + 0.05f;
        clipper.setup(gain, knee, std::max(1.0f / gain, 1.0f));
        return sallenKey.tune(cutoff, tuning.resonance);
    }
    hybrid.setCutoff(cutoff * cutoff * cutoff);
    hybrid.setResonance(tuning.resonance);
    hybrid.setDrive(distortion);
    hybrid.updateNow();
}

}  // namespace Zel::H3M::Modern
