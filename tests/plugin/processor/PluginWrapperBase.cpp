#include "plugin/processor/PluginWrapperBase.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <map>
#include <memory>
#include <thread>

#include "tests/support/PluginContent.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel;

namespace {

class Plugin : public testing::Test {
protected:
    static constexpr int blockSize = 64;

    const juce::ScopedJuceInitialiser_GUI juce;
    PluginContent content;
    std::unique_ptr<PluginWrapperBase> plugin;
    juce::AudioBuffer<float> audio{2, blockSize};
    juce::MidiBuffer midi;

    void create() {
        plugin = std::make_unique<PluginWrapperBase>();
        plugin->prepareToPlay(48000.0, blockSize);
    }
    int indexOf(const juce::String& key) const {
        for (int index = 0; index < plugin->getParameters().size(); ++index)
            if (plugin->getHostedParameter(index)->getParameterID() == key) return index;
        ADD_FAILURE() << key;
        return 0;
    }
    juce::AudioProcessorParameter& parameter(const juce::String& key) const {
        return *plugin->getParameters()[indexOf(key)];
    }
    // Peak of a time, while the message thread does its work.
    float play(double seconds) {
        float peak = 0.0f;
        for (int frames = int(48000 * seconds); frames > 0; frames -= blockSize) {
            plugin->processBlock(audio, midi);
            peak = std::max(peak, audio.getMagnitude(0, blockSize));
            midi.clear();
        }
        // Timers fire in order, so that this one comes after the plug-in's even on a busy machine.
        bool isOver = false;
        juce::Timer::callAfterDelay(60, [&] { isOver = true; });
        while (!isOver) juce::MessageManager::getInstance()->runDispatchLoopUntil(5);
        return peak;
    }
    void noteOn(int key) { midi.addEvent(juce::MidiMessage::noteOn(1, key, uint8_t(100)), 0); }
};
class PluginThreads : public Plugin {};

struct Listener final : PluginWrapperListener {
    explicit Listener(PluginWrapper& wrapper) : wrapper(wrapper) { wrapper.addListener(this); }
    ~Listener() override { wrapper.removeListener(this); }
    void parameterChanged(PluginWrapper*, int, float value, float) override { log += "c" + text(value); }
    void parameterChangedInGesture(PluginWrapper*, int, float value, float) override {
        log += "g" + text(value);
    }
    void gestureBegan(PluginWrapper*, int) override { log += "("; }
    void gestureEnded(PluginWrapper*, int) override { log += ")"; }
    void processorChanged(PluginWrapper*) override { log += "p"; }
    static juce::String text(float value) { return juce::String(value, 2); }
    PluginWrapper& wrapper;
    juce::String log;
};

}  // namespace

TEST_F(PluginThreads, TheProcessCallOnlyPlays) {
    content.addPreset("1 Chorus", {{"FxAType", 1.0f / 27}, {"Op1Level", 1.0f}});
    content.addPreset("2 Phaser", {{"FxAType", 11.0f / 27}, {"FxM1Type", 21.0f / 27}});
    create();
    std::atomic<bool> done = false;
    std::atomic<int> violations = 0, blocks = 0;
    std::atomic<const char*> first = "";
    std::thread host([&] {
        juce::MidiBuffer notes;
        notes.ensureSize(100);
        while (!done) {
            notes.clear();
            notes.addEvent(juce::MidiMessage::noteOn(1, 40 + blocks % 40, uint8_t(100)), 5);
            notes.addEvent(juce::MidiMessage::noteOff(1, 40 + (blocks + 7) % 40), 9);
            const RealtimeGuard guard;
            for (int index = 0; index < 200; ++index)
                plugin->getParameters()[index]->setValue(float((blocks + index) % 100) / 100.0f);
            plugin->processBlock(audio, notes);
            if (guard.violations() > 0) first = guard.firstViolation();
            violations += guard.violations();
            ++blocks;
        }
    });
    const int slot = indexOf("FxBType");
    for (int round = 0; round < 40; ++round) {
        plugin->setCurrentProgram(round % 2);
        plugin->getFacade().setParameterNotifyingHost(slot, float(round % 28) / 27.0f);
        juce::MessageManager::getInstance()->runDispatchLoopUntil(25);
    }
    done = true;
    host.join();
    EXPECT_EQ(violations, 0) << first;
    EXPECT_GT(blocks, 100);
}

TEST_F(Plugin, NotifiesListenersOfChangesOnce) {
    create();
    PluginWrapper& facade = plugin->getFacade();
    Listener listener(facade);
    const int level = indexOf("Level");
    plugin->getParameters()[level]->setValue(0.25f);  // the host
    play(0.01);
    EXPECT_EQ(listener.log, "c0.25");
    listener.log.clear();

    facade.beginGesture(level);
    facade.setParameterNotifyingHost(level, 0.5f);
    facade.endGestureLater(level);
    facade.beginGesture(level);  // held again at once: one gesture
    facade.setParameterNotifyingHostLater(level, 0.75f);
    play(0.01);
    facade.endGestureLater(level);
    juce::MessageManager::getInstance()->runDispatchLoopUntil(300);
    EXPECT_EQ(listener.log, "(g0.50g0.75)");
    EXPECT_EQ(facade.getParameter(level), 0.75f);
}

