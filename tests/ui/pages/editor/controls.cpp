/*
 * Works the controls of a page through the whole plug-in, from mouse events in a window to host
 * notifications and repainted pixels. Each test writes a small page, opens it, acts on one side
 * and looks at the other. Changes that pass through the processor need playUntil(), which runs
 * blocks along with the window, whereas choices kept in the user interface show at once.
 */
#include "tests/support/ui/TestElement.h"
#include "tests/ui/pages/editor/PluginWithPages.h"
#include "ui/touch/connectables/ConnectableComponent.h"

using namespace Zel;
using namespace PageTexts;

namespace {

using PageControls = PluginWithPages;

// Records gestures and changes as the host is notified of them, leaving out repetitions.
struct HostLog final : juce::AudioProcessorListener {
    void audioProcessorParameterChanged(juce::AudioProcessor*, int index, float) override {
        add("set", index);
    }
    void audioProcessorParameterChangeGestureBegin(juce::AudioProcessor*, int index) override {
        add("begin", index);
    }
    void audioProcessorParameterChangeGestureEnd(juce::AudioProcessor*, int index) override {
        add("end", index);
    }
    void audioProcessorChanged(juce::AudioProcessor*, const ChangeDetails&) override {}

    void add(const std::string& what, int index) {
        const std::string event = what + " " + std::to_string(index);
        // exchange() stores the new event and returns the one before, so a run of equal events is
        // logged once: "set 14" for each step of a drag leaves a single entry.
        if (std::exchange(last, event) != event) events.add(event);
    }
    EventLog events;
    std::string last;
};

}  // namespace

TEST_F(PageControls, ARepeatedKnobDrivesTheRatiosOfTheFourOperators) {
    writePageFile("knob.png", encodedImage(greyFilmStrip(60, 60, 101)));
    // The handle counts up with the repeats, 14 + 11 * n, which gives the parameters 14, 25, 36
    // and 47.
    const json knob = child("GuiKnob", "ratio", "0 100 60 60", "Parameter {Increment: Base 14, Step 11}",
                            {{"filmStrip", "knob.png"}, {"numFrames", 101}});
    open(pageFile({{"Main", definition({knob}, {{"repeats", 4}})}}));
    for (int op = 0; op < 4; ++op) {
        const int index = 14 + 11 * op;
        juce::Component& ratio = *control("Main").getChildComponent(op);
        EXPECT_EQ(ratio.getX(), 60 * op);
        EXPECT_EQ(plugin->getHostedParameter(index)->getParameterID(), "Op" + juce::String(op + 1) + "Ratio");

        HostLog host;
        plugin->addListener(&host);
        window.drag(window.centreOf(ratio), window.centreOf(ratio).translated(0, -80));
        // The end of the gesture comes last, so by then the changes before it have been logged
        // too.
        EXPECT_TRUE(playUntil([&] { return host.last.starts_with("end"); }));
        plugin->removeListener(&host);
        const std::string number = std::to_string(index);
        EXPECT_EQ(host.events.take(), "begin " + number + ", set " + number + ", end " + number);

        // Forgets what the drag has repainted, so the area checked below comes from the automation
        // alone.
        window.takeRepaintedArea();
        parameter(index).setValue(1.0f);
        // At 1.0 the knob shows the last of its 101 frames, number 100, whose grey level is 100
        // too.
        EXPECT_TRUE(playUntil([&] { return snapshotOf(ratio).getPixelAt(30, 30).getRed() == 100; }));
        // Exactly one knob may be repainted; its three neighbours use other parameters.
        EXPECT_TRUE(window.takeRepaintedArea().getBounds() ==
                    window.getLocalArea(&ratio, ratio.getLocalBounds()));
    }
    window.runFor(100);
    EXPECT_TRUE(window.takeRepaintedArea().isEmpty());
}

TEST_F(PageControls, AChoiceOfPanelSurvivesAChangeOfScaleAndTheClosingOfTheEditor) {
    writePageFile("button.png", encodedImage(plainImage(40, 20, juce::Colours::grey)));
    std::vector<json> children;
    // Both buttons share one local value of two choices, and each panel is visible only while that
    // value selects its number. At first this is 0, so panel0 shows.
    for (const int id : {0, 1}) {
        const std::string number = std::to_string(id);
        children.push_back(child("GuiButton", "button" + number, std::to_string(40 * id) + " 0 40 20",
                                 "Local/2/View",
                                 {{"numButtonsInGroup", 2},
                                  {"buttonId", id},
                                  {"onImage", "button.png"},
                                  {"offImage", "button.png"}}));
        children.push_back(withBounds(child("Panel", "panel" + number, "0 20 400 100"),
                                      {{"additionalInvalidatingHandles",
                                        json::array({"IndexedEnabling/" + number + "/2/Local/2/View"})}}));
    }
    open(pageFile({{"Main", definition(children)}, {"Panel", definition()}}));
    const auto shown = [&] {
        return std::pair(control("panel0").isVisible(), control("panel1").isVisible());
    };
    EXPECT_EQ(shown(), std::pair(true, false));
    window.click(control("button1"));
    EXPECT_EQ(shown(), std::pair(false, true));
    chooseScale(1.5f);
    EXPECT_EQ(shown(), std::pair(false, true));
    // Only the editor is new here, so the choice has to be kept outside it, with the plug-in.
    openEditor();
    EXPECT_EQ(shown(), std::pair(false, true));
}

TEST_F(PageControls, ASlotShowsTheParameterThatIsChosenForIt) {
    // The combo box writes the assignment of slot 1,1, and the label shows the name of whatever
    // that slot holds.
    open(pageFile({{"Main", definition({child("GuiComboBox", "choice", "0 0 200 20", "PageIndex/Set/1,1"),
                                        child("Label", "slot", "0 20 200 20", "PageIndex 1,1",
                                              {{"type", "Name"}})})}}));
    auto& choice = *findDescendant<juce::ComboBox>(control("choice"));
    // Searches from the end and stops at item 0 if nothing matches, in which case the check of the
    // label fails.
    int item = choice.getNumItems() - 1;
    while (item > 0 && !choice.getItemText(item).endsWith("(Cutoff)")) --item;
    // The synchronous notification makes the choice before this call returns, so the label can be
    // read without running the window.
    choice.setSelectedItemIndex(item, juce::sendNotificationSync);
    EXPECT_EQ(findDescendant<juce::Label>(control("slot"))->getText(), "Cutoff");
}
