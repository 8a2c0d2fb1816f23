// What a musician must be able to rely on, through the built bundle.
#include "tools/host/PluginHost.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include "tests/support/PluginContent.h"
#include "tools/host/ChannelHosts.h"
#include "tools/host/Recording.h"

namespace {

using Bytes = juce::MemoryBlock;
using Plugin = juce::AudioPluginInstance;

class Host : public testing::Test {
protected:
    const juce::ScopedJuceInitialiser_GUI juce;
    PluginContent content;

    std::unique_ptr<PluginHost> load() {
        juce::String error;
        std::unique_ptr<PluginHost> host = PluginHost::load(error);
        if (!host) throw std::runtime_error(error.toStdString());
        return host;
    }
};

juce::AudioProcessorParameter& parameter(Plugin& plugin, const juce::String& name) {
    for (juce::AudioProcessorParameter* parameter : plugin.getParameters())
        if (parameter->getName(100) == name) return *parameter;
    throw std::runtime_error("no parameter " + name.toStdString());
}

template <class AnyHost>
float play(AnyHost& host, double seconds) {
    Recording recording(48000);
    recording.resize(int64_t(48000 * seconds));
    host.render(recording.left.data(), recording.right.data(), int(recording.left.size()));
    return recording.peak();
}

Bytes stateOf(Plugin& plugin) {
    Bytes state;
    plugin.getStateInformation(state);
    return state;
}
void setState(Plugin& plugin, const Bytes& state) {
    plugin.setStateInformation(state.getData(), int(state.getSize()));
}

juce::StringArray textsOf(Plugin& plugin) {
    juce::MessageManager::getInstance()->runDispatchLoopUntil(
        1000);  // the host is notified of the program's values
    juce::StringArray texts;
    for (juce::AudioProcessorParameter* parameter : plugin.getParameters())
        if (!parameter->getName(100).startsWith("MIDI CC"))
            texts.add(parameter->getName(100) + ": " + parameter->getCurrentValueAsText());
    return texts;
}

}  // namespace

TEST_F(Host, WhatWasSavedComesBackExactly) {
    content.addPreset("Plain", {});
    content.addPreset("Wide", {{"FxAType", 1.0f / 27}, {"FxAP02", 0.3f}, {"Op1Fine", 0.123456f}});
    Bytes state;
    juce::StringArray texts;
    {
        const auto host = load();
        Plugin& plugin = host->getPlugin();
        ASSERT_TRUE(host->choose("Wide"));
        parameter(plugin, "Master 1 Effect").setValue(9.3f / 27);  // between two steps
        play(*host, 0.2);
        parameter(plugin, "Level").setValue(0.4f);
        play(*host, 0.2);
        state = stateOf(plugin);
        texts = textsOf(plugin);
    }
    const auto host = load();
    setState(host->getPlugin(), state);
    EXPECT_EQ(host->getPlugin().getProgramName(host->getPlugin().getCurrentProgram()), "Wide");
    EXPECT_EQ(stateOf(host->getPlugin()), state);
    play(*host, 0.2);
    EXPECT_EQ(stateOf(host->getPlugin()), state);
    const juce::StringArray restored = textsOf(host->getPlugin());
    ASSERT_EQ(restored.size(), texts.size());
    for (int i = 0; i < texts.size(); ++i) EXPECT_EQ(restored[i], texts[i]);
}

// Several hosts set the program once more after they have restored a state.
TEST_F(Host, ARestoredStateSurvivesItsProgram) {
    content.addPreset("Plain", {});
    content.addPreset("Wide", {{"Level", 0.9f}});
    const auto host = load();
    Plugin& plugin = host->getPlugin();
    for (const char* program : {"Plain", "Wide"}) {
        ASSERT_TRUE(host->choose(program));
        parameter(plugin, "Level").setValue(0.2f);
        play(*host, 0.1);
        const Bytes state = stateOf(plugin);
        const auto later = load();
        setState(later->getPlugin(), state);
        later->getPlugin().setCurrentProgram(plugin.getCurrentProgram());
        play(*later, 0.1);
        EXPECT_EQ(stateOf(later->getPlugin()), state) << program;
    }
}

