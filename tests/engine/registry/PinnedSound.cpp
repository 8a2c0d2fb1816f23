// Pins the sound of every type of the registry: the levels of short windows, for a few seeded settings, must
// stay within 0.1 dB of fixtures/levels.txt. This only notices change; whether a type sounds right is for its
// own tests to say.
//
// For a new type, or a change that is meant to be heard, rewrite the lines of that type and commit them:
//
//     REWRITE_LEVELS=1 build/release/tests/engine_registry_tests --gtest_filter='*PinnedSound*/Chorus'
//
// The other lines stay as they are, and the file is sorted, so that branches merge.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <map>
#include <sstream>

#include "engine/core/Log.h"
#include "engine/core/Noise.h"
#include "engine/registry/DspRegistry.h"
#include "tests/support/EffectHarness.h"
#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

namespace {

const std::string fixturePath = KYT9_TEST_FOLDER "/engine/registry/fixtures/levels.txt";

// A line of the fixture is "type/take/channel", then the level of each window in hundredths of a dB below
// full scale.
using Levels = std::map<std::string, std::vector<int>>;
constexpr int windowCount = 24;
constexpr double windowSeconds = 0.05;
constexpr int silence = 9000;  // quieter windows are mostly rounding errors
constexpr int tolerance = 10;

struct Take {
    uint32_t seed;  // 0 leaves the parameters at their defaults
    float sampleRate;
    bool surround = false;  // for effects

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

// Channels that the effect leaves alone come back empty.
Surround playEffect(const char* type, const Take& take) {
    EffectOnBench effect(type, {}, take.sampleRate);
    applySetting(*effect.operator->(), take.seed, 1.0f);
    effect->prepare(nullptr);
    effect->idle();
    effect.context.playing = true;
    effect->notify(Transport::started, 0.0);
    effect->handleEvent(H3Event::noteOn(60, 100));
    const Surround input = bursts(take);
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
    InstrumentOnBench bench(take.sampleRate,
                            "<H3Patch>" + partWithContent(type.name) + follower + "</H3Patch>",
                            KYT9_BUILT_CONTENT);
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

std::vector<int> windowLevels(std::span<const float> samples) {
    std::vector<int> levels;
    const size_t frames = samples.size() / windowCount;
    for (size_t start = 0; start < samples.size(); start += frames) {
        const double level = -2000.0 * std::log10(double(rmsOf(samples.subspan(start, frames))));
        levels.push_back(level < silence ? int(std::lround(std::max(level, -99999.0))) : silence);
    }
    return levels;
}

Levels measure(const DspTypeEntry& type) {
    Levels levels;
    for (const Take& take : takes) {
        setWhiteNoiseState(1);
        const bool takesNotes = type.kind == DspKind::Instrument || type.kind == DspKind::MidiPart;
        const Surround sound = takesNotes ? playNotes(type, take) : playEffect(type.name, take);
        const std::string name = std::string(type.name) + "/" + std::to_string(take.seed) + "/";
        for (size_t channel = 0; channel < sound.size(); ++channel)
            if (!sound[channel].empty())
                levels[name + std::to_string(channel)] = windowLevels(sound[channel]);
    }
    return levels;
}

Levels readFixture() {
    Levels levels;
    std::ifstream file(fixturePath);
    for (std::string line, name; std::getline(file, line);) {
        std::istringstream words(line);
        if (words >> name) levels[name].assign(std::istream_iterator<int>(words), {});
    }
    return levels;
}

void writeFixture(const Levels& levels) {
    std::ofstream file(fixturePath);
    for (const auto& [name, windows] : levels) {
        file << name;
        for (const int level : windows) file << ' ' << level;
        file << '\n';
    }
    EXPECT_TRUE(file.flush()) << "can't write " << fixturePath;
}

std::string typeOf(const Levels::value_type& line) {
    return line.first.substr(0, line.first.find('/'));
}

void expectSame(const Levels& measured, const Levels& pinned) {
    ASSERT_EQ(measured.size(), pinned.size())
        << "lines in the fixture; the top of this file says how to add them";
    for (const auto& [name, windows] : measured) {
        ASSERT_TRUE(pinned.contains(name) && pinned.at(name).size() == windows.size()) << name;
        for (size_t window = 0; window < windows.size(); ++window)
            ASSERT_NEAR(windows[window], pinned.at(name)[window], tolerance) << name << ", window " << window;
    }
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
    const Levels measured = measure(*findDspType(GetParam()));
    Levels fixture = readFixture();
    if (std::getenv("REWRITE_LEVELS")) {
        std::erase_if(fixture, [](const auto& line) { return typeOf(line) == GetParam(); });
        fixture.insert(measured.begin(), measured.end());
        writeFixture(fixture);
    } else {
        std::erase_if(fixture, [](const auto& line) { return typeOf(line) != GetParam(); });
        expectSame(measured, fixture);
    }
}

INSTANTIATE_TEST_SUITE_P(Types, PinnedSound, testing::ValuesIn(typeNames()),
                         [](const auto& name) { return std::string(name.param); });