TEST_F(Plugin, APresetIsModifiedUntilItIsSavedOrAnotherIsLoaded) {
    content.addPreset("1", {});
    content.addPreset("2", {});
    create();
    const auto isModified = [this] {
        juce::MessageManager::getInstance()->runDispatchLoopUntil(200);
        return plugin->getFacade().presetModified.get();
    };
    EXPECT_FALSE(isModified());
    parameter("Level").setValue(0.25f);
    EXPECT_TRUE(isModified());
    plugin->getFacade().presetModified.set(false);  // by the editor, which has saved it
    EXPECT_FALSE(isModified());
    parameter("Level").setValue(0.5f);
    EXPECT_TRUE(isModified());
    juce::MemoryBlock song;
    plugin->getStateInformation(song);
    plugin->setCurrentProgram(1);
    EXPECT_FALSE(isModified());
    plugin->setStateInformation(song.getData(), int(song.getSize()));
    EXPECT_TRUE(isModified());
}

TEST_F(Plugin, TextsAreTheEngines) {
    create();
    PluginWrapper& facade = plugin->getFacade();
    const int poly = indexOf("Polyphony");
    const float value = facade.valueForText(poly, "8");
    EXPECT_TRUE(facade.textForValue(poly, value).startsWith("8")) << facade.textForValue(poly, value);
    EXPECT_EQ(facade.displayText(poly, value).size(), 1);
    EXPECT_LT(facade.getParameterNumSteps(poly), 1000);
    EXPECT_EQ(facade.getParameterNumSteps(indexOf("Level")), 2147483647);
    EXPECT_EQ(facade.valueForText(poly, "nonsense"), facade.getParameter(poly));
}

TEST_F(PluginThreads, AnIdleHostGetsItsChangesToo) {
    create();
    bool called = false;
    plugin->getQueues().pushToAudioSide([&] { called = true; }, nullptr);
    parameter("FxAType").setValue(1.0f / 27);  // chorus
    juce::MessageManager::getInstance()->runDispatchLoopUntil(2300);
    EXPECT_TRUE(called);
    EXPECT_FALSE(plugin->shouldBeHidden(indexOf("FxAType") + 1));
}

TEST_F(PluginThreads, ProgramsAndEffectsAreChosenWhileNoBlocksCome) {
    content.addPreset("1 Chorus", {{"FxAType", 1.0f / 27}});
    content.addPreset("2 Phaser", {{"FxAType", 11.0f / 27}});
    create();
    juce::MessageManager::getInstance()->runDispatchLoopUntil(2300);
    for (int round = 0; round < 300; ++round) {
        plugin->setCurrentProgram(round % 2);
        parameter("FxBType").setValue(float(round % 28) / 27.0f);
        juce::MessageManager::getInstance()->runDispatchLoopUntil(1);
    }
    play(0.01);  // ends the time without blocks
    noteOn(60);
    EXPECT_GT(play(0.1), 0.01f);
}

TEST_F(Plugin, ASessionKeepsValuesThatHaveNoEffectAtPresent) {
    create();
    parameter("FxAType").setValue(1.0f / 27);  // the chorus has few values
    play(0.01);
    parameter("FxAP25").setValue(0.7f);
    juce::MemoryBlock saved, savedAgain;
    plugin->getStateInformation(saved);
    create();
    plugin->setStateInformation(saved.getData(), int(saved.getSize()));
    play(0.01);
    EXPECT_EQ(parameter("FxAP25").getValue(), 0.7f);
    plugin->getStateInformation(savedAgain);
    EXPECT_EQ(savedAgain, saved);
}

TEST_F(Plugin, RendersOfflineWithItsEffects) {
    content.addPreset("Echo", {{"FxM1Type", 5.0f / 27}});
    create();
    plugin->setNonRealtime(true);
    parameter("FxM2Type").setValue(1.0f / 27);
    noteOn(60);
    for (int i = 0; i < 48000 / blockSize; ++i) plugin->processBlock(audio, midi);
    EXPECT_FALSE(plugin->shouldBeHidden(indexOf("FxM2Type") + 1));
}

TEST_F(Plugin, PlaysTheFirstNoteOfAProgramThroughItsOwnEffects) {
    content.addPreset("1 Full", {});
    content.addPreset("2 Thin", {{"FxM1Type", 8.0f / 27}, {"FxM1P01", 1.0f}});  // a highpass
    create();
    const auto strike = [&] {
        noteOn(30);
        const float peak = play(0.1);
        midi.addEvent(juce::MidiMessage::noteOff(1, 30), 0);
        play(2.0);
        return peak;
    };
    for (const int program : {1, 0, 1}) {
        plugin->setCurrentProgram(program);
        const float first = strike();
        EXPECT_NEAR(first / strike(), 1.0f, 0.1f) << program;
    }
}