TEST_F(Host, TheLastOfSeveralStatesIsWhatSounds) {
    const auto host = load();
    Plugin& plugin = host->getPlugin();
    const auto levelState = [&](float level) {
        parameter(plugin, "Level").setValue(level);
        play(*host, 0.05);
        return stateOf(plugin);
    };
    const Bytes loud = levelState(0.8f), silent = levelState(0.0f);
    const auto renderPeak = [&] {
        host->send(0x90, 60, 100);
        play(*host, 0.1);
        const float peak = play(*host, 0.1);
        host->send(0x80, 60, 0);
        play(*host, 1.0);
        return peak;
    };
    for (const Bytes& state : {silent, loud, silent, loud}) setState(plugin, state);
    EXPECT_GT(renderPeak(), 0.01f) << "while it plays";
    setState(plugin, silent);
    EXPECT_LT(renderPeak(), 0.0001f);

    plugin.releaseResources();
    for (const Bytes& state : {silent, silent, loud}) setState(plugin, state);
    plugin.prepareToPlay(44100.0, PluginHost::blockSize);
    EXPECT_GT(renderPeak(), 0.01f) << "while it was switched off";

    const auto fresh = load();
    fresh->send(0x90, 60, 100);
    setState(fresh->getPlugin(), silent);
    play(*fresh, 0.05);
    EXPECT_LT(play(*fresh, 0.1), 0.0001f) << "before its first block";
}

// Meanwhile the host keeps the program's values that it was notified of, and sends them back with the next
// block.
TEST_F(Host, AStateStaysAsItIsHoweverLongNoAudioRuns) {
    content.addPreset("Plain", {});
    content.addPreset("Wide", {{"Level", 0.9f}, {"Op1Fine", 0.2f}});
    const auto host = load();
    Plugin& plugin = host->getPlugin();
    const Bytes state = stateOf(plugin);
    ASSERT_TRUE(host->choose("Wide"));
    juce::MessageManager::getInstance()->runDispatchLoopUntil(500);
    for (int time = 0; time < 2; ++time) setState(plugin, state);
    juce::MessageManager::getInstance()->runDispatchLoopUntil(500);
    play(*host, 0.1);
    EXPECT_EQ(stateOf(plugin), state);
    parameter(plugin, "Level").setValue(0.9f);
    play(*host, 0.1);
    EXPECT_NE(stateOf(plugin), state) << "this time it is meant";
}

TEST_F(Host, ADamagedStateChangesNothing) {
    const auto host = load();
    Plugin& plugin = host->getPlugin();
    parameter(plugin, "Level").setValue(0.3f);
    play(*host, 0.1);
    const Bytes state = stateOf(plugin);
    // The host's own frame around the plug-in's bytes, which are replaced.
    const std::unique_ptr<juce::XmlElement> frame =
        juce::AudioProcessor::getXmlFromBinary(state.getData(), int(state.getSize()));
    ASSERT_TRUE(frame);
    for (const char* bytes : {"", "K9S1", "nonsense that is somewhat longer than the header of a state"}) {
        juce::XmlElement damaged(*frame);
        juce::XmlElement* const component = damaged.getChildByName("IComponent");
        ASSERT_TRUE(component);
        component->deleteAllTextElements();
        component->addTextElement(Bytes(bytes, strlen(bytes)).toBase64Encoding());
        Bytes whole;
        juce::AudioProcessor::copyXmlToBinary(damaged, whole);
        setState(plugin, whole);
        play(*host, 0.05);
        EXPECT_EQ(stateOf(plugin), state) << bytes;
    }
}

