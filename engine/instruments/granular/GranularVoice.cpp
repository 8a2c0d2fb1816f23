/*
 * Plays one note: grains and noise are mixed, combined with a feedback oscillator, filtered and
 * shaped by the amplitude envelope. Modulation, smoothing, filter settings and glide advance only
 * at control ticks, and render cuts its work into chunks that end at them. noteOn sets up
 * everything the first chunk needs, including a complete first tick. Bend, glide source and
 * parameter values come from the state shared by all voices.
 */
#include "engine/instruments/granular/GranularVoice.h"

#include "engine/instruments/common/Pitch.h"

namespace Zel::H3M::Granular {

void FeedbackOscillator::start(float sampleRate) {
    const float ratio = sampleRate / 44100.0f;
    // Makes the smoothing of the feedback depend on the sample rate: 0.75 at 44100 Hz and 0.5625
    // at twice that.
    feedbackCoefficient = 0.75f * (0.75f * (4.0f / (ratio + 1.0f) - 2.0f / ratio) + 1.0f / ratio);
    feedbackCoefficient = std::max(feedbackCoefficient, 0.0f);  // the formula fails below 9 kHz
    phase = output = feedback = 0.0f;
}

void FeedbackOscillator::setShape(float newShape) {
    shape = newShape;
    // Feedback is strongest at both ends of the shape and absent at 0.5, where a plain sine
    // remains.
    depth = std::abs(shape - 0.5f) * 2.0f;
}

inline float FeedbackOscillator::next(float cyclesPerSample) {
    phase += cyclesPerSample;
    if (phase >= 1.0f) phase -= float(int32_t(phase));
    // Runs from the last output at shape 0 to its square at shape 1. It stays within -1 and 1, so
    // the offset of 16 below is ample for the truncation to act as a floor.
    const float shaped = output + shape * output * (output - 1.0f);
    feedback = shaped + (feedback - shaped) * feedbackCoefficient;
    const float modulated = (phase + 16.0f) + depth * feedback;  // kept positive
    const float x = 2.0f * (modulated - float(int32_t(modulated))) - 1.0f, square = x * x;
    // A polynomial close to a sine, zero at x = -1, 0 and 1. The factor brings its peaks to 1.
    return output = 3.0462263f * (x + 0.5f * x * square * (square - 3.0f));
}

// Notes

// The modulation starts before the grains, so that the first of them has this note's values.
void Voice::noteOn(const H3NoteOn& newNote) {
    // Sets the key and frequency that startGlide reads.
    changeKey(newNote);
    const int32_t glideMode = shared.step(GlideMode);
    startGlide(glideMode == AlwaysGlide || (glideMode == LegatoGlide && newNote.overlaps));
    oscillator.start(shared.context->sampleRate);
    noise.reset();
    filter.clear();
    lastLeft = lastRight = 0.0f;
    modulation.start();
    // Jumps to the targets, so that nothing slides over from the voice's previous note. finishTick
    // then tunes the filter with these values.
    smoothed = smoothingTargets();
    finishTick();
    scheduler.start(grainOrigin());
}

void Voice::returnToNote(const H3NoteOn& heldNote) {
    changeKey(heldNote);
    // The key returned to is still held, so legato mode glides here without asking for an overlap.
    startGlide(shared.step(GlideMode) != NoGlide);
}

void Voice::changeKey(const H3NoteOn& newNote) {
    shared.glideSource.key = newNote.key;
    hz = hzOfKey(newNote.key);
    modulation.setNote(newNote.key, newNote.velocity);
}

// Towards the key of changeKey.
void Voice::startGlide(bool glides) {
    if (!glides) return portamento.stop();
    // The square gives finer control of short times: 0 gives 0.05 s, 0.5 about 1.29 s and 1 gives
    // 5 s.
    const float time = shared.value(GlideTime), seconds = (0.01f + 0.99f * time * time) * 5.0f;
    // The duration is counted in ticks, as the glide moves once in each.
    portamento.start(shared.glideSource, shared.glideSource.key, hz,
                     int32_t(seconds * shared.context->sampleRate / tickSamples));
}

void Voice::fastRelease() {
    modulation.ampEnvelope().releaseEnvelope(int32_t(0.05f * shared.context->sampleRate),
                                             RisingCurve::bent(0.0f));
}

// Control ticks

Voice::Smoothed Voice::smoothingTargets() const {
    // The cutoff is converted first and so is smoothed in Hz.
    return {cutoffType.toPlain(modulation.valueOf(FilterCutoff)), modulation.valueOf(FilterResonance),
            modulation.valueOf(FilterMode), modulation.valueOf(GrainPosition), modulation.valueOf(VaLevel)};
}

void Voice::smooth() {
    const auto approach = [](float& value, float target, float share) {
        value += (target - value) * share;
        // Snaps to the target once the rest is negligible, since the steps alone would only creep
        // closer.
        if (std::abs(target - value) < 1e-6f) value = target;
    };
    const Smoothed targets = smoothingTargets();
    const float share = 1000.0f * shared.context->inverseSampleRate;
    approach(smoothed.cutoffHz, targets.cutoffHz, share);
    approach(smoothed.resonance, targets.resonance, share);
    approach(smoothed.filterMode, targets.filterMode, share);
    // Lag slows the position alone, down to a twentieth of the normal speed at 1.
    approach(smoothed.position, targets.position, share * (1.0f - 0.95f * shared.value(GrainLag)));
    approach(smoothed.oscillatorLevel, targets.oscillatorLevel, share);
}

void Voice::finishTick() {
    noise.setColour(shared.step(NoiseColor));
    oscillator.setShape(modulation.valueOf(VaShape));
    filter.tune(smoothed.cutoffHz * shared.context->inverseSampleRate, smoothed.resonance);
    filter.setMode(smoothed.filterMode);
    // A glide stands still once the gate is closed.
    if (gate) portamento.step();
    tickCountdown = tickSamples;
}

// Rendering

GrainScheduler::Origin Voice::grainOrigin() const {
    return {modulation, note.key, portamento.getRatio() * shared.bendFactor, smoothed.position};
}

bool Voice::render(float* left, float* right, int32_t frames) {
    for (int32_t done = 0; done < frames && !modulation.ampEnvelope().isFinished();) {
        // The countdown carries over between calls, so ticks keep their spacing whatever the block
        // size.
        if (tickCountdown == 0) {
            modulation.tick();
            smooth();
            finishTick();
        }
        const int32_t length = std::min(tickCountdown, frames - done);
        renderChunk(left + done, right + done, length);
        tickCountdown -= length;
        done += length;
    }
    portamento.updateSource(shared.glideSource, note.key, hz);
    return !modulation.ampEnvelope().isFinished();
}

// Up to the next tick.
void Voice::renderChunk(float* __restrict left, float* __restrict right, int32_t frames) {
    // Chunks never exceed tickSamples, the size of these buffers. The sources start at zero
    // because the noise may be skipped.
    float envelope[tickSamples], sourceLeft[tickSamples] = {}, sourceRight[tickSamples] = {};
    modulation.ampEnvelope().renderEnvelope(envelope, frames);
    if (const float noiseLevel = shared.value(NoiseLevel); noiseLevel > 0.0f) {
        noise.render(sourceLeft, frames);
        // One noise signal serves both channels.
        for (int32_t i = 0; i < frames; ++i) sourceRight[i] = sourceLeft[i] *= noiseLevel;
    }
    const GrainScheduler::Origin origin = grainOrigin();
    scheduler.renderGrains(origin, sourceLeft, sourceRight, frames);

    // Oscillator and filter both wait for their own last sample, so they share a loop.
    const float increment = shared.vaPitchFactor * hz * origin.pitchRatio * shared.context->inverseSampleRate;
    const bool multiplies = shared.isOn(VaOperation);
    Float4 output{};
    for (int32_t i = 0; i < frames; ++i) {
        // At level 0 the tone is 0, which leaves the source alone when adding but silences it when
        // multiplying.
        const float tone = oscillator.next(increment) * smoothed.oscillatorLevel;
        const Float4 source{sourceLeft[i], sourceRight[i]};
        output = filter.process(multiplies ? source * tone : source + tone) * envelope[i];
        // Added to what the buffers hold, since voices share them.
        left[i] += output[0];
        right[i] += output[1];
    }
    lastLeft = output[0];
    lastRight = output[1];
}

}  // namespace Zel::H3M::Granular
