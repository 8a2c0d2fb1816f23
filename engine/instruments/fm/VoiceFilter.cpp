#include "engine/instruments/fm/VoiceFilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/common/Float4.h"
#include "engine/instruments/fm/OperatorBank.h"

namespace Zel::H3M {

// One stage of four channels: a state-variable filter in trapezoidal form.
struct VoiceFilter::Lanes {
    void load(size_t lane, const Stage& stage, const Memory& memory, int32_t index) {
        const GainRamp* const ramps[] = {&stage.band, &stage.bandFromInput, &stage.lowFromInput,
                                         &stage.damping};
        for (int i = 0; i < 4; ++i) {
            factors[i][lane] = ramps[i]->value;
            steps[i][lane] = ramps[i]->step;
        }
        bandMemory[lane] = memory.band[index];
        lowMemory[lane] = memory.low[index];
    }
    void save(size_t lane, Memory& memory, int32_t index) const {
        memory.band[index] = bandMemory[lane];
        memory.low[index] = lowMemory[lane];
    }

    template <Mode mode>
    Float4 next(Float4 input) {
        const Float4 difference = input - lowMemory;
        const Float4 band = factors[0] * bandMemory + factors[1] * difference;
        const Float4 low = (lowMemory + factors[1] * bandMemory) + factors[2] * difference;
        bandMemory = (band + band) - bandMemory;
        lowMemory = (low + low) - lowMemory;
        const Float4 damped = factors[3] * band;
        for (int i = 0; i < 4; ++i) factors[i] += steps[i];
        if constexpr (mode == Bandpass) return damped;
        if constexpr (mode == Highpass) return input - damped - low;
        return low;
    }

    Float4 factors[4], steps[4];
    Float4 bandMemory, lowMemory;
};

void VoiceFilter::Stage::tune(float tuning, float newDamping, int32_t frames) {
    const float input = 1.0f / (1.0f + tuning * (tuning + newDamping));
    band.aim(input, frames);
    bandFromInput.aim(tuning * input, frames);
    lowFromInput.aim(tuning * tuning * input, frames);
    damping.aim(newDamping, frames);
}

void VoiceFilter::Stage::advance(int32_t frames) {
    for (GainRamp* ramp : {&band, &bandFromInput, &lowFromInput, &damping}) ramp->advance(frames);
}

void VoiceFilter::tune(Mode mode, float frequency, float resonance, int32_t frames) {
    // Without resonance the filter is as flat as can be, with one stage and with two. At full resonance it is
    // 21 dB louder at its frequency.
    constexpr float alone = 1.4142135f, first = 1.8477591f, second = 0.7653669f, least = 0.06f;
    const float tuning = std::tan(std::numbers::pi_v<float> * frequency);
    const float room = 1.0f - resonance;
    const float damping = least + (1.0f - least) * room * room;
    stages[Ringing].tune(tuning, damping * (mode == SteepLowpass ? second : alone), frames);
    if (mode == SteepLowpass) stages[Flat].tune(tuning, first, frames);
}

void VoiceFilter::advance(int32_t frames) {
    for (Stage& stage : stages) stage.advance(frames);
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