TEST_F(Plugin, PlaysNotesInLongBlocksAtTheirFrame) {
    create();
    juce::AudioBuffer<float> longer(2, 5000);
    plugin->prepareToPlay(48000.0, longer.getNumSamples());
    midi.addEvent(juce::MidiMessage::noteOn(1, 60, uint8_t(100)), 4000);
    plugin->processBlock(longer, midi);
    EXPECT_EQ(longer.getMagnitude(0, 4000), 0.0f);
    EXPECT_GT(longer.getMagnitude(4000, 1000), 0.0f);
}

TEST_F(Plugin, SoundsWhateverTheHostReportsOfTheTransport) {
    struct Nonsense final : juce::AudioPlayHead {
        juce::Optional<PositionInfo> getPosition() const override {
            PositionInfo info;
            info.setBpm(tempo);
            info.setPpqPosition(beats);
            info.setTimeSignature(TimeSignature{0, -4});
            info.setIsPlaying(true);
            return info;
        }
        double tempo = 0.0, beats = 0.0;
    } song;
    create();
    plugin->setPlayHead(&song);
    parameter("FxAType").setValue(parameter("FxAType").getValueForText("Flanger"));
    play(0.01);
    parameter("FxAP02").setValue(1.0f);  // in time with the song
    for (const double number : {-4.0, 1e9, 1e300, double(INFINITY), double(NAN)}) {
        song.tempo = song.beats = number;
        noteOn(60);
        const float peak = play(0.2);
        EXPECT_TRUE(peak > 0.001f && peak < 10.0f) << number << ": " << peak;
    }
}

TEST_F(Plugin, NotesEndWhileItIsBypassed) {
    create();
    noteOn(60);
    EXPECT_GT(play(0.1), 0.01f);
    midi.addEvent(juce::MidiMessage::noteOff(1, 60), 0);
    plugin->processBlockBypassed(audio, midi);
    midi.clear();
    play(2.0);
    EXPECT_LT(play(0.1), 0.0001f);
}

TEST_F(Plugin, FadesWhenItIsBypassedAndBack) {
    create();
    noteOn(60);
    play(0.5);
    float last = audio.getSample(0, blockSize - 1);
    const auto largestStep = [&](bool isBypassed) {
        float largest = 0.0f;
        for (int block = 0; block < 10; ++block) {
            isBypassed ? plugin->processBlockBypassed(audio, midi) : plugin->processBlock(audio, midi);
            for (int frame = 0; frame < blockSize; ++frame) {
                const float sample = audio.getSample(0, frame);
                largest = std::max(largest, std::abs(sample - std::exchange(last, sample)));
            }
        }
        return largest;
    };
    const float usual = largestStep(false);
    for (int time = 0; time < 8; ++time) {
        EXPECT_LT(largestStep(true), 1.2f * usual);
        EXPECT_EQ(audio.getMagnitude(0, blockSize), 0.0f);
        EXPECT_LT(largestStep(false), 1.2f * usual);
    }
}

// Exports begin as the song says, however it was left.
TEST_F(Plugin, BeginsAtOnceWhetherItIsBypassedOrNot) {
    create();
    const auto firstBlock = [&](bool isBypassed) {
        plugin->prepareToPlay(48000.0, blockSize);
        midi.clear();
        noteOn(60);
        isBypassed ? plugin->processBlockBypassed(audio, midi) : plugin->processBlock(audio, midi);
        return audio.getMagnitude(0, blockSize);
    };
    const float attack = firstBlock(false);
    EXPECT_GT(attack, 0.001f);
    EXPECT_EQ(firstBlock(true), 0.0f);
    EXPECT_EQ(firstBlock(false), attack);
}

TEST_F(Plugin, ShowsItsMetersAndVoices) {
    content.addPreset("Plain", {});
    create();
    const uint32_t before = plugin->getInfoChangeCounter();
    noteOn(60);
    noteOn(64);
    play(0.1);
    for (int wait = 0; wait < 100 && !plugin->hasAnyInfoChangedSince(before); ++wait)
        juce::MessageManager::getInstance()->runDispatchLoopUntil(20);
    std::map<juce::String, juce::String> shown;
    for (int info = 0; info < plugin->getNumInfos(); ++info)
        shown[plugin->getInfoName(info)] = plugin->getInfoText(info);
    EXPECT_EQ(shown["Voices"].getIntValue(), 2);
    EXPECT_EQ(shown["Preset"], "Plain");
    EXPECT_GT(shown["Output Left"].getFloatValue(), 0.0f);
}

TEST_F(Plugin, SettingsAreTheUsersOwnAndShared) {
    create();
    PluginWrapperBase other;
    plugin->getSettings().getUserSettings()->setValue("GUI Scale", 1.5);
    EXPECT_EQ(other.getSettings().getUserSettings()->getDoubleValue("GUI Scale"), 1.5);
    EXPECT_TRUE(other.getSettings().saveIfNeeded());
    EXPECT_TRUE(juce::File(content.folder.path("home/Velmo/Kyt-9.settings")).existsAsFile());
}
