#pragma once

#include <algorithm>
#include <cmath>

#include "engine/blocks/oscillators/BlepRing.h"

namespace Zel::H3M {

// The oscillators of AnaloguePoly. Each writes its edges as band-limited impulses and integrates them with a
// leak. Frequencies are in cycles per sample and above 0. A shape of -1 is a triangle or noise, 0 a saw, 1 a
// square, 1.99 a narrow pulse. Audio thread.

// The phase and the edges of a wave between a falling saw and a pulse.
struct SawPulseEdges {
    void setShape(float shape) {
        blend = std::max(-shape, 0.0f);
        sawWeight = std::clamp(1.0f - shape, 0.0f, 1.0f);
        pulseWidth = 0.5f * std::max(shape, 1.0f);
    }
    float naiveValue(bool pulseIsHigh) const {
        return (1.0f - sawWeight) * (pulseIsHigh ? 0.5f : -0.5f) + (0.5f - phase) * sawWeight;
    }

    // Both follow each move of the phase. The first returns whether a cycle has ended.
    bool wrap(float frequency) {
        if (phase < 1.0f) return false;
        if (isHigh)
            ring.addClampedStep((phase - pulseWidth) / frequency,
                                sawWeight - 1.0f);  // it fell in the same sample
        phase -= 1.0f;
        ring.addClampedStep(phase / frequency, 1.0f);
        isHigh = true;
        return true;
    }
    void crossPulseWidth(float frequency) {
        if ((phase >= pulseWidth) != isHigh) return;
        ring.addClampedStep((phase - pulseWidth) / frequency, isHigh ? sawWeight - 1.0f : 1.0f - sawWeight);
        isHigh = !isHigh;
    }
    float nextSlope(float frequency) { return ring.read() - frequency * sawWeight; }

    BlepRing ring;
    float phase = 0.0f;
    float blend = 0.0f;  // of the triangle or the noise
    float sawWeight = 1.0f;
    float pulseWidth = 0.5f;
    bool isHigh = false;
};

// Oscillator 1 and the sub-oscillator. The triangle is the integral of a square.
class AnaloguePolyOscillator {
public:
    static constexpr float noWrap = -1.0f;

    void setShape(float shape) { edges.setShape(shape); }

    // wrapTime: when in this sample a cycle ended, from 0 to 1, or noWrap.
    float render(float frequency, float& wrapTime) {
        wrapTime = noWrap;
        edges.phase += frequency;
        if (edges.wrap(frequency)) {
            wrapTime = 1.0f - edges.phase / frequency;
            squareRing.addStep(edges.phase / frequency, 6.0f);
            isInFirstHalf = true;
        }
        edges.crossPulseWidth(frequency);
        if (isInFirstHalf && edges.phase >= 0.5f) {
            squareRing.addStep((edges.phase - 0.5f) / frequency, -6.0f);
            isInFirstHalf = false;
        }
        square += squareRing.read() - frequency * square;
        return output += edges.nextSlope(frequency) * (1.0f - edges.blend) -
                         edges.blend * square * frequency - 0.1f * frequency * output;
    }

    // For a wave that nobody hears: moves only its phase. settle comes before the next call of render.
    void skip(float cycles) {
        edges.phase += cycles;
        edges.phase -= std::floor(edges.phase);
    }
    void settle() {
        constexpr float edge = 3.735f, peak = 0.735f;  // of a settled triangle, and the square that makes it
        edges.ring.clear();
        squareRing.clear();
        edges.isHigh = edges.phase < edges.pulseWidth;
        isInFirstHalf = edges.phase < 0.5f;
        const float sign = isInFirstHalf ? 1.0f : -1.0f;
        const float decayed = edge * std::exp(isInFirstHalf ? -edges.phase : 0.5f - edges.phase);
        square = sign * decayed;
        const float triangle = sign * (peak - edge + decayed);
        output = edges.naiveValue(edges.isHigh) * (1.0f - edges.blend) + triangle * edges.blend;
    }

private:
    SawPulseEdges edges;
    BlepRing squareRing;
    bool isInFirstHalf = false;
    float square = -2.24575f;  // this and the next: as at the start of a settled triangle
    float output = 0.681337f;
};

// Five of them with one shape; the first is the sync master.
class AnaloguePolyQuadOscillator {
public:
    static constexpr int32_t copyCount = 5;

    // With a count of 1 it is the plain oscillator.
    void setShape(float shape, int32_t count) {
        for (int32_t i = 0; i < count; ++i) copies[i].setShape(shape);
    }
    float render(const float* frequencies, int32_t count, float& wrapTime) {
        float sum = copies[0].render(frequencies[0], wrapTime), unused = 0.0f;
        for (int32_t i = 1; i < count; ++i) sum += copies[i].render(frequencies[i], unused);
        return sum;
    }

private:
    AnaloguePolyOscillator copies[copyCount];
};

// Oscillator 2, with hard sync, and interpolated sample-and-hold noise in place of the triangle.
class AnaloguePolySyncOscillator {
public:
    AnaloguePolySyncOscillator() { edges.isHigh = true; }

    void setShape(float shape) { edges.setShape(shape); }
    void setPhase(float phase) {
        edges.phase = phase;
        wave = edges.naiveValue(phase < edges.pulseWidth);
    }
    void setHoldRate(float perSample) { holdRate = std::min(perSample, 1.0f); }

    // A synced oscillator keeps clear of its master's frequency, where sync would hardly be heard.
    static float clearOfMaster(float frequency, float master) {
        if (frequency <= 0.988f * master || frequency >= 1.096824f * master) return frequency;
        return master * (frequency < master ? 0.988f : 1.096824f);
    }

    // syncTime: the master's wrapTime.
    float render(float frequency, float noise, float syncTime) {
        if (syncTime > AnaloguePolyOscillator::noWrap) {
            advance(frequency, syncTime);
            edges.ring.addClampedStep(1.0f - syncTime, 0.5f - edges.naiveValue(edges.isHigh));
            edges.isHigh = true;
            edges.phase = 0.0f;
            advance(frequency, 1.0f - syncTime);
        } else {
            advance(frequency, 1.0f);
        }
        wave += edges.nextSlope(frequency) - 0.1f * frequency * wave;

        holdPhase += holdRate;
        if (holdPhase >= 1.0f) {
            holdPhase -= 1.0f;
            previousHeld = held;
            held = noise;
        }
        return wave + edges.blend * (previousHeld + (held - previousHeld) * holdPhase - wave);
    }

private:
    void advance(float frequency, float samples) {
        edges.phase += frequency * samples;
        edges.wrap(frequency);
        edges.crossPulseWidth(frequency);
    }

    SawPulseEdges edges;
    float wave = 0.5f;
    float holdPhase = 1.0f;
    float holdRate = 0.0f;
    float previousHeld = 0.0f, held = 0.0f;
};

}  // namespace Zel::H3M
