// What plays now is what plays when the song is reopened, whatever was turned before.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>

#include "engine/core/Noise.h"
#include "engine/instruments/fm/VO6Parameters.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/Folders.h"
#include "tests/support/Hearing.h"
#include "tests/support/PluginContent.h"
#include "tools/content/ProgramText.h"
#include "tools/host/Recording.h"

using namespace Zel;

namespace {

using namespace H3M::VO6;
using H3M::SlotEffects::typeCount;

constexpr int sampleRate = 48000, blockSize = 256;

// A program in which each parameter is heard, apart from the effects.
constexpr const char* busySound = R"(
Algorithm = 8
Feedback = 30 %
GlideTime = 50.0 ms
Op1: Level = 80 %, Vel = 50 %, Key = +20 %, Attack = 5.0 ms, Pan = L 50
Op2: Ratio = 3, Level = 70 %, Vel = 50 %, Key = +20 %, Attack = 5.0 ms, Pan = R 50, Bus = B
Op3: Ratio = 5, Level = 60 %, Vel = 50 %, Key = +20 %, Attack = 5.0 ms, Bus = C
Op4: Level = 90 %, Vel = 50 %, Key = +20 %, Attack = 5.0 ms
FiltMode = LP12
FiltCutoff = 2.00 kHz
FiltReso = 30 %
FiltKey = 50 %
FiltEnv = +30 %
FiltAttack = 100 ms
Lfo1: Rate = 6.00 Hz, Trig = Note
Lfo2: Rate = 9.00 Hz, Trig = Note
Sample = Tine
Sample: Level = +6.0 dB, Vel = 80 %, Bus = B
Macro1 = 60 %
Macro2 = 60 %
Macro3 = 60 %
Macro4 = 60 %
Macro5 = 60 %
Macro6 = 60 %
Macro7 = 60 %
Macro8 = 60 %
Mod1: Src = LFO 1, Via = Macro 1, Dest = Level, Depth = +50 %
Mod2: Src = LFO 2, Via = Macro 2, Dest = Cutoff, Depth = +30 %
Mod3: Src = Macro 3, Dest = Pan, Depth = +50 %
Mod4: Src = Macro 4, Via = Velocity, Dest = Op 2 Level, Depth = -80 %
Mod5: Src = Macro 5, Dest = Feedback, Depth = +60 %
Mod6: Src = Macro 6, Dest = Sample Level, Depth = -80 %
Mod7: Src = Macro 7, Dest = LFO 1 Rate, Depth = +20 %
Mod8: Src = Macro 8, Dest = Reso, Depth = +50 %
FxA: Type = ThreeBandEQ, Low Gain = +9.0 dB
FxB: Type = Distortion
FxC: Type = ThreeBandEQ, High Gain = +9.0 dB
)";

// A bright one for the effects.
constexpr const char* brightSound = R"(
Algorithm = 8
Feedback = 60 %
Op1: Level = 80 %, Pan = L 50
Op2: Ratio = 3, Level = 70 %, Pan = R 50
Op3: Ratio = 7, Level = 60 %
Op4: Level = 90 %
)";

// The effects, with settings by which most of their values are heard.
constexpr const char* effectSounds[] = {
    "Chorus, Rate = 3.00 Hz, Feedback = 30 %",
    "MultiChorus, Rate = 3.00 Hz",
    "Ensemble, Rate = 3.00 Hz, Delay = 6.00 ms",
    "VintageTremolo",
    "Delay, Sync = Off, Time = 150.0 ms, Feedback = 60 %, Mix = 60 %",
    "TapeDelay, Sync = Off, Time = 150.0 ms, Feedback = 60 %, Mix = 60 %, Wobble = 10 %",
    "MultiTapDelay, Time = 2T, Feedback = 60 %, Mix = 60 %",
    "HighpassFilter, Cutoff = 300 Hz",
    "ParametricEQ, Low Cut Freq = 100 Hz, Low Cut = On, Low Gain = +9.0 dB, Low Mid Gain = -9.0 dB, "
    "High Mid Gain = +9.0 dB, High Gain = -9.0 dB, High Cut Freq = 12.0 kHz, High Cut = On",
    "ThreeBandEQ, Low Gain = +9.0 dB, Mid Gain = -9.0 dB, High Gain = +9.0 dB",
    "Phaser, Rate = 3.00 Hz",
    "VintagePhaser, Rate = 3.00 Hz, Feedback = 50 %",
    "Flanger, Rate = 3.00 Hz, Feedback = +50 %",
    "VintageFlanger, Rate = 3.00 Hz",
    "AmpSimulator, Drive = 5.0, Soft Clip = 50 %, Top Boost = 50 %, Mid = 9.0 dB",
    "TalkBox, LFO Rate = 3.00 Hz, LFO Depth = +50 %, Env Depth = +50 %",
    "FuzzWah, Fuzz = On, Depth = +50 %",
    "TubeDrive, Drive = 50 %",
    "Distortion, Drive = 30 dB",
    "Decimator, Bit Depth = 8.0 bit, Sample Rate = 10.0 kHz, Anti-Alias = On, LFO Rate = 3.00 Hz, "
    "LFO Depth = +60 %, Env Depth = +30 %",
    "Compressor, Threshold = -30.0 dB, Ratio = 10:1",
    "Maximizer, Threshold = -30.0 dB",
    "Expander, Threshold = -10.0 dB",
    "Enhancer, Low Gain = 6.0 dB, High Gain = 6.0 dB, Harmonics = 6.0 dB",
    "StereoReverb, Mix = 60 %, High Time = 50 %, Low Time = 200 %",
    "DattorroReverb, Mix = 60 %",
    "SpringReverb, Mix = 60 %",
};
static_assert(std::size(effectSounds) == typeCount - 1, "a sound for each effect");

