#pragma once

#include "engine/instruments/common/CurveEnvelope.h"
#include "engine/instruments/common/LfoState.h"
#include "engine/instruments/granular/SharedState.h"

namespace Zel::H3M::Granular {

// The modulation of one voice: its envelopes, LFOs and random sources, and what the instrument's slots make
// of them. Audio thread.
class ModulationTargetHandler {
public:
    explicit ModulationTargetHandler(const SharedState& shared) : shared(shared) {
        std::ranges::fill(sources, 1.0f);
    }

    void setNote(int32_t key, int32_t velocity);
    void setAftertouch(float pressure) { sources[Aftertouch] = pressure; }  // stays for the voice's next note
    void start();                                                           // includes the first tick
    void tick();                                                            // every tickSamples
    void keyUp();

    // The normalised value of a parameter below targetCount, as this voice has it.
    float valueOf(int32_t index) const {
        return std::clamp(shared.value(index) + targets[size_t(index)], 0.0f, 1.0f);
    }
    // The voice steps this one, at the sample rate.
    CurveEnvelope& ampEnvelope() { return envelopes[0]; }
    const CurveEnvelope& ampEnvelope() const { return envelopes[0]; }

private:
    // clang-format off
    enum Source : int32_t {
        None, ModWheel, PitchWheel, Aftertouch, Expression, Envelope1, Lfo1 = Envelope1 + envelopeCount,
        Note = Lfo1 + lfoCount, Velocity, Random1, sourceCount = Random1 + randomCount
    };
    // clang-format on
    enum SlotType : int32_t { Positive, Negative, Bipolar, Reversed };

    CurveEnvelope::Settings envelopeSettings(int32_t envelope) const;
    void startLfo(int32_t lfo);
    void tickLfo(int32_t lfo);
    void drawRandom(int32_t random);
    void applySlots();

    const SharedState& shared;
    std::array<float, targetCount> targets{};  // offsets of the normalised values
    float sources[sourceCount];                // 0 to 1
    CurveEnvelope envelopes[envelopeCount];
    LfoState lfos[lfoCount];
};

}  // namespace Zel::H3M::Granular
