// What a voice does for each sample.
#include "engine/blocks/maths/WideSimd.h"
#include "engine/instruments/obsynth/Calibration.h"
#include "engine/instruments/obsynth/OBSynthParameters.h"
#include "engine/instruments/obsynth/OBSynthVoice.h"

namespace Zel::H3M::OBSynth {

namespace {

constexpr float keyOfLowestCutoff = 27.48682f;   // 40 Hz
constexpr float semitonesOfCutoff = 107.58942f;  // from 40 Hz to 20 kHz
constexpr float widestPulse = 0.95f;

// Close to equal power: 0.6875 in the centre. share: 1 when the voice is all on this side.
Float4 panGain(Float4 share) {
    // share must lie within 0 to 1, which the clamp of the pan sees to. In the centre the power is
    // 2 * 0.6875 * 0.6875 = 0.945, a quarter of a decibel below one side alone.
    return 0.5f * share * (3.0f - share * share);
}

}  // namespace

// What stays the same throughout a slice.
struct Voice::SliceValues {
    float smoothing;  // share per sample, for a time constant of 1 ms
    Float4 pitches;
    Float4 waves;             // the row of shapes and pulse widths, before its modulation
    Float4 plainPulseWidths;  // by Lane: while the shape has no pulse in it
    Float4 filterScale;       // of the smoothed knobs, which it turns into the filter's row
    Float4 filterOffset;
    float cutoffPerSemitone;
    float env2Amount;
};

Voice::SliceValues Voice::prepareSlice() const {
    SliceValues slice{};
    slice.smoothing = 1000.0f * settings.secondsPerSample;
    slice.pitches = velocityPitches + calibration(Calibration::pitch) * settings.calibration.pitch;
    const float widthError = calibration(Calibration::pulseWidth) * settings.calibration.pulseWidth;
    slice.plainPulseWidths = broadcast(0.5f);
    for (int32_t osc = 0; osc < 2; ++osc) {
        const float width = settings.pulseWidths[osc];
        // Below the pulse range the width is a plain half, because the triangle is the integral of
        // the pulse and needs a symmetric one.
        slice.plainPulseWidths[osc] = settings.shapes[osc] >= 0.5f ? widestPulse * width : 0.5f;
        slice.waves[osc] = settings.shapes[osc];
        // The error shrinks towards both ends of the knob: with a widthError of 0.0125 it is
        // 0.0034 at width 0.5, but 0.0006 at 1 and nothing at 0.
        slice.waves[2 + osc] = slice.plainPulseWidths[osc] + width * widthError * (1.05f - width);
    }

    // Aftertouch adds to cutoff, resonance and mode, but scales the band-pass mix.
    const Float4 pressure = aftertouch * settings.routes.row(From::Aftertouch, To::Cutoff);
    slice.cutoffPerSemitone = settings.keyToCutoff / semitonesOfCutoff;
    // With full tracking a semitone moves the cutoff by 1 / 107.59 of its range. Key 69 without
    // bend gives 69 - 12 - 27.49 = 29.51 semitones, or 0.274 on top of the knob.
    const float trackedKey = float(key) - 12.0f - keyOfLowestCutoff + shared.pitchBendSemitones;
    const float cutoff =
        trackedKey * slice.cutoffPerSemitone + calibration(Calibration::cutoff) * settings.calibration.cutoff;
    const float mode = settings.filterMode * scaledByVelocity(settings.velocityToMode);
    // The fourth lane changes its meaning here: the knob in it is the pole blend, which the factor
    // 0 drops, and the offset puts the filter mode in its place.
    slice.filterScale = Float4{1.0f, 1.0f, scaledByVelocity(settings.velocityToBandPass) + pressure[2], 0.0f};
    slice.filterOffset = Float4{cutoff + pressure[0], pressure[1], 0.0f, mode + pressure[3]};
    slice.env2Amount = settings.env2Amount * scaledByVelocity(settings.velocityToEnv2);
    return slice;
}

inline Float4 Voice::modulation(const Sources& sources, int32_t firstTarget) const {
    const ModulationRoutes& routes = settings.routes;
    if (!routes.isRowMoving(firstTarget)) return Float4{};
    return sources.env3 * routes.row(From::Env3, firstTarget) +
           sources.globalLfo * routes.row(From::GlobalLfo, firstTarget) +
           sources.voiceLfo * routes.row(From::VoiceLfo, firstTarget);
}

// The pitches wander with a Rössler attractor. Returns their ratios.
inline Float4 Voice::nextDrift() {
    // The three steps must start from the same point, so the old values are kept aside.
    const float x = driftX, y = driftY, z = driftZ;
    driftX += (-y - z) * driftStep;
    driftY += (x + 0.15f * y) * driftStep;
    driftZ += (0.2f + z * (x - 10.0f)) * driftStep;
    // The sub-oscillator shares x with oscillator 1 and so stays locked to it. With a drift of
    // 0.02 and x at 10 the ratio is 1 + 0.02 * 0.05757 * 10 = 1.0115, about 20 cents up.
    return 1.0f +
           settings.drift * Float4{0.05757f, 0.06028f, 0.05757f, 1.0f} * Float4{driftX, driftY, driftX, 1.0f};
}

inline Float4 Voice::nextIncrements(Float4 pitchModulation, const SliceValues& slice) {
    // The wheel can at most double the full detune and cannot turn it round: at 2 the second
    // unison voice is 136 cents up instead of 68.
    const float detuneScale =
        std::clamp(modWheel * settings.wheelToUnisonDetune + settings.unisonDetune, 0.0f, 2.0f);
    const Float4 now = pitchModulation + (slice.pitches + detuneScale * unisonDetune) +
                       lastOutputs[Lane::osc2] * settings.routes.row(From::Osc2, To::Osc1Pitch);
    // exp2 is costly, so a ratio is computed again just when its pitch has moved, and once if both
    // oscillators share the pitch. A sum of 0.25 gives exp2(1) = 2, an octave.
    if (now[0] != pitches[0] || now[1] != pitches[1]) {
        const float ratio1 = now[0] != pitches[0] ? std::exp2(4.0f * now[0]) : pitchRatios[0];
        const float ratio2 = now[1] == now[0]       ? ratio1
                             : now[1] != pitches[1] ? std::exp2(4.0f * now[1])
                                                    : pitchRatios[1];
        pitchRatios = Float4{ratio1, ratio2, 0.5f * ratio1, 1.0f};
        pitches = now;
    }
    glide.step();
    return pitchRatios * (increments.next(slice.smoothing) * nextDrift() * glide.getRatio());
}

inline OscillatorBank::Waves Voice::nextWaves(const Sources& sources, const SliceValues& slice) const {
    const ModulationRoutes& routes = settings.routes;
    // These are still the outputs of the sample before. That delay lets the two oscillators
    // modulate each other without a circular dependency.
    const float osc1 = lastOutputs[Lane::osc1], osc2 = lastOutputs[Lane::osc2];
    const Float4 row = atLeast(slice.waves + modulation(sources, To::Osc1Shape) +
                                   modWheel * routes.row(From::ModWheel, To::Osc1Shape) +
                                   osc2 * routes.row(From::Osc2, To::Osc1Shape),
                               0.0f);
    const Float4 shapes = atMost(Float4{row[0], row[1], settings.subShape, 0.5f}, 1.0f);
    const Float4 widths = atMost(Float4{row[2], row[3], 0.5f, 0.5f}, widestPulse);
    // Width modulation applies where the pulse is part of the shape, above 0.5. Elsewhere the
    // width stays still, so the triangle keeps its form.
    return {shapes, shapes > 0.5f ? widths : slice.plainPulseWidths,
            Float4{osc2 * routes.depth(From::Osc2, To::Osc1Phase),
                   osc1 * routes.depth(From::Osc1, To::Osc2Phase), settings.subPhase, 0.5f}};
}

inline float Voice::nextMix(const Sources& sources, float noise, Float4 laneIncrements,
                            const SliceValues& slice) {
    const OscillatorBank::Waves waves = nextWaves(sources, slice);
    const Float4 outputs = settings.oscSync ? oscillators.nextSynced(laneIncrements, waves)
                                            : oscillators.next(laneIncrements, waves);
    // The bank runs an oscillator in the noise lane too, whose output gives way to the noise.
    // Stored before ring modulation and gains, so an oscillator with its level at 0 can still
    // modulate.
    lastOutputs = Float4{outputs[0], outputs[1], outputs[2], noise};
    // A crossfade for each lane from 1 to oscillator 2: at depth 0.5 an output of -1 gives 1 - 2 *
    // 0.5 = 0, silence, and at full depth it is plain multiplication.
    const Float4 ringModulation =
        1.0f + (outputs[Lane::osc2] - 1.0f) * settings.routes.row(From::Osc2, To::Osc1Level);
    // Deep modulation stops at silence; below 0 the source would come back inverted.
    const Float4 gains =
        atLeast(levels.next(slice.smoothing) * (1.0f + modulation(sources, To::Osc1Level)), 0.0f);
    return sumOfLanes(lastOutputs * ringModulation * gains);
}

inline void Voice::setFilterInput(MorphingFilter::Input& input, size_t lane, float x, const Sources& sources,
                                  float env2, float noise, const SliceValues& slice) {
    const ModulationRoutes& routes = settings.routes;
    const Float4 knobs = filterKnobs.next(slice.smoothing);
    // The terms of envelope 2 and the glide fill the cutoff lane alone. key is already the target
    // of a glide, so the glide's semitones make the tracked cutoff travel along with the pitch.
    const Float4 modulated =
        knobs * slice.filterScale + slice.filterOffset + modulation(sources, To::Cutoff) +
        modWheel * routes.row(From::ModWheel, To::Cutoff) +
        Float4{slice.env2Amount * env2 + glide.getSemitones() * slice.cutoffPerSemitone} +
        lastOutputs[Lane::osc2] * routes.row(From::Osc2, To::Cutoff);
    const Float4 row = atMost(atLeast(modulated, 0.0f), 1.0f);
    const float cyclesPerSample = cutoffType.toPlain(row[0]) * settings.secondsPerSample, resonance = row[1];
    // A little noise starts the self-oscillation.
    const float excitation = noise * 0.0001f * resonance * resonance * (0.5f - cyclesPerSample);
    dither = -dither;
    input.sample[lane] = x * 0.066666f + excitation + dither;
    input.cyclesPerSample[lane] = cyclesPerSample;
    input.resonance[lane] = resonance;
    input.poleBlend[lane] = knobs[3];
    input.mode[lane] = row[3];
    input.bandPassMix[lane] = row[2];
}

inline float Voice::nextPan() {
    // Counts down through 0 to -1, so even 0 steps make one call, moveTo(0). At -1 the ramp rests.
    if (panStepsLeft >= 0) panRamp.moveTo(panStepsLeft--);
    return keyPan + panRamp.value;
}

void Voice::renderUpToFilter(size_t lane, int32_t frames) {
    // frames may be at most longestOversampledSlice, the size of these buffers.
    float envelope[3][longestOversampledSlice], lfoValues[longestOversampledSlice],
        noise[longestOversampledSlice];
    for (int32_t number = 0; number < 3; ++number) envelopes[number].renderEnvelope(envelope[number], frames);
    lfo.render(lfoValues, frames);
    fillWhiteNoise(noise, frames);

    const SliceValues slice = prepareSlice();
    const float env3Amount = settings.env3Amount * scaledByVelocity(settings.velocityToEnv3);
    const float globalLfoDepth = 1.0f + aftertouch * settings.globalLfo.aftertouchToDepth;
    const float voiceLfoDepth = 1.0f + aftertouch * settings.voiceLfo.aftertouchToDepth;
    const float env3ToGlobalLfo = settings.routes.depth(From::Env3, To::GlobalLfoDepth);
    for (int32_t i = 0; i < frames; ++i) {
        // Closes a fifth of the gap per sample: a step from 0 to 1 goes 0.2, 0.36, 0.488.
        modWheel = 0.8f * modWheel + 0.2f * settings.modWheel;
        if (controlTick.next()) updateControls();
        const float env3 = env3Amount * envelope[2][i];
        // With the route at 1 the LFO is multiplied by envelope 3, at 0 the envelope leaves it
        // alone.
        const Sources sources{env3,
                              shared.globalLfo[i] * globalLfoDepth * ((env3 - 1.0f) * env3ToGlobalLfo + 1.0f),
                              lfoValues[i] * voiceLfoDepth};

        const Float4 pitchesAndPan = modulation(sources, To::Osc1Pitch);
        // nextIncrements runs before nextMix replaces lastOutputs, so the pitch follows oscillator
        // 2 of the previous sample, while the filter below gets the present one.
        const float mix = nextMix(sources, noise[i], nextIncrements(pitchesAndPan, slice), slice);
        Unfiltered& output = shared.workBuffer[i];
        setFilterInput(output.filter, lane, mix, sources, envelope[1][i], noise[i], slice);
        output.envelope[lane] = envelope[0][i];
        output.pan[lane] = std::clamp(pitchesAndPan[To::Pan] + nextPan(), 0.0f, 1.0f);
    }
}

// The arguments are those of the last frame.
void Voice::endSlice(float left, float right) {
    lastLeft = left;
    lastRight = right;
    // An open gate adds 1 to the level: a held voice at 0.1 ranks as 1.1, above a released one at
    // 0.9.
    const CurveEnvelope& amplifier = envelopes[0];
    // Each voice sustains a little above or below the setting. That must not decide which is stolen: the
    // oldest is.
    level = (amplifier.settlesAtSustain() ? settings.envelopes[0].sustain : amplifier.getLevel()) +
            (gate ? 1.0f : 0.0f);
    glide.updateSource(shared.glideSource, key, hz);
}

inline void Voice::renderGroup(std::span<Voice* const> voices, float* __restrict left,
                               float* __restrict right, int32_t frames) {
    const SharedState& shared = voices.front()->shared;
    MorphingFilter filters;
    Float4 gains{};  // 0 for the unused lanes, which filter what other voices have left in the buffer
    // The voices fill their own lanes of the shared buffer one after another, then the filter runs
    // all lanes in one pass. voices must hold one to four.
    for (size_t lane = 0; lane < voices.size(); ++lane) {
        voices[lane]->renderUpToFilter(lane, frames);
        filters.load(lane, voices[lane]->filterState);
        gains[lane] = 1.0f;
    }

    Float4 lefts{}, rights{};
    for (int32_t i = 0; i < frames; ++i) {
        const Unfiltered& input = shared.workBuffer[i];
        const Float4 outputs = filters.process(input.filter) * gains * input.envelope;
        lefts = outputs * panGain(1.0f - input.pan);
        rights = outputs * panGain(input.pan);
        left[i] += sumOfLanes(lefts);
        right[i] += sumOfLanes(rights);
    }

    for (size_t lane = 0; lane < voices.size(); ++lane) {
        // Between slices the filter state lives in the voice, since the voice may be given another
        // lane next time.
        filters.store(lane, voices[lane]->filterState);
        voices[lane]->endSlice(lefts[lane], rights[lane]);
    }
}

void Voice::renderTogether(std::span<Voice* const> voices, float* left, float* right, int32_t frames) {
    runWithWidestSimd([&](auto) { renderGroup(voices, left, right, frames); });
}

}  // namespace Zel::H3M::OBSynth
