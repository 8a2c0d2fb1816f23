#include "engine/instruments/classic/mini/MiniCloneVoice.h"

#include <algorithm>
#include <utility>

#include "engine/core/Noise.h"
#include "engine/instruments/classic/mini/MiniParameters.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/common/VelocityCurve.h"

namespace Zel::H3M {

using namespace Mini;

namespace {

constexpr LfoPitchTable modulationRatios{17.0 / 12.0};
constexpr float highestModulation = 1.09f;  // where the table ends

// At the longest Glide Time.
constexpr float secondsPerSemitoneUp = 0.060465112f;
constexpr float secondsPerSemitoneDown = 0.097674415f;

// The cutoff knob runs from 40 Hz to 20 kHz. Key tracking leaves it alone on the key of 80 Hz.
constexpr float cutoffSemitones = 107.58942f;
constexpr float neutralKey = 27.48682f + 12.0f;

constexpr float cutOffSeconds = 0.05f;

}  // namespace

float MiniCloneVoice::hz(const Settings& settings) const {
    return hzOfKey(pitch(settings));
}

void MiniCloneVoice::start(const H3Event& note, const Settings& settings, const GlideSource& from,
                           float newUnisonOffset) {
    unisonOffset = newUnisonOffset;
    setNote(note, settings, from);
    oscillators.start(settings.analog);
    startEnvelopes(settings);
    isClassicFilter = settings.isClassicFilter;
    formerFilter.setSampleRate(settings.sampleRate);
    ampModulationShare = settings.ampModulation;
    filterTargets = settings.filter;
    aimAtKnobs(settings);
    for (LaneSmoother* knobs : {&volumes, &filterKnobs, &outputKnobs}) knobs->jumpToTarget();
}

void MiniCloneVoice::glideTo(const H3Event& note, const Settings& settings) {
    setNote(note, settings, {key, hz(settings) * glide.getRatio(), float(key) + glide.getSemitones()});
    level = unheard;  // not to be stolen before it has been heard
}

void MiniCloneVoice::setNote(const H3Event& note, const Settings& settings, const GlideSource& from) {
    key = note.key;
    state = VoiceState::playing;
    sources[Source::Velocity] = velocityCurve(note.velocity);
    sources[Source::Random] = whiteNoiseUnipolar();
    if (settings.glide == Glide::Off) return glide.stop();
    const float interval = float(key) - from.pitch;
    const float seconds = interval * (interval > 0.0f ? secondsPerSemitoneUp : -secondsPerSemitoneDown);
    glide.start(from, key, hz(settings), int32_t(settings.glideFactor * seconds * settings.sampleRate));
}

void MiniCloneVoice::startEnvelopes(const Settings& settings) {
    cutOff.value = std::max(cutOff.value, ampEnvelope.getLevel());
    cutOff.aim(0.0f, int32_t(cutOffSeconds * settings.sampleRate));
    ampEnvelope.start(settings.sampleRate, settings.ampEnvelope);
    filterEnvelope.start(settings.sampleRate, settings.filterEnvelope);
}

void MiniCloneVoice::release() {
    state = VoiceState::releasing;
    ampEnvelope.release();
    filterEnvelope.release();
}

void MiniCloneVoice::fadeOut(float seconds, float sampleRate) {
    state = VoiceState::ended;
    ampEnvelope.releaseIn(int32_t(seconds * sampleRate));
}

void MiniCloneVoice::updateEnvelope(int32_t row, const Settings& settings) {
    if (state == VoiceState::ended) return;  // a longer release must not hold up its fade
    if (row < FltAttack)
        ampEnvelope.updateStage(LinearEnvelope::Stage(row - Env1Attack), settings.sampleRate,
                                settings.ampEnvelope);
    else
        filterEnvelope.updateStage(LinearEnvelope::Stage(row - FltAttack), settings.sampleRate,
                                   settings.filterEnvelope);
}

void MiniCloneVoice::aimAtKnobs(const Settings& settings) {
    const Float4 moved = settings.filter - std::exchange(filterTargets, settings.filter);
    if (sumOfLanes(moved * moved) > 0.0f) filterKnobs.adaptSpeed(settings.filter);
    filterKnobs.aim(settings.filter);
    volumes.aim(settings.volumes);
    outputKnobs.aim(settings.output);
}

inline float MiniCloneVoice::nextModulation(const Settings& settings) const {
    const float first = sources[settings.modSources[0]], second = sources[settings.modSources[1]];
    return (first + (second - first) * settings.modMix) * settings.modAmount;
}

inline float MiniCloneVoice::mix(Float4 waves, Float4 volumeValues, Float4 outputValues) const {
    float sum = sumOfLanes(waves * volumeValues);
    // Without feedback, the branch lets the CPU start on a sample before the last one is finished.
    if (outputValues[Lane::Feedback] != 0.0f) sum += saturate(outputValues[Lane::Feedback] * output);
    if (outputValues[Lane::MixerSaturation] != 0.0f)
        sum += (saturate(sum) - sum) * outputValues[Lane::MixerSaturation];
    return sum;
}

float MiniCloneVoice::crossfadeFilters(float x, float cutoff, float resonance) {
    const float classic = classicLadder.process(x, cutoff, resonance),
                modern = modernLadder.process(x, cutoff, resonance);
    const float former = formerFilter.next();
    return classic + (modern - classic) * (isClassicFilter ? former : 1.0f - former);
}

void MiniCloneVoice::renderRun(const Shared& shared, const Run& run, float* __restrict left,
                               float* __restrict right) {
    const Settings& settings = shared.settings;
    const float inverseRate = 1.0f / settings.sampleRate, fast = 1000.0f * inverseRate;
    const float keyHz = hz(settings), bendPerSample = ratioOfSemitones(shared.bendSemitones) * inverseRate;
    const Float4 increments = Float4{keyHz, keyHz, settings.osc3FollowsKeys ? keyHz : 261.63f, keyHz} *
                              settings.frequencyRatios * bendPerSample * oscillators.getDriftRatios();
    const float trackedKey = pitch(settings) - neutralKey + shared.bendSemitones;
    const float tracking = settings.keytrack / cutoffSemitones;
    const float hiss = 0.001f * settings.analog + 0.001f;  // sets a resonating filter going
    const float dcCutoff = 20.0f * inverseRate;
    const bool isClassic = isClassicFilter, isSwitching = formerFilter.isRunning();
    const float shareStep = (settings.ampModulation - ampModulationShare) * 0.1f * fast;
    const float dcFactor = 1.0f - ((dcCutoff * 1.448f - 3.482f) * dcCutoff + 2.897f) * dcCutoff;

    for (int32_t i = 0; i < run.frames; ++i) {
        const float modulation = settings.modAmount > 0.0f ? nextModulation(settings) : 0.0f;
        if (state > VoiceState::releasing) glide.step();
        const Float4 knobs = filterKnobs.next(fast), gains = outputKnobs.next(0.1f * fast);

        const float vibrato =
            modulationRatios.ratioAt(std::clamp(modulation, -1.0f, highestModulation)) - 1.0f;
        Float4 waves = oscillators.next(
            atMost(increments * glide.getRatio() * (1.0f + vibrato * settings.pitchModulation), 0.5f));
        waves[3] = run.noise[i];
        storeFloat4(sources, waves);
        sources[Source::Lfo] = run.lfo[i];
        sources[Source::Noise] = run.noise[i];
        sources[Source::AmpEnvelope] = run.ampEnvelope[i];
        sources[Source::FilterEnvelope] = run.filterEnvelope[i];

        const float resonance = knobs[Lane::Resonance];
        const float input = mix(waves, volumes.next(fast), gains) + whiteNoise() * hiss * resonance + 1e-24f;
        const float knob = knobs[Lane::Cutoff] + run.filterEnvelope[i] * settings.contourAmount +
                           modulation * settings.filterModulation +
                           (trackedKey + glide.getSemitones()) * tracking;
        const float cutoff = std::min(cutoffType.toPlain(knob) * inverseRate, 0.49f);
        const float filtered =
            gains[Lane::Gain] * (isSwitching ? crossfadeFilters(input, cutoff, resonance)
                                 : isClassic ? classicLadder.process(input, cutoff, resonance)
                                             : modernLadder.process(input, cutoff, resonance));

        dcOutput = (filtered + dcOutput - std::exchange(dcInput, filtered)) * dcFactor;
        ampModulation += (modulation - ampModulation) * fast;
        ampModulationShare += shareStep;
        output = (1.0f + (ampModulation - 1.0f) * ampModulationShare) * run.ampEnvelope[i] * dcOutput;
        lastLeft = output * gains[Lane::Volume];
        left[i] += lastLeft;
        right[i] += lastLeft;
    }
}

bool MiniCloneVoice::render(const Shared& shared, const float* lfo, float* left, float* right,
                            int32_t frames) {
    sources[Source::Pressure] = pressure;
    const bool wantsClassicFilter = shared.settings.isClassicFilter;
    if (std::exchange(isClassicFilter, wantsClassicFilter) != wantsClassicFilter) formerFilter.reverse();
    Run run;
    for (int32_t done = 0; done < frames; done += run.frames) {
        if (ticks.next()) {
            aimAtKnobs(shared.settings);
            noise.setColour(shared.settings.noiseColour);
            oscillators.update(shared.settings);
        }
        run.frames = 1 + ticks.skip(frames - done - 1);
        run.lfo = lfo + done;
        noise.render(run.noise, run.frames);
        ampEnvelope.render(run.ampEnvelope, run.frames);
        if (cutOff.value > 0.0f) {
            for (int32_t i = 0; i < run.frames; ++i)
                run.ampEnvelope[i] = std::max(run.ampEnvelope[i], cutOff.at(i));
            cutOff.advance(run.frames);
        }
        filterEnvelope.render(run.filterEnvelope, run.frames);
        renderRun(shared, run, left + done, right + done);
    }
    lastRight = lastLeft;
    loudness = ampEnvelope.getStage() == LinearEnvelope::Attack ? 1.0f : ampEnvelope.getLevel();
    level = loudness;
    return !ampEnvelope.isFinished();
}

}  // namespace Zel::H3M
