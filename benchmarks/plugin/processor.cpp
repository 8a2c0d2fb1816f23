// The process call that a host makes, and the other calls that it waits for.
#include "plugin/processor/PluginWrapperBase.h"

#include <memory>
#include <string>
#include <vector>

#include "benchmarks/Row.h"
#include "editor/generic/DrexGenericAudioProcessorEditor.h"
#include "tests/support/PluginContent.h"
#include "tools/host/HeapUse.h"

using namespace Zel;

namespace {

struct Setting {
    const char* key;
    const char* text;
};
using Settings = std::vector<Setting>;

// Opens instances as a host does, and plays all of them.
class Host {
public:
    explicit Host(const Settings& settings, int instances = 1) {
        const int64_t before = heapUse();
        for (int i = 0; i < instances; ++i) {
            plugins.push_back(std::make_unique<PluginWrapperBase>());
            plugins.back()->prepareToPlay(Measurement::sampleRate, 512);
        }
        for (const Setting& setting : settings)
            for (auto& plugin : plugins) set(*plugin, setting);
        run();
        bytes = heapUse() - before;
    }

    void send(const juce::MidiMessage& message) { midi.addEvent(message, 0); }
    void press(int notes) {
        for (int note = 0; note < notes; ++note) send(juce::MidiMessage::noteOn(1, 40 + note, uint8_t(100)));
    }
    void release(int notes) {
        for (int note = 0; note < notes; ++note) send(juce::MidiMessage::noteOff(1, 40 + note));
    }

    void play(float* left, float* right, int frames) {
        float* channels[] = {left, right};
        juce::AudioBuffer<float> audio(channels, 2, frames);
        for (auto& plugin : plugins) plugin->processBlock(audio, midi);
        midi.clear();
    }
    // A second of sound, while the message thread builds effects.
    void run() {
        float left[512], right[512];
        for (int block = 0; block < 100; ++block) play(left, right, 512);
        juce::MessageManager::getInstance()->runDispatchLoopUntil(100);
        for (int block = 0; block < 100; ++block) play(left, right, 512);
    }