// What a listener notices of a phrase, in decibels.
using Impression = std::vector<float>;

Impression listen(const Recording& held, const Recording& tail) {
    float softest = -70.0f;
    for (const auto* side : {&held.left, &held.right})
        for (const float level : octavesOf(*side)) softest = std::max(softest, level - 40.0f);
    Impression heard;
    for (const auto* side : {&held.left, &held.right}) {
        for (const float level : octavesOf(*side)) heard.push_back(std::max(level, softest));
        for (const float swing : swingsOf(*side)) heard.push_back(swing);
    }
    // It is short, so its levels depend on where the LFOs are.
    for (const auto* side : {&tail.left, &tail.right})
        for (const float level : octavesOf(*side)) heard.push_back(0.25f * std::max(level, softest));
    return heard;
}

// The plug-in in a song, which a DAW gives it before it plays.
class Player final : private juce::AudioPlayHead {
public:
    explicit Player(const juce::MemoryBlock& song = {}) {
        if (!song.isEmpty()) plugin.setStateInformation(song.getData(), int(song.getSize()));
        plugin.setPlayHead(this);
        plugin.setNonRealtime(true);
        plugin.prepareToPlay(sampleRate, blockSize);
    }
    ~Player() override { plugin.setPlayHead(nullptr); }

    juce::MemoryBlock save() {
        juce::MemoryBlock song;
        plugin.getStateInformation(song);
        return song;
    }

    void press(const std::vector<int>& keys) {
        int velocity = 120;
        for (const int key : keys)
            midi.addEvent(juce::MidiMessage::noteOn(1, key, uint8_t(velocity -= 15)), 0);
    }
    void release(const std::vector<int>& keys) {
        for (const int key : keys) midi.addEvent(juce::MidiMessage::noteOff(1, key), 0);
    }
    Recording play(double seconds) {
        Recording sound(sampleRate);
        sound.resize(size_t(std::ceil(seconds * sampleRate / blockSize)) * blockSize);
        for (size_t start = 0; start < sound.left.size(); start += blockSize) {
            float* channels[] = {&sound.left[start], &sound.right[start]};
            juce::AudioBuffer<float> audio(channels, 2, blockSize);
            plugin.processBlock(audio, midi);
            midi.clear();
            beats += beatsPerSecond * blockSize / sampleRate;
        }
        return sound;
    }

    // From the first bar of the song: a short note, and a chord that glides from it.
    Impression playPhrase(double shortNote) {
        for (int seconds = 0; seconds < 10; ++seconds)  // until tails have faded and glides arrived
            if (play(1.0).peak() < 0.001f && seconds > 0) break;
        H3M::setWhiteNoiseState(1);
        beats = 0.0;
        press({55});
        play(shortNote);
        release({55});
        press({40, 52, 59, 68, 75});
        const Recording held = play(2.05);
        release({40, 52, 59, 68, 75});
        return listen(held, play(0.3));
    }

    PluginWrapperBase plugin;

private:
    static constexpr double beatsPerSecond = 2.0;

    juce::Optional<PositionInfo> getPosition() const override {
        PositionInfo info;
        info.setBpm(60.0 * beatsPerSecond);
        info.setPpqPosition(beats);
        info.setIsPlaying(true);
        return info;
    }

    juce::MidiBuffer midi;
    double beats = 0.0;
};

class TurnedParameters : public testing::TestWithParam<int> {
protected:
    TurnedParameters() { ::setenv("KYT9_CONTENT", builtContent().c_str(), 1); }

    // tolerance: in decibels. LFOs that run freely need some.
    void start(const juce::String& sound, float tolerance) {
        audible = tolerance;
        player = std::make_unique<Player>();
        ASSERT_EQ(ProgramText::apply(sound, player->plugin).joinIntoString("\n"), "");
    }

