/*
 * Multiplies the input by a gain for each channel that follows an LFO, and mixes the result with
 * the dry input. The LFO gives one value a block, and a one-pole filter in process turns those
 * steps into gains that move at each frame and carry over to the next block. The four descriptors
 * pair two motions with a free or a synced LFO.
 */
#include <algorithm>

#include "fixed_block_fx/common/Lfo.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Rate, SineToSquare };

constexpr EffectParameter dryWet = {"DryWet", UnitWetShare, 0, 0, 100, 0, 100, 1.0f};
constexpr EffectParameter freeRate = {"Rate", UnitPercent, 0, 6, 10, 0, 100, 1.0f};

constexpr EffectParameter autopanParameters[] = {dryWet, freeRate};
constexpr EffectParameter autopanSyncParameters[] = {dryWet, {"Rate", UnitDivision, 0, 1, 9, 1, 15, 1.0f}};
constexpr EffectParameter tremoloParameters[] = {
    dryWet, freeRate, {"Sin->Sqr", UnitPercent, 0, 2, 0, 0, 100, 1.0f}};
constexpr EffectParameter tremoloSyncParameters[] = {
    dryWet,
    {"Rate", UnitDivision, 0, 1, 9, 6, 14, 1.0f},
    {"Sin->Sqr", UnitPercent, 0, 3, 0, 0, 100, 1.0f},
};

enum class Motion { Autopan, Tremolo };

// A sine moves each channel's gain between 0 and 1. The autopan moves them in opposite directions. The
// tremolo moves them together, and can clip its sine towards a square.
template <Motion motion, class Lfo>
struct AmplitudeModulator : Effect {
    static constexpr bool synced = Lfo::synced;

    void updateParam(int32_t index) {
        if (index == Rate) lfo.setRate(paramTarget[Rate]);
        // A drive of 1 to 11. At 11, a sine value of 0.1 already clips to 1, so the wave is nearly
        // square.
        if (index == SineToSquare) paramTarget[index] = paramTarget[index] * 10.0f + 1.0f;
    }

    void reset() {
        lfo.reset();
        gains = Frame{};
    }

    void snapParams() { lfo.snap(); }

    void process(StereoBlock& block) {
        constexpr float pole = 0.95f;  // smooths the steps of the LFO
        Frame wave = lfo.next(syncBlock);
        if constexpr (motion == Motion::Tremolo) {
            const float clipped = std::clamp(wave[0] * paramTarget[SineToSquare], -1.0f, 1.0f);
            wave = Frame{clipped, clipped};
        }
        // The factor 1 - pole gives the smoother unity gain: a steady wave of 1 adds 0.05 a frame
        // and settles at a gain of 1, and a wave of -1 settles at 0.
        const Frame inflow = (wave + 1.0f) * 0.5f * (1.0f - pole);
        StereoBlock wet;
        for (int n = 0; n < blockFrames; ++n) {
            gains = gains * pole + inflow;
            // A wave clipped at -1 makes the inflow exactly 0, and the gains would then shrink by
            // 5% a frame into ever smaller numbers.
            if constexpr (motion == Motion::Tremolo) gains = flushTiny(gains);
            wet[n] = block[n] * gains;
        }
        mixDryWet(block, wet, smooth(DryWet));
    }

    Lfo lfo{{.rightPhase = 0.5f, .rateRange = 0.65f}};
    Frame gains = {};
};

}  // namespace

constexpr EffectDescriptor autopan =
    describe<AmplitudeModulator<Motion::Autopan, FreeLfo>, autopanParameters>("Autopan");
constexpr EffectDescriptor autopanSync =
    describe<AmplitudeModulator<Motion::Autopan, SyncedLfo>, autopanSyncParameters>("Autopan Sync");
constexpr EffectDescriptor tremolo =
    describe<AmplitudeModulator<Motion::Tremolo, FreeLfo>, tremoloParameters>("Tremolo");
constexpr EffectDescriptor tremoloSync =
    describe<AmplitudeModulator<Motion::Tremolo, SyncedLfo>, tremoloSyncParameters>("Tremolo Sync");

}  // namespace Zel::FixedBlock
