#include "engine/instruments/fm/VoiceFilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/maths/Interleaved.h"
#include "engine/instruments/fm/ChunkKernel.h"
#include "engine/instruments/fm/OperatorBank.h"

namespace Zel::H3M {

// One stage of several channels: a state-variable filter in trapezoidal form.
template <class Floats>
struct VoiceFilter::Lanes {
    void load(size_t lane, const Channel& channel, int32_t stage) {
        tuning[lane] = channel.filter->tuning.value;
        tuningStep[lane] = channel.filter->tuning.step;
        damping[lane] = channel.filter->dampings[stage].value;
        dampingStep[lane] = channel.filter->dampings[stage].step;
        edge[lane] = channel.filter->edges[stage].value;
        edgeStep[lane] = channel.filter->edges[stage].step;
        bandMemory[lane] = channel.memory->band[stage];
        lowMemory[lane] = channel.memory->low[stage];
    }
    void save(size_t lane, Memory& memory, int32_t stage) const {
        memory.band[stage] = bandMemory[lane];
        memory.low[stage] = lowMemory[lane];
    }

    template <Mode mode>
    Floats next(Floats input) {
        const Floats bandFactor = 1.0f / (1.0f + tuning * (tuning + damping));
        const Floats inputFactor = tuning * bandFactor;
        const Floats difference = input - lowMemory;
        const Floats band = bandFactor * bandMemory + inputFactor * difference;
        const Floats low = (lowMemory + inputFactor * bandMemory) + tuning * inputFactor * difference;
        bandMemory = (band + band) - bandMemory;
        lowMemory = (low + low) - lowMemory;
        const Floats damped = damping * band;
        tuning += tuningStep;
        damping += dampingStep;
        if constexpr (mode == Bandpass) return damped;
        const Floats high = input - damped - low;
        if constexpr (mode == Highpass) return high;
        const Floats output = low - edge * high;
        edge += edgeStep;
        return output;
    }

    Floats tuning, tuningStep;
    Floats damping, dampingStep;
    Floats edge, edgeStep;
    Floats bandMemory, lowMemory;
};

void VoiceFilter::tune(Mode mode, float frequency, float resonance, int32_t frames) {
    // Without resonance the filter is as flat as can be, with one stage and with two. At full resonance it is
    // 21 dB louder at its frequency.
    constexpr float alone = 1.4142135f, first = 1.8477591f, second = 0.7653669f, least = 0.06f;
    tuning.aim(frequency == tunedFrequency ? tuning.target : std::tan(std::numbers::pi_v<float> * frequency),
               frames);
    tunedFrequency = frequency;
    const float room = 1.0f - resonance;
    const float damping = least + (1.0f - least) * room * room;
    dampings[Ringing].aim(damping * (mode == SteepLowpass ? second : alone), frames);
    dampings[Flat].aim(first, frames);
    // Without this a low-pass would fall to nothing at half the sample rate, and sound darker the lower that
    // is. It is the gain of the analogue filter there, less where the cutoff is so high that the tops would
    // stand out.
    const float ratio = 0.5f / frequency, square = ratio * ratio;
    for (int32_t stage = 0; stage < stageCount; ++stage) {
        const float own = dampings[stage].target;
        const float gain = 1.0f / std::sqrt((square - 1.0f) * (square - 1.0f) + square * own * own);
        edges[stage].aim(gain * (1.0f - 1.0f / square), frames);
    }
}

void VoiceFilter::advance(int32_t frames) {
    tuning.advance(frames);
    for (LinearRamp& damping : dampings) damping.advance(frames);
    for (LinearRamp& edge : edges) edge.advance(frames);
}

template <class Vector, VoiceFilter::Mode mode>
void VoiceFilter::processSideBySide(std::span<const Channel> channels, int32_t frames) {
    using Floats = typename Vector::Floats;
    Lanes<Floats> ringing, flat;
    float* samples[Vector::width];
    for (size_t lane = 0; lane < Vector::width; ++lane) {
        // Spare lanes repeat the last channel, which is faster than clearing them.
        const Channel& channel = channels[std::min(lane, channels.size() - 1)];
        samples[lane] = channel.samples;
        ringing.load(lane, channel, Ringing);
        if constexpr (mode == SteepLowpass) flat.load(lane, channel, Flat);
    }
    Interleaved<Vector::width, OperatorBank::longestChunk> sound;
    sound.readFrom(samples, channels.size(), frames);
    for (int32_t i = 0; i < frames; ++i) {
        Floats x = sound.template get<Floats>(i);
        if constexpr (mode == SteepLowpass) x = flat.template next<Lowpass>(x);
        sound.set(i, ringing.template next<mode>(x));
    }
    sound.writeTo(samples, channels.size(), frames);
    for (size_t lane = 0; lane < channels.size(); ++lane) {
        ringing.save(lane, *channels[lane].memory, Ringing);
        if constexpr (mode == SteepLowpass) flat.save(lane, *channels[lane].memory, Flat);
    }
}

template <VoiceFilter::Mode mode>
void VoiceFilter::processAll(std::span<const Channel> channels, int32_t frames) {
    runChunkKernel(frames, [&]<class Vector>(Vector, int32_t frames) {
        for (size_t first = 0; first < channels.size(); first += Vector::width) {
            const size_t count = std::min(channels.size() - first, Vector::width);
            processSideBySide<Vector, mode>(channels.subspan(first, count), frames);
        }
    });
}

void VoiceFilter::process(std::span<const Channel> channels, Mode mode, int32_t frames) {
    using Process = void (*)(std::span<const Channel>, int32_t);
    constexpr Process processes[] = {nullptr, processAll<Lowpass>, processAll<SteepLowpass>,
                                     processAll<Bandpass>, processAll<Highpass>};
    if (const Process process = processes[mode]) process(channels, frames);
}

}  // namespace Zel::H3M
