/*
 * Tests slots, to which the user can assign parameters, and the elements that show, choose and
 * rename what is in them. The program's map holds both the parameters on offer and the
 * assignments; the model observes it, so a change by a selector or directly in the map shows up in
 * the elements of that slot. Changes arrive within the call that makes them, so no block or
 * message loop has to run.
 */
#include "tests/ui/binding/plugin/BoundPlugin.h"

namespace Zel {
namespace {

class Slots : public BoundPlugin {
protected:
    static constexpr int first = int(AutomationParameter::FirstOfHost);

    // The map lists offered parameters by number and not in the order of these calls: 0 stands for
    // none, 1 is "CC 1" and 2 is the cutoff.
    Slots() {
        map.setOfferedParameter(first + cutoff, "Cutoff (Filter)");
        map.setOfferedParameter(first, "CC 1");
        model->parameterMap.set(&map);
    }
};

TEST_F(Slots, AKnobFollowsWhatItsSelectorAssigns) {
    const ElementPointer knob = bind("PageIndex 2,3"), selector = model->getElement("PageIndex/Set/a2,b1,c3");
    RecordingListener ofSelector(selector);
    EXPECT_FALSE(knob->isValid());
    EXPECT_EQ(selector->getName(), "--");
    EXPECT_FALSE(selector->supportsRenaming());
    EXPECT_EQ(selector->getTextForValue(1.0), "CC 1");

    selector->setValue(2.0);
    // Neither the repeated value nor NaN may change the map or be reported, so the logs below show
    // one change only.
    selector->setValue(2.0);
    selector->setValue(NAN);
    // Handles count from 1 and ignore the letters, so "a2,b1,c3" is the slot {1, 0, 2}.
    EXPECT_EQ(map.getParameter({1, 0, 2}), first + cutoff);
    EXPECT_EQ(listener.takeLog(), "all");
    EXPECT_EQ(ofSelector.takeLog(), "name, value");
    EXPECT_EQ(knob->getName(), "Cutoff");
    EXPECT_EQ(selector->getText(), "CC 2 (Cutoff)");
    EXPECT_EQ(selector->getName(), "Cutoff");

    selector->setValue(0.0);
    EXPECT_FALSE(knob->isValid());
    EXPECT_TRUE(map.getSlotsOf(first + cutoff).empty());
}

TEST_F(Slots, ASelectorFollowsTheOfferedParametersAndMayOutliveItsModel) {
    map.setParameter({0, 0, 0}, first + cutoff);
    const ElementPointer selector = bind("PageIndex/Set/1,1");
    // The new entry comes between the first parameter and the cutoff, so the cutoff moves from 2
    // to 3 although the assignment stays.
    map.setOfferedParameter(first + 1, "New");
    EXPECT_EQ(selector->getValue(), 3.0);
    map.setOfferedParameter(first + 1, "Renamed");
    // An empty name withdraws the offer, which shifts the list again and is reported as "all"; a
    // mere new name gives "name, text".
    map.setOfferedParameter(first + 1, "");
    EXPECT_EQ(listener.takeLog(), "all, name, text, all");

    model.reset();
    EXPECT_FALSE(selector->isValid());
    selector->setValue(0.0);
    EXPECT_EQ(selector->getText(), "");
}

TEST_F(Slots, RenamingGoesThroughTheRenamerWithARestrictedName) {
    struct Renamer final : ParameterMapRenamer {
        // The context arrives untyped, so what is set as renameContext has to be a juce::String.
        void rename(void* context, const ParameterIndex& slot, const juce::String& name) override {
            *static_cast<juce::String*>(context) = name + juce::String(slot.index);
        }
    } renamer;
    juce::String renamed;
    ParameterMapSetterDataModel setters(&renamer);
    setters.renameContext.set(&renamed);
    const ElementPointer selector = setters.getElement({0, 0, 5});
    selector->setName("Tone");
    EXPECT_EQ(renamed, "Tone5");

    juce::TextEditor editor;
    // Of the new text, the parentheses are dropped and then only two letters fit, as 30 + 2
    // reaches the limit of 32 characters.
    editor.setText(juce::String::repeatedString("x", 30));
    editor.moveCaretToEnd();
    EXPECT_EQ(selector->getNameSetterData()->filterNewText(editor, "(abc)"), "ab");
}

TEST_F(Slots, SubPageSelectorsAndTheTabFollowEachOther) {
    // An assignment on sub-page 3 is what makes the range of the sub-tab run from 0 to 3.
    map.setParameter({2, 3, 0}, first);
    map.setSubPageName(2, 1, "Filter");
    const ElementPointer fixed = bind("SubTab/2"), current = bind("CurrentSubTab");
    EXPECT_TRUE(elementsAreEquivalent(current, bind("SubTab/-1"), sameChoices));
    EXPECT_FALSE(fixed->isValid());
    EXPECT_FALSE(current->isValid());

    model->tab.set({2, 1});
    EXPECT_EQ(fixed->getText(), "Filter");
    EXPECT_EQ(current->getValueRange(), (ValueRange{0.0, 3.0}));
    current->setValue(2.0);
    EXPECT_EQ(model->tab.get(), (TabIndex{2, 2}));
    EXPECT_EQ(fixed->getValue(), 2.0);

    // The fixed selector belongs to tab 2 alone, so it turns invalid on tab 5 and its write is
    // ignored, while the current one moves along.
    model->tab.set({5, 0});
    EXPECT_FALSE(fixed->isValid());
    EXPECT_TRUE(current->isValid());
    fixed->setValue(1.0);
    EXPECT_EQ(model->tab.get(), (TabIndex{5, 0}));
}

}  // namespace
}  // namespace Zel
