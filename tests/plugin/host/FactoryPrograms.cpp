// What a musician may expect of every program that comes with the plug-in.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>

#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/host/PluginHost.h"
#include "tools/host/Recording.h"

using namespace Zel;

namespace {

constexpr int sampleRate = 48000;

// How loud a sound is at its loudest moment: its perceived loudness, over 125 ms. In decibels.
float loudnessOf(const Recording& sound) {
    struct Biquad {
        double process(double x) {
            const double y = b0 * x + first;
            first = b1 * x - a1 * y + second;
            second = b2 * x - a2 * y;
            return y;
        }
        double b0, b1, b2, a1, a2;
        double first = 0.0, second = 0.0;
    };
    std::vector<double> powers(sound.left.size());
    for (const std::vector<float>* channel : {&sound.left, &sound.right}) {
        Biquad head{1.53512486, -2.69169619, 1.19839281, -1.69065929, 0.73248077};
        Biquad lowCut{1.0, -2.0, 1.0, -1.99004745, 0.99007225};
        for (size_t i = 0; i < powers.size(); ++i) {
            const double weighted = lowCut.process(head.process((*channel)[i]));
            powers[i] += weighted * weighted;
        }
    }
    double power = 0.0, loudest = 0.0;
    for (const double present : powers) {
        power += (present - power) / (0.125 * sampleRate);
        loudest = std::max(loudest, power);
    }
    return float(10.0 * std::log10(loudest + 1e-12));
}

// A plug-in that plays one of the programs.
class Player {
public:
    explicit Player(int program) {
        plugin.setCurrentProgram(program);
        name = plugin.getProgramName(plugin.getCurrentProgram()).toStdString();
        lowKey = name.find("Bass") == name.npos ? 48 : 28;
        plugin.setNonRealtime(true);
        plugin.prepareToPlay(sampleRate, blockSize);
    }

    // Holds the keys for a second.
    Recording play(std::initializer_list<int> keys, int velocity, double seconds) {
        Recording sound(sampleRate);
        sound.resize(size_t(seconds * sampleRate));
        for (int start = 0; start < int(sound.left.size()); start += blockSize) {
            juce::MidiBuffer midi;
            for (const int key : keys) {
                if (start == 0) midi.addEvent(juce::MidiMessage::noteOn(1, key, uint8_t(velocity)), 0);
                if (start == sampleRate) midi.addEvent(juce::MidiMessage::noteOff(1, key), 0);
            }
            float* channels[] = {&sound.left[size_t(start)], &sound.right[size_t(start)]};
            juce::AudioBuffer<float> audio(channels, 2, std::min(blockSize, int(sound.left.size()) - start));
            plugin.processBlock(audio, midi);
        }
        return sound;
    }

    PluginWrapperBase plugin;
    std::string name;
    int lowKey;  // the bottom of its family's usual range

private:
    static constexpr int blockSize = 240;
};

class FactoryPrograms : public testing::Test {
protected:
    FactoryPrograms() {
        const auto libraries = PluginHost::bundle().findChildFiles(juce::File::findFiles, true, "*.so");
        ::setenv("KYT9_CONTENT", libraries[0].getParentDirectory().getFullPathName().toRawUTF8(), 1);
        ::setenv("HOME", home.path("").c_str(), 1);  // without programs of the user's own
    }
    ~FactoryPrograms() override { ::unsetenv("KYT9_CONTENT"); }

    template <class Examine>
    void forEach(Examine&& examine) {
        const int count = PluginWrapperBase().getNumPrograms();
        EXPECT_GE(count, 24);
        for (int program = 0; program < count; ++program) {
            Player player(program);
            EXPECT_EQ(player.plugin.getCurrentProgram(), program);
            examine(player);
        }
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    const TemporaryFolder home;
};

}  // namespace

TEST_F(FactoryPrograms, AreEquallyLoud) {
    std::map<float, std::string> levels;
    forEach([&](Player& player) {
        float sum = 0.0f;
        for (const int octave : {0, 12, 24})
            sum += loudnessOf(player.play({player.lowKey + octave}, 100, 4.0));
        levels[sum / 3.0f] = player.name;
    });
    const auto [softest, loudest] = std::pair(*levels.begin(), *levels.rbegin());
    EXPECT_LT(loudest.first - softest.first, 3.0f) << loudest.second << " is at " << loudest.first << " dB, "
                                                   << softest.second << " at " << softest.first;
}

TEST_F(FactoryPrograms, HaveHeadroomForEightLoudNotes) {
    forEach([](Player& player) {
        const int key = player.lowKey;
        const Recording chord =
            player.play({key, key + 7, key + 12, key + 19, key + 24, key + 28, key + 31, key + 36}, 127, 2.0);
        EXPECT_LT(chord.peak(), 1.0f) << player.name;
    });
}

// The first four macros, the modulation wheel and the pressure change the sound.
TEST_F(FactoryPrograms, RespondToMacrosWheelAndPressure) {
    forEach([](Player& player) {
        std::map<juce::String, juce::String> texts;
        for (juce::AudioProcessorParameter* parameter : player.plugin.getParameters())
            texts[parameter->getName(100)] = parameter->getCurrentValueAsText().trim();
        juce::StringArray sources;
        for (int row = 1; row <= 8; ++row) {
            const juce::String start = "Mod " + juce::String(row);
            if (texts[start + " Destination"] == "-" || texts[start + " Depth"] == "0 %") continue;
            sources.add(texts[start + " Source"]);
            sources.add(texts[start + " Via"]);
        }
        for (const char* source : {"Macro 1", "Macro 2", "Macro 3", "Macro 4", "Mod Wheel", "Pressure"})
            EXPECT_TRUE(sources.contains(source)) << player.name << " makes no use of " << source;
    });
}

TEST_F(FactoryPrograms, FallSilentAfterTheirNotes) {
    forEach([](Player& player) {
        player.play({player.lowKey + 12}, 127, 12.0);
        EXPECT_LT(player.play({}, 0, 0.5).peak(), 0.0003f) << player.name;
    });
}
