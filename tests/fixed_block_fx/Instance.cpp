/*
 * Drives one effect through its table of functions the way a host would, in blocks of 64
 * interleaved stereo frames. Construction lays out raw memory, fills in the tempo block if the
 * effect has one, and calls init. After that, settings go in by name and render passes audio
 * through while it advances the tempo. A guard around init and processing reports calls that are
 * not fit for real time.
 */
#include "tests/fixed_block_fx/Instance.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string>

#include "tests/support/RealtimeGuard.h"
#include "tests/support/Response.h"

namespace {

const EffectDescriptor& effectNamed(std::string_view name) {
    for (const EffectDescriptor* effect : allEffects())
        if (effect->name == name) return *effect;
    throw std::invalid_argument("There is no effect " + std::string(name));
}

}  // namespace

// Members are set up in the order of their declaration: state points into memory, and tempo is
// looked up through state before init has run. The 8 extra bytes make room for the shifted start.
Instance::Instance(const EffectDescriptor& descriptor, std::byte fill)
    : descriptor(descriptor),
      memory(descriptor.stateSize + 8, fill),
      state(reinterpret_cast<EffectState*>(memory.data() + 8)),
      tempo(descriptor.getSyncBlock(state)) {
    for (int i = 0; tempo && i < 15; ++i) {
        tempo->divisionPhase[i] = 0.0f;
        tempo->divisionLength[i] = 1000.0f * float(i + 1);
    }
    // Starts only now, so that allocating the memory above is not counted.
    const RealtimeGuard guard;
    const int32_t result = descriptor.init(state);
    EXPECT_EQ(guard.violations(), 0);
    EXPECT_EQ(result, 0);
}

Instance::Instance(std::string_view name, std::initializer_list<Setting> settings)
    : Instance(effectNamed(name)) {
    for (const Setting& setting : settings) set(setting.name, setting.value);
    reset();
}

Instance& Instance::set(std::string_view name, int32_t value) {
    // An unknown name leaves the index at parameterCount, which setParam must refuse, and the
    // failure then reports the name.
    int32_t index = 0;
    while (index < descriptor.parameterCount && descriptor.parameters[index].name != name) ++index;
    EXPECT_EQ(descriptor.setParam(state, index, value), 0) << descriptor.name << " has no " << name;
    return *this;
}

void Instance::setDivisionLengths(float samples) {
    // Needs an effect with a tempo, since the pointer is not checked here.
    std::ranges::fill(tempo->divisionLength, samples);
}

Stereo Instance::render(Stereo audio) {
    // Rounds up to whole blocks and pads with zeros: 65 samples become 128, while 64 stay 64.
    audio.left.resize((audio.size() + 63) / 64 * 64);
    audio.right.resize(audio.size());
    // The resizing above may allocate and therefore has to come before the guard.
    const RealtimeGuard guard;
    for (size_t start = 0; start < audio.size(); start += 64) {
        alignas(8) float storage[129];
        // The 129th float makes room for this shift by one, which leaves the frames off the 8-byte
        // boundary.
        float* const frames = storage + 1;  // aligned as a float only
        for (size_t n = 0; n < 64; ++n) {
            frames[2 * n] = audio.left[start + n];
            frames[2 * n + 1] = audio.right[start + n];
        }
        descriptor.process(state, nullptr, frames);
        for (size_t n = 0; n < 64; ++n) {
            audio.left[start + n] = frames[2 * n];
            audio.right[start + n] = frames[2 * n + 1];
        }
        // Phases are fractions of a division and wrap at 1. With a length of 1000 samples, each
        // block adds 64 / 1000 = 0.064.
        for (int i = 0; tempo && i < 15; ++i)
            tempo->divisionPhase[i] =
                std::fmod(tempo->divisionPhase[i] + 64.0f / tempo->divisionLength[i], 1.0f);
    }
    EXPECT_EQ(guard.violations(), 0) << descriptor.name;
    return audio;
}

double Instance::dbAt(double hz, float amplitude) {
    // 690 blocks are 44160 samples. Only the last 22050 are measured, so the effect has 22110 to
    // settle.
    const Stereo output = render(sineWave(hz, 690 * 64, amplitude));
    return inDb(amplitudeAt(lastOf(output.left, 22050), hz) / amplitude);
}

size_t onsetOf(std::span<const float> samples) {
    return size_t(std::ranges::find_if(samples, [](float x) { return x != 0.0f; }) - samples.begin());
}

size_t peakIndexOf(std::span<const float> samples, size_t first) {
    const auto magnitude = [](float x) { return std::abs(x); };
    // Counted from the start of samples, not from first, so the result can index samples directly.
    return size_t(std::ranges::max_element(samples.subspan(first), {}, magnitude) - samples.begin());
}

Stereo leftOnly(Stereo audio) {
    std::ranges::fill(audio.right, 0.0f);
    return audio;
}