    PluginWrapperBase& first() { return *plugins[0]; }
    int64_t bytes = 0;

private:
    static void set(PluginWrapperBase& plugin, const Setting& setting) {
        for (int index = 0; index < plugin.getParameters().size(); ++index) {
            auto& parameter = *plugin.getParameters()[index];
            if (plugin.getHostedParameter(index)->getParameterID() == setting.key)
                parameter.setValue(parameter.getValueForText(setting.text));
        }
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    const PluginContent content;  // without programs
    std::vector<std::unique_ptr<PluginWrapperBase>> plugins;
    juce::MidiBuffer midi;
};

// Each row changes one thing of this sound, or plays other notes.
const Settings sound = {{"Polyphony", "32"},    {"Op1Sustain", "100 %"}, {"Op3Level", "50 %"},
                        {"Op4Level", "50 %"},   {"Feedback", "50 %"},    {"FiltMode", "LP24"},
                        {"FiltCutoff", "3000"}, {"Mod1Src", "LFO 1"},    {"Mod1Dest", "Pitch"},
                        {"Mod1Depth", "5 %"},   {"Mod2Src", "LFO 2"},    {"Mod2Dest", "Cutoff"},
                        {"Mod2Depth", "20 %"}};
const Settings effects = {{"FxAType", "Chorus"},
                          {"FxBType", "Phaser"},
                          {"FxCType", "Distortion"},
                          {"FxM1Type", "Delay"},
                          {"FxM2Type", "StereoReverb"}};

Settings with(const Settings& changes) {
    Settings settings = sound;
    settings.insert(settings.end(), changes.begin(), changes.end());
    return settings;
}

void playHeldNotes(Measurement& row, Host& host, int automated) {
    float value = 0.0f;
    row.play([&](float* left, float* right, int32_t frames) {
        value = value < 0.9f ? value + 0.001f : 0.1f;
        for (int index = 0; index < automated; ++index)
            host.first().getParameters()[14 + index]->setValue(value);
        host.play(left, right, frames);
    });
}

void playNotes(Measurement& row, int notes, const Settings& changes = {}, int automated = 0) {
    constexpr int mostOfAnInstance = 32;
    Host host(with(changes), notes > mostOfAnInstance ? notes / mostOfAnInstance : 1);
    host.press(std::min(notes, mostOfAnInstance));
    row.units = notes;
    playHeldNotes(row, host, automated);
}

const Row idle("plug-in/nothing playing", [](Measurement& row) { playNotes(row, 0); });
const Row oneNote("plug-in/1 note", [](Measurement& row) { playNotes(row, 1); });
const Row eightNotes("plug-in/8 notes", [](Measurement& row) { playNotes(row, 8); });
const Row notes("plug-in/16 notes", [](Measurement& row) { playNotes(row, 16); });
const Row allNotes("plug-in/32 notes", [](Measurement& row) { playNotes(row, 32); });
const Row twoInstances("plug-in/64 notes, two instances", [](Measurement& row) { playNotes(row, 64); });
const Row unfiltered("plug-in/16 notes, no filter",
                     [](Measurement& row) { playNotes(row, 16, {{"FiltMode", "Off"}}); });
const Row noFeedback("plug-in/16 notes, no feedback",
                     [](Measurement& row) { playNotes(row, 16, {{"Feedback", "0 %"}}); });
const Row withEffects("plug-in/16 notes, five effects",
                      [](Measurement& row) { playNotes(row, 16, effects); });
const Row automated("plug-in/16 notes, 200 parameters moving",
                    [](Measurement& row) { playNotes(row, 16, {}, 200); });

const Row afterwards("plug-in/silence after 16 notes, five effects", [](Measurement& row) {
    Host host(with(effects));
    host.press(16);
    host.run();
    host.release(16);
    for (int second = 0; second < 10; ++second) host.run();
    row.play([&](float* left, float* right, int32_t frames) { host.play(left, right, frames); });
});

const bool registered = [] {
    for (const int instances : {1, 10, 50, 100})
        Row("scaling/instances, " + std::to_string(instances), [instances](Measurement& row) {
            Host host({{"Op1Sustain", "100 %"}}, instances);
            host.press(1);
            row.units = instances;
            row.bytes = host.bytes;
            row.play([&](float* left, float* right, int32_t frames) { host.play(left, right, frames); });
        });
    return true;
}();

const Row opening("plug-in/open", [](Measurement& row) {
    const juce::ScopedJuceInitialiser_GUI juce;
    const PluginContent content;
    row.call([] { PluginWrapperBase().prepareToPlay(Measurement::sampleRate, 512); });
});
// With its effects built: without audio the plug-in does that at once.
const Row loading("plug-in/load a program with five effects", [](Measurement& row) {
    juce::MemoryBlock states[2];
    Host(sound).first().getStateInformation(states[0]);
    Host host(with(effects));
    host.first().getStateInformation(states[1]);
    host.first().releaseResources();
    row.call([&] {
        for (const juce::MemoryBlock& state : states)
            host.first().setStateInformation(state.getData(), int(state.getSize()));
    });
});
const Row saving("plug-in/save a session", [](Measurement& row) {
    Host host(sound);
    juce::MemoryBlock state;
    row.call([&] { host.first().getStateInformation(state); });
});

// What a build with an analytics service adds to opening an instance.
const Row startingStatistics("plug-in/open: start usage statistics, service down", [](Measurement& row) {
    Host host({});
    OnlineConfiguration configuration;
    configuration.analyticsUrl = "http://127.0.0.1:1/";
    configuration.analyticsKey = "key";
    std::vector<std::unique_ptr<RQ58Analytics>> sessions;  // ending them isn't measured
    row.call([&] {
        sessions.push_back(RQ58Analytics::create(*host.first().getSettings().getUserSettings(),
                                                 host.first().getPluginDescription(), configuration));
    });
});

const Row openingEditor("generic editor/open and paint", [](Measurement& row) {
    Host host(sound);
    row.call([&] {
        DrexGenericAudioProcessorEditor editor(host.first().getFacade());
        editor.createComponentSnapshot(editor.getLocalBounds());
    });
});
const Row rebuildingEditor("generic editor/rebuild, five effects", [](Measurement& row) {
    Host host(with(effects));
    DrexGenericAudioProcessorEditor editor(host.first().getFacade());
    row.call([&] { editor.rebuild(); });
});
const Row automatedWithEditor("generic editor/16 notes, 200 parameters moving", [](Measurement& row) {
    Host host(sound);
    const DrexGenericAudioProcessorEditor editor(host.first().getFacade());
    host.press(row.units = 16);
    playHeldNotes(row, host, 200);
});

}  // namespace
