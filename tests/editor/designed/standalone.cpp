// The editor as a person uses it: the standalone program, under a window manager, with real pointer events.
// The fixture's own plug-in is its twin. It is given the state that each step should lead to, and the test
// waits until the screen shows what the twin's editor shows; so no step depends on the machine's speed.
#include "engine/instruments/fm/VO6Parameters.h"
#include "tests/editor/designed/DesignedEditor.h"
#include "tests/support/ui/RealDesktop.h"

namespace Zel {
namespace {

namespace VO6 = H3M::VO6;

class StandaloneProgram : public DesignedEditor {
protected:
    using Area = RealDesktop::Area;
    using Point = RealDesktop::Point;
    using MenuEntry = RealDesktop::MenuEntry;
    static constexpr MenuEntry scaleEntry{1, 7}, loadEntry{2, 7}, saveEntry{3, 7};  // of the main menu
    static constexpr int toolbarHeight = 35;

    void await(const std::string& what, const std::function<bool()>& condition) {
        if (!playUntil(condition)) throw std::runtime_error("Waited in vain for " + what);
    }

    Area mainWindow() const { return desktop.focusedWindow("Kyt-9"); }
    // Inside the window's border of one pixel, below its title bar.
    Point editorOrigin() const {
        return mainWindow().getBottomLeft().translated(1, -1 - editor->getHeight());
    }
    Point placeOf(const juce::Component& twin) const { return editorOrigin() + window.centreOf(twin); }

    template <class Record>
    const juce::Component& controlOf(int index) {
        for (const PlacedControl& control : controlsInSight())
            if (control.as<Record>() && control.parameterIndex() == index) return *control.component;
        throw std::runtime_error("No such control is in sight");
    }

    bool screenShowsTheTwin() {
        if (mainWindow().getWidth() != editor->getWidth() + 2) return false;
        const Area page = editor->getLocalBounds().withTrimmedTop(toolbarHeight);
        const juce::Image due = editor->createComponentSnapshot(page),
                          seen = desktop.look(page + editorOrigin());
        if (!seen.isValid()) return false;
        const juce::Image::BitmapData a(due, juce::Image::BitmapData::readOnly);
        const juce::Image::BitmapData b(seen, juce::Image::BitmapData::readOnly);
        for (int y = 0; y < a.height; ++y)
            for (int x = 0; x < a.width; ++x)
                if (std::abs(a.getPixelColour(x, y).getGreen() - b.getPixelColour(x, y).getGreen()) > 8)
                    return false;
        return true;
    }

    void awaitScreen(const std::string& what, const std::function<void()>& input = nullptr) {
        ASSERT_EQ(staleTexts(), "");
        const auto inputAndLeave = [&] {
            if (input) input();
            desktop.moveTo({});  // what lies under the pointer may look different
        };
        desktop.persist(what, inputAndLeave, [&] { return screenShowsTheTwin(); });
    }

    void dragBy(Point start, int distance) {
        desktop.moveTo(start);
        desktop.xdotool("mousedown 1");
        for (int step = 1; step <= 4; ++step) desktop.moveTo(start.translated(0, distance * step / 4));
        desktop.xdotool("mouseup 1");
    }
    // From the lower end of its range, wherever it is now.
    void dragUp(Point knob, int distance) {
        dragBy(knob, 400);
        dragBy(knob, -distance);
    }

    // The button stays down until the entry is found: a late release would choose what lies under the
    // pointer.
    void chooseFromList(const juce::Component& twin, const std::vector<MenuEntry>& path) {
        const auto press = [this, place = placeOf(twin)] {
            desktop.xdotool("mouseup 1");
            desktop.moveTo(place);
            desktop.xdotool("mousedown 1");
        };
        desktop.choose(press, path);
    }

