#pragma once

#include <array>
#include <span>

#include "engine/instruments/classic/modern/ModernParameters.h"

namespace Zel::H3M::Modern {

// In the order of their choices.
// clang-format off
namespace Source {
enum : int32_t {
    None, Macro1, Macro2, Macro3, Macro4, Env1, Env2, Env3, Slope, Spike, Lfo1, Lfo2, Mod1, Mod2, Random1, Random2,
    Velocity, Key, Gate, NoteAlternation, Wheel, Pressure, Expression, PolyPressure, SoftPedal, Bend, BendSize,
    Controller65, SeqControl1, SeqControl2, SeqNote, SeqVelocity, SeqGate, count
};
}
namespace Destination {
enum : int32_t {
    None, Amp, Pan, Pitch, UnisonDetune, UnisonSpread, UnisonDelay,
    Cutoff, Cutoff1, Cutoff2, Filter1Env, Filter2Env, Reso1, Reso2, SvfMode, SvfBand, Click,
    Lfo1Rate, Lfo2Rate, Mod1Rate, Mod2Rate, Random1Rate, Random2Rate,
    Osc1Pitch, Osc1P1, Osc2Pitch = Osc1P1 + 6, Osc2P1, Fm = Osc2P1 + 6,
    Osc1Mix, Sub1Mix, RingMix, NoiseMix, Osc2Mix, Sub2Mix, FeedbackMix,
    Osc1Pan, Sub1Pan, RingPan, NoisePan, Osc2Pan, Sub2Pan, FeedbackPan, FeedbackHighpass,
    Filter1Mix, Filter2Mix, Filter1Pan, Filter2Pan, PostMix,
    Env1Attack, Env1Decay, Env1Release, Env2Attack, Env2Decay, Env2Release, Env3Attack, Env3Decay, Env3Release,
    Env1Delay, Env3Delay, count
};
}
// clang-format on

using Sources = std::array<float, Source::count>;
using Destinations = std::array<float, Destination::count>;

// The values of all parameters as the audio thread knows them.
struct Values {
    float operator[](int32_t index) const { return values[size_t(index)]; }  // 0..1
    bool isOn(int32_t index) const { return values[size_t(index)] > 0.5f; }
    float bipolar(int32_t index) const { return 2.0f * values[size_t(index)] - 1.0f; }
    // By the types of the table's first rows.
    int32_t step(int32_t index) const { return parameters.data()[index].type->toStep((*this)[index]); }
    float plain(int32_t index) const { return parameters.data()[index].type->toPlain((*this)[index]); }

    std::array<float, Parameter::count> values{};
};

// Both modulation matrices, as a short list of their active rows. Audio thread.
class Matrix {
public:
    // After a change of a row, a switch or an oscillator's shape.
    void updateActiveRows(const Values& values);

    // Later rows see the results of earlier ones.
    void apply(const Sources& sources, Destinations& destinations) const;
    // Only what a note needs before its envelopes start: macros to the attack times and the unison delay.
    void applyAtStart(const Sources& sources, Destinations& destinations) const;

private:
    enum class Kind { Add, Scale, Pitch, WidePitch, Cutoff, AddBipolar, ScaleAroundCentre, Semitones };

    struct Row {
        void apply(const Sources& sources, Destinations& destinations) const;
        float controlledDepth(const Sources& sources) const;

        int32_t source;
        int32_t destination;
        Kind kind;
        float depth;      // -1..1
        int32_t control;  // a Source
        float controlAmount;
    };

    static Kind kindOf(int32_t matrix, int32_t source, int32_t destination, const Values& values);

    std::array<Row, 2 * MatrixField::rows> rows{};
    size_t activeCount = 0;
};

}  // namespace Zel::H3M::Modern
