/*
 * Produces a delay, attack, decay, sustain and release envelope from curved segments. Each stage
 * counts its samples down and maps its phase from 0 to 1 onto a start and an end level;
 * advanceStage then picks the next one from mode and gate. startEnvelope comes first, and
 * renderEnvelope may cross several stages in one call.
 */
#include "engine/instruments/obsynth/CurveEnvelope.h"

#include <algorithm>

namespace Zel::H3M::OBSynth {

namespace {
// Caps lengths before the conversion to int32_t, which they could otherwise overflow. Sustain also
// runs for this long and is begun anew when it ends.
constexpr int32_t longestStage = 1000000000;  // samples
}

void CurveEnvelope::startEnvelope(int32_t newModel, const Settings& settings, float sampleRate) {
    model = newModel;
    updateEnvelope(settings, sampleRate);
    gate = true;
    finished = false;
    beginCycle();
}

void CurveEnvelope::updateEnvelope(const Settings& settings, float sampleRate) {
    const auto samplesOf = [&](float seconds) {
        return int32_t(std::min(seconds * settings.timeScale * sampleRate, float(longestStage)));
    };
    const int32_t oldLength = lengths[stage];
    lengths[Delay] = samplesOf(settings.delay);
    lengths[Attack] = samplesOf(settings.attack);
    lengths[Decay] = samplesOf(settings.decay);
    lengths[Release] = samplesOf(settings.release);
    sustain = settings.sustain;
    mode = settings.mode;
    if (lengths[stage] != oldLength) {
        // A changed length keeps the phase and stretches what is left. With 400 of 1000 samples to
        // go, a new length of 1500 leaves 900, which cover the remaining 0.4.
        remaining = std::max(remaining + (lengths[stage] - oldLength), 1);
        increment = (1.0f - phase) / float(remaining);
    }
    // Only these two stages depend on sustain. Refitting a release halfway would take its present
    // level as the start and make the output jump.
    if (stage == Decay || stage == Sustain) fitCurveToStage();
}

// An envelope that sustains was an ADSR until its mode changed, and would never end by itself.
void CurveEnvelope::keyUp() {
    gate = false;
    if (mode != OneShot || stage == Sustain) beginStage(Release, lengths[Release]);
}

void CurveEnvelope::releaseEnvelope(int32_t samples) {
    gate = false;
    beginStage(Release, samples);
}

void CurveEnvelope::beginCycle() {
    lastOutput = 0.0f;
    const Stage first = lengths[Delay] > 0 ? Delay : Attack;
    beginStage(first, lengths[first]);
}

void CurveEnvelope::beginStage(Stage next, int32_t samples) {
    stage = next;
    remaining = samples;
    phase = 0.0f;
    // With no samples the step is 0, so the phase reads as 1 and the stage yields a single sample
    // at its end level.
    increment = samples > 0 ? 1.0f / float(samples) : 0.0f;
    fitCurveToStage();
}

void CurveEnvelope::fitCurveToStage() {
    // Indexed by Stage. Release starts from the last output, so letting go in mid-attack causes no
    // jump.
    const float starts[] = {0.0f, 0.0f, 1.0f, sustain, lastOutput};
    const float ends[] = {0.0f, 1.0f, sustain, sustain, 0.0f};
    offset = starts[stage];
    scale = ends[stage] - offset;
}

void CurveEnvelope::advanceStage() {
    if (stage == Delay)
        beginStage(Attack, lengths[Attack]);
    else if (stage == Attack)
        beginStage(Decay, lengths[Decay]);
    else if (stage == Sustain || (stage == Decay && mode == Adsr && gate))
        beginStage(Sustain, longestStage);
    else if (stage == Decay)
        beginStage(Release, lengths[Release]);
    else if (mode == Loop && gate)
        beginCycle();
    else
        finished = true;
}

void CurveEnvelope::renderEnvelope(float* __restrict out, int32_t count) {
    while (count > 0 && !finished) {
        // A stage gives one sample more than its length, as both ends are included: a length of 4
        // runs through 0, 0.25, 0.5, 0.75 and 1.
        const int32_t length = std::min(remaining + 1, count);
        const bool isParabola = model == Parabola;
        for (int32_t i = 0; i < length; ++i) {
            const float x = 1.0f - float(remaining - i) * increment;
            // Halfway, the parabola has covered 0.75 of the distance and the S-curve 0.5; both
            // level out at the end.
            out[i] = (isParabola ? x * (2.0f - x) : x * x * (3.0f - 2.0f * x)) * scale + offset;
        }
        remaining -= length;
        phase = 1.0f - float(remaining + 1) * increment;
        lastOutput = out[length - 1];
        out += length;
        count -= length;
        if (remaining < 0) advanceStage();
    }
    // Fills whatever is left after the envelope has finished with silence.
    std::fill_n(out, count, 0.0f);
}

}  // namespace Zel::H3M::OBSynth
