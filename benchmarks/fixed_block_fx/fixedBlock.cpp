// Every fixed-block effect, turned up where it rests at its defaults, and each recursion of the filter
// kernels.
#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "benchmarks/Row.h"
#include "fixed_block_fx/EffectDescriptor.h"
#include "fixed_block_fx/filters/FilterState.h"
#include "fixed_block_fx/filters/FrequencyScale.h"

using namespace Zel::FixedBlock;

namespace {

// The time of a row includes interleaving.
template <class Process>
void playInterleaved(Measurement& row, Process process) {
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t start = 0; start < frames; start += blockFrames) {
            StereoBlock block;
            for (int n = 0; n < blockFrames; ++n) block[n] = Frame{left[start + n], right[start + n]};
            process(block);
            for (int n = 0; n < blockFrames; ++n) {
                left[start + n] = block[n][0];
                right[start + n] = block[n][1];
            }
        }
    });
}

constexpr std::pair<std::string_view, int32_t> turnedUp[] = {
    {"Thresh", -30},  {"Oldskool", 1},    {"Head2", 50}, {"Head3", 50}, {"Head4", 50},   {"InGate", 90},
    {"OutGate", 100}, {"Frequency", 200}, {"Gain", 60},  {"Gain1", 60}, {"LowGain", 60}, {"Feedbk", 50}};

void playEffect(Measurement& row, const EffectDescriptor& effect) {
    const auto memory = std::make_unique<std::byte[]>(effect.stateSize);
    EffectState* const state = reinterpret_cast<EffectState*>(memory.get());
    if (SyncBlock* tempo = effect.getSyncBlock(state)) std::ranges::fill(tempo->divisionLength, 11025.0f);
    effect.init(state);
    for (int32_t i = 0; i < effect.parameterCount; ++i)
        for (const auto& [name, setting] : turnedUp)
            if (name == effect.parameters[i].name) effect.setParam(state, i, setting);
    playInterleaved(row,
                    [&](StereoBlock& block) { effect.process(state, nullptr, samplesOf(block).data()); });
    effect.destroy(state);
}

struct Kernel {
    const char* name;
    FilterType type;
    int32_t slope;
};

constexpr Kernel kernels[] = {
    {"all-pass", FilterType::Allpass, 0},
    {"one-pole low-pass", FilterType::Lowpass, 0},
    {"one-pole high-pass", FilterType::Highpass, 0},
    {"bell of one stage", FilterType::PeakingEQ, 1},
    {"low-pass of four stages", FilterType::Lowpass, 4},
    {"high-pass of four stages", FilterType::Highpass, 4},
    {"shaped low-pass", FilterType::ShapedLowpass, 0},
    {"ladder of four stages", FilterType::Ladder4, 0},
    {"three formants", FilterType::FormantA, 0},
};

FilterState filterOf(const Kernel& kernel, Channels channels) {
    FilterState filter;
    initFilterState(filter, kernel.type, kernel.slope, channels, positionOfHz(1000.0f), 0.3f, 1.0f);
    filter.updateCoefficients(&filter);
    return filter;
}

void playStereo(Measurement& row, const Kernel& kernel) {
    FilterState filter = filterOf(kernel, Channels::Stereo);
    playInterleaved(row, [&](StereoBlock& block) { filter.run(block); });
}

void playMono(Measurement& row, const Kernel& kernel) {
    FilterState filter = filterOf(kernel, Channels::Mono);
    row.play([&](float* left, float*, int32_t frames) {
        for (int32_t start = 0; start < frames; start += blockFrames)
            filter.processBlock(&filter, left + start);
    });
}

const bool registered = [] {
    for (const EffectDescriptor* effect : std::span(effectDescriptors, effectDescriptorCount))
        Row(std::string("fixed-block effects/") + effect->name,
            [effect](auto& row) { playEffect(row, *effect); });
    for (const Kernel& kernel : kernels) {
        const std::string name = std::string("fixed-block filters/") + kernel.name;
        Row(name, [&kernel](auto& row) { playStereo(row, kernel); });
        Row(name + ", mono", [&kernel](auto& row) { playMono(row, kernel); });
    }
    return true;
}();

}  // namespace