TEST_F(Host, ManyInstancesPlayAtOnceAndLeaveNothingBehind) {
    content.addPreset("Wide", {{"FxAType", 1.0f / 27}});
    {
        std::vector<std::unique_ptr<PluginHost>> hosts;
        for (int i = 0; i < 20; ++i) hosts.push_back(load());
        for (const auto& host : hosts) host->send(0x90, 60, 100);
        for (const auto& host : hosts) EXPECT_GT(play(*host, 0.1), 0.001f);
    }
    const auto first = load();
    size_t used = 0;
    for (int i = 0; i < 200; ++i) {
        if (i == 50) used = mallinfo2().uordblks;
        load();
    }
    EXPECT_LT(double(mallinfo2().uordblks) - double(used), 300e3);
}

TEST_F(Host, OpensWithoutADisplayOrAWritableHome) {
    ::unsetenv("DISPLAY");
    ::setenv("HOME", "/proc/nowhere", 1);
    const auto host = load();
    host->send(0x90, 60, 100);
    EXPECT_GT(play(*host, 0.1), 0.001f);
}

TEST_F(Host, NoNoteIsLeftHanging) {
    const auto host = load();
    Plugin& plugin = host->getPlugin();
    parameter(plugin, "Op 1 Sustain").setValue(1.0f);
    const auto expectSilence = [&](const char* after) {
        play(*host, 3.0);
        EXPECT_LT(play(*host, 0.1), 0.0001f) << after;
    };
    const auto hold = [&] {
        host->send(0x90, 60, 100);
        host->send(0x90, 67, 100);
        ASSERT_GT(play(*host, 0.2), 0.01f);
    };
    const auto release = [&] {
        host->send(0x80, 60, 0);
        host->send(0x90, 67, 0);
    };

    hold();
    release();
    expectSilence("notes off");

    host->send(0xB0, 64, 127);
    hold();
    release();
    EXPECT_GT(play(*host, 1.0), 0.01f) << "the pedal holds them";
    host->send(0xB0, 64, 0);
    expectSilence("the pedal");

    for (const uint8_t controller : {120, 123}) {
        hold();
        host->send(0xB0, controller, 0);
        expectSilence("all off");
    }

    host->setPlaying(true);
    hold();
    host->setPlaying(false);
    host->send(0xC0, 5, 0);
    release();
    expectSilence("program change and transport stop");

    hold();
    plugin.reset();
    expectSilence("reset");

    hold();
    plugin.releaseResources();
    plugin.prepareToPlay(48000.0, PluginHost::blockSize);
    expectSilence("switching off");
}

TEST_F(Host, ThePedalOfOneChannelOfASongHoldsNoNoteOfAnother) {
    ChannelHosts hosts;
    for (const int channel : {0, 1}) hosts.add(channel, load());
    hosts.send(0xB1, 64, 127);
    hosts.send(0x90, 60, 100);
    EXPECT_GT(play(hosts, 0.2), 0.01f);
    hosts.send(0x80, 60, 0);
    play(hosts, 2.0);
    EXPECT_LT(play(hosts, 0.2), 0.0001f);
}

TEST_F(Host, OnlyAnExportForgetsWhereTheExpressionPedalIs) {
    const auto host = load();
    Plugin& plugin = host->getPlugin();
    const auto restart = [&](double sampleRate, bool isExport) {
        plugin.releaseResources();
        plugin.setNonRealtime(isExport);
        plugin.prepareToPlay(sampleRate, PluginHost::blockSize);
    };
    const auto strike = [&] {
        host->send(0x90, 60, 100);
        const float peak = play(*host, 0.2);
        host->send(0x80, 60, 0);
        play(*host, 2.0);
        return peak;
    };
    restart(48000.0, false);
    host->send(0xB0, 11, 32);
    const float before = strike();
    restart(44100.0, false);
    EXPECT_NEAR(strike(), before, 0.1f * before);
    restart(44100.0, true);
    EXPECT_GT(strike(), 2.0f * before);
}
