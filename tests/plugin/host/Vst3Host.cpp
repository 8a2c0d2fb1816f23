// What a musician does in a DAW, through the plug-in's VST3 interfaces alone.
#include "tools/host/Vst3Host.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "plugin/processor/SessionState.h"
#include "plugin/processor/Vo6Synth.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/RealDesktop.h"
#include "tests/support/ui/VirtualDisplay.h"
#include "tools/host/PluginHost.h"

namespace {

class Daw : public testing::Test {
protected:
    Daw() {
        content.addPreset("A", {{"Level", 0.1f}});
        content.addPreset("B", {{"Level", 0.2f}});
        content.addPreset("C", {{"Level", 0.3f}});
    }

    static Zel::SessionState read(const Vst3Host::Bytes& song) {
        const auto result =
            Zel::readSessionState({reinterpret_cast<const uint8_t*>(song.data()), song.size()},
                                  Zel::Vo6Synth::name, Zel::Vo6Synth::version);
        EXPECT_EQ(result.status, Zel::LoadStatus::Valid);
        return result.state;
    }
    static float valueIn(const Zel::SessionState& state, std::string_view key) {
        for (const auto& [name, value] : state.values)
            if (name == key) return value;
        return -1.0f;
    }
    // "B 0.2": the preset's name and its level.
    static std::string soundOf(const Vst3Host& host) {
        const Zel::SessionState state = read(host.save());
        return state.presetName + " " + juce::String(valueIn(state, "Level"), 4).toStdString();
    }

    // Audio runs while the main loop does.
    static void playFor(Vst3Host& host, int milliseconds) {
        for (int passed = 0; passed < milliseconds; passed += 5) {
            host.play();
            host.run(5);
        }
    }

    PluginContent content;
};

class DawWindow : public Daw {
protected:
    DawWindow() {
        ::setenv("DISPLAY", VirtualDisplay::startServer().c_str(), 1);
        const std::filesystem::path library = PluginHost::bundle().getFullPathName().toStdString();
        for (const auto& entry : std::filesystem::recursive_directory_iterator(library))
            if (entry.path().filename() == "Resources" && entry.path().parent_path().filename() != "Contents")
                std::filesystem::create_directory_symlink(entry.path(),
                                                          content.folder.path("content/Resources"));
        // Without a search path, the plug-in finds no file dialog of a desktop and shows its own.
        std::filesystem::create_directory(content.folder.path("bin"));
        std::filesystem::create_symlink("/usr/bin/xdotool", content.folder.path("bin/xdotool"));
        ::setenv("PATH", content.folder.path("bin").c_str(), 1);
    }
    ~DawWindow() override { ::setenv("PATH", path.c_str(), 1); }

    void await(const std::string& what, const std::function<bool()>& condition) {
        for (int round = 0; round < 2000; ++round) {
            if (condition()) return;
            playFor(*host, 10);
        }
        throw std::runtime_error("Waited in vain for " + what);
    }
    void click(int x, int y) {
        const auto [left, top] = host->getEditorPlace();
        desktop.click({left + x, top + y});
    }
    void saveAs(const std::string& name) {
        desktop.choose([this] { click(17, 17); }, {{3, 7}});
        desktop.enterFileName("Save Preset", name);
    }

    const std::string path = ::getenv("PATH");
    RealDesktop desktop{[this](const std::string& what, const auto& condition) { await(what, condition); }};
    std::unique_ptr<Vst3Host> host;
};

}  // namespace

TEST_F(DawWindow, APresetSavedFromTheEditorIsTheSoundThatTheSongKeeps) {
    host = std::make_unique<Vst3Host>();
    host->openEditor();
    playFor(*host, 500);
    host->chooseProgram(1);
    playFor(*host, 500);
    host->set(host->find("Level"), 0.4321);
    playFor(*host, 300);
    saveAs("My Bass");
    playFor(*host, 500);
    EXPECT_EQ(soundOf(*host), "My Bass 0.4321");
    const Vst3Host::Bytes song = host->save();

    host->chooseProgram(0);
    playFor(*host, 500);
    EXPECT_EQ(soundOf(*host), "A 0.1000");
    const auto clickNextPreset = [&] { click(424, 27); };
    for (int i = 0; i < 3; ++i) clickNextPreset();
    playFor(*host, 500);
    EXPECT_EQ(soundOf(*host), "My Bass 0.4321");

    host->closeEditor();
    host = std::make_unique<Vst3Host>();
    host->open(song);
    playFor(*host, 500);
    EXPECT_EQ(soundOf(*host), "My Bass 0.4321");
}

