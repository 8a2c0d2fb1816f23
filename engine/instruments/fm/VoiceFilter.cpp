#include "engine/instruments/fm/VoiceFilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/maths/Float4.h"
#include "engine/instruments/fm/OperatorBank.h"

namespace Zel::H3M {

// One stage of four channels: a state-variable filter in trapezoidal form.
struct VoiceFilter::Lanes {
    void load(size_t lane, const Stage& stage, const Memory& memory, int32_t index) {
        tuning[lane] = stage.tuning.value;
        tuningStep[lane] = stage.tuning.step;
        damping[lane] = stage.damping.value;
        dampingStep[lane] = stage.damping.step;
        bandMemory[lane] = memory.band[index];
        lowMemory[lane] = memory.low[index];
    }
    void save(size_t lane, Memory& memory, int32_t index) const {
        memory.band[index] = bandMemory[lane];
        memory.low[index] = lowMemory[lane];
    }

    template <Mode mode>
    Float4 next(Float4 input) {
        const Float4 bandFactor = 1.0f / (1.0f + tuning * (tuning + damping));
        const Float4 inputFactor = tuning * bandFactor;
        const Float4 difference = input - lowMemory;
        const Float4 band = bandFactor * bandMemory + inputFactor * difference;
        const Float4 low = (lowMemory + inputFactor * bandMemory) + tuning * inputFactor * difference;
        bandMemory = (band + band) - bandMemory;
        lowMemory = (low + low) - lowMemory;
        const Float4 damped = damping * band;
        tuning += tuningStep;
        damping += dampingStep;
        if constexpr (mode == Bandpass) return damped;
        if constexpr (mode == Highpass) return input - damped - low;
        return low;
    }

    Float4 tuning, tuningStep;
    Float4 damping, dampingStep;
    Float4 bandMemory, lowMemory;
};

void VoiceFilter::tune(Mode mode, float frequency, float resonance, int32_t frames) {
    // Without resonance the filter is as flat as can be, with one stage and with two. At full resonance it is
    // 21 dB louder at its frequency.
    constexpr float alone = 1.4142135f, first = 1.8477591f, second = 0.7653669f, least = 0.06f;
    const float tuning = std::tan(std::numbers::pi_v<float> * frequency);
    const float room = 1.0f - resonance;
    const float damping = least + (1.0f - least) * room * room;
    for (Stage& stage : stages) stage.tuning.aim(tuning, frames);
    stages[Ringing].damping.aim(damping * (mode == SteepLowpass ? second : alone), frames);
    stages[Flat].damping.aim(first, frames);
}

void VoiceFilter::advance(int32_t frames) {
    for (Stage& stage : stages) {
        stage.tuning.advance(frames);
        stage.damping.advance(frames);
    }
}

template <VoiceFilter::Mode mode>
void VoiceFilter::processFour(const Channel* channels, size_t count, int32_t frames) {
    Lanes ringing{}, flat{};
    float unused[OperatorBank::longestChunk] = {};
    float* samples[4] = {unused, unused, unused, unused};
    for (size_t lane = 0; lane < count; ++lane) {
        const Channel& channel = channels[lane];
        samples[lane] = channel.samples;
        ringing.load(lane, channel.filter->stages[Ringing], *channel.memory, Ringing);
        if constexpr (mode == SteepLowpass)
            flat.load(lane, channel.filter->stages[Flat], *channel.memory, Flat);
    }
    for (int32_t i = 0; i < frames; ++i) {
        Float4 x{samples[0][i], samples[1][i], samples[2][i], samples[3][i]};
        if constexpr (mode == SteepLowpass) x = flat.next<Lowpass>(x);
        x = ringing.next<mode>(x);
        for (size_t lane = 0; lane < 4; ++lane) samples[lane][i] = x[lane];
    }
    for (size_t lane = 0; lane < count; ++lane) {
        ringing.save(lane, *channels[lane].memory, Ringing);
        if constexpr (mode == SteepLowpass) flat.save(lane, *channels[lane].memory, Flat);
    }
}

void VoiceFilter::process(std::span<const Channel> channels, Mode mode, int32_t frames) {
    using Process = void (*)(const Channel*, size_t, int32_t);
    constexpr Process processes[] = {nullptr, processFour<Lowpass>, processFour<SteepLowpass>,
                                     processFour<Bandpass>, processFour<Highpass>};
    const Process process = processes[mode];
    if (!process) return;
    for (size_t first = 0; first < channels.size(); first += 4)
        process(&channels[first], std::min(channels.size() - first, size_t(4)), frames);
}

}  // namespace Zel::H3M
