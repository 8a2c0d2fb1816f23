#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <thread>

#include "engine/core/Log.h"
#include "engine/effects/tools/AudioRecorder.h"
#include "engine/effects/tools/Oscilloscope.h"
#include "tests/support/EffectHarness.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

std::vector<std::string> loggedLines;

Stereo chord(std::initializer_list<double> frequencies) {
    Stereo sum(4410);
    for (const double hz : frequencies) {
        // With overtones, as instruments have them.
        for (int overtone = 1; overtone <= 4; ++overtone) {
            const Stereo note = sineWave(hz * overtone, sum.size(), 0.1f / float(overtone));
            for (size_t i = 0; i < sum.size(); ++i) sum.left[i] = sum.right[i] = sum.left[i] + note.left[i];
        }
    }
    return sum;
}

}  // namespace

TEST(Metronome, ClicksOnBeatsAndAccentsTheFirst) {
    const struct {
        double beatsPerBar;
        std::vector<double> clicks;  // beats in the bar
    } meters[] = {{4.0, {0, 1, 2, 3}}, {3.0, {0, 1, 2}}, {3.5, {0, 0.5, 1, 1.5, 2, 2.5, 3}}};
    for (const auto& [beatsPerBar, clicks] : meters) {
        auto metronome = makeEffect("Metronome", {{"On", 1.0f}, {"Decay", 0.0f}, {"Accent", 1.0f}});
        metronome.context.beatsPerBar = beatsPerBar;
        metronome.context.position = -beatsPerBar;  // the host's pre-roll
        const double beat = 22050.0;
        const Stereo sound = metronome.renderSilence(size_t(2.0 * beatsPerBar * beat));
        for (double place = 0.0; place < 2.0 * beatsPerBar; place += 0.5) {
            const double inBar = std::fmod(place, beatsPerBar);
            const bool isDue = std::ranges::find(clicks, inBar) != clicks.end();
            const float expected = !isDue ? 0.0f : inBar == 0.0 ? 0.425f : 0.075f;
            const auto rendered = std::span(sound.left).subspan(size_t(place * beat), 200);
            EXPECT_NEAR(peakOf(rendered), expected, 0.03f * expected) << beatsPerBar << ", beat " << place;
        }
    }
}

TEST(Metronome, PlaysOnAnotherOutput) {
    EngineHost host(48000.0f, 6);
    const int32_t thirdOutput[] = {4, 1};  // its first channel, on
    host.instance.setProperty(Property::auxOutput, thirdOutput, sizeof thirdOutput);
    ASSERT_TRUE(host.addPatch(
        "<H3Patch><H3Part Type='Metronome'><On>1</On><OutputBus>3</OutputBus></H3Part></H3Patch>"));
    std::array<std::array<float, 256>, 6> channels = {};
    float* outputs[6];
    for (size_t channel = 0; channel < 6; ++channel) outputs[channel] = channels[channel].data();
    host.processBlock(outputs, 256);
    for (size_t channel = 0; channel < 6; ++channel)
        EXPECT_EQ(peakOf(channels[channel]) > 0.1f, channel >= 4) << channel;
}

TEST(TuningReference, PlaysAnyNoteForAnyPitch) {
    const struct {
        int32_t reference, note;
        double hz;
    } cases[] = {{440, 69, 440.0}, {432, 69, 432.0}, {440, 81, 880.0}, {440, 105, 3520.0}};
    for (const auto& [reference, note, hz] : cases) {
        auto tone = makeEffect(
            "TuningReference",
            {{"On", 1.0f}, {"Reference", float(reference - 400) / 80.0f}, {"Note", float(note) / 127.0f}});
        tone.renderSilence(22050);
        EXPECT_NEAR(amplitudeAt(tone.renderSilence(44100).left, hz), 0.126, 0.002) << hz;
        EXPECT_TRUE(tone->setProperty(Property::patchDisabled, nullptr, 0));
        EXPECT_LT(peakOf(tone.renderSilence(4410).left), 0.13f);
        tone.renderSilence(44100);
        EXPECT_EQ(peakOf(tone.renderSilence(4410).left), 0.0f);
    }
}

TEST(Oscilloscope, HoldsASteadyToneStill) {
    auto scope = makeEffect("Oscilloscope");
    std::vector<int16_t> values(2 * 882), later(2 * 882);
    const auto draw = [&](int32_t columns, std::vector<int16_t>& target) {
        Oscilloscope::DrawRequest request{columns, target.data()};
        return scope->setProperty(0, &request, sizeof request);
    };
    EXPECT_TRUE(draw(882, values));
    EXPECT_EQ(values, std::vector<int16_t>(2 * 882)) << "silence is flat";

    const Stereo tone = sineWave(441.0, 44100, 0.125f);
    EXPECT_EQ(scope.render(tone).left, tone.left);
    EXPECT_TRUE(draw(882, values));
    scope.render(sineWave(441.0, 10000, 0.125f));
    EXPECT_TRUE(draw(882, later));
    for (size_t i = 0; i < values.size(); ++i) ASSERT_NEAR(values[i], later[i], 40) << i;
    EXPECT_NEAR(*std::ranges::max_element(values), 31271, 40);
    EXPECT_NEAR(values.back(), 0, 2000) << "it ends where the tone crosses zero";
    EXPECT_LT(values[values.size() - 20], -10000) << "on its way up";

    EXPECT_TRUE(draw(100, values));
    EXPECT_GT(values[1], values[0]) << "several values share a column";
    EXPECT_FALSE(draw(1001, values));
    EXPECT_FALSE(draw(-1, values));
}

TEST(ChordDisplay, WritesTheChordToTheLog) {
    h3SetDebugSink([](const char* text) { loggedLines.emplace_back(text); });
    const struct {
        std::initializer_list<double> frequencies;
        const char* name;
    } chords[] = {{{261.63, 329.63, 392.0}, " C"}, {{220.0, 261.63, 329.63}, " Am"}, {{}, ""}};
    for (const auto& [frequencies, name] : chords) {
        auto display = makeEffect("ChordDisplay");
        loggedLines.clear();
        const Stereo tenth = chord(frequencies);
        for (int i = 0; i < 10; ++i) {
            EXPECT_EQ(display.render(tenth).left, tenth.left);
            display->idle();
        }
        EXPECT_EQ(loggedLines.size(), *name ? 7u : 0u);
        for (const std::string& line : loggedLines) EXPECT_EQ(line.substr(12), name) << line;
    }
    h3SetDebugSink(nullptr);
}

TEST(ToolThreads, EditorsReadWhileTheyPlay) {
    h3SetDebugSink([](const char*) {});
    auto recorder = makeEffect("AudioRecorder");
    auto scope = makeEffect("Oscilloscope");
    auto display = makeEffect("ChordDisplay");
    recorder.context.setTempo(960.0);  // many bars
    std::atomic<bool> playing = true;
    std::thread editor([&] {
        const TemporaryFolder folder;
        const std::string path = folder.path("loop.wav");
        std::vector<int16_t> values(200);
        const Oscilloscope::DrawRequest request{100, values.data()};
        do {
            recorder->setProperty(AudioRecorder::Save, path.c_str(), int32_t(path.size() + 1));
            scope->setProperty(0, &request, sizeof request);
            display->idle();
        } while (playing);
    });
    for (int round = 0; round < 60; ++round) {
        const Stereo sound = noiseSignal(4410);
        recorder.set("Mode", float(round / 10 % 3) * 0.5f);
        for (EffectOnBench* tool : {&recorder, &scope, &display}) tool->render(sound);
    }
    playing = false;
    editor.join();
    h3SetDebugSink(nullptr);
}
