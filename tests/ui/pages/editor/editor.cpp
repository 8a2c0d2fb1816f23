#include <sys/stat.h>

#include <thread>

#include "tests/ui/pages/editor/PluginWithPages.h"

using namespace Zel;
using namespace PageTexts;

namespace {

struct PageEditor : PluginWithPages {
    static json emptyPage(const std::string& size) {
        return pageFile({{"Main", definition()}}, {tab("Main", size)});
    }

    std::string size() const {
        return std::to_string(editor->getWidth()) + " x " + std::to_string(editor->getHeight());
    }

    bool plays() {
        midi.addEvent(juce::MidiMessage::noteOn(1, 60, 1.0f), 0);
        return playUntil([&] { return audio.getMagnitude(0, audio.getNumSamples()) > 0.001f; });
    }

    static juce::Array<juce::Displays::Display>& displays() {
        return const_cast<juce::Displays&>(juce::Desktop::getInstance().getDisplays()).displays;
    }
};
using PageEditorThreads = PageEditor;

int numberOfThreads() {
    return juce::File("/proc/self/task").getNumberOfChildFiles(juce::File::findDirectories);
}

// A build fails if one of its pictures can't be requested.
struct FailingCache final : AssetsCacheInterface {
    std::shared_ptr<FutureImage> getImage(const juce::File& file) override { return cache.getImage(file); }
    std::shared_ptr<FutureFilmStrip> getFilmStripPainter(const juce::File& file, int numFrames) override {
        if (fails) throw std::bad_alloc();
        return cache.getFilmStripPainter(file, numFrames);
    }
    AssetsCache cache;
    bool fails = false;
};

}  // namespace

TEST_F(PageEditor, OpensTheFirstPageFileThereIsOrElseTheGenericEditor) {
    const std::tuple<const char*, std::string, const char*> steps[] = {
        {"other.json", emptyPage("0 0 1280 628").dump(), "generic"},
        {"TUI.json", emptyPage("0 0 1280 628").dump(), "730 x 393"},
        {"GUI-Popout.json", emptyPage("0 0 900 500").dump(), "900 x 535"},
        {"GUI-Popout.json", pageFile({}, {}).dump(), "0 x 35"},
        {"GUI-Popout.json", "{\"pageData\": ", "generic"}};
    for (const auto& [name, text, expected] : steps) {
        writePageFile(name, text);
        load();
        openEditor();
        EXPECT_EQ(pageEditor() ? size() : "generic", expected);
        EXPECT_TRUE(plays()) << expected;
    }
}

TEST_F(PageEditor, FitsOnTheScreenAndLaysOutEveryNewPage) {
    const juce::ScopedValueSetter smallScreen(displays(), displays());
    displays().getReference(0).userArea = {0, 0, 1000, 700};
    open(emptyPage("0 0 900 500"));
    for (const float scale : {1.5f, 2.0f}) {
        chooseScale(scale);
        EXPECT_EQ(size(), "1000 x 600");
        EXPECT_EQ(editor->getNumChildComponents(), 2);
        EXPECT_EQ(findDescendant<juce::Viewport>(*editor)->getBounds().toString(), "0 35 1000 565");
    }
    displays().clear();
    chooseScale(1.5f);
    EXPECT_EQ(size(), "1350 x 785");
}

TEST_F(PageEditor, ABuildThatFailsLeavesTheOldPageOrNoEditor) {
    load();
    const json page = pageFile({{"Main", definition({}, {{"backgroundData", background("", "back.png")}})}});
    InstalledPage installed{loadPageDescription(writePageFile("page.json", page.dump()), 1.0f)};
    const auto cache = std::make_shared<FailingCache>();
    installed.description.assets = cache;
    editor = PluginWrapperScriptedUIEditor::create(plugin->getEditorServices(), installed);
    cache->fails = true;
    chooseScale(2.0f);
    EXPECT_EQ(size(), "400 x 235");
    EXPECT_TRUE(control("Main").getScreenBounds().getWidth() == 400);
    EXPECT_EQ(PluginWrapperScriptedUIEditor::create(plugin->getEditorServices(), installed), nullptr);
}

