/*
 * Builds a preset list from a small library dump in a temporary factory folder and compares it, as
 * text, with the expected files, banks, categories and names. A second build over the same library
 * shows what is kept from the first. The other test asks for the factory folder before and after
 * there is content.
 */
#include "plugin/facade/ZimPresetList.h"

#include <gtest/gtest.h>

#include "tests/support/PluginContent.h"

using namespace Zel;

namespace {

// The line "15 : 9" belongs to Z, which is listed as "10: Z", while A has no such line and gets no
// number. The byte E9 is Latin-1 and has to come out as UTF-8.
constexpr const char* dump =
    "Quorvex Tonal Version 1.0 Dump\n"
    "Multi Group: 1\nGroup Dump: Keys\nCategory Dump: Soft\n"
    "Start Patch: Z\n15 : 9\nEnd Patch: Z\nStart Patch: A\nEnd Patch: A\n"
    "End Category Dump: Soft\nEnd Group Dump: Keys\nEnd Multi Group:\n"
    "Multi Category: 1\n../../x\nCategory Dump: %s%n\nStart Patch: \nEnd Patch: \nStart Patch: Caf\xE9\nEnd "
    "Patch: Caf\xE9\n"
    "End Category Dump: %s%n\nEnd Multi Category:\n"
    "Multi Patch: 1\n \nLoose\nStart Patch: Last\nEnd Patch: Last\nEnd Multi Patch:\n";

std::string describe(const PresetList& list, const juce::File& library) {
    juce::String text;
    for (const PresetListEntry& entry : list) {
        EXPECT_TRUE(entry.file.existsAsFile());
        text << entry.file.getRelativePathFrom(library) << " " << entry.bank << "|" << entry.category << "|"
             << entry.name << "\n";
    }
    return text.toStdString();
}

}  // namespace

TEST(ZimPresetList, TheFirstBuildSeedsAndImportsAndTheSecondOnlyReads) {
    for (const std::string lineEnd : {"\n", "\r\n"}) {
        const TemporaryFolder folder;
        std::string text;
        for (const char c : std::string_view(dump)) text += c == '\n' ? lineEnd : std::string(1, c);
        folder.write("factory/defaultLibrary", text);
        const char* const seeds[] = {"Tunings/a", "midiMapList", "0.mmap", "wreset.zim"};
        for (const char* name : seeds) folder.write(std::string("factory/") + name, "x");
        const juce::File factory(folder.path("factory")), library(folder.path("shared/library"));

        // The numbers in a path count from 0: 1/0/1.zim is the second patch in the first category
        // of the second group.
        EXPECT_EQ(describe(buildZimPresetList(factory, library), library),
                  "0/0/0.zim Keys|Soft|10: Z\n0/0/1.zim Keys|Soft|A\n1/0/0.zim ../../x|%s%n|\n"
                  "1/0/1.zim ../../x|%s%n|Caf\xC3\xA9\n2/0/0.zim  |Loose|Last\n");
        for (const char* name : seeds) EXPECT_TRUE(library.getChildFile(name).existsAsFile()) << name;
        // Only factory and shared may be here: a bank called ../../x must not become a path that
        // leads out of the library.
        EXPECT_EQ(juce::File(folder.path("")).getNumberOfChildFiles(juce::File::findFilesAndDirectories), 2);

        library.getChildFile("0.mmap").deleteFile();
        // With an empty dump, the second list can only come from the files of the first build.
        // Read back, the empty patch name becomes "No Patch" and the blank bank "?".
        folder.write("factory/defaultLibrary", "");
        EXPECT_EQ(describe(buildZimPresetList(factory, library), library),
                  "0/0/0.zim Keys|Soft|10: Z\n0/0/1.zim Keys|Soft|A\n1/0/0.zim ../../x|%s%n|No Patch\n"
                  "1/0/1.zim ../../x|%s%n|Caf\xC3\xA9\n2/0/0.zim ?|Loose|Last\n");
        EXPECT_FALSE(library.getChildFile("0.mmap").exists());
    }
}

TEST(ZimPresetList, NoContentFolderMeansNoFactoryFolder) {
    const PluginContent content;
    ContentFolderFinder finder, laterFinder;
    EXPECT_EQ(zimFactoryFolder(finder), juce::File());
    content.folder.write("content/Content/file", "");
    EXPECT_EQ(zimFactoryFolder(laterFinder), juce::File(content.folder.path("content/Content/QuorvexTonal")));
}
