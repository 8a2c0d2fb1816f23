/*
 * Sends the input through a chain of all-passes whose coefficients follow an LFO, optionally
 * colours the result, and adds it to the input so that frequencies in opposite phase cancel. The
 * LFO is stepped once a block, and that one wave drives both the all-passes and the colour. The
 * colour is a template argument with a reset and a process method, and the default one does
 * nothing.
 */
#include <array>

#include "fixed_block_fx/common/AllpassChain.h"
#include "fixed_block_fx/common/Lfo.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Rate };

constexpr EffectParameter dryWet = {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f};
constexpr EffectParameter freeParameters[] = {dryWet, {"Rate", UnitPercent, 0, 6, 10, 0, 100, 1.0f}};
constexpr EffectParameter syncParameters[] = {dryWet, {"Rate", UnitDivision, 0, 4, 9, 6, 14, 1.0f}};

struct NoColour {
    void reset() {}
    void process(StereoBlock&, Frame) {}
};

// A formant filter for each channel, which its LFO moves against the all-passes.
struct FormantColour {
    void reset() {
        // One mono filter for each channel, since their waves and so their tunings differ. The
        // starting position of 0 does not matter, as process tunes each filter before it runs.
        for (FilterState& filter : filters)
            initFilterState(filter, FilterType::FormantA, 1, Channels::Mono, 0.0f, 0.3f);
    }

    void process(StereoBlock& block, Frame wave) {
        SplitBlock channels = splitBlock(block);
        for (int channel = 0; channel < 2; ++channel) {
            // A wave of 1 gives 0.19 and a wave of -1 gives 0.534, while the all-pass coefficients
            // rise with the wave.
            filters[channel].tune((1.0f - wave[channel]) * 0.5f * 0.3440998f + 0.19f);
            filters[channel].run(channels[channel]);
        }
        block = joinBlock(channels);
    }

    FilterState filters[2];
};

// Fourteen swept all-passes, added to the input for seven moving notches.
template <class Lfo, class Colour = NoColour>
struct Phaser : Effect {
    static constexpr bool synced = Lfo::synced;
    static constexpr size_t stages = 14;

    void updateParam(int32_t index) {
        if (index == Rate) lfo.setRate(paramTarget[Rate]);
    }

    void reset() {
        lfo.reset();
        allpasses = {};
        colour.reset();
    }

    void snapParams() { lfo.snap(); }

    void process(StereoBlock& block) {
        const Frame wave = lfo.next(syncBlock);
        std::array<Frame, stages> coefficients;
        // All stages share one coefficient for each channel, from 0.19 at a wave of -1 to 0.99 at
        // 1, so it stays below 1.
        coefficients.fill((wave + 1.0f) * 0.5f * 0.8f + 0.19f);
        StereoBlock wet = allpasses.process(block, coefficients);
        colour.process(wet, wave);
        // Where both signals are in phase, the sum is 1.414 times the input.
        for (int n = 0; n < blockFrames; ++n) wet[n] = (block[n] + wet[n]) * 0.707f;
        mixDryWet(block, wet, smooth(DryWet));
    }

    Lfo lfo{{.shape = synced ? lfoTriangle : lfoSine, .rightPhase = 0.25f, .rateRange = 0.5f}};
    AllpassChain<stages> allpasses;
    Colour colour;
};

}  // namespace

constexpr EffectDescriptor phaser1 = describe<Phaser<FreeLfo, FormantColour>, freeParameters>("Phaser 1");
constexpr EffectDescriptor phaser2 = describe<Phaser<FreeLfo>, freeParameters>("Phaser 2");
constexpr EffectDescriptor phaserSync = describe<Phaser<SyncedLfo>, syncParameters>("Phaser Sync");

}  // namespace Zel::FixedBlock
