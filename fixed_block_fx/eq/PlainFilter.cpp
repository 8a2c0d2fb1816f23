/*
 * Wraps a single stereo filter as an effect that works in place, with no dry path. Each block
 * takes the smoothed settings, which retune the filter only when they have changed. The four
 * effects differ just in filter type, slope and parameter table.
 */
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { Freq, Res, Gain };

constexpr EffectParameter freq = {"Freq", UnitFrequency, 0, 1, 52874, 32986, 65075, 1.0f};  // 22 Hz to 20 kHz
constexpr EffectParameter res = {"Res", UnitPercent, 0, 2, 0, 0, 100, 1.0f};
constexpr EffectParameter highpassParameters[] = {{"Freq", UnitFrequency, 0, 1, 52874, 29272, 65075, 1.0f},
                                                  res};
constexpr EffectParameter lowpassParameters[] = {freq, res};
constexpr EffectParameter shelfParameters[] = {freq, res, {"Gain", UnitFilterGain, 0, 3, 0, -180, 180, 0.1f}};

// One stereo filter and nothing else.
template <FilterType type, int32_t slope>
struct PlainFilter : Effect {
    // The cutoff starts at 0, but process tunes the filter before it first runs.
    void reset() { initFilterState(filter, type, slope, Channels::Stereo); }

    void process(StereoBlock& block) {
        filter.tune(smooth(Freq), smooth(Res));
        // Only the shelf table has a third row, so the other types must not read Gain. It can be
        // set without a coefficient update.
        if (type == FilterType::HighShelf || type == FilterType::LowShelf) filter.gain = smooth(Gain);
        filter.run(block);
    }

    FilterState filter;
};

}  // namespace

constexpr EffectDescriptor hpFilter =
    describe<PlainFilter<FilterType::Highpass, 1>, highpassParameters>("HP Filter");
// Slope 2 is two two-pole stages, 24 dB an octave, against 12 for the high-pass.
constexpr EffectDescriptor lpFilter =
    describe<PlainFilter<FilterType::Lowpass, 2>, lowpassParameters>("LP Filter");
constexpr EffectDescriptor hpShelvingFilter =
    describe<PlainFilter<FilterType::HighShelf, 1>, shelfParameters>("HP Shelving Filter");
constexpr EffectDescriptor lpShelvingFilter =
    describe<PlainFilter<FilterType::LowShelf, 1>, shelfParameters>("LP Shelving Filter");

}  // namespace Zel::FixedBlock
