/*
 * Computes a train of windowed sine grains one sample at a time, with one sample of latency.
 * `tick` moves the note, grain and formant phases and has `Grain::value` turn them into a level.
 * Where a grain ends, it evaluates both sides of the cut and spreads the step over the sample
 * already held in `pending` and the new one. `update` only sets smoother targets, so `start` has
 * to come first to give it the sample rate.
 */
#include "engine/blocks/oscillators/models/FormantModel.h"

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

// One point of a grain: phases in the note's period, in the grain and in its sine.
struct FormantModel::Grain {
    float notePhase, grainPhase, formantPhase;

    float value(const Colour& colour) const {
        float window = (sineAt(0.5f * grainPhase + 0.25f) + 1.0f) * 0.5f;  // from 1 to 0
        float start, floor;
        // Below a third the sine starts at or after its peak and the grain falls to -1. In the
        // middle third `floor` cancels the starting sine, so a grain begins and ends at the same
        // level.
        if (colour.carrier < 0.333f) {
            start = 1.5f * colour.carrier + 0.25f;
            floor = 1.0f;
        } else {
            start = 0.7495f - 0.75f * (colour.carrier - 0.33f);
            floor = colour.carrier < 0.666f ? -sineAt(start) : 0.001f;
        }
        const float sine = sineAt(start + formantPhase);

        // Both branches meet at 0.5 in a cosine over the note's period.
        float periodShape;
        if (colour.period < 0.5f) {
            if (notePhase >= 0.5f) window *= 2.0f * colour.period;
            periodShape = 2.0f * colour.period * (sineAt(notePhase + 0.25f) - 1.0f) + 1.0f;
        } else {
            periodShape = sineAt(0.5f * colour.period + notePhase);
        }
        return (periodShape * colour.depth + (1.0f - colour.depth)) * ((sine + floor) * window - floor);
    }
};

void FormantModel::start(float newSampleRate, float startPhase) {
    sampleRate = newSampleRate;
    parameterSmoothing = onePoleCoefficient(20.0f / sampleRate);
    dc.setFrequency(10.0f / sampleRate);
    dc.clear();
    notePhase = grainPhase = formantPhase = startPhase;
    formantIncrement = pending = 0.0f;
    previous.carrier = previous.depth = 0.0f;
    first = true;
}

void FormantModel::update(const ModelSettings& settings) {
    ratio.set(semitoneRatio(96.0f * settings.p1));
    // A fixed formant sits where a 100 Hz note would put it: with p1 at 0.125 the ratio is 2 and
    // the formant 200 Hz.
    fixedIncrement.set(ratio.getTarget() * 100.0f / sampleRate);
    const float sweepRate = 200.0f * settings.p2 * settings.p2 + 1.0f;
    sweep = settings.p2 > 0.0f ? 1.0f - onePoleCoefficient(sweepRate / sampleRate) : 1.0f;
    tracking.set(settings.p3);
    period.set(settings.p4);
    carrier.set(settings.p5);
    depth.set(settings.p6);
    if (settings.noteStart) {
        for (BlockSmoother* smoother : {&ratio, &fixedIncrement, &tracking, &period, &carrier, &depth})
            smoother->snap();
    }
}

float FormantModel::tick(float frequency, float&, float&) {
    for (BlockSmoother* smoother : {&ratio, &fixedIncrement, &tracking, &period, &carrier, &depth}) {
        smoother->approach(parameterSmoothing);
    }
    const Colour colour{period.get(), carrier.get(), depth.get()};
    const float increment = frequency / sampleRate;
    const float noteIncrement = std::min(increment, 0.125f);
    const float newFormant = std::min(
        tracking.get() * increment * ratio.get() + (1.0f - tracking.get()) * fixedIncrement.get(), 0.25f);
    // The sweep multiplies up within a grain; the next grain starts again from `newFormant`.
    formantIncrement *= sweep;
    notePhase += noteIncrement;
    grainPhase += 2.0f * noteIncrement;
    if (first) formantIncrement = newFormant;
    first = false;

    float out = pending;
    float correction = 0.0f;
    if (grainPhase >= 1.0f) {  // the next grain; where it cuts the last one off, the step is band-limited
        formantIncrement = newFormant;
        grainPhase -= 1.0f;
        // How long ago the cut fell, in samples: with a note increment of 0.01 and a grain phase
        // of 0.005 after the wrap, it is 0.25. The colour is then taken three quarters of the way
        // from the previous one.
        const float since = std::min(grainPhase / std::max(2.0f * noteIncrement, lowestIncrement), 1.0f);
        const float before = 1.0f - since;
        const bool newPeriod = notePhase >= 1.0f;
        const Colour atCut{since * previous.period + before * colour.period,
                           since * previous.carrier + before * colour.carrier,
                           since * previous.depth + before * colour.depth};
        const float last =
            Grain{newPeriod ? 1.0f : 0.5f, 1.0f, formantPhase + before * newFormant}.value(atCut);
        const float next = Grain{newPeriod ? 0.0f : 0.5f, 0.0f, 0.0f}.value(colour);
        const float step = next - last;
        // For 0.25 the sample before the cut gains 0.031 of the step and the one after it loses
        // 0.281.
        out += 0.5f * since * since * step;
        correction = -0.5f * before * before * step;
        formantPhase = since * formantIncrement;
        // Where both phases wrap together, the note's is derived from the grain's, so rounding
        // can't part them.
        if (notePhase > 1.0f) notePhase = 0.5f * grainPhase;
    } else {
        formantPhase += formantIncrement;
        if (formantPhase >= 1.0f) formantPhase -= 1.0f;
    }
    if (notePhase >= 1.0f) notePhase -= 1.0f;
    pending = correction + Grain{notePhase, grainPhase, formantPhase}.value(colour);
    previous = colour;
    return dc.process(out) * 0.5f;
}

}  // namespace Zel::H3M
