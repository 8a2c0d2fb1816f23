#pragma once

namespace Zel::H3M {

// One filter section for one or two channels: second order, first order, or a one-pole smoother.
// The functions called Smoothed move smoothly to a new design within some tens of milliseconds, so that
// changing it never clicks; the others switch at once. Silent until it is designed. Everything here is for
// the thread that plays it.
class Biquad {
public:
    // Designs. Frequencies in Hz are clamped to 0.499 x the sample rate. The peak and the shelves reach a
    // gain of amplitude^2; gain scales the whole output. With reset the section clears its state; otherwise
    // it keeps it and smooths the change.
    void setLowpass(float hz, float q, float gain, float sampleRate, bool reset);
    void setHighpass(float hz, float q, float gain, float sampleRate, bool reset);
    void setBandpass(float hz, float q, float gain, float sampleRate, bool reset);
    void setPeak(float hz, float amplitude, float q, float gain, float sampleRate, bool reset);
    void setLowShelf(float hz, float amplitude, float q, float gain, float sampleRate, bool reset);
    void setHighShelf(float hz, float amplitude, float q, float gain, float sampleRate, bool reset);
    void setFirstOrderLowpass(float hz, float sampleRate, bool reset);
    void setFirstOrderHighpass(float hz, float sampleRate, bool reset);
    void setOnePoleLowpass(float hz, float sampleRate, bool reset);
    void setOnePoleHighpass(float hz, float sampleRate, bool reset);

    void prepare(float sampleRate);  // silences it; a rate of 0 means no smoothing
    // Copies a response, but not which side a one-pole section passes.
    void copyFrom(const Biquad& source, bool reset);
    void blendToFlat(float amount);  // 1 makes a first-order section pass everything
    // Of the design, not of the smoothed coefficients; not for one-pole sections.
    float getMagnitude(float cyclesPerSample) const;

    float process(float x) { return secondOrder(target, left, x); }
    float processFirstOrder(float x) { return firstOrder(target, left, x); }
    float processOnePole(float x) { return onePole(target.b1, left, x); }
    float processOnePoleSmoothed(float x) {
        smoothOnePole();
        return onePole(target.b1 + distance.b1, left, x);
    }
    void processStereo(float l, float r, float& outL, float& outR) {
        outL = secondOrder(target, left, l);
        outR = secondOrder(target, right, r);
    }
    void processStereoSmoothed(float l, float r, float& outL, float& outR) {
        smoothCoefficients();
        outL = secondOrder(smoothed(), left, l);
        outR = secondOrder(smoothed(), right, r);
    }
    void processFirstOrderStereoSmoothed(float l, float r, float& outL, float& outR) {
        smoothCoefficients();
        outL = firstOrder(smoothed(), left, l);
        outR = firstOrder(smoothed(), right, r);
    }
    void processOnePoleStereo(float l, float r, float& outL, float& outR) {
        outL = onePole(target.b1, left, l);
        outR = onePole(target.b1, right, r);
    }
    void processOnePoleStereoSmoothed(float l, float r, float& outL, float& outR) {
        smoothOnePole();
        outL = onePole(target.b1 + distance.b1, left, l);
        outR = onePole(target.b1 + distance.b1, right, r);
    }
    void smoothCoefficients() {
        distance.b0 *= smoothing;
        distance.b1 *= smoothing;
        distance.b2 *= smoothing;
        distance.a1 *= smoothing;
        distance.a2 *= smoothing;
    }

private:
    // Of H(z) = (b0 + b1/z + b2/z^2) / (1 + a1/z + a2/z^2). A one-pole section keeps its coefficient in b1.
    // Aligned, or GCC loads the last one together with what has just been stored behind it, which stalls.
    struct alignas(16) Coefficients {
        float b0 = 0.0f, b1 = 0.0f, b2 = 0.0f, a1 = 0.0f, a2 = 0.0f;
    };
    struct State {
        float s1 = 0.0f, s2 = 0.0f;
    };
    struct Angle;

    // In transposed form: what it stores is as loud as the sound, so that it can rise from low frequencies
    // without a burst.
    static float secondOrder(const Coefficients& c, State& s, float x) {
        const float y = c.b0 * x + s.s1;
        s.s1 = (c.b1 * x + s.s2) - c.a1 * y;
        s.s2 = c.b2 * x - c.a2 * y;
        return y;
    }
    static float firstOrder(const Coefficients& c, State& s, float x) {
        const float y = c.b0 * x + s.s1;
        s.s1 = c.b1 * x - c.a1 * y;
        return y;
    }
    float onePole(float coefficient, State& s, float x) const {
        s.s1 += (x - s.s1) * coefficient;
        return highPass ? x - s.s1 : s.s1;
    }
    void smoothOnePole() { distance.b1 *= smoothing; }
    Coefficients smoothed() const {
        return {target.b0 + distance.b0, target.b1 + distance.b1, target.b2 + distance.b2,
                target.a1 + distance.a1, target.a2 + distance.a2};
    }
    void setTarget(const Coefficients& coefficients);
    void design(const Coefficients& coefficients, float sampleRate, bool reset);
    void setOnePole(float hz, float sampleRate, bool reset);
    void snap();

    Coefficients target;
    // The smoothed coefficients' distance from the target. It decays to 0, where a value that crept up to the
    // target would stop short of it: enough to make a low filter unstable.
    Coefficients distance;
    float smoothing = 0.0f;  // what a sample leaves of the distance
    bool highPass = false;   // one-pole sections only
    State left, right;
};

}  // namespace Zel::H3M