// Its shortcuts, such as the space bar, work while the editor is open.
TEST_F(DawWindow, TheKeyboardIsTheHostsUnlessAValueIsTyped) {
    host = std::make_unique<Vst3Host>();
    host->openEditor();
    playFor(*host, 500);
    const uint32_t level = host->find("Level");
    const auto hostHasKeyboard = [this] { return !desktop.focusedWindow("Host").isEmpty(); };
    for (const int decibels : {-6, -12}) {
        click(395, 59);  // the second tab
        click(285, 59);  // the first one
        click(42, 635);  // a macro's knob
        await("the host's keyboard", hostHasKeyboard);

        const auto typeLevel = [&] {
            const auto [left, top] = host->getEditorPlace();
            desktop.moveTo({left + 1062, top + 67});
            desktop.xdotool("click --repeat 2 --delay 50 1");
            playFor(*host, 300);
            desktop.xdotool("type -- " + std::to_string(decibels));
            desktop.xdotool("key Return");
        };
        const double typed = std::sqrt(std::pow(10.0, decibels / 20.0) / 2.0);
        desktop.persist("the typed level", typeLevel,
                        [&] { return std::abs(host->get(level) - typed) < 0.001; });
        await("the host's keyboard", hostHasKeyboard);
    }
}

TEST_F(DawWindow, AnEditorWorksOnWhenAnotherCloses) {
    host = std::make_unique<Vst3Host>();
    Vst3Host other;
    host->openEditor();
    other.openEditor();
    playFor(*host, 500);
    other.closeEditor();
    playFor(*host, 500);
    const auto clickNextPreset = [&] { click(424, 27); };
    desktop.persist("the next preset", clickNextPreset, [&] { return soundOf(*host) == "B 0.2000"; });
}

// What is automated decides on the effect, and that starts from its own values.
TEST_F(Daw, AnAutomatedEffectNeverGetsTheValuesOfAnother) {
    constexpr float equaliser = 9.0f / 27, reverb = 25.0f / 27;
    PluginContent::Values values{{"FxM1Type", equaliser}};
    for (int value = 1; value <= 25; ++value)
        values.emplace_back((value < 10 ? "FxM1P0" : "FxM1P") + std::to_string(value), 0.9f);
    content.addPreset("D with an equaliser", values);
    Vst3Host host;
    const uint32_t effect = host.find("Master 1 Effect");
    const auto playWithReverb = [&] {
        for (int block = 0; block < 60; ++block) {
            host.automate(effect, reverb);
            host.play();
            host.run(5);
        }
        std::vector<float> slot;
        for (const auto& [key, value] : read(host.save()).values)
            if (key.starts_with("FxM1")) slot.push_back(value);
        slot.resize(15);  // the choice, and what the reverb has
        return slot;
    };
    const std::vector<float> due = playWithReverb();
    for (const int program : {3, 0, 3, 1}) {
        host.chooseProgram(program);
        EXPECT_EQ(playWithReverb(), due) << program;
    }
    host.chooseProgram(3);
    playFor(host, 100);
    const Vst3Host::Bytes song = host.save();
    host.chooseProgram(0);
    playWithReverb();
    host.open(song);
    EXPECT_EQ(playWithReverb(), due);
}

// Even one that equals what the former effect had in its place.
TEST_F(Daw, AnAutomatedEffectGetsTheValuesThatComeWithIt) {
    constexpr float delay = 5.0f / 27;
    Vst3Host host;
    playFor(host, 300);
    host.automate(host.find("Master 1 Effect"), delay);
    host.automate(host.find("Master 1 Value 1"), 0.0);  // its Sync, which is on by default
    playFor(host, 300);
    EXPECT_EQ(valueIn(read(host.save()), "FxM1P01"), 0.0f);
}

