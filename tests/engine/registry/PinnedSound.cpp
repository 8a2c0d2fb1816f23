// Pins the sound of every type of the registry, for a few seeded settings and for each of an effect's modes,
// to the levels in fixtures/levels.txt.
//
// For a new type, or a change that is meant to be heard, rewrite the lines of that type and commit them:
//
//     REWRITE_LEVELS=1 build/release/tests/engine_registry_tests --gtest_filter='*PinnedSound*/Chorus'
#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Noise.h"
#include "engine/parameters/kxParameterType.h"
#include "engine/registry/DspRegistry.h"
#include "tests/support/EffectHarness.h"
#include "tests/support/Folders.h"
#include "tests/support/InstrumentOnBench.h"
#include "tests/support/PinnedLevels.h"

using namespace Zel::H3M;

namespace {

constexpr double windowSeconds = 0.05;

struct Take {
    uint32_t seed;  // 0 leaves the parameters at their defaults
    float sampleRate;
    bool surround = false;  // for effects
    float share = 1.0f;     // of the way from the defaults to the seeded setting

    size_t framesOf(int windows) const { return size_t(windows) * size_t(windowSeconds * sampleRate); }
};
constexpr Take takes[] = {{0, 44100.0f}, {1, 96000.0f}, {2, 44100.0f},
                          {3, 96000.0f}, {4, 44100.0f}, {5, 44100.0f, true}};

// From 0 to 1, by FNV-1a over the key: a parameter keeps its value when others are added.
float seededValue(std::string_view key, uint32_t seed) {
    uint32_t hash = 2166136261u + seed * 7919u;
    for (int round = 0; round < 2; ++round)
        for (const char letter : key) hash = (hash ^ uint8_t(letter)) * 16777619u;
    return float(hash >> 8) * 0x1p-24f;
}

// Moves each parameter from its default towards a seeded value, by a share of the distance.
void applySetting(kxDSP& dsp, uint32_t seed, float share) {
    for (int32_t index = 0; seed != 0 && index < dsp.getParameterCount(false); ++index) {
        const kxParameterInfo& info = *dsp.getParameterInfo(index);
        if (info.key)
            dsp.setParameter(index, std::lerp(info.defaultValue, seededValue(info.key, seed), share));
    }
}

// A loud and a quiet burst of a tone with noise, different on each channel, and a pause for the tail.
Surround bursts(const Take& take) {
    Surround sound = surroundNoise(take.framesOf(windowCount), 0.15f);
    for (size_t channel = 0; channel < sound.size(); ++channel) {
        const Stereo tone = sineWave(110.0 * double(channel + 2), sound[0].size(), 0.5f, take.sampleRate);
        for (size_t i = 0; i < tone.size(); ++i) {
            const size_t window = i / take.framesOf(1);
            const float level = window < 5 ? 1.0f : window >= 8 && window < 14 ? 0.1f : 0.0f;
            sound[channel][i] = (sound[channel][i] + tone.left[i]) * level / float(1 + channel % 2);
        }
    }
    return sound;
}

// Dull noise with a tone, which fades by 72 dB: one band after the other passes every threshold.
Surround fadingNoise(const Take& take) {
    Surround sound = surroundNoise(take.framesOf(windowCount), 3.0f);
    for (size_t channel = 0; channel < sound.size(); ++channel) {
        const Stereo tone = sineWave(110.0 * double(channel + 2), sound[0].size(), 0.2f, take.sampleRate);
        float dull = 0.0f, duller = 0.0f;
        for (size_t i = 0; i < tone.size(); ++i) {
            dull += 0.1f * (sound[channel][i] - dull);
            duller += 0.1f * (dull - duller);
            sound[channel][i] =
                (duller + tone.left[i]) * float(std::exp2(-12.0 * double(i) / double(tone.size())));
        }
    }
    return sound;
}

// One of the choices of a parameter, such as a Compressor's "Opto".
struct Mode {
    int32_t parameter;
    float value;
};

// Channels that the effect leaves alone come back empty.
Surround playEffect(const char* type, const Take& take, const Mode* mode = nullptr) {
    EffectOnBench effect(type, {}, take.sampleRate);
    applySetting(*effect.operator->(), take.seed, take.share);
    if (mode) effect.setParameter(mode->parameter, mode->value);
    effect->prepare(nullptr);
    effect->idle();
    effect.context.playing = true;
    effect->notify(Transport::started, 0.0);
    effect->handleEvent(H3Event::noteOn(60, 100));
    const Surround input = mode ? fadingNoise(take) : bursts(take);
    if (take.surround) {
        Surround output = effect.render(input);
        for (size_t channel = 2; channel < output.size(); ++channel)
            if (output[channel] == input[channel]) output[channel].clear();
        return output;
    }
    Stereo sound;
    sound.left = input[0];
    sound.right = input[1];
    sound = effect.render(sound);
    return {sound.left, sound.right};
}

// A MIDI part plays a TestSynth.
Surround playNotes(const DspTypeEntry& type, const Take& take) {
    constexpr struct {
        int window;
        uint8_t status, data1, data2;
    } phrase[] = {{0, 0x90, 36, 120}, {0, 0x90, 60, 100}, {4, 0x80, 36, 0},  {6, 0x90, 38, 80},
                  {6, 0x90, 67, 40},  {9, 0xB0, 1, 90},   {11, 0xE0, 0, 96}, {12, 0xD0, 70, 0},
                  {15, 0x80, 38, 0},  {15, 0x80, 60, 0},  {16, 0x80, 67, 0}};
    const std::string follower = type.kind == DspKind::MidiPart ? "<H3Part Type=\"TestSynth\"/>" : "";
    InstrumentOnBench bench(
        take.sampleRate, "<H3Patch>" + partWithContent(type.name) + follower + "</H3Patch>", builtContent());
    // With all of its parameters at random, an instrument is silent too often.
    applySetting(*bench.dsp, take.seed, 0.16f * float(take.seed));
    bench.host.setPlaying(true);
    Stereo sound(take.framesOf(windowCount));
    for (int window = 0; window < windowCount; ++window) {
        for (const auto& message : phrase)
            if (message.window == window) bench.host.send(message.status, message.data1, message.data2, 17);
        const size_t start = take.framesOf(window);
        bench.host.render(&sound.left[start], &sound.right[start], int32_t(take.framesOf(1)));
    }
    return {sound.left, sound.right};
}

// Each mode of an effect, with the other parameters half way to a seeded setting. Both channels make one
// line, in which the highs are raised again, so that they count.
void measureModes(const char* type, PinnedLevels& levels) {
    const Take take{1, 44100.0f, false, 0.5f};
    EffectOnBench effect(type);
    for (int32_t index = 0; index < effect->getParameterCount(false); ++index) {
        const kxParameterInfo& info = *effect->getParameterInfo(index);
        const int32_t steps = info.type->getStepCount();
        const auto kind = info.type->getKind();
        if (steps > 8 || (kind != kxParameterType::Kind::String && kind != kxParameterType::Kind::OnOff))
            continue;
        for (int32_t step = 0; step <= steps; ++step) {
            setWhiteNoiseState(1);
            const Mode mode{index, info.type->fromStep(step)};
            const Surround sound = playEffect(type, take, &mode);
            std::vector<float> mix(sound[0].size());
            for (size_t i = 0; i < mix.size(); ++i) mix[i] = sound[0][i] + 0.5f * sound[1][i];
            for (int order = 0; order < 2; ++order)
                for (size_t i = mix.size() - 1; i > 0; --i) mix[i] -= 0.9f * mix[i - 1];
            const std::string name = std::string(type) + "/" + info.key + "=" + std::to_string(step);
            levels[name] = windowLevels(mix);
        }
    }
}

PinnedLevels measure(const DspTypeEntry& type) {
    PinnedLevels levels;
    const bool takesNotes = type.kind == DspKind::Instrument || type.kind == DspKind::MidiPart;
    if (!takesNotes) measureModes(type.name, levels);
    for (const Take& take : takes) {
        setWhiteNoiseState(1);
        const Surround sound = takesNotes ? playNotes(type, take) : playEffect(type.name, take);
        const std::string name = std::string(type.name) + "/" + std::to_string(take.seed) + "/";
        for (size_t channel = 0; channel < sound.size(); ++channel)
            if (!sound[channel].empty())
                levels[name + std::to_string(channel)] = windowLevels(sound[channel]);
    }
    return levels;
}

std::vector<const char*> typeNames() {
    std::vector<const char*> names;
    for (const DspTypeEntry& entry : dspTypeList())
        if (std::string_view(entry.name) != "H3Part") names.push_back(entry.name);
    return names;
}

class PinnedSound : public testing::TestWithParam<const char*> {
protected:
    PinnedSound() {
        h3SetDebugSink([](const char*) {});
    }
    ~PinnedSound() override { h3SetDebugSink(nullptr); }
};

}  // namespace

TEST_P(PinnedSound, KeepsItsLevels) {
    expectPinnedLevels(testFile("engine/registry/fixtures/levels.txt"), GetParam(),
                       measure(*findDspType(GetParam())));
}

INSTANTIATE_TEST_SUITE_P(Types, PinnedSound, testing::ValuesIn(typeNames()),
                         [](const auto& name) { return std::string(name.param); });
