#include "engine/instruments/drums/models/NoiseGrainModel.h"

namespace Zel::H3M {

// Grains

void GrainEnvelope::setup(float newPeriod, const Params& newParams) {
    params = newParams;
    period = newPeriod;
    amplitude = 1.0f;
    smoothed = phase = 0.0f;
    factor = decayFactor();
    speedFactor = params.grainMode == Count ? 1.0f : params.speedEnvDepth + 1.0f;
    rate = speedFactor * params.grainSpeed;
    grains = 1;
    lastGrain = false;
    noise.setState(params.grainMode == EnvRand ? uint16_t(whiteNoiseUnipolar() * 10000.0f) : 1234);
}

inline float GrainEnvelope::next() {
    const float gain = smoothed;
    amplitude *= factor;
    smoothed += (amplitude - smoothed) * params.grainSmooth;
    if (amplitude < 1e-6f) amplitude = 0.0f;
    if (smoothed < 1e-6f) smoothed = 0.0f;
    phase += period * rate;
    if (phase > 1.0f) startGrain();
    speedFactor += (1.0f - speedFactor) * params.speedEnvDecay;
    return gain;
}

void GrainEnvelope::startGrain() {
    phase = 0.0f;
    if (params.grainMode == Count) {
        if (grains >= params.grainCount) {
            rate = 0.0f;
            return;
        }
        lastGrain = ++grains == params.grainCount;
        const float growth = params.grainDecayGrowth * 3.0f / float(params.grainCount + 1);
        params.grainDecay = std::min(params.grainDecay + (lastGrain ? 2.0f * growth : growth), 1.0f);
        factor = decayFactor();
    }
    rate = params.grainSpeed * (1.0f + params.grainSpeedVariation * noise.nextBipolar()) * speedFactor;
    amplitude = 1.0f;
}

// The model

void NoiseGrainModel::setup(const DrumSampleSet& newSet, float period, const NoiseGrainParams& newParams) {
    params = newParams;
    set = &newSet;
    reader.setup(newSet.back(), period, params.tune, params.startOffset / period);
    isMono = params.width < 0.01f;
    blends = params.density <= 0.99f || params.densityEnvDepth >= 0.01f;
    grainEnvelope.setup(period, params.grains);
    setupFilters(1.0f / period);
    updateCounter = 0;
    limiterGain = params.antiBoost;
    fade = DrumFadeIn::over(params.fadeTime, period);
}

void NoiseGrainModel::setupFilters(float sampleRate) {
    using enum NoiseGrainParams::BandpassMode;
    const auto moving = [&](int32_t output, float cutoff, float resonance, float mix = 1.0f) {
        return DrumFilter::Settings{
            sampleRate, output, cutoff, resonance, params.filterEnvDecay, params.filterEnvDepth, isMono, mix};
    };
    const auto fixed = [&](int32_t output, float resonance, float mix) {
        return DrumFilter::Settings{sampleRate, output, params.bandCentre, resonance, 1.0f, 0.0f,
                                    isMono,     mix};
    };
    const NoiseGrainParams::BandpassMode mode = params.bandpassMode;
    filterCount = mode == OneBandpass ? 1 : mode == TwoBandpasses ? 2 : 3;
    if (mode == Clap) {
        filters[0].setup(moving(DrumFilter::TwoPole, params.clapLowCutoff, 0.0f));
        filters[1].setup(fixed(DrumFilter::Bandpass, params.resonance, 0.975f));
        filters[2].setup(fixed(DrumFilter::Highpass, 0.0f, 1.0f));
    } else if (filterCount < 3) {
        filters[0].setup(moving(DrumFilter::Bandpass, params.bandCentre, params.resonance, params.bandMix));
        filters[1] = filters[0];
    } else {
        const float low = std::clamp(params.bandCentre - params.bandWidth / 2.0f, 0.0f, 1.0f);
        const float high = std::clamp(params.bandCentre + params.bandWidth / 2.0f, 0.0f, 1.0f);
        filters[0].setup(moving(mode == GentleHigh ? DrumFilter::OnePole : DrumFilter::FourPole, high,
                                mode == ResonantLow ? 0.0f : params.resonance));
        filters[1].setup(moving(DrumFilter::Highpass, low, mode == ResonantLow ? params.resonance : 0.0f));
        filters[2] = filters[1];
    }
}

void NoiseGrainModel::updateCoefficients() {
    filters[0].updateCoefficients();
    if (filterCount > 1) filters[2].setCoefficients(filters[1].updateCoefficients());
    // Without an envelope the cutoffs never move.
    updateCounter = params.filterEnvDepth > 0.0f ? 8 : INT32_MAX;
}

// Interpolates between two frames in 256ths, and between two neighbours of the set in 128ths.
inline float NoiseGrainModel::readBlend(int32_t channel) const {
    const float place = std::min(1.0f, params.density + params.densityEnvDepth) * 11.0f;
    const auto lower = size_t(int32_t(place));
    const auto blend = int32_t((place - float(int32_t(place))) * 128.0f),
               fraction = int32_t(reader.fraction() * 256.0f);
    const auto interpolate = [&](const DrumSample& sample) {
        return sample.frames[2 * reader.nextFrame() + channel] * fraction +
               sample.frames[2 * reader.frame() + channel] * (256 - fraction);
    };
    return float(interpolate((*set)[lower]) * (128 - blend) +
                 interpolate((*set)[std::min(lower + 1, size_t(11))]) * blend) *
           0x1p-30f;
}

// Left and right, in the first two lanes.
inline Float4 NoiseGrainModel::read() {
    if (reader.isFinished()) return broadcast(reader.nextSilence());
    const auto channel = [this](int32_t index) {
        return blends ? readBlend(index) : reader.read(set->back().frames, index);
    };
    const float left = channel(0);
    Float4 frame = {left, left};
    if (!isMono) {
        const float right = channel(1), sum = left + right, side = (left - right) * params.width;
        frame = Float4{sum + side, sum - side};
    }
    reader.advance();
    params.densityEnvDepth *= params.densityDecay;
    return frame;
}

// Each filter runs one frame behind the one before it, so that the processor can work on all of them at once.
inline void NoiseGrainModel::filter(std::span<Frame> run) {
    for (size_t lead = 0; lead < run.size() + filterCount - 1; ++lead)
        for (size_t stage = 0; stage < filterCount; ++stage)
            if (stage <= lead && lead - stage < run.size()) {
                Frame& frame = run[lead - stage];
                frame.sound = filters[stage].process(frame.sound, frame.filterEnvelopeRunning);
            }
}

inline Float4 NoiseGrainModel::amplify(Float4 sound, float grain) {
    sound *= grain * limiterGain;
    if (const float peak = std::max(std::abs(sound[0]), std::abs(sound[1])); peak > 1.0f) {
        limiterGain /= peak;
        sound /= peak;
    }
    return sound * (fade.next() * params.spike.compensation * params.level * params.spike.next());
}

void NoiseGrainModel::render(float* __restrict left, float* __restrict right, int32_t frames) {
    for (int32_t done = 0; done < frames;) {
        if (updateCounter == 0) updateCoefficients();
        Frame buffer[longestRun];
        const std::span run(buffer, size_t(std::min({frames - done, updateCounter, longestRun})));
        updateCounter -= int32_t(run.size());
        // The filter of a clap stays open during its burst.
        for (Frame& frame : run)
            frame = {read(), grainEnvelope.next(),
                     params.bandpassMode != NoiseGrainParams::Clap || grainEnvelope.isInLastGrain()};
        filter(run);
        for (const Frame& frame : run) {
            const Float4 output = amplify(frame.sound, frame.grain);
            left[done] = output[0];
            right[done++] = output[1];
        }
    }
}

}  // namespace Zel::H3M
