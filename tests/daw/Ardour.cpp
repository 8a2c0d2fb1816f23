// A real DAW calls the plug-in in ways that our own host doesn't. KYT9_REOPENINGS asks for more than four
// rounds.
#include <gtest/gtest.h>
#include <juce_core/juce_core.h>

#include <map>
#include <set>
#include <string_view>

#include "plugin/processor/SessionState.h"
#include "plugin/processor/Vo6Synth.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/host/PluginHost.h"

namespace {

using Values = std::map<std::string, float>;  // by the parameter's key
using Tracks = std::map<int, Values>;         // by the track's number

// Ardour keeps what a plug-in saves between chunks of its own.
Values valuesIn(const juce::XmlElement& chunk) {
    juce::MemoryOutputStream decoded;
    juce::Base64::convertFromBase64(decoded, chunk.getAllSubText().trim());
    const std::string_view bytes(static_cast<const char*>(decoded.getData()), decoded.getDataSize());
    const std::string_view state = bytes.substr(std::min(bytes.find("K9S1"), bytes.size()));
    const Zel::SessionStateResult result =
        Zel::readSessionState({reinterpret_cast<const uint8_t*>(state.data()), state.size()},
                              Zel::Vo6Synth::name, Zel::Vo6Synth::version);
    EXPECT_EQ(result.status, Zel::LoadStatus::Valid);
    return {result.state.values.begin(), result.state.values.end()};
}

class Ardour : public testing::Test {
protected:
    void SetUp() override {
        const juce::File installed = home.getChildFile(".vst3/Kyt-9.vst3");
        ASSERT_TRUE(PluginHost::bundle().copyDirectoryTo(installed));
        juce::Thread::sleep(1100);  // Ardour ignores a scan that isn't younger than the plug-in
        run({"/usr/lib/" + ardour + "/ardour-vst3-scanner", "-f", installed.getFullPathName()});
    }

    void run(const juce::StringArray& command) const {
        juce::StringArray line{"timeout",
                               "-s",
                               "KILL",
                               "120",
                               "env",
                               "-i",
                               "PATH=/usr/bin:/bin",
                               "LD_LIBRARY_PATH=/usr/lib/" + ardour};
        line.add("HOME=" + home.getFullPathName());
        line.addArray(command);
        juce::ChildProcess process;
        ASSERT_TRUE(process.start(line));
        const juce::String output = process.readAllProcessOutput();
        ASSERT_TRUE(process.waitForProcessToFinish(10000));
        ASSERT_EQ(process.getExitCode(), 0u) << output;
    }

    // The song is written anew, or the script has failed.
    void runScript(const juce::String& name) const {
        const juce::Time before = song.getLastModificationTime();
        run({ardour + "-lua", juce::String::fromUTF8(KYT9_SCRIPTS "/") + name,
             song.getParentDirectory().getFullPathName()});
        ASSERT_NE(song.getLastModificationTime(), before) << name << " saved no song";
    }

    Tracks savedTracks() const {
        Tracks tracks;
        const std::unique_ptr<juce::XmlElement> document = juce::parseXML(song);
        for (const juce::XmlElement* route : document->getChildByName("Routes")->getChildIterator()) {
            const int number = route->getStringAttribute("name").retainCharacters("0123456789").getIntValue();
            for (const juce::XmlElement* processor : route->getChildWithTagNameIterator("Processor"))
                if (const juce::XmlElement* plugin = processor->getChildByName("vst3"))
                    tracks[number] = valuesIn(*plugin->getChildByName("chunk"));
        }
        return tracks;
    }

    // What its folder and its programs are called, such as "ardour8".
    const juce::String ardour = juce::File("/usr/lib")
                                    .findChildFiles(juce::File::findDirectories, false, "ardour*")
                                    .getFirst()
                                    .getFileName();
    TemporaryFolder folder;
    const juce::File home{folder.path("home")};
    const juce::File song = home.getChildFile("song/song.ardour");
};

}  // namespace

TEST_F(Ardour, ASongComesBackAsItWasSaved) {
    ASSERT_NO_FATAL_FAILURE(runScript("compose.lua"));
    const Tracks saved = savedTracks();
    ASSERT_EQ(saved.size(), 20u);
    std::set<float> levels;
    for (const auto& [number, values] : saved) {
        EXPECT_NEAR(values.at("Macro1"), number / 21.0, 1e-4) << "track " << number;
        EXPECT_NEAR(values.at("FxM1P05"), 0.4, 1e-4) << "track " << number;
        levels.insert(values.at("Op2Level"));
    }
    ASSERT_GT(levels.size(), 5u) << "the programs weren't loaded";

    const juce::String original = song.loadFileAsString();
    const int rounds = juce::SystemStats::getEnvironmentVariable("KYT9_REOPENINGS", "4").getIntValue();
    for (int round = 1; round <= rounds; ++round) {
        ASSERT_TRUE(song.replaceWithText(original, false, false, nullptr));
        ASSERT_NO_FATAL_FAILURE(runScript("reopen.lua"));
        const Tracks reopened = savedTracks();
        for (const auto& [number, values] : saved)
            for (const auto& [key, value] : values)
                EXPECT_NEAR(reopened.at(number).at(key), value, 1e-5)
                    << key << " of track " << number << " in round " << round;
    }
}
