#pragma once

#include <array>
#include <cstdint>

#include "fixed_block_fx/common/Block.h"

namespace Zel::FixedBlock {

// Slope 0 is the first-order form of the types up to HighShelf. Slopes 1 to 4 are that many two-pole stages
// in series, for the types from Lowpass to Peak. The types from Ladder4 on ignore the slope.
enum class FilterType : int32_t {
    Allpass,
    Lowpass,
    LowShelf,  // input + gain * Lowpass
    Highpass,
    HighShelf,  // input + gain * Highpass
    Bandpass,   // not normalised: its gain at the centre is Q
    PeakingEQ,  // input + gain * Bandpass
    Notch,
    Peak,  // input + Bandpass
    Ladder4,
    ShapedLowpass,
    Ladder3,
    FormantA,
    FormantB,
    Formant4,
};

// An element is one sample in mono, and an interleaved frame of two in stereo.
enum class Channels : uint8_t { Mono, Stereo };

struct FilterState;

// The routines of one type, slope and number of channels. Kernels filter one element or a block of 64 in
// place; a pair kernel does so for two filters, one after the other.
struct FilterKernels {
    using Kernel = void (*)(FilterState*, float*);
    using PairKernel = void (*)(FilterState*, float*, FilterState*, float*);
    using Updater = void (*)(FilterState*);

    Kernel processElement = nullptr;
    PairKernel processElementPair = nullptr;
    Kernel processBlock = nullptr;
    PairKernel processBlockPair = nullptr;
    Updater updateCoefficients = nullptr;
};

// One multimode filter, set up by initFilterState. It belongs to one thread at a time.
struct FilterState : FilterKernels {
    // Takes effect at the next run, which updates the coefficients only if a value has changed.
    void tune(float newCutoff, float newResonance) {
        dirty = dirty || newCutoff != cutoff || newResonance != resonance;
        cutoff = newCutoff;
        resonance = newResonance;
    }
    void tune(float newCutoff) { tune(newCutoff, resonance); }

    // Filters a block in place. It must have the channels that the filter was set up with.
    template <class Element>
    void run(Block<Element>& block) {
        if (dirty) {
            dirty = false;
            updateCoefficients(this);
        }
        processBlock(this, reinterpret_cast<float*>(block.data()));
    }

    float freqCoef = 0.0f;
    float dampCoef = 0.0f;
    float normCoef = 0.0f;
    std::array<float, 32> work = {};  // the words of the left channel, then those of the right one
    bool stereo = false;
    float cutoff = 0.0f;     // a position on the frequency scale, 0 to 1
    float resonance = 0.0f;  // 0 to 1
    float gain = 0.0f;       // of shelves and bells: the linear gain minus 1. A change needs no update.
    bool dirty = false;      // the coefficients must be updated before the next kernel call
};

// Returns how many words of FilterState::work the kernels use. For a type and slope that don't exist, it
// stores null pointers and returns 0.
int32_t selectFilterKernels(FilterType type, int32_t slope, Channels channels, FilterKernels& kernels);

// Sets a filter up, silent. With a type and slope that don't exist, it passes its audio unchanged.
void initFilterState(FilterState& filter, FilterType type, int32_t slope, Channels channels,
                     float cutoff = 0.0f, float resonance = 0.0f, float gain = 0.0f);

}  // namespace Zel::FixedBlock
