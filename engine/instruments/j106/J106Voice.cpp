/*
 * Renders notes, up to four at a time, by giving each voice one SIMD lane of a common filter. Note
 * events set pitch, glide, envelopes and LFO delay. renderTogether then has each voice write its
 * oscillators, noise, cutoff and amplitude into its lane of shared.workBuffer, runs the filter
 * over the four lanes at once and adds the result to the output. Filter state is loaded before and
 * stored after this, so voices can be grouped differently in the next slice. The slice's LFO and
 * noise must be in SharedState beforehand.
 */
#include "engine/instruments/j106/J106Voice.h"

#include "engine/core/Noise.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/common/PolyBlep.h"
#include "engine/instruments/j106/J106Parameters.h"

namespace Zel::H3M::J106 {

namespace {

constexpr LfoPitchTable lfoPitchTable{1.0};
// 69 + 12 * log2(40 / 440), where key 69 is 440 Hz.
constexpr float keyOfLowestCutoff = 27.48682f;   // 40 Hz
constexpr float semitonesOfCutoff = 133.62851f;  // from 40 Hz to 90 kHz
constexpr float highestCutoffHz = 22000.0f;
constexpr float slowestSmoothing = 0.00990099f;  // the speed of the filter knobs while they rest

}  // namespace

// Notes

void Voice::noteOn(const H3NoteOn& newNote) {
    changeKey(newNote, newNote.overlaps);
    phases = broadcast(whiteNoiseUnipolar() * 0.8f * shared.settings.analogueness);
    // A quarter cycle ahead of the main phase. From a start of 0.8 this gives 1.05, which has to
    // be wrapped to 0.05.
    subPhases = PolyBlep<Float4>::wrapped(phases + 0.25f);
    filterState = {};
    // Sets the targets that the next two lines jump to; without the jump the note would open with
    // its filter settings still sliding from older values.
    updateControls();
    filterKnobs.jumpToTarget();
    drive = driveTarget;
    controlTick.restart();
    lastLeft = lastRight = 0.0f;
    startEnvelopes(false);
}

// Leaves hz, phases and filter state alone, so the oscillators run on unbroken. The envelopes
// continue from their present level, while LFO delay and fade start over.
void Voice::retrigger(const H3NoteOn& newNote) {
    velocity = float(newNote.velocity) / 127.0f;
    startGlide(newNote.key, true);
    startEnvelopes(true);
}

void Voice::changeKey(const H3NoteOn& newNote, bool isLegato) {
    velocity = float(newNote.velocity) / 127.0f;
    // At full analogueness the noise is scaled by 0.005 semitones, half a cent. This must precede
    // startGlide, which hands hz to the glide.
    hz = hzOfKey(float(newNote.key) + whiteNoise() * shared.settings.analogueness * 0.005f);
    shared.glideSource.key = newNote.key;
    startGlide(newNote.key, isLegato);
}

void Voice::startGlide(int32_t key, bool isLegato) {
    const VoiceSettings& settings = shared.settings;
    // A first note counts as legato only if it overlaps another; the other callers pass true.
    if (settings.glideMode == settings.GlideAll || (settings.glideMode == settings.GlideLegato && isLegato))
        glide.start(shared.glideSource, key, hz, int32_t(getSampleRate() * settings.glideSeconds));
    else
        glide.stop();
}

void Voice::startEnvelopes(bool fromCurrent) {
    for (int32_t number = 0; number < 2; ++number)
        envelopes[number].start(getSampleRate(), shared.settings.envelopes[number], fromCurrent);
    gateLevel = gateDecay = 1.0f;
    lfoDelay = lfoCountdown = shared.settings.lfoDelaySamples;
    // Must come before updateLfoRamp, which lifts the fade to 1 if there is no ramp. The other way
    // round, fade and step would both be 0 and the LFO would stay silent.
    lfoFade = 0.0f;
    updateLfoRamp();
}

void Voice::noteOff() {
    for (LinearEnvelope& envelope : envelopes) envelope.release();
    gateDecay = shared.settings.gateReleaseFactor;
}

void Voice::fastRelease() {
    for (LinearEnvelope& envelope : envelopes) envelope.releaseIn(int32_t(0.05f * getSampleRate()));
    gateDecay = shared.settings.gateReleaseFactor;
}

void Voice::updateLfoDelay() {
    // Moves a running countdown by the change in delay. With 1000 of 4800 samples left, a new
    // delay of 2400 gives -1400, and the fade begins at once.
    if (lfoCountdown > 0) lfoCountdown += shared.settings.lfoDelaySamples - lfoDelay;
    lfoDelay = shared.settings.lfoDelaySamples;
}

void Voice::updateLfoRamp() {
    const int32_t samples = shared.settings.lfoRampSamples;
    lfoFadeStep = samples > 0 ? 1.0f / float(samples) : 0.0f;
    if (samples == 0) lfoFade = 1.0f;
}

// Rendering

void Voice::updateControls() {
    filterKnobs.adaptSpeed(shared.settings.filterTargets);
    filterKnobs.aim(shared.settings.filterTargets);
    driveTarget = shared.settings.filterDrive;
    // The smoothing only ever approaches its target, so the last bit is closed here.
    if (std::abs(driveTarget - drive) < 1e-6f) drive = driveTarget;
}

inline float Voice::nextLfoFade() {
    if (lfoCountdown < 1) return lfoFade = std::min(lfoFade + lfoFadeStep, 1.0f);
    --lfoCountdown;
    return 0.0f;
}

inline float Voice::nextOscillatorSample(float cyclesPerSample, float pulseWidth) {
    const VoiceSettings& settings = shared.settings;
    // Half a cycle per sample is the highest frequency that the sample rate can carry.
    const Float4 increments = atMost(cyclesPerSample * settings.laneRatios, 0.5f);
    const PolyBlep main(increments), sub(0.5f * increments);
    Float4 mix{};
    // Waveforms at level 0 are skipped, but the phases below advance regardless, so one that is
    // switched on later falls in at the right place.
    if (settings.sawLevel != 0.0f) mix += settings.sawLevel * main.risingSaw(phases);
    if (settings.pulseLevel != 0.0f) mix += settings.pulseLevel * main.pulse(phases, broadcast(pulseWidth));
    if (settings.subLevel != 0.0f) mix -= settings.subLevel * sub.pulse(subPhases, broadcast(0.5f));
    phases = main.advance(phases);
    subPhases = sub.advance(subPhases);
    return sumOfLanes(mix * settings.laneGains);
}

// Fills one lane of the work buffer and leaves the others untouched. frames must not exceed
// longestSlice, the size of the buffers used here.
void Voice::renderFilterInput(size_t lane, int32_t frames) {
    const VoiceSettings& settings = shared.settings;
    float envelope[2][H3DrexSynth::longestSlice];
    for (int32_t number = 0; number < 2; ++number) envelopes[number].render(envelope[number], frames);

    const float inverseRate = shared.synth.getContext()->inverseSampleRate, smoothing = 1000.0f * inverseRate;
    const float increment = hz * settings.bendRatio * inverseRate;
    // Velocity scales the whole modulated cutoff: at velocity 0.5 and an amount of 0.5 the factor
    // is 0.75.
    const float cutoffScale = settings.filterVelocity * (velocity - 1.0f) + 1.0f;
    // Tracking is neutral an octave above the lowest cutoff, near key 39.5. At full amount, key 60
    // adds 20.5 / 133.6 = 0.15 to the cutoff position.
    const float trackedKey = float(note.key) - keyOfLowestCutoff - 12.0f + settings.bendSemitones;
    const float tracking = settings.filterKeyTrack / semitonesOfCutoff;
    for (int32_t i = 0; i < frames; ++i) {
        if (controlTick.next()) updateControls();
        // A released note that isn't sustained keeps the pitch its glide has reached.
        if (gate || sustained) glide.step();
        const float lfo = nextLfoFade() * shared.lfo[i], env1 = envelope[0][i], env2 = envelope[1][i];

        const float pwm = (lfo + 1.0f) * 0.5f * settings.pwmLfoDepth + settings.pwmManual +
                          env1 * settings.pwmEnv[0] + env2 * settings.pwmEnv[1];
        const float vibrato = lfoPitchTable.ratioAt(lfo * settings.lfoToPitch);
        // Maps a modulation of 0 to a square wave and 1 to a width of 0.97, short of the point
        // where the pulse would vanish.
        const float oscillators =
            nextOscillatorSample(vibrato * glide.getRatio() * increment, pwm * 0.47f + 0.5f);
        const float mix = flushTiny(oscillators + shared.noise[i] * settings.noiseLevel);

        const Float4 knobs = filterKnobs.next(smoothing);
        const float cutoff = knobs[0] + (trackedKey + glide.getSemitones()) * tracking +
                             env1 * settings.filterEnvAmount + lfo * settings.lfoToFilter +
                             settings.bendRaw * settings.bendToFilter;
        const float cutoffHz = std::min(cutoffType.toPlain(cutoff * cutoffScale), highestCutoffHz);
        // This step is 1 / 101 of 1000 / sample rate, a time constant of about 101 ms at any
        // sample rate.
        drive += (driveTarget - drive) * (slowestSmoothing * smoothing);

        FilterInput& input = shared.workBuffer[i];
        input.mix[lane] = mix;
        input.drive[lane] = drive;
        input.cutoff[lane] = cutoffHz * inverseRate;
        input.resonance[lane] = knobs[1];
        // The gate has no envelope buffer: its value 2 would index past the two that exist.
        input.amplitude[lane] =
            settings.vcaMode == settings.VcaGate ? gateLevel : envelope[settings.vcaMode][i];
        // The tiny addend keeps a decaying level out of the slow denormal range. At a held level
        // of 1 it is lost in rounding.
        gateLevel = (gateLevel + 1e-24f) * gateDecay;
    }
}

// Full velocity gives 0.25. At velocity 0.5 and full sensitivity it is 0.125.
float Voice::getVolume() const {
    return ((velocity - 1.0f) * shared.settings.vcaVelocity + 1.0f) * 0.25f;
}

// The arguments are those of the last frame.
void Voice::endSlice(float output, float amplitude) {
    lastLeft = lastRight = output;
    // The extra 1 ranks a held note above a released one of the same amplitude.
    level = amplitude + (gate ? 1.0f : 0.0f);
    glide.updateSource(shared.glideSource, note.key, hz);
    const int32_t vcaMode = shared.settings.vcaMode;
    finished = vcaMode == VoiceSettings::VcaGate ? gateLevel < 1e-6f : envelopes[vcaMode].isFinished();
}

// Needs one to four voices that share the same SharedState, since the settings and buffer are
// taken from the first. Output is added to left and right, not written over them.
void Voice::renderTogether(std::span<Voice* const> voices, float* __restrict left, float* __restrict right,
                           int32_t frames) {
    const SharedState& shared = voices.front()->shared;
    J106VoiceFilter filters(shared.settings.saturationKnee);
    Float4 volumes{};
    for (size_t lane = 0; lane < voices.size(); ++lane) {
        voices[lane]->renderFilterInput(lane, frames);
        filters.load(lane, voices[lane]->filterState);
        volumes[lane] = voices[lane]->getVolume();
    }

    // The unused lanes filter what other voices have left in the buffer, and aren't heard.
    Float4 outputs{}, amplitudes{};
    for (int32_t i = 0; i < frames; ++i) {
        const FilterInput& input = shared.workBuffer[i];
        const Float4 filtered = filters.process(input.mix * input.drive, input.cutoff, input.resonance);
        amplitudes = input.amplitude;
        // Dividing by the drive undoes the gain ahead of the filter, so drive changes the
        // saturation more than the loudness; it must not be 0.
        outputs = filtered / input.drive * amplitudes * volumes;
        for (size_t lane = 0; lane < voices.size(); ++lane) {
            left[i] += outputs[lane];
            right[i] += outputs[lane];
        }
    }

    for (size_t lane = 0; lane < voices.size(); ++lane) {
        filters.store(lane, voices[lane]->filterState);
        voices[lane]->endSlice(outputs[lane], amplitudes[lane]);
    }
}

bool Voice::render(float* left, float* right, int32_t frames) {
    renderTogether(std::array{this}, left, right, frames);
    return !finished;
}

}  // namespace Zel::H3M::J106
