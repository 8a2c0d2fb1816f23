/*
 * Checks how page files become descriptions: what each version of the format reads, how imports
 * are merged, and when a page is refused because of a fault or its cost. Pages are built as JSON,
 * mostly with small patches on a valid one, and pass either through a real file with load() or
 * straight to the parser with parse(). Tests of imports write several files into one temporary
 * folder, whose paths decide which definition wins.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <functional>

#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/PageTexts.h"
#include "ui/pages/PageDescription.h"

using namespace Zel;
using namespace PageTexts;

namespace {

struct PageFiles : testing::Test {
    // Each call overwrites the same page.json, and a fault shows as a description that isn't
    // valid.
    PageDescription load(const json& page) {
        return loadPageDescription(juce::File(files.write("page.json", page.dump())), 1.0f);
    }
    // Reads no file, and lets the exception of a faulty page through where load() gives an invalid
    // description.
    static PageData parse(const json& page) { return parsePageData(page.dump(), juce::File("/pages")); }

    // Definitions "Main", "1", "2" and so on, of which each holds the next that many times.
    static Definitions chain(int length, size_t uses) {
        // chain(3, 2) makes "Main" hold "1" twice, "1" hold "2" twice and "2" hold "3" twice,
        // where "3" has no definition. The uses multiply from level to level, so 30 levels of two
        // already ask for 2^30 controls.
        Definitions definitions;
        for (int level = 0; level < length; ++level)
            definitions[level ? std::to_string(level) : "Main"] =
                definition(std::vector<json>(uses, child(std::to_string(level + 1), "")));
        return definitions;
    }

    TemporaryFolder files;
};

}  // namespace

TEST_F(PageFiles, AnyFaultRejectsTheFileButOptionalMembersFallBack) {
    // The flag tells whether the page still loads. An optional member of a simple wrong type falls
    // back to its default, as "none" does here, but a list or object that can't be read rejects
    // the whole file.
    const std::pair<const char*, bool> patches[] = {
        {R"({"version": 2})", false},
        {R"({"info": {"version": 0}})", false},
        {R"({"info": {"type": "PartialDescription"}})", false},
        {R"({"info": {"type": "partialDescription"}})", true},
        {R"({"componentDefinitions": {"version": 3}})", false},
        {R"({"replacementStrings": "none", "useMacRepaintManager": 1})", true},
        {R"({"replacementStrings": [1]})", false},
        {R"({"replacementStrings": {}})", false},
        {R"({"tabs": []})", true},
        {R"({"tabs": [{"version": 4}]})", false}};
    for (const auto& [patch, isValid] : patches)
        EXPECT_EQ(load(pageFile({}, {tab("Main")}, json::parse(patch))).isValid(), isValid) << patch;
    EXPECT_FALSE(loadPageDescription(juce::File(files.path("none.json")), 1.0f).isValid());
    // JSON allows blanks after the document, so it is only the size that makes this valid page
    // fail.
    files.write("page.json", pageFile({}).dump() + std::string(PageLimits::fileBytes, ' '));
    EXPECT_FALSE(loadPageDescription(juce::File(files.path("page.json")), 1.0f).isValid());
}

TEST_F(PageFiles, TabsReadWhatTheirVersionHas) {
    const json old = {{"version", 1}, {"componentDefinition", definition()}, {"scale", 2}};
    // Nameless old tabs bring their own definition, which gets a name here; an asterisk keeps it
    // apart from one already taken, as in "Main*". Of two tabs with index 3 the later one replaces
    // the first.
    const PageData page =
        parse(pageFile({{"Main", definition()}},
                       {tab("", "", 0, old), tab("", "", 1, old), tab("Main", "", 2, old), tab("Lost", "", 3),
                        tab("Two", "10;20;300", 3, {{"version", 2}, {"scale", 2}}),
                        tab("Huge", "0 0 99999 5", -1, {{"scale", 1e300}})}));
    std::string tabs;
    for (const auto& [index, data] : page.tabs)
        tabs +=
            (data.componentName + " " + data.initialSize.toString() + " x" + juce::String(data.scale) + "|")
                .toStdString();
    // A missing height becomes 0, 99999 is limited to 16384, and a scale that is out of range or
    // belongs to another version gives 1.
    EXPECT_EQ(tabs,
              "tab 0 0 1280 628 x1|tab* 0 0 1280 628 x1|Main* 0 0 1280 628 x1|Two 10 20 300 0 x1|Huge 0 0 "
              "16384 5 x1|");
    EXPECT_TRUE(page.localComponentDefinitions.contains("Main*"));
}

TEST_F(PageFiles, DefinitionsReadWhatTheirVersionHas) {
    const json table = keysAndValues(Remapping{{"Invert/*", "*"}, {"Data", "A*"}});
    // Version 1 has its table under "map", so the newer member is taken out.
    const json oldChild =
        patched(child("Label", "old"), {{"version", 1}, {"map", table}, {"handle remapping", nullptr}});
    const auto definitions =
        parse(pageFile({{"a", definition({oldChild},
                                         {{"version", 1}, {"repeats", 4}, {"disableCoarseDataWheel", true}})},
                        {"A", definition({}, {{"repeats", -1}})}}))
            .localComponentDefinitions;
    // Version 1 has no repeats, so its 4 is ignored, and the negative count of the other
    // definition also falls back to 1.
    EXPECT_EQ(definitions.at("a").repeats, 1u);
    EXPECT_EQ(definitions.at("A").repeats, 1u);
    EXPECT_FALSE(definitions.at("a").disableCoarseDataWheel);
    const HandleRemapping& read = definitions.at("a").componentsData.at(0).handleRemapping;
    // Only the entry for "Data" is kept. The modifier in front passes through unchanged, and the
    // asterisk in the target is plain text.
    EXPECT_EQ(read.table.size(), 1u);
    EXPECT_EQ(read.remap("Invert/Data"), "Invert/A*");
    // With the number 2 the same child is refused, since its table is still under the old member.
    EXPECT_ANY_THROW(parse(pageFile({{"a", definition({patched(oldChild, {{"version", 2}})})}})));
}

// Opening a pipe for reading waits for a writer, and there is none, so this test would hang if the
// import tried to read it.
TEST_F(PageFiles, ImportsAreReadOnceAndTheFirstDefinitionOfANameWins) {
    ::mkfifo(files.path("pipe").c_str(), 0600);
    files.write("parts/a.json",
                definitionsFile({{"Main", definition()}, {"A", definition()}}, {"../deep/b.json"}).dump());
    // The two files import each other and this one also itself, which ends only if a file that has
    // been read is skipped.
    files.write(
        "deep/b.json",
        definitionsFile({{"A", definition()}, {"B", definition()}}, {"../parts/a.json", "b.json"}).dump());
    files.write("c.json", definitionsFile({{"B", definition()}, {"C", definition()}}).dump());
    files.write("damaged.json", "{");
    const std::string absolute = files.write("absolute.json", definitionsFile({{"D", definition()}}).dump());
    const PageDescription page =
        load(pageFile({{"Main", definition()}}, {tab("Main")},
                      importing({"none.json", "pipe", "damaged.json", absolute, "parts/a.json", "c.json"})));
    ASSERT_TRUE(page.isValid());
    juce::String merged;
    for (const auto& [name, entry] : *page.definitions)
        merged << name << " " << entry.folder.getRelativePathFrom(page.pageData->folder) << "|";
    // Imports are followed in depth, so B comes from deep/b.json, reached through parts/a.json,
    // before c.json has its turn. D is absent because absolute paths aren't followed; like the
    // missing and damaged files, they leave the page valid.
    EXPECT_EQ(merged, "A parts|B deep|C .|Main .|");
}

TEST_F(PageFiles, NoMoreThan256FilesAreImported) {
    for (int i = 0; i < 300; ++i) {
        // Naming the next file twice would double the work at each step if files weren't read just
        // once. As each file has one definition, the number of definitions is the number of files
        // read.
        const std::string name = std::to_string(i), next = std::to_string(i + 1);
        files.write(name, definitionsFile({{name, definition()}}, {next, next}).dump());
    }
    EXPECT_EQ(load(pageFile({}, {}, importing({"0"}))).definitions->size(), 256u);
}

TEST_F(PageFiles, Version1ImportsAreRelativeToAFixedFolder) {
    ::setenv("HOME", files.path("home").c_str(), 1);
    ::setenv("KYT9_CONTENT", files.path("").c_str(), 1);
    const json old = patched(definitionsFile({}, {"Synth/Common.json", "/absolute"}),
                             {{"componentDefinitions", {{"version", 1}}}});
    const auto importsIn = [&](const std::string& folder) {
        return readComponentDefinitionsFile(
                   juce::File(files.write("Resources/Pages/" + folder + "/a.json", old.dump())))
            .importFiles;
    };
    // The fixed folder is "Program Edit/Plugin", and paths are rewritten relative to the importing
    // file: "Synth/Common.json" is "Common.json" from within Synth, but needs the way up and back
    // from Other. Absolute paths stay as they are.
    EXPECT_EQ(importsIn("Program Edit/Plugin/Synth").at(0), "Common.json");
    EXPECT_EQ(importsIn("Other").at(0), "../Program Edit/Plugin/Synth/Common.json");
    EXPECT_EQ(importsIn("Other").at(1), "/absolute");
    ::unsetenv("KYT9_CONTENT");
}

TEST_F(PageFiles, APageThatAsksForTooMuchIsNotValid) {
    const auto repeated = [](uint32_t times, const char* type = "Focus") {
        return Definitions{{"Main", definition({child(type, "")}, {{"repeats", times}})}};
    };
    // Controls of which each is placed by the text that the function makes of the next one's name.
    const auto placed = [](int count, const std::function<std::string(const std::string&)>& place) {
        std::vector<json> children;
        for (int i = 0; i < count; ++i)
            children.push_back(withBounds(
                child("Focus", "control" + std::to_string(i)),
                {{"boundsType", "Relative"}, {"relativeBounds", place("control" + std::to_string(i + 1))}}));
        return Definitions{{"Main", definition(children)}};
    };
    // Makes a chain in which control0 needs control1, that one control2, and so on. Such a chain
    // is refused at 1500 controls, while 5000 that refer only to their parent are accepted.
    const auto besideNext = [](const std::string& next) { return next + ".right, 0, left + 1, 9"; };
    const auto inParent = [](const std::string&) { return "parent.width * 0.5, 0, left + 1, 9"; };
    const auto labels = [](uint32_t times, size_t length) {
        const json text = {{"type", "Text"}, {"text", std::string(length, 'x')}};
        return Definitions{
            {"Main", definition({child("Label", "", "0 0 9 9", "", text)}, {{"repeats", times}})}};
    };
    const auto boundTo = [](const std::string& handle) {
        return Definitions{{"Main", definition({child("Focus", "", "0 0 9 9", handle)})}};
    };
    const auto repeatedText = [](const std::string& text, int times) {
        std::string all;
        while (times--) all += text;
        return all;
    };
    json longImport = pageFile({});
    // The path is 500,000 characters long, though its parts cancel each other out.
    longImport["pageData"]["componentDefinitions"]["importFiles"] = {repeatedText("a/../", 100000)};
    Definitions usedTwice = chain(64, 1);  // "40" is measured near the top first, and then met far below it
    // Main has 64 levels, so below Top they make 65. Seen alone, "40" is shallow, so remembering
    // that it was once accepted isn't enough; its depth has to be added wherever it is met.
    usedTwice["Top"] = definition({child("40", ""), child("Main", "")});
    // Each case has a name, a page and whether it is valid. A cycle matters only where a tab
    // reaches it, and the controls of all tabs count together: 30,000 pass the limit when two tabs
    // show them. The largest repeat count is 2^32 - 1, where a 32-bit total would wrap to 0 with
    // one more. Full-screen editors fail at 49,000 although 50,000 plain controls pass, so the
    // kind of control counts too.
    const std::tuple<const char*, json, bool> cases[] = {
        {"itself", pageFile({{"Main", definition({child("Main", "")})}}), false},
        {"each other",
         pageFile({{"Main", definition({child("B", "")})}, {"B", definition({child("Main", "")})}}), false},
        {"unused cycle", pageFile({{"B", definition({child("B", "")})}}), true},
        {"64 levels", pageFile(chain(64, 1)), true},
        {"65 levels", pageFile(chain(65, 1)), false},
        {"65 levels through a known one", pageFile(usedTwice, {tab("Top")}), false},
        {"doubling", pageFile(chain(30, 2)), false},
        {"50,000 controls", pageFile(repeated(50000)), true},
        {"too many", pageFile(repeated(60000)), false},
        {"over two tabs", pageFile(repeated(30000), {tab("Main"), tab("Main", "", 1)}), false},
        {"all repeats", pageFile(repeated(4294967295)), false},
        {"full-screen editors", pageFile(repeated(49000, "EnvelopeOverlay")), false},
        {"some beside each other", pageFile(placed(200, besideNext)), true},
        {"many beside each other", pageFile(placed(1500, besideNext)), false},
        {"many in their parent", pageFile(placed(5000, inParent)), true},
        {"a long text", pageFile(labels(1, 100000)), true},
        {"long texts", pageFile(labels(1000, 100000)), false},
        {"modifiers", pageFile(boundTo(repeatedText("Invert/", 100) + "Parameter 8")), true},
        {"too many modifiers", pageFile(boundTo(repeatedText("Invert/", 16000) + "Parameter 8")), false},
        {"a long import", longImport, false}};
    for (const auto& [name, page, isValid] : cases) EXPECT_EQ(load(page).isValid(), isValid) << name;
}

TEST_F(PageFiles, APartialDescriptionBuildsEveryTabFromTheFirst) {
    const json partial = {{"info", {{"type", "PartialDescription"}, {"offset", 200}}}};
    // The second scale replaces the first instead of multiplying it, which would give 1.
    const PageDescription page =
        load(pageFile({}, {tab("First"), tab("Other", "", 2)}, partial)).withScale(2).withScale(0.5f);
    const TabDescription third = page.getTabDescription({2, 0});
    EXPECT_EQ(third.tab->componentName, "First");
    EXPECT_EQ(third.name, "3");
    // The offset grows with the index of the tab, 2 * 200 = 400, and the name counts from 1.
    EXPECT_EQ(third.offset, 400);
    EXPECT_EQ(third.scale, 0.5f);
    EXPECT_EQ(third.focusMemory, page.getFocusMemory({2, 0}));

    // Without a tab 0 there is nothing to build from, so the page is valid but has no tabs, not
    // even the one it lists.
    const PageDescription withoutFirst = load(pageFile({}, {tab("Other", "", 2)}, partial));
    EXPECT_TRUE(withoutFirst.isValid());
    withoutFirst.forEachTab([](TabIndex, const TabDescription&) { ADD_FAILURE(); });
}
