#include "engine/instruments/classic/modern/ModernSound.h"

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
    return {gain * left * left, gain * right * right};
}

Frame inputOf(int32_t choice, Frame mixer, Frame otherFilter, const Frame* channels) {
    // clang-format off
    switch (choice) {
        case NoInput: return {};
        case Mixer: return mixer;
        case MixerLeft: return {mixer.left, mixer.left};
        case MixerRight: return {mixer.right, mixer.right};
        case OtherFilter: return otherFilter;
        default: return channels[choice - FirstChannel];
    }
    // clang-format on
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
    gain = {half, half};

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
                      .output = {}};
    filter1.start(values.step(P::Filter1Mode), values.isOn(P::Filter1Analog), shared.sampleRate);
    filter2.start(values.step(P::Filter2Mode), values.step(P::Filter2DistMode), shared.sampleRate);
    for (MixerDrive& side : drives) side.start(shared.sampleRate);
    postMix = {};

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
    Frame output;
    while (done < frames) {
        if (framesToTick == 0) tick(shared, song, done, isHeld);
        const int32_t end = std::min(done + framesToTick, frames);
        framesToTick -= end - done;
        for (; done < end; ++done) {
            output = renderFrame(shared.settings.values);
            left[done] += output.left;
            right[done] += output.right;
        }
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
    if (isFirstTick) gain = {left, right};
    gainStep = {(left - gain.left) / controlPeriod, (right - gain.right) / controlPeriod};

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

// Single frames

// Both oscillators always run: sync, FM, the ring and the filter inputs may read a muted one.
inline Sound::Signals Sound::renderSources(bool synced) {
    const auto first = oscillators[0].core.render(oscillators[0].hz);
    const auto second = oscillators[1].core.render(oscillators[1].hz, &oscillators[0].core, synced);
    const Frame ring{second.ring, second.ring * ringRightSign};
    const float sine = postSource == Sine1 ? first.sine : second.sine;
    return {{oscillators[0].wide ? Frame{first.left, first.right} : Frame{first.main, first.main},
             {first.sub, first.sub},
             ring,
             {first.noise, stereoNoise ? second.noise : first.noise},
             oscillators[1].wide ? Frame{second.left, second.right} : Frame{second.main, second.main},
             {second.sub, second.sub}},
            postSource == RingModulator ? ring : Frame{sine, sine}};
}

inline Frame Sound::renderFeedback() {
    Frame x = (feedbackSource == FromPostMix ? postMix : filters[feedbackSource].output) * feedbackSign;
    feedbackHighpass.processOnePoleStereoSmoothed(x.left, x.right, x.left, x.right);
    return feedbackClipper.process(x);
}

inline Frame Sound::drive(Frame x, float inputGain) {
    const SmoothedValues& smoothed = modulation.smoothed;
    const float amount = smoothed[Smoothed::Drive], bias = smoothed[Smoothed::DriveBias],
                wet = smoothed[Smoothed::DriveWet];
    if (wet < 1e-6f) return x;
    const Frame input = x * inputGain;
    return x + Frame{drives[0].distortionOf(input.left, amount, bias),
                     drives[1].distortionOf(input.right, amount, bias)} *
                   wet;
}

inline Frame Sound::renderFrame(const Values& values) {
    if (levelsMove)
        for (size_t i = 0; i < levels.size(); ++i) levels[i] += levelSteps[i];
    gain = gain + gainStep;
    const auto weighted = [this](size_t channel, Frame x) {
        return x * channelGains[channel] * levels[channel];
    };
    const bool drivesPostMix = values.isOn(P::MixerDrivePost);

    const Signals signals = renderSources(values.isOn(P::Sync2));
    Frame mixer = weighted(Level::Feedback, renderFeedback());
    for (size_t i = 0; i < Level::Feedback; ++i) mixer = mixer + weighted(i, signals.channels[i]);
    if (!drivesPostMix) mixer = drive(mixer, 1.6f);

    // Each filter gets the other's previous frame. The limit keeps a loop through both finite.
    const Frame returned{std::clamp(filters[1].output.left, -2.0f, 2.0f),
                         std::clamp(filters[1].output.right, -2.0f, 2.0f)};
    Frame input1 = inputOf(filters[0].input, mixer, returned, signals.channels);
    if (filters[0].input == FirstChannel + int32_t(Level::Osc2)) input1.right = input1.left;
    const Frame input2 = inputOf(filters[1].input, mixer, filters[0].output, signals.channels);
    filters[0].output = filter1.process(input1) * levels[Level::Filter1Out];
    filters[1].output = filter2.process(input2) * levels[Level::Filter2Out];

    postMix = weighted(Level::Filter2, filters[1].output) + weighted(Level::Filter1, filters[0].output) +
              signals.post * (levels[Level::Post] * modulation.destinations[D::PostMix]);
    if (drivesPostMix) postMix = drive(postMix, 0.5f);
    return postMix * gain * levels[Level::Master];
}

}  // namespace Zel::H3M::Modern