// It reads them anew, but must not be asked to while it opens the song.
TEST_F(Daw, TheHostShowsTheValuesOfTheSongThatItOpens) {
    Vst3Host host;
    const uint32_t level = host.find("Level");
    host.chooseProgram(1);
    playFor(host, 50);
    const Vst3Host::Bytes song = host.save();
    host.chooseProgram(0);
    playFor(host, 500);
    EXPECT_NEAR(host.get(level), 0.1, 1e-6);
    host.open(song);
    playFor(host, 500);
    EXPECT_NEAR(host.get(level), 0.2, 1e-6);
}

// Some DAWs read names only once, and would go on showing those of another effect.
TEST_F(Daw, TheFirstNamesOfAnEffectsValuesAreTrueForEveryEffect) {
    content.addPreset("0", {{"FxM1Type", 25.0f / 27}});
    Vst3Host host;
    const uint32_t value = host.find("Master 1 Value 1");
    playFor(host, 1000);
    EXPECT_EQ(host.find("Master 1 Value 1: Pre-Delay"), value);
}

TEST_F(Daw, EveryExportOfASongIsTheSame) {
    std::vector<float> first;
    for (int round = 0; round < 12; ++round) {
        Vst3Host host;
        host.run(300);  // from now on it would be notified of changes
        host.setOffline(true);
        const uint32_t effect = host.find("Master 1 Effect"), level = host.find("Level");
        const uint32_t values[] = {host.find("Master 1 Value 1"), host.find("Master 1 Value 2"),
                                   host.find("Master 1 Value 3")};
        std::vector<float> sound;
        for (int block = 0; block < 4000; ++block) {
            if (block % 50 == 0) host.note(40 + block / 50 % 40, 0.8f);
            host.automate(level, 0.5 + block / 10000.0);
            if (block % 60 == 7) host.automate(effect, (5 + block / 60 % 20) / 27.0);
            // With the effect, and once more while it plays.
            if (block % 30 == 7)
                for (const uint32_t value : values) host.automate(value, (block / 90 + value) % 3 / 2.0);
            const std::vector<float>& left = host.play();
            sound.insert(sound.end(), left.begin(), left.end());
        }
        if (round == 0) first = sound;
        EXPECT_EQ(std::mismatch(first.begin(), first.end(), sound.begin()).first - first.begin(),
                  std::ptrdiff_t(first.size()))
            << "the first frame that differs, in round " << round;
    }
}

TEST_F(Daw, HundredsOfEventsInABlockLeaveNoNoteHanging) {
    Vst3Host host;
    for (int event = 0; event < 800; ++event)
        host.note(20 + event / 2 % 100, event % 2 ? 0.0f : 0.8f, event / 4);
    float peak = 0.0f;
    for (int block = 0; block < 600; ++block) {
        const std::vector<float>& sound = host.play();
        peak = std::abs(*std::max_element(sound.begin(), sound.end()));
        EXPECT_TRUE(block != 2 || peak > 0.0f);
    }
    EXPECT_LT(peak, 0.0001f);
}

// The wrapper adds a few bytes of its own at the end, which it reads unchecked.
TEST_F(Daw, ADamagedSongLoadsNothingOrAValidSound) {
    Vst3Host host;
    host.chooseProgram(1);
    playFor(host, 50);
    const Vst3Host::Bytes song = host.save();
    constexpr size_t ofWrapper = 128;
    for (size_t place = 0; place < song.size() - ofWrapper; place += 83) {
        Vst3Host::Bytes damaged = song;
        damaged[place] ^= char(1 << place % 8);
        host.open(damaged);
        host.note(60, 0.8f);
        for (const float sample : host.play()) ASSERT_TRUE(std::abs(sample) < 10.0f) << place;
        host.note(60, 0.0f);
    }
    host.open(song);
    EXPECT_EQ(soundOf(host), "B 0.2000");
}
