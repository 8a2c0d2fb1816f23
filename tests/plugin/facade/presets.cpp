/*
 * Runs the plug-in on preset files in a temporary content folder and checks what a host or user
 * gets to see: the list of programs, the parameter values, the load status and the stored state.
 * Most tests write their files before they make the plug-in, because it reads the list and loads
 * the first preset as it is made. Later changes on disk then show what a refresh, a damaged file
 * or a song from another time does. The last test looks at the search for the content folder
 * alone.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "engine/instruments/fm/VO6Parameters.h"
#include "plugin/facade/ContentFolders.h"
#include "plugin/facade/OutsideText.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/FullDisk.h"
#include "tests/support/PluginContent.h"

using namespace Zel;

namespace {

// The initialiser is declared first, so JUCE is up before the content is made and goes down after
// it.
class Presets : public testing::Test {
protected:
    const juce::ScopedJuceInitialiser_GUI juce;
    PluginContent content;

    // Goes by the name that a host sees. Without such a parameter the result is -1, which lies
    // outside the range of 0 to 1 and so equals no expected level.
    static float levelOf(PluginWrapperBase& plugin) {
        for (juce::AudioProcessorParameter* parameter : plugin.getParameters())
            if (parameter->getName(100) == "Level") return parameter->getValue();
        return -1.0f;
    }
    // Takes the state by the same call as a host that saves a song, so that two states can be
    // compared byte by byte.
    static std::vector<uint8_t> stateOf(PluginWrapperBase& plugin) {
        juce::MemoryBlock block;
        plugin.getStateInformation(block);
        return {block.begin(), block.end()};
    }
};

juce::StringArray programsOf(PluginWrapperBase& plugin) {
    juce::StringArray names;
    for (int index = 0; index < plugin.getNumPrograms(); ++index) names.add(plugin.getProgramName(index));
    return names;
}

}  // namespace

TEST_F(Presets, AreThePrograms) {
    content.addPreset("Bass-Deep-Low 10", {{"Level", 0.25f}});
    content.addPreset("Bass-Deep-Low 9", {{"Level", 0.5f}});
    content.addPreset("Alone", {}, "Live");
    PluginWrapperBase plugin;
    // Numbers in names are sorted by value, so 9 comes before 10, and the preset in the bank Live
    // follows those without a bank.
    EXPECT_EQ(programsOf(plugin), juce::StringArray("Bass-Deep-Low 9", "Bass-Deep-Low 10", "Alone"));
    EXPECT_EQ(levelOf(plugin), 0.5f) << "the first one is there from the start";
    plugin.setCurrentProgram(1);
    EXPECT_EQ(levelOf(plugin), 0.25f);
    EXPECT_EQ(plugin.getCurrentProgram(), 1);

    const PresetList list = buildPresetList(plugin.getPluginDescription());
    // Hyphens divide a name: "Bass-Deep-Low 9" is in the category Bass and the subcategory Deep.
    // "Alone" has no hyphen, so its category stays empty.
    EXPECT_EQ(list[0].category + "/" + list[0].subCategory, "Bass/Deep");
    EXPECT_EQ(list[2].bank + "/" + list[2].category, "Live/");
    EXPECT_EQ(list[2].kind, PresetListEntry::SubFolder);
}

// Hosts send back the values that they are notified of, and may be late.
TEST_F(Presets, AreNotCorruptedByTheHostsEchoOfTheOneBefore) {
    // The names are "0.250000", "0.500000" and "0.750000", so they are sorted by level: program 1
    // has 0.5 and program 2 has 0.75.
    for (const float level : {0.25f, 0.5f, 0.75f})
        content.addPreset(std::to_string(level), {{"Level", level}});
    PluginWrapperBase plugin;
    struct Host final : juce::AudioProcessorParameter::Listener {
        explicit Host(PluginWrapperBase& plugin) : plugin(plugin) {}
        void parameterValueChanged(int index, float value) override {
            // Only the notice of program 1 is answered. The one for 0.75, which the next line may
            // cause, must not start this again.
            if (value != 0.5f) return;
            plugin.setCurrentProgram(2);
            // The late echo: program 2 is already chosen when the value of program 1 comes back.
            plugin.getParameters()[index]->setValue(value);
            hasEchoed = true;
        }
        void parameterGestureChanged(int, bool) override {}

        PluginWrapperBase& plugin;
        bool hasEchoed = false;
    } host(plugin);
    juce::AudioProcessorParameter& level = *plugin.getParameters()[H3M::VO6::Level];
    level.addListener(&host);
    plugin.setCurrentProgram(1);
    // The notice may need the message loop, which therefore runs in turns of 20 ms, for two
    // seconds at most.
    for (int wait = 0; wait < 100 && !host.hasEchoed; ++wait)
        juce::MessageManager::getInstance()->runDispatchLoopUntil(20);
    EXPECT_TRUE(host.hasEchoed);
    EXPECT_EQ(level.getValue(), 0.75f);
    // After a pause of 250 ms the old value still counts as an echo, and so does its repetition
    // right behind. Only after a second pause is the same 0.5 taken as a new setting.
    juce::Thread::sleep(250);
    level.setValue(0.5f);
    EXPECT_EQ(level.getValue(), 0.75f) << "the first block comes late";
    level.setValue(0.5f);
    EXPECT_EQ(level.getValue(), 0.75f) << "some send it twice";
    juce::Thread::sleep(250);
    level.setValue(0.5f);
    EXPECT_EQ(level.getValue(), 0.5f) << "this time it is meant";
    // The host is destroyed before the plug-in, which would otherwise keep a pointer to a listener
    // that is gone.
    level.removeListener(&host);
}

TEST_F(Presets, WithoutAnyTheBuiltInSoundIsTheProgram) {
    PluginWrapperBase plugin;
    EXPECT_EQ(plugin.getNumPrograms(), 1);
    plugin.setCurrentProgram(0);
    EXPECT_EQ(plugin.getCurrentProgram(), 0);
    EXPECT_EQ(plugin.getLastLoadResult(), LoadStatus::Valid);
}

TEST_F(Presets, AUsersOwnAppearsOnceItIsSaved) {
    content.addPreset("First", {});
    PluginWrapperBase plugin;
    const juce::PluginDescription description = plugin.getPluginDescription();
    const juce::File folder = userPresetFolder(description, true);
    EXPECT_TRUE(folder.getFullPathName().endsWith(
        "ZEL Zavir Technology/Plugin Presets/Instruments/ZEL Zavir Technology Kyt-9"));
    // Tells the sound apart from that of First, so that the value found at the end must come from
    // the saved file.
    plugin.getParameters()[0]->setValue(0.125f);
    const juce::File mine = folder.getChildFile("Mine.xpl");
    EXPECT_EQ(writePresetFile(mine, stateOf(plugin), description, "Mine").code, 0);
    // Naming the file makes it the current preset, at index 1 behind First.
    plugin.refreshPresetList(mine);
    EXPECT_EQ(plugin.getCurrentPreset().index, 1);
    // The programs shown to the host stay as they were when the plug-in was made. The facade goes
    // by the refreshed list, so index 1 works there. Going to 0 first makes sure that the file is
    // really loaded again.
    plugin.getFacade().setCurrentProgram(0);
    plugin.getFacade().setCurrentProgram(1);
    EXPECT_EQ(plugin.getParameters()[0]->getValue(), 0.125f);
    EXPECT_EQ(programsOf(plugin), juce::StringArray("First")) << "hosts list them only once";

    mine.deleteFile();
    // The file leaves the list, so the index becomes -1, but the name stays.
    plugin.refreshPresetList();
    EXPECT_EQ(plugin.getCurrentPreset().name, "Mine") << "the sound is still that one";
    EXPECT_EQ(plugin.getCurrentPreset().index, -1);
}

// A preset is its file: others may have its name, and it may lie anywhere.
TEST_F(Presets, ASongFindsItsPresetByItsFile) {
    const juce::File factory = content.addPreset("Same", {{"Level", 0.25f}});
    content.addPreset("Z", {});
    const juce::File own = userPresetFolder(PluginWrapperBase().getPluginDescription(), true);
    const juce::File outside(content.folder.path("home/Same.xpl"));
    for (const juce::File& copy : {own.getChildFile("Same.xpl"), own.getChildFile("Gone.xpl"), outside})
        ASSERT_TRUE(factory.copyFileTo(copy));
    // The list begins with Same and Z from the content, followed by the user's Gone and Same,
    // which makes 0 to 3. Once Gone.xpl is deleted, the user's Same moves from 3 to 2, and the
    // song that used Gone gets -1. The file outside both folders has no index in either case.
    const struct {
        juce::File file;
        int index, indexInSong;
    } cases[] = {{factory, 0, 0},
                 {own.getChildFile("Same.xpl"), 3, 2},
                 {own.getChildFile("Gone.xpl"), 2, -1},
                 {outside, -1, -1}};
    std::vector<std::vector<uint8_t>> songs;
    for (const auto& [file, index, indexInSong] : cases) {
        PluginWrapperBase plugin;
        ASSERT_TRUE(plugin.loadPreset(file));
        EXPECT_EQ(plugin.getCurrentPreset().index, index) << file.getFullPathName();
        // This holds for the outside file too: with an index of -1, the host still reads its name
        // as that of the current program.
        EXPECT_EQ(plugin.getFacade().getProgramName(plugin.getFacade().getCurrentProgram()),
                  file.getFileNameWithoutExtension());
        songs.push_back(stateOf(plugin));
    }
    // The songs are already stored, so a mere position in them would now lead to the wrong preset
    // or to none.
    own.getChildFile("Gone.xpl").deleteFile();
    for (size_t i = 0; i < songs.size(); ++i) {
        PluginWrapperBase plugin;
        plugin.setStateInformation(songs[i].data(), int(songs[i].size()));
        EXPECT_EQ(plugin.getCurrentPreset().index, cases[i].indexInSong) << i;
        EXPECT_EQ(plugin.getCurrentPreset().name, cases[i].file.getFileNameWithoutExtension());
        EXPECT_EQ(programsOf(plugin), juce::StringArray("Same", "Z", "Same")) << "whatever sounds";
    }
}

TEST_F(Presets, ThatAreInvalidChangeNothing) {
    content.addPreset("A good one", {{"Level", 0.25f}});
    const juce::File broken = content.addPreset("Broken", {});
    PluginWrapperBase plugin;
    const std::vector<uint8_t> before = stateOf(plugin);
    const juce::String text = broken.loadFileAsString();
    // The damage goes deeper from case to case: no usable document, then one that isn't taken for
    // this plug-in's, then a state that can't be read. Each of the three stages has its own
    // status.
    const struct {
        juce::String text;
        LoadStatus status;
    } cases[] = {
        {"", LoadStatus::ParseError},
        {"<Other/>", LoadStatus::ParseError},
        {text.substring(0, 60), LoadStatus::OtherPlugin},
        {text.replace("4b797439", "4b797438"), LoadStatus::OtherPlugin},
        {text.upToFirstOccurrenceOf("<State>", true, false) + "SzlTMQ==", LoadStatus::InvalidData},
        {text.upToFirstOccurrenceOf("<State>", true, false) + "?", LoadStatus::InvalidData},
    };
    // In this loop, content is the damaged text and hides the fixture's member of the same name.
    for (const auto& [content, status] : cases) {
        // The plug-in has listed the file while it was whole, so program 1 can still be chosen and
        // fails only as it is loaded.
        broken.replaceWithText(content);
        plugin.setCurrentProgram(1);
        EXPECT_EQ(getLoadStatusText(plugin.getLastLoadResult()), getLoadStatusText(status)) << content;
        EXPECT_EQ(plugin.getCurrentProgram(), 0);
        // The whole state is compared, which also reveals a parameter that was changed before the
        // error was noticed.
        EXPECT_EQ(stateOf(plugin), before);
    }
    content.addPreset("Broken", {{"Unknown", 0.5f}});
    plugin.setCurrentProgram(1);
    EXPECT_EQ(plugin.getLastLoadResult(), LoadStatus::ParameterMismatch);
    // The same file gives another status here, because there is no plug-in to load it into.
    EXPECT_EQ(loadPresetFile(broken, nullptr), LoadStatus::NotReady);
}

TEST_F(Presets, AFailedSaveKeepsTheOldFile) {
    const juce::File file = content.addPreset("Old", {});
    const juce::String text = file.loadFileAsString();
    const juce::File folder = file.getParentDirectory();
    // A folder in the way of the new file, and one that isn't there.
    const juce::File blocked = folder.getChildFile("Blocked.xpl");
    // This also creates Blocked.xpl as the parent folder. Having something in it, the folder can't
    // be removed as an empty one could.
    blocked.getChildFile("full").create();
    EXPECT_NE(writePresetFile(blocked, {}, {}, "").code, 0);
    EXPECT_TRUE(blocked.getChildFile("full").exists());
    const PresetWriteResult result = writePresetFile(folder.getChildFile("no/where.xpl"), {}, {}, "");
    EXPECT_EQ(result.message, "File access failed");
    const std::vector<uint8_t> state(20000);
    // The state alone has 20000 bytes, so even the largest limit has no room for it and the
    // document around it. The smaller ones stop the save earlier, the first before a single byte.
    for (const rlim_t bytes : {0, 100, 4096, 20000}) {
        const FullDisk disk(bytes);
        EXPECT_NE(writePresetFile(file, state, {}, "").code, 0) << bytes;
    }
    EXPECT_EQ(file.loadFileAsString(), text);
    // The two are Old.xpl and the folder Blocked.xpl. A temporary file from a failed save would be
    // a third.
    EXPECT_EQ(folder.getNumberOfChildFiles(juce::File::findFilesAndDirectories), 2) << "nothing is left over";
}

// Names as another system may have written them, and what isn't a file.
TEST_F(Presets, AreListedWhateverElseIsInTheirFolder) {
    const juce::File factory = content.addPreset("First", {}).getParentDirectory();
    const std::string folder = pathOf(factory).string() + "/", preset = folder + "First.xpl";
    // F0 announces a UTF-8 character of four bytes, but only two more follow before the letters.
    // Files with such names are left out of the list without disturbing the others.
    for (int i = 0; i < 30; ++i)
        std::filesystem::copy_file(
            preset, folder + std::to_string(i) + "\xF0\x80\x80" + std::string(150, 'A') + ".xpl");
    // The single byte E4 is an umlaut in Latin-1. The list shows it as UTF-8, and the entry must
    // still lead to the file under its real name.
    std::filesystem::copy_file(preset, folder + "B\xE4r.xpl");
    std::filesystem::copy_file(preset, folder + "~tilde.xpl");
    ::mkfifo((folder + "A.xpl").c_str(), 0600);
    std::filesystem::create_symlink("/dev/zero", folder + "Zero.xpl");
    PluginWrapperBase plugin;
    const juce::String umlaut = juce::CharPointer_UTF8("B\xC3\xA4r");
    EXPECT_EQ(programsOf(plugin).joinIntoString("/"), "~tilde/" + umlaut + "/First");
    for (const PresetListEntry& entry : plugin.getPresetList())
        EXPECT_TRUE(plugin.loadPreset(entry.file)) << entry.name;
    // Opening a pipe that nobody writes to would block, and /dev/zero has no end, so neither may
    // be read to its end like an ordinary file.
    EXPECT_EQ(loadPresetFile(juce::File(folder + "A.xpl"), &plugin), LoadStatus::ParseError);
    EXPECT_EQ(loadPresetFile(juce::File(folder + "Zero.xpl"), &plugin), LoadStatus::ParseError);
}

TEST_F(Presets, TextsOfSongsAndContentNeedNotBeUtf8) {
    std::string text;
    for (int i = 0; i < 2000; ++i) text += "\xF0\x80\x80\x41";
    content.folder.write("content/Attacks/list.txt", text + "\n");
    PluginWrapperBase plugin;
    const std::vector<uint8_t> state = Zel::writeSessionState({0, text, {}}, "Kyt-9", "1.2.0.8");
    plugin.setStateInformation(state.data(), int(state.size()));
    // The text is 2000 times four bytes. As it isn't valid UTF-8, each byte becomes one character,
    // which gives 8000.
    EXPECT_EQ(plugin.getCurrentPreset().name.length(), 8000);
    // Nothing is compared here: making the texts just has to work with such content.
    for (juce::AudioProcessorParameter* parameter : plugin.getParameters()) parameter->getText(0.0f, 100);
}

TEST_F(Presets, ContentIsWhereTheUserSaysItIs) {
    EXPECT_EQ(pagesFolder().getFullPathName(), juce::String(content.folder.path("content/Resources/Pages")));
    ::unsetenv("KYT9_CONTENT");
    // Without the variable and without a HomePath64 file, the folder of the executable is used.
    // Once that file exists, the path in it wins, and its line end is cut off.
    EXPECT_EQ(contentRoot(),
              juce::File::getSpecialLocation(juce::File::currentExecutableFile).getParentDirectory());
    content.folder.write("home/.config/Ovek/RADEZU/HomePath64", "/some/where\n");
    EXPECT_EQ(contentRoot().getFullPathName(), "/some/where");

    juce::PluginDescription product;
    product.manufacturerName = "Maker";
    product.descriptiveName = "Thing";
    content.folder.write("home/.config/Ovek/RADEZU/HomePath64", content.folder.path("root"));
    // A product's folder lies under the root by maker and descriptive name, here root/Maker/Thing.
    // For "Other" there is none, and the result is an empty File.
    content.folder.write("root/Maker/Thing/samples.big", "");
    ContentFolderFinder finder;
    EXPECT_EQ(findProductContentFolder(finder, product).getFullPathName(),
              juce::String(content.folder.path("root/Maker/Thing")));
    product.descriptiveName = "Other";
    EXPECT_EQ(findProductContentFolder(finder, product), juce::File());
}
