#include <gtest/gtest.h>

#include "editor/generic/DrexGenericAudioProcessorEditor.h"
#include "editor/generic/ParamControls.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/ui/TestWindow.h"

namespace Zel {
namespace {

template <class T>
void collect(const juce::Component& parent, std::vector<T*>& found) {
    for (juce::Component* child : parent.getChildren()) {
        if (auto* match = dynamic_cast<T*>(child)) found.push_back(match);
        collect(*child, found);
    }
}

class GenericEditor : public testing::Test, private juce::AudioProcessorListener {
protected:
    GenericEditor() {
        plugin.addListener(this);
        editor.reset(plugin.createEditor());
        window.show(*editor, editor->getLocalBounds());
    }
    ~GenericEditor() override { plugin.removeListener(this); }

    template <class T>
    std::vector<T*> all() const {
        std::vector<T*> found;
        collect(*editor, found);
        return found;
    }

    template <class Control>
    Control* controlOf(const juce::String& name) const {
        const auto* const row = findDescendant<juce::PropertyComponent>(*editor, name);
        return row ? findDescendant<Control>(*row) : nullptr;
    }

    int indexOf(const juce::String& name) const {
        int index = 0;
        while (index < facade.getNumParameters() && facade.getParameterName(index) != name) ++index;
        return index;
    }

    void openSection(const juce::String& name) {
        juce::PropertyPanel& column = *all<juce::PropertyPanel>()[0];
        column.setSectionOpen(column.getSectionNames().indexOf(name), true);
    }

    void audioProcessorParameterChanged(juce::AudioProcessor*, int index, float) override {
        if (index == indexOf("Cutoff") && !hostLog.endsWith("set ")) hostLog += "set ";
    }
    void audioProcessorParameterChangeGestureBegin(juce::AudioProcessor*, int) override {
        hostLog += "begin ";
    }
    void audioProcessorParameterChangeGestureEnd(juce::AudioProcessor*, int) override { hostLog += "end"; }
    void audioProcessorChanged(juce::AudioProcessor*, const ChangeDetails&) override {}
    bool gestureEnds() {
        return window.runUntil([&] { return hostLog.endsWith("end"); });
    }

    PluginContent content;
    TestWindow window;
    PluginWrapperBase plugin;
    PluginWrapper& facade = plugin.getFacade();
    std::unique_ptr<juce::AudioProcessorEditor> editor;
    juce::String hostLog;
};

TEST_F(GenericEditor, ListsTheVisibleParametersInSectionsWithFittingControls) {
    EXPECT_EQ(all<juce::PropertyPanel>().at(0)->getSectionNames().joinIntoString(", "),
              "Macros, Main, Operator 1, Operator 2, Operator 3, Operator 4, Filter, LFOs, Sample, Effects");
    EXPECT_EQ(all<juce::PropertyComponent>().size(), 120u);
    EXPECT_TRUE(controlOf<ParamCheckbox>("LFO 1 Sync"));
    EXPECT_TRUE(controlOf<ParamDropdown>("Play Mode"));
    EXPECT_TRUE(controlOf<ParamSlider>("Cutoff"));
}

TEST_F(GenericEditor, AWideWindowHasMoreColumns) {
    EXPECT_TRUE(editor->isResizable());
    for (const auto& [width, columnWidth, count] :
         {std::tuple(799, 799, 1), {1200, 400, 3}, {1000, 500, 2}}) {
        editor->setSize(width, 600);
        const auto columns = all<juce::PropertyPanel>();
        EXPECT_EQ(std::ranges::count_if(columns, &juce::Component::isVisible), count);
        EXPECT_EQ(columns.at(size_t(count - 1))->getBounds(),
                  juce::Rectangle((count - 1) * columnWidth, 0, columnWidth, 600));
    }
    openSection("Main");
    all<juce::PropertyPanel>()[1]->setSectionOpen(7, true);
    snapshotOf(*editor, "generic-editor");
}

TEST_F(GenericEditor, TypedTextSetsTheParameter) {
    openSection("Filter");
    window.click(*controlOf<ParamSlider>("Cutoff"));
    window.type("1 kHz");
    window.pressKey(juce::KeyPress(juce::KeyPress::returnKey));
    EXPECT_TRUE(window.runUntil([&] {
        return facade.getParameterText(indexOf("Cutoff")).startsWith("1.00");
    })) << facade.getParameterText(indexOf("Cutoff"));
}

TEST_F(GenericEditor, ADragAndAnAltClickEachReachTheHostAsOneGesture) {
    openSection("Filter");
    const auto centre = window.centreOf(*controlOf<ParamSlider>("Cutoff"));
    window.drag(centre, centre.translated(-40, 0));
    ASSERT_TRUE(gestureEnds());
    EXPECT_EQ(std::exchange(hostLog, {}), "begin set end");

    window.holdModifiers(juce::ModifierKeys::altModifier);
    window.click(centre);
    ASSERT_TRUE(gestureEnds());
    EXPECT_EQ(hostLog, "begin set end");
    EXPECT_EQ(facade.getParameter(indexOf("Cutoff")), 0.0f);
}

TEST_F(GenericEditor, AClickOnACheckBoxReachesTheHostAsOneGesture) {
    openSection("LFOs");
    editor->setSize(editor->getWidth(), window.getHeight());
    window.click(*controlOf<ParamCheckbox>("LFO 1 Sync"));
    ASSERT_TRUE(gestureEnds());
    EXPECT_EQ(hostLog, "begin end");
    EXPECT_EQ(facade.getParameter(indexOf("LFO 1 Sync")), 1.0f);
}

TEST_F(GenericEditor, ARebuildDuringADragEndsTheGesture) {
    openSection("Filter");
    const auto centre = window.centreOf(*controlOf<ParamSlider>("Cutoff"));
    window.press(centre);
    window.dragTo(centre.translated(-40, 0));
    facade.layoutChanged();
    EXPECT_TRUE(gestureEnds());
}

TEST_F(GenericEditor, ChoosingAnEffectBringsItsRowsAndKeepsTheSectionOpen) {
    editor->setSize(800, 500);
    openSection("Effects");
    ASSERT_FALSE(controlOf<ParamSlider>("Rate"));
    controlOf<ParamDropdown>("Bus A Effect")->setSelectedId(2, juce::sendNotificationSync);
    ASSERT_TRUE(window.runUntil([&] { return controlOf<ParamSlider>("Rate") != nullptr; }));
    EXPECT_EQ(controlOf<ParamDropdown>("Bus A Effect")->getText().trim(), "Chorus");
    EXPECT_TRUE(all<juce::PropertyPanel>()[0]->isSectionOpen(9));
    EXPECT_FALSE(all<juce::PropertyPanel>()[1]->isSectionOpen(9));
}

TEST_F(GenericEditor, AutomationReachesEveryColumnAndCostsTheAudioSideNoWait) {
    editor->setSize(800, 500);
    plugin.prepareToPlay(48000.0, 64);
    juce::AudioBuffer<float> audio(2, 64);
    juce::MidiBuffer midi;
    juce::AudioProcessorParameter& cutoff = *plugin.getParameters()[indexOf("Cutoff")];
    {
        const RealtimeGuard guard;
        cutoff.setValue(0.123f);
        plugin.processBlock(audio, midi);
        EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
    }
    const auto showsValue = [](ParamSlider* slider) { return float(slider->getValue()) == 0.123f; };
    EXPECT_TRUE(window.runUntil([&] { return std::ranges::count_if(all<ParamSlider>(), showsValue) == 2; }));
    EXPECT_EQ(hostLog, "");
}

}  // namespace
}  // namespace Zel
