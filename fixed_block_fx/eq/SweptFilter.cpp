/*
 * Sweeps the cutoff of a resonant filter with an LFO and mixes the result with the dry input. The
 * LFO is read once a block, so the cutoff moves in steps of one block. The free-running and the
 * tempo-synced effects share all code but the LFO class, its shape and the parameter table.
 */
#include "fixed_block_fx/common/Lfo.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, LowFreq, HiFreq, Res, Rate };

template <int32_t defaultLowFreq>
constexpr EffectParameter sweepParameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 80, 0, 100, 1.0f},
    {"LowFreq", UnitPercent, 0, 1, defaultLowFreq, 0, 100, 1.0f},
    {"HiFreq", UnitPercent, 0, 1, 100, 0, 100, 1.0f},
    {"Res", UnitPercent, 0, 2, 33, 0, 100, 1.0f},
    {"Rate", UnitPercent, 0, 6, 10, 0, 100, 1.0f},
};

constexpr EffectParameter syncParameters[] = {
    {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f}, {"LowFreq", UnitPercent, 0, 1, 0, 0, 100, 1.0f},
    {"HiFreq", UnitPercent, 0, 2, 100, 0, 100, 1.0f},  {"Res", UnitPercent, 0, 3, 50, 0, 100, 1.0f},
    {"Rate", UnitDivision, 0, 4, 9, 1, 15, 1.0f},
};

// A resonant filter that an LFO moves between two cutoffs, each from 20 Hz to 20 kHz.
template <FilterType type, class Lfo>
struct SweptFilter : Effect {
    static constexpr bool synced = Lfo::synced;
    // At full Res the ladder gets 0.84, just under the 0.85 up to which it is stable. The plain
    // low-pass shares this limit, so its Q ends at 0.84 * 7.5 + 0.5 = 6.8.
    static constexpr float maxResonance = type == FilterType::Highpass ? 1.0f : 0.84f;
    // The ladder takes a new Res at once, at the next block, while the other types glide to it.
    static constexpr bool smoothsResonance = type != FilterType::Ladder3;

    void updateParam(int32_t index) {
        if (index == Rate) lfo.setRate(paramTarget[Rate]);
    }

    void reset() {
        initFilterState(filter, type, 1, Channels::Stereo);
        lfo.reset();
    }

    void snapParams() { lfo.snap(); }

    void process(StereoBlock& block) {
        const float sweep = (lfo.next(syncBlock)[0] + 1.0f) * 0.5f;
        // The sweep blends the two settings on the frequency scale, not in Hz. With LowFreq 0.5,
        // HiFreq 1 and the sweep halfway, the cutoff is 0.4965 * (1 + 0.25 + 0.5) = 0.869. If
        // LowFreq is above HiFreq, the sweep merely runs the other way.
        const float cutoff = 0.49649322f * (1.0f + (1.0f - sweep) * smooth(LowFreq) + sweep * smooth(HiFreq));
        filter.tune(cutoff, maxResonance * (smoothsResonance ? smooth(Res) : paramTarget[Res]));
        StereoBlock wet = block;
        filter.run(wet);
        mixDryWet(block, wet, smooth(DryWet));
    }

    FilterState filter;
    Lfo lfo{{.shape = synced ? lfoTriangle : lfoSine, .rateRange = 0.5f}};
};

}  // namespace

constexpr EffectDescriptor hpFilterSweep =
    describe<SweptFilter<FilterType::Highpass, FreeLfo>, sweepParameters<50>>("HP Filter Sweep");
constexpr EffectDescriptor lpFilterSweep =
    describe<SweptFilter<FilterType::Lowpass, FreeLfo>, sweepParameters<0>>("LP Filter Sweep");
constexpr EffectDescriptor hpFilterSync =
    describe<SweptFilter<FilterType::Highpass, SyncedLfo>, syncParameters>("HP Filter Sync");
constexpr EffectDescriptor lpFilterSync =
    describe<SweptFilter<FilterType::Ladder3, SyncedLfo>, syncParameters>("LP Filter Sync");

}  // namespace Zel::FixedBlock
