#pragma once

#include "engine/instruments/classic/mini/MiniSettings.h"

namespace Zel::H3M {

// The three PolyBLEP oscillators of a voice, side by side in a SIMD vector whose fourth lane stays silent,
// and the slow drift of their pitches. Audio thread.
class MiniCloneOscillators {
public:
    void start(float analog);
    // Once a control period: applies the shapes and moves the drift on.
    void update(const Mini::Settings& settings);
    Float4 getDriftRatios() const { return driftRatios; }

    // increment: cycles per sample, above 0 and up to 0.5.
    Float4 next(Float4 increment) {
        const Float4 inverse = 1.0f / increment;
        const Float4 atWrap = edgeAt(phase, inverse), step = atWrap * magnitude(atWrap);
        Float4 wave = rampWeights * (2.0f * phase - 1.0f - step);
        if (hasPulse) {
            const Float4 atFall = edgeAt(wrapped(phase - widths + 1.0f), inverse);
            const Float4 naive = phase < widths ? broadcast(1.0f) : broadcast(-1.0f);
            wave += pulseWeights * (naive + step - atFall * magnitude(atFall));
        }
        if (hasTriangle) {
            const Float4 top = magnitude(atWrap), bottom = magnitude(edgeAt(wrapped(phase + 0.5f), inverse));
            const Float4 triangle = 4.0f * magnitude(phase - 0.5f) - 1.0f +
                                    (4.0f / 3.0f) * increment * (bottom * bottom * bottom - top * top * top);
            const Float4 bulge =
                (phase < 0.5f ? broadcast(0.3f) : broadcast(-0.2f)) * (triangle * triangle - 1.0f);
            wave += triangleWeights * triangle + bulgeWeights * bulge;
        }
        phase = wrapped(phase + increment);
        return wave;
    }

private:
    static Float4 wrapped(Float4 phases) { return phases >= 1.0f ? phases - 1.0f : phases; }
    static Float4 magnitude(Float4 lanes) { return lanes < 0.0f ? -lanes : lanes; }
    // Rises to 1 in the sample before phase 0, and from -1 in the sample after it; otherwise 0.
    static Float4 edgeAt(Float4 phases, Float4 inverseIncrement) {
        return atMost(phases * inverseIncrement - 1.0f, 0.0f) +
               atLeast((phases - 1.0f) * inverseIncrement + 1.0f, 0.0f);
    }

    void selectWaveform(int32_t lane, Mini::Shape shape);
    void drift(float inverseRate, float analog);

    Float4 phase{};
    Float4 phaseOffsets{};  // that the present shapes have added
    Float4 widths = broadcast(0.5f);
    Float4 widthOffsets{};
    // Each shape is a sum of these waves. The bulge turns the triangle into the fat one.
    Float4 rampWeights{}, pulseWeights{}, triangleWeights{}, bulgeWeights{};
    bool hasPulse = false, hasTriangle = false;

    Float4 driftPositions = broadcast(0.5f);  // 0 to 1
    Float4 driftVelocities{};
    Float4 driftRatios = broadcast(1.0f);
};

}  // namespace Zel::H3M
