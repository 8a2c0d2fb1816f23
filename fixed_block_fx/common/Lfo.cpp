/*
 * Computes LFO values from a phase in cycles, either free-running at a tabulated rate or locked to
 * the caller's note divisions. Both kinds read their shape through a table index that wraps. A
 * synced LFO keeps no phase of its own: `stepFade` moves its crossfade once a block, and
 * `readSyncedShape` then blends the old and the new division.
 */
#include "fixed_block_fx/common/Lfo.h"

#include <array>
#include <cmath>
#include <numbers>

#include "fixed_block_fx/common/LookupTable.h"

namespace Zel::FixedBlock {

namespace {

constexpr int shapeSteps = 1024;

[[gnu::init_priority(101)]] const std::array<float, shapeSteps> sineTable = [] {
    std::array<float, shapeSteps> table;
    for (int i = 0; i < shapeSteps; ++i) table[i] = float(std::sin(2.0 * std::numbers::pi * i / shapeSteps));
    return table;
}();

// Cycles per 32 samples, over twelve octaves from 0.1 Hz.
[[gnu::init_priority(101)]] const LookupTable lfoRateTable([](double x) {
    return 32.0 * 0.1 * std::exp2(12.0 * x) / sampleRate;
});

int shapeIndex(float phase) {
    // The mask wraps negative phases too: -0.25 gives -256, which becomes step 768.
    return saturateToInt(phase * shapeSteps) & (shapeSteps - 1);
}

}  // namespace

float lfoSine(float phase) {
    return sineTable[shapeIndex(phase)];
}

float lfoTriangle(float phase) {
    const int i = shapeIndex(phase);
    // The height runs from 0 up to 256, down to -256 and back, so the peak is 1024 / 1025, just
    // below 1.
    const int height = i <= 256 ? i : i <= 769 ? 513 - i : i - 1026;
    return float(4 * height) / 1025.0f;
}

float phaseOfDivision(const SyncBlock& syncBlock, int32_t division) {
    const float phase = division > 0 ? syncBlock.divisionPhase[division - 1] : 0.0f;
    return std::isfinite(phase) ? phase : 0.0f;
}

void SyncLfoState::snap(int32_t division) {
    currentDivision = nextDivision = requestedDivision = division;
    crossfade = 1.0f;
    fadeIdle = true;
}

void SyncLfoState::stepFade() {
    if (!fadeIdle) crossfade -= 0.01f;
    // The threshold lies above 0 so that rounding errors in the repeated subtraction can't add a
    // block to the fade.
    if (crossfade < 1e-5f) {
        currentDivision = nextDivision;
        crossfade = 1.0f;
        fadeIdle = true;
    }
    // This runs after the end of a fade is handled, so a request that waited starts its own fade
    // in the same call.
    if (fadeIdle && requestedDivision != currentDivision) {
        nextDivision = requestedDivision;
        fadeIdle = false;
    }
}

float readSyncedShape(const SyncBlock& syncBlock, const SyncLfoState& lfo, float phaseOffset) {
    const float current = lfo.shape(phaseOfDivision(syncBlock, lfo.currentDivision) + phaseOffset);
    if (lfo.fadeIdle) return current;
    const float next = lfo.shape(phaseOfDivision(syncBlock, lfo.nextDivision) + phaseOffset);
    return (1.0f - lfo.crossfade) * next + lfo.crossfade * current;
}

void FreeLfo::setRate(float fraction) {
    // The table holds cycles per 32 samples, hence the factor 1 / 32. Its top rate of 409.6 Hz
    // moves the phase by 0.594 cycles a block, so the single subtraction in `LfoState::next` is
    // enough to wrap it.
    const float sampleStep = lfoRateTable.interpolate(fraction * settings.rateRange) * 0.03125f;
    left.blockStep = right.blockStep = sampleStep * blockFrames;
}

void FreeLfo::reset() {
    left.shape = right.shape = settings.shape;
    left.phase = 0.0f;
    right.phase = settings.rightPhase;
}

}  // namespace Zel::FixedBlock