TEST_F(PageEditor, HostileFilesEndInTheGenericEditorOrInAPageWithoutTheBadPiece) {
    std::string hugePicture = encodedImage(plainImage(8, 8, juce::Colours::red));
    writePageFile("huge.png", hugePicture.replace(16, 8, std::string("\0\x0F\x42\x40\0\x0F\x42\x40", 8)));
    writePageFile("loop.json", definitionsFile({}, {"loop.json", "./loop.json"}).dump());
    ::mkfifo(content.folder.path("content/Resources/Pages/pipe").c_str(), 0600);

    const auto with = [](std::vector<json> children, const json& patch = {}, const json& pagePatch = {}) {
        children.push_back(child("Focus", "good"));
        return pageFile({{"Main", definition(children, patch)}}, {tab("Main")}, pagePatch).dump();
    };
    const auto relative = [](const char* name, const std::string& text) {
        return withBounds(child("Focus", name), {{"boundsType", "Relative"}, {"relativeBounds", text}});
    };
    std::vector<json> withoutPictures, huge;
    for (const char* type : recordTypeNames) {
        withoutPictures.push_back(child(type, type, "0 0 50 50", "Parameter 8", {{"knobType", "FilmStrip"}}));
        huge.push_back(child(type, type, "nan inf 1e30 1e30", "Parameter 8"));
    }
    const std::tuple<const char*, std::string, bool> cases[] = {
        {"deep JSON", std::string(300000, '['), false},
        {"cycle", with({child("Main", "")}), false},
        {"repeats", with({}, {{"repeats", 4294967295u}}), false},
        {"imports", with({}, {}, importing({"loop.json", "pipe", "/dev/zero", "~"})), true},
        {"pictures", with({}, {{"backgroundData", background("", "huge.png", "pipe")}}), true},
        {"no pictures", with(withoutPictures), true},
        {"sizes", with(huge), true},
        {"relative",
         with({relative("a", "b.right, 0, left + 9, 9"), relative("b", "a.right, 0, left + 9, 9"),
               relative("c", std::string(1000, '('))}),
         true}};
    for (const auto& [name, text, opensPage] : cases) {
        writePageFile("GUI-Popout.json", text);
        load();
        openEditor();
        ASSERT_EQ(pageEditor() != nullptr, opensPage) << name;
        if (!opensPage) continue;
        EXPECT_TRUE(control("good").isShowing()) << name;
        snapshotOf(*editor);
    }
}

TEST_F(PageEditorThreads, OpeningScalingAndClosingWhilePicturesLoadLeavesNoThread) {
    const std::string picture = encodedImage(greyFilmStrip(32, 32, 32));
    Definitions definitions;
    std::vector<json> children;
    for (int i = 0; i < 12; ++i) {
        const std::string name = std::to_string(i), handle = "Parameter " + std::to_string(14 + i);
        writePageFile(name + ".png", picture);
        definitions[name] = definition({child("Label", ""), child("Knob", "")},
                                       {{"backgroundData", background("", name + ".png")}});
        children.push_back(child(name, name, "0 0 32 32", handle));
    }
    definitions["Main"] = definition(children);
    open(pageFile(definitions));
    editor.reset();
    plugin.reset();
    window.runFor(20);  // starts the timer thread of JUCE, which stays
    const int threadsAtRest = numberOfThreads();

    for (int round = 0; round < 100; ++round) {
        load();
        const std::jthread host([this](std::stop_token stop) {
            for (int block = 0; !stop.stop_requested(); ++block) {
                parameter(14 + block % 12).setValue(float(block % 7) / 7.0f);
                processBlock();
                std::this_thread::sleep_for(std::chrono::microseconds(200));
            }
        });
        for (const float scale : {0.5f, 2.0f}) {
            openEditor();
            window.runFor(1);
            chooseScale(scale);
        }
        editor.reset();
    }
    plugin.reset();
    EXPECT_TRUE(window.runUntil([&] { return numberOfThreads() <= threadsAtRest; }));
}
