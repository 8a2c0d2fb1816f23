#pragma once

namespace Zel::H3M {

// A triangle, -1 to 1, whose lower corner is at the start of the cycle and whose upper one can lie anywhere
// in it. Its corners are band-limited against aliasing (polyBLAMP), which adds one sample of latency.
class BlampSkewTriangle {
public:
    void start(float startPhase) {
        phase = startPhase;
        pending = 0.0f;
        rising = startPhase <= 0.5f;
    }

    // increment: 1e-6 to 0.25 cycles per sample; corner: 2 to 1 - 2 increments.
    float tick(float increment, float corner) {
        const float bend = (1.0f / corner + 1.0f / (1.0f - corner)) * increment;  // change of slope
        float now = pending;
        pending = 0.0f;
        phase += increment;
        if (rising != (phase < corner)) {
            const float since = (phase - corner) / increment;
            if (since >= -1.0f && since <= 1.0f) {
                now -= residual((1.0f - since) * 0.5f) * bend;
                pending = -residual(since * 0.5f) * bend;
            }
            rising = phase < corner;
        }
        if (phase >= 1.0f) {
            phase -= 1.0f;
            const float since = phase / increment;
            now += residual((1.0f - since) * 0.5f) * bend;
            pending += residual(since * 0.5f) * bend;
            rising = true;
        }
        pending += rising ? phase / corner : 1.0f - (phase - corner) / (1.0f - corner);
        return 2.0f * now - 1.0f;
    }

private:
    static float residual(float t) { return 0.1875f - t + 1.5f * t * t - t * t * t * t; }

    float phase = 0.0f;
    float pending = 0.0f;  // correction carried to the next sample
    bool rising = true;
};

// The same with its upper corner in the middle.
class BlampTriangle {
public:
    void start(float startPhase) { triangle.start(startPhase); }
    float tick(float increment) { return triangle.tick(increment, 0.5f); }

private:
    BlampSkewTriangle triangle;
};

}  // namespace Zel::H3M