    // To far values and back: slowly or at once, while notes sound and between them.
    void turn(int index) {
        player->play(0.01);
        player->save();  // which reads what the engine has set by itself
        if (player->plugin.shouldBeHidden(index)) return;
        juce::AudioProcessorParameter& parameter = *player->plugin.getParameters()[index];
        const float value = parameter.getValue();
        const int lastStep = player->plugin.getPresentNumSteps(index) - 1;
        const std::vector<int> keys{45, 57, 64};
        if (lastStep < 100) {
            for (const int step : {0, lastStep / 2, lastStep}) {
                if (step == std::lround(value * float(lastStep))) continue;
                player->press(keys);
                player->play(0.1);
                parameter.setValue(float(step) / float(lastStep));
                player->play(0.1);
                player->release(keys);
                expectSameWhenReopened(parameter);
            }
        } else {
            // Slower LFOs would be anywhere in their cycles.
            const juce::String name = parameter.getName(100);
            const bool isLfoRate = name.endsWith("Rate") && !name.endsWith("Sample Rate");
            const float far = value < 0.75f || isLfoRate ? 0.9f : 0.2f;
            player->press(keys);
            for (int step = 0; step <= 60; ++step) {
                parameter.setValue(value + (far - value) * float(step) / 60.0f);
                player->play(0.005);
            }
            player->release(keys);
            expectSameWhenReopened(parameter);
            player->play(1.0);
            parameter.setValue(isLfoRate ? 0.8f : value < 0.4f ? 0.6f : 0.1f);
            expectSameWhenReopened(parameter);
        }
        parameter.setValue(value);
    }

private:
    // LFOs that run freely are at different places in their cycles, so the average of several phrases counts.
    void expectSameWhenReopened(const juce::AudioProcessorParameter& parameter) {
        Player reopened(player->save());
        std::vector<float> sums;
        float difference = 2.0f * audible;
        for (int phrases = 1; phrases <= 8 && difference > audible; ++phrases) {
            const double shortNote = 0.07 * phrases;
            const Impression now = player->playPhrase(shortNote), later = reopened.playPhrase(shortNote);
            sums.resize(now.size());
            difference = 0.0f;
            for (size_t i = 0; i < sums.size(); ++i) {
                sums[i] += now[i] - later[i];
                difference = std::max(difference, std::abs(sums[i]) / float(phrases));
            }
        }
        EXPECT_LT(difference, audible)
            << parameter.getName(100) << " = " << parameter.getCurrentValueAsText();
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    const PluginContent content;
    std::unique_ptr<Player> player;
    float audible = 0.0f;
};

using TurnedLfo = TurnedParameters;
using TurnedEffect = TurnedParameters;

constexpr int groupSize = 8;

}  // namespace

TEST_P(TurnedParameters, SoundTheSameWhenTheSongIsReopened) {
    start(busySound, 0.7f);
    for (int index = GetParam(); index < std::min(GetParam() + groupSize, int(FxA)); ++index) turn(index);
}
INSTANTIATE_TEST_SUITE_P(From, TurnedParameters, testing::Range(0, int(FxA), groupSize),
                         [](const auto& info) { return std::string(parameterTable[info.param].key); });

// One that runs on from note to note, as it does unless another trigger is chosen.
TEST_P(TurnedLfo, SoundsTheSameWhenTheSongIsReopened) {
    const juce::String number(GetParam() + 1);
    start("Lfo" + number + "Rate = 6.00 Hz\nMod1: Src = LFO " + number + ", Dest = Level, Depth = +50 %",
          2.0f);
    for (int parameter = 0; parameter < lfoSize; ++parameter) turn(lfoParameter(GetParam(), parameter));
}
INSTANTIATE_TEST_SUITE_P(Free, TurnedLfo, testing::Range(0, int(lfoCount)));

// The effects take turns in the slots.
TEST_P(TurnedEffect, SoundsTheSameWhenTheSongIsReopened) {
    const int slot = GetParam() % slotCount, choice = FxA + slot * slotSize;
    juce::String sound = brightSound;
    for (int op = 1; op <= 4 && slot < busCount; ++op)
        sound << "Op" << op << juce::String("Bus = ") << "ABC"[slot] << "\n";
    const juce::String group =
        juce::String(parameterTable[choice].key).upToLastOccurrenceOf("Type", false, false);
    sound << group << ": Type = " << effectSounds[GetParam()];
    start(sound, 2.0f);
    for (int value = 1; value < slotSize; ++value) turn(choice + value);
}
INSTANTIATE_TEST_SUITE_P(With, TurnedEffect, testing::Range(0, int(std::size(effectSounds))),
                         [](const auto& info) {
                             const std::string_view sound = effectSounds[info.param];
                             return std::string(sound.substr(0, sound.find(',')));
                         });
