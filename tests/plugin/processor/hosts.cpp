// What real hosts do to the plug-in, and what they can't bear from it.
#include <gtest/gtest.h>

#include <thread>

#include "engine/instruments/fm/VO6Parameters.h"
#include "engine/samples/WavFileWriter.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/ui/MessageLoop.h"

using namespace Zel;
using H3M::VO6::FxA;
using H3M::VO6::Level;
using H3M::VO6::Macro1;

namespace {

constexpr float chorus = 1.0f / 27;

// Presets 0, 1 and 2 set Level to 0.25, 0.5 and 0.75, so Level alone tells a test whose sound is
// present. The tests run on the message thread, where postponed work waits until they run the
// loop.
class Hosts : public testing::Test {
protected:
    Hosts() {
        content.addPreset("0", {{"Level", 0.25f}});
        content.addPreset("1", {{"Level", 0.5f}, {"FxAType", chorus}});
        content.addPreset("2", {{"Level", 0.75f}});
        // The presets have to exist by now, since the plug-in takes its list of programs when it
        // is made. The order of the members then destroys it before the content and JUCE.
        plugin = std::make_unique<PluginWrapperBase>();
        plugin->prepareToPlay(48000.0, audio.getNumSamples());
    }

    juce::AudioProcessorParameter& parameter(int index) const { return *plugin->getParameters()[index]; }
    void playBlock() { plugin->processBlock(audio, midi); }
    juce::MemoryBlock state() const {
        juce::MemoryBlock bytes;
        plugin->getStateInformation(bytes);
        return bytes;
    }
    void restore(const juce::MemoryBlock& bytes) {
        plugin->setStateInformation(bytes.getData(), int(bytes.getSize()));
    }
    // Does something as a host does inside a process call.
    void onAudioThread(const std::function<void()>& work) {
        // The calling message thread is blocked in join(), so work that waited for a message to be
        // handled would hang here. The guard starts inside the new thread, which keeps the making
        // of that thread out of its count.
        std::thread([&] {
            const RealtimeGuard guard;
            work();
            playBlock();
            EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
        }).join();
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    PluginContent content;
    std::unique_ptr<PluginWrapperBase> plugin;
    juce::AudioBuffer<float> audio{2, 64};
    juce::MidiBuffer midi;
};
class HostsThreads : public Hosts {};

// Counts both kinds of call and keeps the last value of each index. It is registered for its own
// lifetime, so it has to die before the plug-in.
struct HostListener final : juce::AudioProcessorListener {
    explicit HostListener(juce::AudioProcessor& plugin) : plugin(plugin) { plugin.addListener(this); }
    ~HostListener() override { plugin.removeListener(this); }
    void audioProcessorParameterChanged(juce::AudioProcessor*, int index, float value) override {
        ++calls;
        values[index] = value;
    }
    void audioProcessorChanged(juce::AudioProcessor*, const ChangeDetails& details) override {
        ++calls;
        didProgramChange |= details.programChanged;
    }

    juce::AudioProcessor& plugin;
    std::map<int, float> values;
    int calls = 0;
    bool didProgramChange = false;
};

// Listens to the facade, so that a test can tell what an editor learns from what a host learns.
struct EditorListener final : PluginWrapperListener {
    explicit EditorListener(PluginWrapper& facade) : facade(facade) { facade.addListener(this); }
    ~EditorListener() override { facade.removeListener(this); }
    void parameterChanged(PluginWrapper*, int index, float value, float) override { values[index] = value; }
    void processorChanged(PluginWrapper*) override { didProgramChange = true; }

