#include <thread>

#include "tests/editor/shell/ToolbarTest.h"
#include "tests/support/ui/FakeBrowser.h"
#include "tests/support/ui/UpdateFeeds.h"

namespace Zel {
namespace {

using Toolbar = ToolbarTest;

juce::String menuTexts(FrameWindow& window) {
    juce::StringArray texts;
    for (const juce::PopupMenu::Item& item : window.menuItems())
        texts.add(item.text + (item.isTicked ? "+" : ""));
    return texts.joinIntoString("|");
}

TEST_F(Toolbar, HasItsLayoutAndItsMenu) {
    const auto window = open();
    const juce::Component& selector = window->toolbar.getPresets()->getSelector();
    EXPECT_EQ(window->frame.getLocalBounds(), juce::Rectangle(600, 235));
    EXPECT_EQ(window->menuButton().getBounds(), juce::Rectangle(6, 6, 23, 23));
    EXPECT_EQ(selector.getBounds(), juce::Rectangle(150, 3, 300, 30));
    window->frame.getChildren().getLast()->setSize(320, 100);
    EXPECT_EQ(window->frame.getHeight(), 135);
    EXPECT_EQ(selector.getBounds(), juce::Rectangle(35, 3, 279, 30));

    EXPECT_EQ(menuTexts(*window),
              "Kyt-9|Scale|50%|60%|70%|80%|90%|100%+|120%|140%|160%|180%|200%|Load Preset...|Save "
              "Preset...|Open User Guide...|About...|Check For Updates...");
    EXPECT_FALSE(window->menuItem("Open User Guide...").isEnabled);
    EXPECT_TRUE(window->menuItem("Check For Updates...").isEnabled);
    window->menuButton().onClick();
    snapshotOf(*juce::Component::getCurrentlyModalComponent(), "menu");
}

TEST_F(Toolbar, ABuildWithoutAnUpdateServerOffersNoCheck) {
    configuration.updateUrl = {};
    plugin.emplace(configuration);
    EXPECT_FALSE(open()->menuItem("Check For Updates...").isEnabled);
}

TEST_F(Toolbar, TheScaleIsStoredAtOnceAndAnUnusableOneIsIgnored) {
    open()->choose("140%");
    juce::PropertiesFile file(plugin->getSettings().getUserSettings()->getFile(), {});
    EXPECT_FLOAT_EQ(float(file.getDoubleValue("GUI Scale")), 1.4f);
    EXPECT_TRUE(open()->menuItem("140%").isTicked);

    const std::pair<const char*, float> cases[] = {
        {"1.25", 1.25f}, {"0.01", 1.0f}, {"40", 1.0f}, {"nan", 1.0f}, {"large", 1.0f}};
    for (const auto& [text, scale] : cases) {
        file.setValue("GUI Scale", text);
        file.save();
        EXPECT_EQ(open()->frame.getGuiScale(), scale) << text;
    }
}

// A product that brings its own presets, editor and note mapping.
class ForeignProduct final : public juce::AudioProcessorGraph::AudioGraphIOProcessor,
                             public MidiNoteMapOwner {
public:
    ForeignProduct() : AudioGraphIOProcessor(audioOutputNode) {}
    void fillInPluginDescription(juce::PluginDescription& description) const override {
        description.uniqueId = 0x564f5251;
    }
    bool offersNoteMapping() const override { return true; }
    std::unique_ptr<juce::Component> createNoteMapEditor() override {
        return std::make_unique<juce::Component>("notes");
    }
};

struct ScalingEditor : juce::Component, ResizableNativeEditor {
    void setScale(float scale) override { setSize(int(400 * scale), int(100 * scale)); }
};

TEST_F(Toolbar, OnlyTheProductWithAResizableEditorGetsTheScaleAndNoPresets) {
    ForeignProduct product;
    const EditorServices own = plugin->getEditorServices();
    PluginWrapper wrapper(&product, &own.queues);
    const EditorServices foreign{wrapper,           own.queues,    own.properties,
                                 own.updateChecker, own.analytics, own.configuration};

    PluginWrapperWrappedNativeEditor scaled(foreign, std::make_unique<ScalingEditor>());
    scaled.getToolbar().scale.set(2.0f);
    EXPECT_EQ(scaled.getLocalBounds(), juce::Rectangle(800, 235));
    EXPECT_EQ(PluginWrapperWrappedNativeEditor(own, std::make_unique<ScalingEditor>()).getWidth(), 0);

    FrameWindow window(foreign);
    EXPECT_TRUE(menuTexts(window).contains("200%+|Note Mapping...|Open"));
    window.choose("Note Mapping...");
    EXPECT_EQ(findDescendant(window.frame, "notes")->getBounds(), window.frame.getLocalBounds());
}

TEST_F(Toolbar, OffersAnUpdateAtTheFirstEditorUntilItIsPostponed) {
    server.respond("/kyt9.xml", feedOf(feedItem("1.2.1.0")));
    delete plugin->createEditor();
    EXPECT_TRUE(runMessagesUntil(
        [&] { return plugin->getEditorServices().updateChecker.updateInfo.get().has_value(); }));
    {
        const auto window = open();
        EXPECT_EQ(dismissAlert("Remind me later", "update"),
                  "Kyt-9. An update is available for Kyt-9.\n\nVersion 1.2.1.0 can be downloaded now.");
    }
    plugin.emplace(configuration);
    delete plugin->createEditor();
    HeadlessGui::runFor(300);
    EXPECT_EQ(server.getRequests().size(), 1u);
}

TEST_F(Toolbar, AnExplicitCheckReportsEveryResult) {
    const auto window = open();
    const std::tuple<juce::String, const char*, const char*> cases[] = {
        {feedOf(feedItem("2")), "Remind me later", "Version 2 can be downloaded now."},
        {feedOf({}), "OK", "Check For Updates. You are running the latest version of Kyt-9."},
        {"<html/>", "OK", "Check For Updates. There was an error reading update information."},
        {feedOf(feedItem("2")), "Remind me later", "Version 2 can be downloaded now."}};
    for (const auto& [feed, button, ending] : cases) {
        server.respond("/kyt9.xml", feed);
        window->choose("Check For Updates...");
        EXPECT_TRUE(dismissAlert(button).endsWith(ending)) << ending;
    }
}

TEST_F(Toolbar, OpensTheUserGuideAndTheDownloadInTheBrowser) {
    configuration.userGuideUrl = "https://example.invalid/guides";
    plugin.emplace(configuration);
    const FakeBrowser browser;
    const auto window = open();
    window->choose("Open User Guide...");
    EXPECT_TRUE(
        runMessagesUntil([&] { return browser.address() == "https://example.invalid/guides/kyt-9.pdf"; }));

    server.respond("/kyt9.xml", feedOf(feedItem("2")));
    window->choose("Check For Updates...");
    const auto& update = plugin->getEditorServices().updateChecker.updateInfo;
    ASSERT_TRUE(runMessagesUntil([&] { return update.get().has_value(); }));
    const juce::String download = update.get()->url;
    dismissAlert("Download update");
    EXPECT_TRUE(runMessagesUntil([&] { return browser.address() == download; }));
}

TEST_F(Toolbar, OkClosesTheAboutWindow) {
    const auto window = open();
    window->choose("About...");
    AboutWindow& about = *VirtualDisplay::findWindow<AboutWindow>();
    findDescendant<juce::Button>(about)->onClick();
    EXPECT_FALSE(about.isOnDesktop() || about.isCurrentlyModal());
}

TEST_F(Toolbar, AnOptOutInAboutIsTheLastEventOfEveryInstance) {
    server.respond("/capture", "{}");
    configuration.analyticsUrl = server.address("/capture");
    configuration.analyticsKey = "key";
    plugin.emplace(configuration);
    {
        const PluginWrapperBase other(configuration);
        ASSERT_TRUE(runMessagesUntil([&] { return server.getRequests().size() == 6; }));
        const auto window = open();
        window->choose("About...");
        AboutWindow& about = *VirtualDisplay::findWindow<AboutWindow>();
        snapshotOf(about, "about");
        findDescendant<juce::ToggleButton>(about)->setToggleState(false, juce::sendNotificationSync);
        EXPECT_FALSE(about.keyPressed(juce::KeyPress('a')));
        EXPECT_TRUE(about.keyPressed(juce::KeyPress(juce::KeyPress::escapeKey)));
        EXPECT_FALSE(about.isOnDesktop() || about.isCurrentlyModal());
    }
    plugin.emplace(configuration);
    plugin.reset();
    ASSERT_EQ(server.getRequests().size(), 7u);
    EXPECT_TRUE(server.getRequests().back().body.contains("\"analytics.opted_out\""));
}

TEST_F(Toolbar, AlertRowsPassReturnAndEscapeToTheirWindow) {
    AlertWindowWhoseStuffYouCanGetAt alert("Title", "Message", juce::MessageBoxIconType::QuestionIcon);
    alert.addButton("OK", 1, juce::KeyPress(juce::KeyPress::returnKey));
    EXPECT_EQ(alert.addTextEditorWithCopyButton("a", "A")->getBounds(), juce::Rectangle(0, 14, 354, 22));
    EXPECT_EQ(alert.addThreeTextEditors("a", "b", "c", "A", "B", "C")[1]->getBounds(),
              juce::Rectangle(136, 14, 129, 22));
    EXPECT_EQ(alert.getButtonWithReturnValue(2), nullptr);

    bool isConfirmed = false;
    alert.getButtonWithReturnValue(1)->onClick = [&] { isConfirmed = true; };
    alert.addTwoTextEditors("a", "b", "A", "B")[1]->keyPressed(juce::KeyPress(juce::KeyPress::returnKey));
    EXPECT_TRUE(runMessagesUntil([&] { return isConfirmed; }));

    bool isCancelled = false;
    alert.addButton("Cancel", 2, juce::KeyPress(juce::KeyPress::escapeKey));
    alert.getButtonWithReturnValue(2)->onClick = [&] { isCancelled = true; };
    findDescendant<juce::TextEditor>(alert)->keyPressed(juce::KeyPress(juce::KeyPress::escapeKey));
    EXPECT_TRUE(runMessagesUntil([&] { return isCancelled; }));
    snapshotOf(alert, "alert-rows");
}

// Hosts close editors whenever they like.
class ClosingThreads : public ToolbarTest {
protected:
    void openSomething(FrameWindow& window, int kind) {
        ToolbarPresets& presets = *window.toolbar.getPresets();
        const std::function<void()> actions[] = {
            [&] { window.menuButton().onClick(); },         [&] { window.presetCombo().showPopup(); },
            [&] { presets.loadFile(juce::File()); },        [&] { presets.saveFile(presetFiles[0]); },
            [&] { window.choose("Load Preset..."); },       [&] { window.choose("About..."); },
            [&] { window.choose("Check For Updates..."); },
        };
        actions[size_t(kind) % std::size(actions)]();
    }
};

TEST_F(ClosingThreads, TwoEditorsCloseInEitherOrderWithAnythingOpen) {
    server.staySilent("/kyt9.xml");
    std::optional<PluginWrapperBase> other(configuration);
    plugin->prepareToPlay(48000.0, 64);
    const std::jthread audioThread([&](std::stop_token stop) {
        juce::AudioBuffer<float> audio(2, 64);
        juce::MidiBuffer midi;
        for (int block = 0; !stop.stop_requested(); ++block) {
            plugin->getParameters()[0]->setValue(float(block % 100) / 100);
            plugin->processBlock(audio, midi);
            juce::Thread::sleep(1);
        }
    });

    for (int round = 0; round < 100; ++round) {
        std::unique_ptr<FrameWindow> windows[] = {open(),
                                                  std::make_unique<FrameWindow>(other->getEditorServices())};
        openSomething(*windows[0], round);
        openSomething(*windows[1], round / 7);
        const auto lateChoice = windows[0]->menuItem("About...").action;
        if (round % 3 == 0) HeadlessGui::runFor(5);

        windows[round % 2].reset();
        EXPECT_TRUE(dynamic_cast<RQ58LookAndFeel*>(&juce::LookAndFeel::getDefaultLookAndFeel()));
        windows[1 - round % 2].reset();
        if (round % 10 == 0) other.emplace(configuration);
        lateChoice();
        ASSERT_TRUE(runMessagesUntil([] { return juce::Desktop::getInstance().getNumComponents() == 0; }))
            << round;
    }
}

}  // namespace
}  // namespace Zel
