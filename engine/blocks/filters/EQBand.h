#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "engine/blocks/maths/Double2.h"
#include "engine/blocks/smoothing/ChangeRamp.h"

namespace Zel::H3M {

// One band of an equaliser for two or five channels. Every change, also on and off, is ramped over about 20
// ms, so that it neither clicks nor thumps; an inactive band costs nothing. Settings, processing and isIdle
// belong to the audio thread.
class EQBand {
public:
    enum Type : int32_t {
        FirstOrderLowpass,
        FirstOrderHighpass,
        Lowpass,
        Highpass,
        Bell,
        LowShelf,
        HighShelf,
        Off,
    };

    EQBand() { prepare(44100.0f); }

    void prepare(float sampleRate);  // switches it off, silences it and makes later settings ramp
    void setDeferred(bool on) { changes.setDeferred(on); }  // off: settings apply at once
    bool isIdle() const { return !ramp.isRunning() && !changes.isPending(); }
    void settle();  // in silence: nothing rings on, and the last settings are there at once

    // damping is 1/Q, gain in dB (bell and shelves).
    void setBand(float shareOfNyquist, float damping, float gain, int32_t type, bool active);

    void processStereo(float* left, float* right, int32_t frames);  // in place
    void processFive(float* const* channels, int32_t frames);       // in place

    // For display: the magnitudes of the band as it is set, at the points 0 to last. False, with nothing
    // written, for an inactive one. Up to 96 kHz the curve is that of a band designed for twice the rate.
    bool getMagnitudes(const float* frequencies, float* magnitudes, int32_t last) const;

private:
    // b0, b1, b2, a1, a2 of H(z) = (b0 + b1/z + b2/z^2) / (1 - a1/z - a2/z^2)
    using Coefficients = std::array<double, 5>;
    struct State {
        Double2 s1{}, s2{};  // of two channels
    };
    // The same filter in state-variable form, which can be retuned while lows run through it. It is slower,
    // so it plays only while the band changes.
    struct Sweep {
        double g = 1.0, damping = 2.0;              // tangent of half the angle; 1/Q
        double input = 1.0, band = 0.0, low = 0.0;  // gains

        static Sweep of(const Coefficients& c);
        Double2 process(State& state, Double2 x) const;
        std::array<double, 4> ringing() const;
        void enter(State& state, const Coefficients& c) const;
        void leave(State& state, const Coefficients& c) const;
    };

    static Coefficients design(double frequency, double damping, double gain, int32_t type);
    template <std::size_t pairs>
    void process(const std::array<float*, pairs * 2>& channels, int32_t frames);
    void startRamp();
    Sweep between(double x) const;  // 1 from, 0 to
    bool flush(State& state) const;

    Coefficients current{}, next{};  // next ends the ramp
    Coefficients target{};           // what was set last
    Sweep from, to;                  // of the ramp
    bool opensLowCut = false;        // in this ramp
    bool active = false, nextActive = false, targetActive = false;
    bool ringing = false;  // switched off, but its last resonance still sounds
    ChangeRamp ramp;
    DeferredChanges changes;
    std::array<State, 3> states;

    float sampleRate = 44100.0f;
    float frequency = 0.5f, damping = 1.0f, gain = 0.0f;
    int32_t type = Off;
};

}  // namespace Zel::H3M