    PluginWrapper& facade;
    std::map<int, float> values;
    bool didProgramChange = false;
};

}  // namespace

TEST_F(Hosts, AreNotCalledWhileTheySetAProgramAStateOrAValue) {
    const juce::MemoryBlock first = state();
    HostListener host(*plugin);
    EditorListener editor(plugin->getFacade());
    plugin->setCurrentProgram(1);
    restore(first);
    parameter(FxA).setValue(chorus);
    plugin->setCurrentProgram(2);
    playBlock();
    // The notices wait for the message loop, which runs for the first time in the last check.
    EXPECT_EQ(host.calls, 0);
    EXPECT_FALSE(editor.didProgramChange);
    EXPECT_TRUE(runMessagesUntil([&] { return host.didProgramChange && editor.didProgramChange; }));
}

// Otherwise a song that opens while they are told of another sound is saved with that.
TEST_F(Hosts, AreToldAgainWhenTheyBelieveAValueOfTheSoundBefore) {
    const juce::MemoryBlock song = state();
    HostListener host(*plugin);
    plugin->setCurrentProgram(1);
    ASSERT_TRUE(runMessagesUntil([&] { return host.values.contains(Level); }));
    restore(song);
    // The host still believes the 0.5 of program 1, while the song has brought 0.25. Its 0.5 has
    // to be taken for an echo and dropped, and the loop then has to deliver 0.25.
    parameter(Level).setValue(0.5f);
    EXPECT_EQ(parameter(Level).getValue(), 0.25f);
    EXPECT_TRUE(runMessagesUntil([&] { return host.values[Level] == 0.25f; }));
}

TEST_F(Hosts, AreToldWhenAProgramCanNotBeLoaded) {
    plugin->getPresetList()[1].file.replaceWithText("damaged");
    ASSERT_TRUE(runMessagesUntil([&] { return plugin->getCurrentProgram() == 0; }));
    HostListener host(*plugin);
    plugin->setCurrentProgram(1);
    EXPECT_EQ(plugin->getCurrentProgram(), 0);
    // The program stays 0, but a host that asked for 1 may show 1, so it needs the notice all the
    // same.
    EXPECT_TRUE(runMessagesUntil([&] { return host.didProgramChange; }));
}

// Its list of programs is that of the time when the plug-in was made.
TEST_F(Hosts, CanChooseAnyProgramAfterTheEditorHasLoadedAPresetOfItsOwn) {
    const juce::File file = content.addPreset("Another", {{"Level", 0.9f}});
    plugin->setCurrentProgram(1);
    plugin->refreshPresetList();
    ASSERT_TRUE(plugin->loadPreset(file));
    EXPECT_EQ(parameter(Level).getValue(), 0.9f);
    HostListener host(*plugin);
    // Only time can show that something does not happen, so the loop runs for its full 600 ms
    // instead of stopping at a condition.
    juce::MessageManager::getInstance()->runDispatchLoopUntil(600);
    EXPECT_GT(host.calls, 0) << "the song has to be saved";
    EXPECT_FALSE(host.didProgramChange) << "the wrapper would choose one that the host knows";
    plugin->setCurrentProgram(1);
    EXPECT_EQ(parameter(Level).getValue(), 0.5f);
}

TEST_F(Hosts, GetDescriptionsOfSlotValuesThatAlwaysHoldAndEditorsThePresentOnes) {
    PluginWrapper& facade = plugin->getFacade();
    EditorListener editor(facade);
    // FxA + n is value n of the bus, and its meaning depends on the chosen effect: slot 1 is the
    // chorus's Rate here, but the delay's Sync in a later test.
    const int rate = FxA + 1, sync = FxA + 2, unused = FxA + 25;
    parameter(FxA).setValue(chorus);
    playBlock();
    ASSERT_TRUE(runMessagesUntil([&] { return editor.values.contains(rate); }));
    EXPECT_EQ(editor.values[rate], 0.5f) << "the chosen effect's default";

    EXPECT_EQ(parameter(rate).getName(100), "Bus A Value 1: Rate");
    EXPECT_EQ(parameter(unused).getName(100), "Bus A Value 25");
    EXPECT_EQ(facade.getParameterName(rate), "Rate");
    EXPECT_EQ(facade.getParameterName(unused), "");
    // The host's default has to stay 0 whichever effect is chosen. The editor asks about the
    // present effect and gets the chorus's 0.5.
    EXPECT_EQ(parameter(rate).getDefaultValue(), 0.0f);
    EXPECT_EQ(facade.getParameterDefaultValue(rate), 0.5f);

    parameter(FxA).setValue(parameter(FxA).getValueForText("Flanger"));
    playBlock();
    // With the flanger this slot is a switch of two steps. The host is still told that it is
    // continuous, as another effect may put such a value there.
    EXPECT_EQ(facade.getParameterNumSteps(sync), 2);
    EXPECT_FALSE(parameter(sync).isDiscrete());
    EXPECT_TRUE(parameter(FxA).isDiscrete());
}

// Whether a block comes between the choice and the save or not.
TEST_F(Hosts, SaveAnEffectThatWasJustChosenWithItsOwnValues) {
    const float flanger = parameter(FxA).getValueForText("Flanger");
    const int rate = FxA + 1, depth = FxA + 3;
    parameter(FxA).setValue(flanger);
    playBlock();
    const float flangerRate = parameter(rate).getValue();
    for (const int value : {rate, depth}) parameter(value).setValue(0.9f);
    playBlock();
    const juce::MemoryBlock song = state();

    using Steps = std::vector<std::pair<int, float>>;
    // Each case lists what the host sets between two blocks, and the Rate that is due. A choice
    // brings defaults, so the chorus gives 0.5 and not the song's 0.9, and even a return to the
    // flanger gives its default. A Rate sent along with the choice wins on either side of it, also
    // when it equals the old 0.9.
    const std::pair<Steps, float> cases[] = {
        {{{FxA, chorus}}, 0.5f},
        {{{FxA, chorus}, {rate, 0.9f}}, 0.9f},
        {{{rate, 0.8f}, {FxA, chorus}}, 0.8f},  // some DAWs automate them in this order
        {{{FxA, 0.0f}, {FxA, chorus}}, 0.5f},
        {{{FxA, chorus}, {FxA, flanger}}, flangerRate},
    };
    for (const auto& [steps, due] : cases) {
        restore(song);
        playBlock();
        for (const auto& [index, value] : steps) parameter(index).setValue(value);
        // Saved before a block has run with the choice, so the comparison below shows that the
        // block adds nothing that the song lacks.
        const juce::MemoryBlock saved = state();
        EXPECT_EQ(parameter(rate).getValue(), due);
        playBlock();
        EXPECT_EQ(state(), saved);
    }
}

// A line that is drawn from one effect to another passes those between them.
TEST_F(Hosts, SendBackTheValuesOfAnEffectWhenTheyHaveChosenTheNext) {
    HostListener host(*plugin);
    const int value = FxA + 1;
    parameter(FxA).setValue(parameter(FxA).getValueForText("Delay"));
    playBlock();
    ASSERT_TRUE(runMessagesUntil([&] { return host.values[value] == 1.0f; }));  // its Sync
    parameter(FxA).setValue(chorus);
    // The host was told 1.0 while the slot was the delay's Sync, and sends it on after choosing
    // the chorus. Taken as a Rate, it would replace the default of 0.5.
    parameter(value).setValue(1.0f);
    playBlock();
    EXPECT_EQ(parameter(value).getValue(), 0.5f);  // its Rate
}

// It was told that value before it opened a song that has the same one, and has sent no block since.
TEST_F(Hosts, DoNotKeepAMusicianFromMovingAControlBack) {
    HostListener host(*plugin);
    plugin->setCurrentProgram(1);
    ASSERT_TRUE(runMessagesUntil([&] { return host.values.contains(Level); }));
    restore(state());
    juce::Thread::sleep(250);
    PluginWrapper& editor = plugin->getFacade();
    // The host was last told 0.5. Dropping that as an echo would leave Level at 0.7, so a value
    // from an editor's gesture has to pass.
    for (const float value : {0.7f, 0.5f}) {
        editor.beginGesture(Level);
        editor.setParameterNotifyingHost(Level, value);
        editor.endGestureLater(Level);
        EXPECT_EQ(parameter(Level).getValue(), value);
    }
}

TEST_F(HostsThreads, AProgramChosenOnAnAudioThreadIsLoadedByTheMessageSide) {
    // Here the program is only noted. Loading it later has to replace the 0.1, which was set
    // before the choice, and spare the 0.3 of Macro1.
    onAudioThread([&] {
        parameter(Level).setValue(0.1f);
        plugin->setCurrentProgram(1);
        parameter(Macro1).setValue(0.3f);
    });
    EXPECT_EQ(plugin->getCurrentProgram(), 1);
    EXPECT_TRUE(runMessagesUntil([&] { return parameter(Level).getValue() == 0.5f; }));
    EXPECT_EQ(parameter(Macro1).getValue(), 0.3f) << "it was set after the choice";
}

TEST_F(HostsThreads, ANotedProgramIsSavedAndGivesWayToALaterState) {
    onAudioThread([&] { plugin->setCurrentProgram(1); });
    const juce::MemoryBlock saved = state();
    onAudioThread([&] { plugin->setCurrentProgram(2); });
    restore(saved);
    // If the note of program 2 outlived the restore, it would be carried out in this time and give
    // 0.75.
    juce::MessageManager::getInstance()->runDispatchLoopUntil(200);
    EXPECT_EQ(plugin->getCurrentProgram(), 1);
    EXPECT_EQ(parameter(Level).getValue(), 0.5f);
}

// An audio thread that waits for a thread without its priority may wait for a second.
TEST_F(HostsThreads, ABlockIsSilentWhileAnotherThreadStandsInAndItsNotesFollow) {
    midi.addEvent(juce::MidiMessage::noteOn(1, 60, uint8_t(100)), 5);
    {
        const PluginThreadQueues::AudioSide otherThread(plugin->getQueues());
        // A leftover that the silent block has to overwrite; leaving the buffer untouched would
        // fail the check.
        audio.setSample(0, 0, 1.0f);
        onAudioThread([] {});
        EXPECT_EQ(audio.getMagnitude(0, 64), 0.0f);
    }
    // From here on the only note is the one that came during the silent block, so any sound proves
    // that it was kept.
    midi.clear();
    onAudioThread([] {});
    onAudioThread([] {});
    EXPECT_GT(audio.getMagnitude(0, 64), 0.0f);
}

TEST_F(HostsThreads, OfflineRenderingGetsItsProgramBeforeTheNextBlock) {
    onAudioThread([&] { plugin->setCurrentProgram(1); });
    plugin->setNonRealtime(true);
    // The message thread waits in join() and can't help. So the rendering thread has to load the
    // noted program 1 before its block, and program 2 before setCurrentProgram() returns.
    std::thread([&] {
        playBlock();
        EXPECT_EQ(parameter(Level).getValue(), 0.5f);
        plugin->setCurrentProgram(2);
        EXPECT_EQ(parameter(Level).getValue(), 0.75f);
    }).join();
}

TEST_F(HostsThreads, AnOfflineRenderStartsWithTheSampleOfItsProgram) {
    // 4800 samples at 48000 Hz last 0.1 s, far longer than the block of 64. The writer is given
    // their size in bytes: 4800 * 4 = 19200.
    const std::vector<float> sound(4800, 0.5f);
    content.folder.write("content/Attacks/list.txt", "Click");
    H3M::WavFileWriter(content.folder.path("content/Attacks/Click.wav"), 48000, 32, 1)
        .writeData(sound.data(), int32_t(sound.size() * sizeof(float)));
    content.addPreset("3", {{"Op1Level", 0.0f}, {"Sample", 1.0f}, {"SampleVel", 0.0f}});
    // Made again, because the first one took its list before program 3 existed.
    plugin = std::make_unique<PluginWrapperBase>();
    plugin->prepareToPlay(48000.0, audio.getNumSamples());
    plugin->setNonRealtime(true);
    std::thread([&] {
        plugin->setCurrentProgram(3);
        midi.addEvent(juce::MidiMessage::noteOn(1, 60, uint8_t(100)), 0);
        playBlock();
        EXPECT_GT(audio.getMagnitude(0, 64), 0.01f);
    }).join();
}
