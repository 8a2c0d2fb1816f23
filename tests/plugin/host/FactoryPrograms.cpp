// What a musician may expect of every program that comes with the plug-in.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>

#include "tests/support/TemporaryFolder.h"
#include "tools/PluginHost.h"
#include "tools/Recording.h"

namespace {

constexpr int sampleRate = 48000;

// How loud a sound is at its loudest moment: what the ear hears of it, over 125 ms. In decibels.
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
    double power = 0.0, loudest = 0.0;
    std::vector<double> powers(sound.left.size());
    for (const std::vector<float>* channel : {&sound.left, &sound.right}) {
        Biquad head{1.53512486, -2.69169619, 1.19839281, -1.69065929, 0.73248077};
        Biquad lowCut{1.0, -2.0, 1.0, -1.99004745, 0.99007225};
        for (size_t i = 0; i < powers.size(); ++i) {
            const double heard = lowCut.process(head.process((*channel)[i]));
            powers[i] += heard * heard;
        }
    }
    for (const double present : powers) {
        power += (present - power) / (0.125 * sampleRate);
        loudest = std::max(loudest, power);
    }
    return float(10.0 * std::log10(loudest + 1e-12));
}

class FactoryPrograms : public testing::Test {
protected:
    FactoryPrograms() {
        ::setenv("HOME", home.path("").c_str(), 1);  // without programs of the user's own
        juce::String error;
        host = PluginHost::load(error, sampleRate);
        if (!host) throw std::runtime_error(error.toStdString());
    }

    // Calls examine(name, lowest key) with each program ready to play.
    template <class Examine>
    void forEach(Examine&& examine) {
        juce::AudioPluginInstance& plugin = host->getPlugin();
        ASSERT_GE(plugin.getNumPrograms(), 24);
        for (int index = 0; index < plugin.getNumPrograms(); ++index) {
            const juce::String name = plugin.getProgramName(index);
            plugin.setCurrentProgram(index);
            play({}, 0, 0.3);
            examine(name.toStdString(), name.contains("Bass") ? 28 : 48);
        }
    }

    // Holds the keys for a second.
    Recording play(std::initializer_list<int> keys, int velocity, double seconds) {
        Recording sound(sampleRate);
        sound.resize(size_t(seconds * sampleRate));
        for (const int key : keys) {
            host->send(0x90, uint8_t(key), uint8_t(velocity));
            host->send(0x80, uint8_t(key), 0, sampleRate);
        }
        host->render(sound.left.data(), sound.right.data(), int(sound.left.size()));
        return sound;
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    const TemporaryFolder home;
    std::unique_ptr<PluginHost> host;
};

}  // namespace

TEST_F(FactoryPrograms, AreEquallyLoud) {
    std::map<float, std::string> levels;
    forEach([&](const std::string& name, int key) {
        float sum = 0.0f;
        for (const int octave : {0, 12, 24}) sum += loudnessOf(play({key + octave}, 100, 2.0));
        levels[sum / 3.0f] = name;
    });
    const auto [softest, loudest] = std::pair(*levels.begin(), *levels.rbegin());
    EXPECT_LT(loudest.first - softest.first, 3.0f) << loudest.second << " is at " << loudest.first << " dB, "
                                                   << softest.second << " at " << softest.first;
}

TEST_F(FactoryPrograms, HaveRoomForEightLoudNotes) {
    forEach([&](const std::string& name, int key) {
        const Recording chord =
            play({key, key + 7, key + 12, key + 19, key + 24, key + 28, key + 31, key + 36}, 127, 2.0);
        EXPECT_LT(chord.peak(), 1.0f) << name;
    });
}

// The first four macros, the modulation wheel and the pressure lead somewhere.
TEST_F(FactoryPrograms, AnswerToTheHands) {
    forEach([&](const std::string& name, int) {
        std::map<juce::String, juce::String> texts;
        for (juce::AudioProcessorParameter* parameter : host->getPlugin().getParameters())
            texts[parameter->getName(100)] = parameter->getCurrentValueAsText().trim();
        juce::StringArray sources;
        for (int row = 1; row <= 8; ++row) {
            const juce::String start = "Mod " + juce::String(row);
            if (texts[start + " Destination"] == "-" || texts[start + " Depth"] == "0 %") continue;
            sources.add(texts[start + " Source"]);
            sources.add(texts[start + " Via"]);
        }
        for (const char* source : {"Macro 1", "Macro 2", "Macro 3", "Macro 4", "Mod Wheel", "Pressure"})
            EXPECT_TRUE(sources.contains(source)) << name << " makes no use of " << source;
    });
}

TEST_F(FactoryPrograms, FallSilentAfterTheirNotes) {
    forEach([&](const std::string& name, int key) {
        play({key + 12}, 127, 12.0);
        EXPECT_LT(play({}, 0, 0.5).peak(), 0.0003f) << name;
    });
}
