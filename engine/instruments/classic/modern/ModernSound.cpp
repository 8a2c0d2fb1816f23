#include "engine/instruments/classic/modern/ModernSound.h"

#include "engine/blocks/maths/WideSimd.h"
#include "engine/core/Noise.h"
#include "engine/modulation/ModulationAmounts.h"

namespace Zel::H3M::Modern {

namespace {

namespace D = Destination;
namespace P = Parameter;
using VoiceLaws::controlPeriod;

enum FilterInput : int32_t { NoInput, Mixer, MixerLeft, MixerRight, OtherFilter, FirstChannel };
enum FeedbackSource : int32_t { FromFilter1, FromFilter2, FromPostMix };
enum PostSource : int32_t { Sine1, Sine2, RingModulator };

// By unison index. Detune is in semitones, for each oscillator.
constexpr float unisonDetune[2][11] = {
    {0.0f, 0.5f, -0.5f, -0.37f, 0.37f, 0.24f, -0.24f, -0.41f, 0.41f, 0.19f, -0.19f},
    {0.0f, 0.431f, -0.431f, -0.3391f, 0.3391f, 0.217f, -0.217f, -0.4273f, 0.44273f, 0.1799f, -0.1799f}};
constexpr float unisonPan[11] = {0.0f, -0.5f, 0.5f, -0.25f, 0.25f, -0.5f, 0.5f, -0.25f, 0.25f, -0.5f, 0.5f};

constexpr struct {
    int32_t input, cutoff, envelopeInvert, envelope, keytrack, velocity;
} filterParameters[2] = {
    {P::Filter1Input, P::Filter1Cutoff, P::Filter1EnvInv, P::Filter1EnvSel, P::Filter1KeyT, P::Filter1Vel},
    {P::Filter2Input, P::Filter2Cutoff, P::Filter2EnvInv, P::Filter2EnvSel, P::Filter2KeyT, P::Filter2Vel}};

// pitch: the oscillator's own, without the bend.
float hzOf(const Shared& shared, size_t oscillator, float pitch) {
    const float tracking = 2.0f * shared.settings.values[oscillatorParameters[oscillator].pitchTrack];
    return 0.5f * VoiceLaws::twiceMiddleCHz * std::exp(tracking * shared.performance.bendPitch + pitch);
}

// In the centre both sides get all of the gain.
Frame balanced(float gain, float pan) {
    const float left = std::min(2.0f - 2.0f * pan, 1.0f), right = std::min(2.0f * pan, 1.0f);
    return Frame{gain * left * left, gain * right * right};
}

}  // namespace

// The start of a note

void Sound::start(Shared& shared, const Start& start, const SongPlace& song) {
    const Values& values = shared.settings.values;
    unisonIndex = start.unisonIndex;
    glide.start(values, float(start.note.transposedKey - 60) + start.fine,
                start.glides ? &shared.glideOrigin : nullptr);
    modulation.start(shared, start.note, song);

    const float delay = modulation.destinations[D::UnisonDelay];
    silentFrames = int32_t(0.5f * delay * delay * shared.sampleRate * start.delayShare);
    framesToTick = 0;
    isFirstTick = true;
    const float half = 0.5f * modulation.sources[Source::Env2] * modulation.destinations[D::Amp];
    gain = Frame{half, half};

    stereoNoise = values.isOn(P::NoiseStereo);
    ringRightSign = values.isOn(P::RingWide) ? -1.0f : 1.0f;
    postSource = values.step(P::PostSelect);
    for (size_t n = 0; n < 2; ++n) startOscillator(shared, n);
    startFilters(shared);
}

void Sound::startOscillator(const Shared& shared, size_t number) {
    using FmMode = AnalogOscillator::FmMode;
    constexpr int32_t oversamplings[] = {4, 1, 2, 4};
    const Values& values = shared.settings.values;
    const OscillatorParameters& own = oscillatorParameters[number];
    const float phase = values[own.startPhase] / kxParameterTypePhase::fullCycle;
    const bool isRandom = phase > 1.0f || (values.isOn(P::Unison) && values.isOn(P::AutoRandPhase));
    const bool hasFm = number == 1 && values.isOn(P::FMOn2);
    oscillators[number].core.prepareNote({
        .sampleRate = shared.sampleRate,
        .oversampling = oversamplings[values.step(P::Oversampling)],
        .shape = values.step(own.shape),
        .subShape = values.step(own.subShape),
        .startPhase = isRandom ? whiteNoiseUnipolar() : phase - std::floor(phase),
        .fmMode = !hasFm                   ? FmMode::Off
                  : values.isOn(P::FMExp2) ? FmMode::Exponential
                                           : FmMode::Linear,
        .noiseOn = number == 0 || stereoNoise,
        .noiseColour = values.step(P::NoiseColour),
        .sineOn = postSource == Sine1 + int32_t(number),
    });
    oscillators[number].wide = values.isOn(own.wide);
    periods[number] = 0.0f;
}

void Sound::startFilters(const Shared& shared) {
    const Values& values = shared.settings.values;
    for (size_t n = 0; n < 2; ++n)
        filters[n] = {.input = values.step(filterParameters[n].input),
                      .envelope = size_t(Source::Env1 + values.step(filterParameters[n].envelope)),
                      .output = Frame{}};
    filter1.start(values.step(P::Filter1Mode), values.isOn(P::Filter1Analog), shared.sampleRate);
    filter2.start(values.step(P::Filter2Mode), values.step(P::Filter2DistMode), shared.sampleRate);
    for (MixerDrive& side : drives) side.start(shared.sampleRate);
    postMix = Frame{};

    feedbackSource = values.step(P::FiltFdbkFilt);
    feedbackSign = values.isOn(P::FiltFdbkInv) ? -1.0f : 1.0f;
    feedbackHighpass.prepare(shared.sampleRate);
    feedbackClipper = {};
    feedbackClipper.setup(10.0f, 0.1f, 0.1f);
}

// Blocks and control ticks

Frame Sound::render(Shared& shared, const SongPlace& song, bool isHeld, float* left, float* right,
                    int32_t frames) {
    beginBlock(shared);
    int32_t done = std::min(silentFrames, frames);
    silentFrames -= done;
    Frame output{};
    while (done < frames) {
        if (framesToTick == 0) tick(shared, song, done, isHeld);
        const int32_t run = std::min(framesToTick, frames - done);
        runWithWidestSimd(
            [&](auto) { output = renderRun(shared.settings.values, left + done, right + done, run); });
        framesToTick -= run;
        done += run;
    }
    return output;
}

// A cutoff follows a jump of its knob quickly, and a turn of it slowly.
void Sound::beginBlock(const Shared& shared) {
    aimLevels(shared);
    for (size_t n = 0; n < 2; ++n) {
        const float distance =
            isFirstTick ? 0.0f : shared.settings.values[filterParameters[n].cutoff] - filters[n].cutoff;
        const float square = distance * distance;
        filters[n].smoothing =
            std::min((square * square + 0.01f) * 0.990099f * 32000.0f / shared.sampleRate, 1.0f);
    }
    filter2.beginBlock();
}

void Sound::aimLevels(const Shared& shared) {
    levelsMove = false;
    levelSteps = {};
    if (levels == shared.settings.levels) return;
    for (size_t i = 0; i < levels.size(); ++i) {
        levelSteps[i] = (shared.settings.levels[i] - levels[i]) * shared.rampFactor;
        if (std::abs(levelSteps[i]) < 1e-6f) {
            levels[i] = shared.settings.levels[i];
            levelSteps[i] = 0.0f;
        } else {
            levelsMove = true;
        }
    }
}

void Sound::tick(Shared& shared, const SongPlace& song, int32_t frame, bool isHeld) {
    modulation.tick(shared, song, frame, isHeld, periods);
    glide.tick(1.0f / shared.controlRate());
    tickOscillators(shared);
    tickGains();
    tickFilters(shared);
    if (isFirstTick) levels = shared.settings.levels;
    aimLevels(shared);
    framesToTick = controlPeriod;
    isFirstTick = false;
}

void Sound::tickOscillators(const Shared& shared) {
    const Destinations& modulated = modulation.destinations;
    for (size_t n = 0; n < 2; ++n) {
        const size_t pitchFactor = n == 0 ? D::Osc1Pitch : D::Osc2Pitch;
        const float detune = modulated[D::UnisonDetune] * unisonDetune[n][unisonIndex] * VoiceLaws::semitone;
        const float hz = hzOf(shared, n, glide.getCurrent()[n + 1] + detune) * shared.settings.tuning[n] *
                         modulated[D::Pitch] * modulated[pitchFactor];
        oscillators[n].hz = hz > 0.0f ? std::min(hz, 20000.0f) : 0.0f;  // the factors can overflow to NaN
        periods[n] += oscillators[n].hz / shared.controlRate();

        AnalogOscillator& core = oscillators[n].core;
        const float* const shapeValues = &modulated[pitchFactor + 1];
        core.setParam1(shapeValues[0]);
        core.setParam2(shapeValues[1]);
        core.setParam3(shapeValues[2]);
        core.setParam4(shapeValues[3]);
        core.setParam5(shapeValues[4]);
        core.setParam6(shapeValues[5]);
        core.setSubLowpass(modulation.smoothed[Smoothed::SubLowpass1 + n]);
    }
    AnalogOscillator& second = oscillators[1].core;
    second.setSoftSync(shared.settings.values[P::SoftSync2]);
    second.setFm(modulated[D::Fm], shared.settings.values[P::FM2Offset]);
    second.setRingModLowpass(modulation.smoothed[Smoothed::RingLowpass]);
}

void Sound::tickGains() {
    const Destinations& modulated = modulation.destinations;
    const float pan =
        std::clamp(modulated[D::Pan] + modulated[D::UnisonSpread] * unisonPan[unisonIndex], 0.0f, 1.0f);
    const auto [left, right] = VoiceLaws::panned(modulation.sources[Source::Env2] * modulated[D::Amp], pan);
    const Frame target{left, right};
    if (isFirstTick) gain = target;
    gainStep = (target - gain) / float(controlPeriod);

    for (size_t i = 0; i <= Level::Feedback; ++i)
        channelGains[i] = balanced(modulated[D::Osc1Mix + i], modulated[D::Osc1Pan + i]);
    for (size_t n = 0; n < 2; ++n)
        channelGains[Level::Filter1 + n] =
            balanced(modulated[D::Filter1Mix + n], modulated[D::Filter1Pan + n]);
}

// Returns the natural logarithm of the cutoff in Hz.
float Sound::followCutoff(const Values& values, size_t number) {
    const auto& own = filterParameters[number];
    const Destinations& modulated = modulation.destinations;
    FilterControl& filter = filters[number];
    if (isFirstTick) filter.cutoff = values[own.cutoff];
    filter.cutoff += (values[own.cutoff] - filter.cutoff) * filter.smoothing;

    const float velocity =
        (modulation.sources[Source::Velocity] - 1.0f) * values[own.velocity] * values[own.velocity];
    const float envelope =
        modulation.sources[filter.envelope] * cutoffRangeOf(modulated[D::Filter1Env + number]);
    return logOfLowestCutoff + (filter.cutoff + velocity) * logCutoffRange +
           (values.isOn(own.envelopeInvert) ? -envelope : envelope) + modulated[D::Cutoff1 + number] +
           modulated[D::Cutoff] + 2.0f * values[own.keytrack] * glide.getCurrent()[0];
}

void Sound::tickFilters(const Shared& shared) {
    const Values& values = shared.settings.values;
    const Destinations& modulated = modulation.destinations;
    if (isFirstTick) filter1.click(modulated[D::Click]);
    filter1.tune(
        {followCutoff(values, 0), modulated[D::Reso1], {modulated[D::SvfMode], modulated[D::SvfBand]}});
    filter2.tune(
        {followCutoff(values, 1), modulated[D::Reso2], {values[P::Filter2Dist], shared.settings.sallenKnee}});

    const float position = modulated[D::FeedbackHighpass];
    if (isFirstTick || position != feedbackHighpassPosition)
        feedbackHighpass.setOnePoleHighpass(20.0f + 980.0f * position, shared.sampleRate, isFirstTick);
    feedbackHighpassPosition = position;
}

// Runs between control ticks, in short loops, whose frames the processor can overlap

// A filter can take a channel past the mixer.
bool Sound::isHeard(size_t channel) const {
    const int32_t input = FirstChannel + int32_t(channel);
    return isMixed(channel) || filters[0].input == input || filters[1].input == input;
}

void Sound::renderSources(Run& run, int32_t frames, bool synced) {
    auto& [first, second] = oscillators;
    const bool hearsRing = isHeard(Level::Ring) || postSource == RingModulator,
               hearsNoise = isHeard(Level::Noise);
    first.core.setHeard(false, isHeard(Level::Sub1), hearsNoise);
    second.core.setHeard(hearsRing, isHeard(Level::Sub2), hearsNoise);
    const bool skipsSecond = second.core.canSkip() && !synced && !hearsRing && !isHeard(Level::Osc2) &&
                             !isHeard(Level::Sub2) && !(stereoNoise && hearsNoise) && postSource != Sine2;
    if (skipsSecond) second.core.skip(second.hz, frames);
    for (int32_t i = 0; i < frames; ++i) {
        const auto one = first.core.render(first.hz);
        const auto two =
            skipsSecond ? AnalogOscillator::Output() : second.core.render(second.hz, &first.core, synced);
        const Frame ring{two.ring, two.ring * ringRightSign};
        const float sine = postSource == Sine1 ? one.sine : two.sine;
        run.channels[Level::Osc1][i] = first.wide ? Frame{one.left, one.right} : Frame{one.main, one.main};
        run.channels[Level::Sub1][i] = Frame{one.sub, one.sub};
        run.channels[Level::Ring][i] = ring;
        run.channels[Level::Noise][i] = Frame{one.noise, stereoNoise ? two.noise : one.noise};
        run.channels[Level::Osc2][i] = second.wide ? Frame{two.left, two.right} : Frame{two.main, two.main};
        run.channels[Level::Sub2][i] = Frame{two.sub, two.sub};
        run.post[i] = postSource == RingModulator ? ring : Frame{sine, sine};
    }
}

void Sound::mixSources(Run& run, int32_t frames) {
    std::fill_n(run.mix, frames, Frame());
    for (size_t channel = 0; channel < Level::Feedback; ++channel) {
        if (!isMixed(channel)) continue;
        float level = levels[channel];
        for (int32_t i = 0; i < frames; ++i) {
            level += levelSteps[channel];
            run.mix[i] = run.mix[i] + run.channels[channel][i] * channelGains[channel] * level;
        }
        levels[channel] = level;
    }
}

inline Frame Sound::renderFeedback() {
    const Frame x = (feedbackSource == FromPostMix ? postMix : filters[feedbackSource].output) * feedbackSign;
    float left, right;
    feedbackHighpass.processOnePoleStereoSmoothed(x[0], x[1], left, right);
    return feedbackClipper.process(Frame{left, right});
}

inline Frame Sound::drive(Frame x, float inputGain) {
    const SmoothedValues& smoothed = modulation.smoothed;
    const float amount = smoothed[Smoothed::Drive], bias = smoothed[Smoothed::DriveBias],
                wet = smoothed[Smoothed::DriveWet];
    if (wet < 1e-6f) return x;
    const Frame input = x * inputGain;
    return x + Frame{drives[0].distortionOf(input[0], amount, bias),
                     drives[1].distortionOf(input[1], amount, bias)} *
                   wet;
}

inline Frame Sound::filterFrame(const Run& run, int32_t i, bool hasFeedback, bool drivesPostMix) {
    if (levelsMove)
        for (size_t level = Level::Feedback; level < levels.size(); ++level)
            levels[level] += levelSteps[level];
    gain = gain + gainStep;
    const auto weighted = [this](size_t channel, Frame x) {
        return x * channelGains[channel] * levels[channel];
    };
    Frame mixer = run.mix[i];
    if (hasFeedback) mixer = mixer + weighted(Level::Feedback, renderFeedback());
    if (!drivesPostMix) mixer = drive(mixer, 1.6f);

    const auto inputOf = [&](int32_t choice, Frame otherFilter) {
        // clang-format off
        switch (choice) {
            case NoInput: return Frame{};
            case Mixer: return mixer;
            case MixerLeft: return Frame{mixer[0], mixer[0]};
            case MixerRight: return Frame{mixer[1], mixer[1]};
            case OtherFilter: return otherFilter;
            default: return run.channels[choice - FirstChannel][i];
        }
        // clang-format on
    };
    // Each filter gets the other's previous frame. The limit keeps a loop through both finite.
    Frame input1 = inputOf(filters[0].input, clampLanes(filters[1].output, -2.0f, 2.0f));
    if (filters[0].input == FirstChannel + int32_t(Level::Osc2)) input1[1] = input1[0];
    const Frame input2 = inputOf(filters[1].input, filters[0].output);
    filters[0].output = filter1.process(input1) * levels[Level::Filter1Out];
    filters[1].output = filter2.process(input2) * levels[Level::Filter2Out];

    postMix = weighted(Level::Filter2, filters[1].output) + weighted(Level::Filter1, filters[0].output) +
              run.post[i] * (levels[Level::Post] * modulation.destinations[D::PostMix]);
    if (drivesPostMix) postMix = drive(postMix, 0.5f);
    return postMix * gain * levels[Level::Master];
}

Frame Sound::renderRun(const Values& values, float* left, float* right, int32_t frames) {
    Run run;
    renderSources(run, frames, values.isOn(P::Sync2));
    mixSources(run, frames);
    const bool hasFeedback = isMixed(Level::Feedback), drivesPostMix = values.isOn(P::MixerDrivePost);
    Frame output{};
    for (int32_t i = 0; i < frames; ++i) {
        output = filterFrame(run, i, hasFeedback, drivesPostMix);
        left[i] += output[0];
        right[i] += output[1];
    }
    return output;
}

}  // namespace Zel::H3M::Modern
