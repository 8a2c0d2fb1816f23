/*
 * Runs a stereo block in place through four filters in series, so each band hears the output of
 * the one before. One template serves both effects: four bells, or two bells between a low and a
 * high shelf. In each block every band is tuned, given its gain and run before the next one
 * starts.
 */
#include "fixed_block_fx/common/Bell.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

// Each of these is the first of four, one for each band.
enum Parameter { Freq = 0, Q = 4, Gain = 8 };

// The default frequencies are 220, 820, 2200 and 5600 Hz.
constexpr EffectParameter bellParameters[] = {
    {"Freq1", UnitFrequency, 0, 0, 43832, 32986, 50964, 1.0f},
    {"Freq2", UnitFrequency, 0, 0, 50029, 39183, 57375, 1.0f},
    {"Freq3", UnitFrequency, 0, 0, 54678, 43832, 61810, 1.0f},
    {"Freq4", UnitFrequency, 0, 0, 59079, 48233, 65075, 1.0f},
    {"Q1", UnitPercent, 0, 2, 5, 0, 100, 1.0f},
    {"Q2", UnitPercent, 0, 5, 5, 0, 100, 1.0f},
    {"Q3", UnitPercent, 1, 2, 5, 0, 100, 1.0f},
    {"Q4", UnitPercent, 1, 5, 5, 0, 100, 1.0f},
    {"Gain1", UnitFilterGain, 0, 1, 0, -180, 180, 0.1f},
    {"Gain2", UnitFilterGain, 0, 4, 0, -180, 180, 0.1f},
    {"Gain3", UnitFilterGain, 1, 1, 0, -180, 180, 0.1f},
    {"Gain4", UnitFilterGain, 1, 4, 0, -180, 180, 0.1f},
};
constexpr const char* bellPages[] = {"Bands 1,2", "Bands 3,4"};

// A row's index is its parameter number, four for each of Freq, Q and Gain. The two empty rows
// hold the Q places of the shelves, so that band 1 still finds its Q at index 4 + 1 = 5.
constexpr EffectParameter shelfParameters[] = {
    {"LowFreq", UnitFrequency, 0, 0, 43832, 32986, 50964, 1.0f},
    {"Freq1", UnitFrequency, 1, 1, 50029, 39183, 57375, 1.0f},
    {"Freq2", UnitFrequency, 1, 2, 54678, 43832, 61810, 1.0f},
    {"HiFreq", UnitFrequency, 0, 3, 59079, 48233, 65075, 1.0f},
    {"", UnitEmpty, 0, 4, 0, 0, 0, 1.0f},
    {"Q1", UnitPercent, 1, 5, 0, 0, 100, 1.0f},
    {"Q2", UnitPercent, 1, 6, 0, 0, 100, 1.0f},
    {"", UnitEmpty, 0, 7, 0, 0, 0, 1.0f},
    {"LowGain", UnitFilterGain, 0, 8, 0, -180, 180, 0.1f},
    {"Gain1", UnitFilterGain, 1, 9, 0, -180, 180, 0.1f},
    {"Gain2", UnitFilterGain, 1, 10, 0, -180, 180, 0.1f},
    {"HiGain", UnitFilterGain, 0, 11, 0, -180, 180, 0.1f},
};
constexpr const char* shelfPages[] = {"Shelves", "Bands"};

// Four bands in series, from low to high. The outer two are bells or first-order shelves.
template <FilterType lowest, FilterType highest>
struct ParametricEqualiser : Effect {
    static constexpr FilterType types[] = {lowest, FilterType::PeakingEQ, FilterType::PeakingEQ, highest};
    static constexpr bool isBell(int band) { return types[band] == FilterType::PeakingEQ; }

    void reset() {
        // Bells exist only from slope 1 on; with slope 0 they would pass the audio unchanged. For
        // a shelf, slope 0 selects the first-order form.
        for (int band = 0; band < 4; ++band)
            initFilterState(bands[band], types[band], isBell(band) ? 1 : 0, Channels::Stereo);
    }

    void process(StereoBlock& block) {
        for (int band = 0; band < 4; ++band) {
            FilterState& filter = bands[band];
            // For a shelf the Q comes from an empty row and does nothing, since first-order
            // coefficients depend on the cutoff alone.
            filter.tune(smooth(Freq + band), smooth(Q + band));
            // A band-pass peaks at Q, so a gain stored directly would make a bell's height depend
            // on its Q: at the default of 5, Q is 0.05 * 7.5 + 0.5 = 0.875, and a gain of 1 would
            // reach 1.875 at the centre, not 2.
            if (isBell(band))
                setBellGain(filter, smooth(Gain + band));
            else
                filter.gain = smooth(Gain + band);
            filter.run(block);
        }
    }

    FilterState bands[4];
};

using FourBells = ParametricEqualiser<FilterType::PeakingEQ, FilterType::PeakingEQ>;
using BellsBetweenShelves = ParametricEqualiser<FilterType::LowShelf, FilterType::HighShelf>;

}  // namespace

constexpr EffectDescriptor peq4Band = describe<FourBells, bellParameters>("PEQ 4-Band", bellPages);
constexpr EffectDescriptor peq2Band2Shelf =
    describe<BellsBetweenShelves, shelfParameters>("PEQ 2-Band, 2-Shelf", shelfPages);

}  // namespace Zel::FixedBlock
