/*
 * Walks one voice through the shared shape, segment by segment. remaining is the phase left until
 * the segment's end; nextSegment carries any overshoot into the following ones, and value and
 * slope describe the line in between. start picks the phase and the fade, and refresh takes up
 * changed settings in a running voice.
 */
#include "engine/modulation/ModulatorState.h"

#include <cmath>

#include "engine/core/Noise.h"
#include "engine/modulation/ModulatorParams.h"

namespace Zel::H3M {

float ModulatorState::start(ModulatorParams& newParams, bool firstNote) {
    params = &newParams;
    params->adoptShape();
    // Read after adoptShape, which may raise the count; otherwise the voice would take its own
    // start for a change.
    seenChanges = params->changeCount;
    const ModulatorShape& shape = params->shape();
    // Both draws come before enterSegment, which scales the value by the random depth.
    drawRate();
    drawDepth();

    double phase = 0.0;
    // A shape with a lead-in before its loop starts at its beginning, as do shapes triggered by
    // every note. The others join a shared clock, which a first note can reset for the notes that
    // follow.
    if (params->trigger != ModulatorParams::EveryNote && shape.loopStart == 0) {
        if (params->trigger == ModulatorParams::FirstNote && firstNote) params->freePhase = 0.0;
        const bool followsSong = params->trigger == ModulatorParams::Free && params->sync;
        phase = followsSong ? params->syncedPhase : params->freePhase;
    }
    if (params->randomStart > 0.0f) {
        float shift = whiteNoiseUnipolar() * params->randomStart;
        // Rounds down to whole steps: with 4 steps a shift of 0.6 becomes 0.5.
        if (params->stepped && shape.stepCount > 1)
            shift = std::floor(shape.stepCount * shift) / shape.stepCount;
        phase += shift;
        if (phase >= 1.0) phase -= 1.0;
    }
    segment = findSegment(shape, float(phase));
    remaining = shape.points[segment + 1].x - float(phase);
    enterSegment();

    const bool fades = params->delayTicks > 0.0f || params->fadeStep < 1.0f;
    levelStep = params->on && fades ? params->fadeStep : 0.0f;
    // Starts below zero by as much as the delay takes at fadeStep a tick: 100 ticks at 0.01 start
    // at -1.
    level = !params->on ? 0.0f : fades ? -params->delayTicks * params->fadeStep : 1.0f;
    return output();
}

void ModulatorState::release() {
    const ModulatorShape& shape = params->shape();
    if (shape.loopEnd >= shape.pointCount - 1) return;
    segment = shape.loopEnd;
    nextSegment();
}

void ModulatorState::refresh() {
    if (seenChanges == params->changeCount) return;
    seenChanges = params->changeCount;
    // Keeps the random factor already drawn, so a changed setting doesn't make the speed jump at
    // random.
    rate = float(params->tickIncrement) * randomRate;
    // Level and step both at 0 mark a voice as off. Switching on again goes straight to full
    // level, without delay or fade.
    if (!params->on)
        level = levelStep = 0.0f;
    else if (level == 0.0f && levelStep == 0.0f)
        level = 1.0f;
}

void ModulatorState::nextSegment() {
    const ModulatorShape& shape = params->shape();
    const auto* points = shape.points;
    // A loop without width would never use up any phase, so it holds its end.
    const float loopLength =
        shape.loopStart < shape.loopEnd ? points[shape.loopEnd].x - points[shape.loopStart].x : 0.0f;
    do {
        ++segment;
        if (segment == shape.loopEnd && loopLength > 0.0f) {
            segment = shape.loopStart;
            drawRate();
            drawDepth();
            // The overshoot is zero or negative and fmod keeps its sign, so whole passes drop out
            // and the rest stays: -2.3 in a loop of length 1 becomes -0.3.
            remaining = std::fmod(remaining,
                                  loopLength);  // a fast modulator may pass the loop several times in a tick
        } else if (segment >= shape.loopEnd) {
            hold();
            return;
        }
        // With the default shape, -0.3 plus 0.25 is still below zero, so the walk goes on; adding
        // 0.5 leaves 0.45 in the second segment. Segments without width are skipped the same way.
        remaining += points[segment + 1].x - points[segment].x;
    } while (remaining <= 0.0f);
    enterSegment();
}

// Stays at the end of the segment that was left. Asks again now and then, as the shape may have changed.
void ModulatorState::hold() {
    // Takes back the increment of nextSegment, and the limit covers a new shape with fewer points.
    segment = std::min(segment - 1, params->shape().pointCount - 2);
    value = params->shape().points[segment + 1].y * randomDepth;
    slope = 0.0f;
    remaining = rate * 100.0f;
}

void ModulatorState::enterSegment() {
    const ModulatorShape& shape = params->shape();
    value = shape.points[params->stepped ? segment : segment + 1].y * randomDepth;
    // Negative because remaining counts down to the segment's end, where value lies: in the
    // default shape's first segment 1 - 4 * 0.25 gives the starting value 0.
    slope = params->stepped ? 0.0f : -segmentSlope(shape, segment) * randomDepth;
}

void ModulatorState::drawRate() {
    // Drawn as a logarithm, so speeding up and slowing down by the same factor are equally likely.
    randomRate = params->randomRate > 0.0f ? std::exp(whiteNoise() * params->randomRate) : 1.0f;
    rate = float(params->tickIncrement) * randomRate;
}

void ModulatorState::drawDepth() {
    randomDepth = params->randomDepth > 0.0f ? 1.0f - whiteNoiseUnipolar() * params->randomDepth : 1.0f;
}

}  // namespace Zel::H3M