    // The entries of a menu and its submenus that lead to a text. Empty if there is none that ends with it.
    static std::vector<MenuEntry> pathTo(const juce::String& text, const juce::PopupMenu& menu) {
        juce::PopupMenu::MenuItemIterator entries(menu);
        for (MenuEntry entry{0, menu.getNumItems()}; entries.next(); ++entry.index) {
            const juce::PopupMenu::Item& item = entries.getItem();
            std::vector<MenuEntry> path;
            if (item.subMenu) path = pathTo(text, *item.subMenu);
            if (path.empty() && !item.text.endsWith(text)) continue;
            path.insert(path.begin(), entry);
            return path;
        }
        return {};
    }

    void chooseFromMainMenu(const std::vector<MenuEntry>& path) {
        const Point button = placeOf(*pageEditor()->getToolbar().getChildren().getLast());
        desktop.choose([&] { desktop.click(button); }, path);
    }

    void enterFileName(const std::string& dialogTitle, const std::string& name) {
        desktop.enterFileName(dialogTitle, name);
        const auto activate = [&] { desktop.xdotool("search --name '^Kyt-9$' windowactivate"); };
        desktop.persist("the main window", activate, [&] { return !mainWindow().isEmpty(); });
    }

    void closeWindow() {
        const Point button = mainWindow().getTopRight().translated(-12, 14);
        std::optional<int> status;
        desktop.persist(
            "the program to end", [&] { desktop.click(button); },
            [&] { return (status = desktop.exitStatus()).has_value(); });
        EXPECT_EQ(status, 0);
    }

    RealDesktop desktop{
        [this](const std::string& what, const std::function<bool()>& condition) { await(what, condition); }};
    const juce::File home{content.folder.path("person")};
};

TEST_F(StandaloneProgram, APersonEditsAProgramSavesItLoadsItAndFindsItAgain) {
    const auto start = [&] { desktop.start(KYT9_STANDALONE, home.getFullPathName().toStdString()); };
    home.createDirectory();
    start();
    awaitScreen("the first program");

    const auto& programList = dynamic_cast<const juce::ComboBox&>(control("presetCombo"));
    chooseFromList(programList, pathTo("Elbow Grease", *programList.getRootMenu()));
    loadProgram("Elbow Grease");
    awaitScreen("the chosen program");

    const Point effectsButton = placeOf(control("Show Effects"));
    showView("Effects");
    awaitScreen("the effects", [&] { desktop.click(effectsButton); });

    constexpr int macro = VO6::Macro1 + 4;
    const Point macroKnob = placeOf(controlOf<ConnectableKnobData>(macro));
    parameter(macro).setValue(0.4f);  // its range is 250 pixels
    awaitScreen("the dragged knob", [&] { dragUp(macroKnob, 100); });

    constexpr int delay = 5;
    chooseFromList(controlOf<CustomComponentData>(VO6::FxA), {{delay, H3M::SlotEffects::typeCount}});
    chooseEffect(0, delay);
    awaitScreen("the chosen effect");

    chooseFromMainMenu({saveEntry});
    enterFileName("Save Preset", "Mine");
    juce::Array<juce::File> saved;
    await("the preset file",
          [&] { return !(saved = home.findChildFiles(juce::File::findFiles, true, "Mine.xpl")).isEmpty(); });

    parameter(macro).setValue(0.8f);
    awaitScreen("an edit that isn't saved", [&] { dragUp(macroKnob, 200); });

    chooseFromMainMenu({loadEntry});
    enterFileName("Load Preset", "Mine.xpl");
    ASSERT_EQ(loadPresetFile(saved[0], plugin->getFacade().getInstanceWithPresets()), LoadStatus::Valid);
    awaitScreen("the loaded preset");
    EXPECT_NEAR(parameter(macro).getValue(), 0.4f, 1e-4f);
    EXPECT_EQ(plugin->getFacade().getParameterText(VO6::FxA).trim(), "Delay");

    chooseFromMainMenu({scaleEntry, {3, int(std::size(PluginWrapperEditorToolbar::scaleFactors))}});
    chooseScale(0.8f);
    awaitScreen("the smaller window");
    closeWindow();

    start();
    showView("Synth");
    awaitScreen("the same sound and scale at the next start");
    closeWindow();
}

}  // namespace
}  // namespace Zel
