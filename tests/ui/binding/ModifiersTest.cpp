/*
 * Checks elements that are looked up by textual handles, in which modifiers such as Invert or Max
 * wrap other elements and alter their value, range, text or validity. The tests change or write
 * the inner elements a and b and observe the wrapper and the listener's log. Some modifiers work
 * only while they are listened to, so bind attaches a listener before it hands out the element.
 * Further tests cover held peaks under a hand-driven clock, page storage, number formats and the
 * caching element.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestElement.h"
#include "tests/support/ui/TestPageSettings.h"
#include "ui/binding/menus/DataModelToMenuItem.h"
#include "ui/binding/models/StandardModifiersDataModel.h"

namespace Zel {
namespace {

class Modifiers : public testing::Test {
protected:
    // Returns the element of a handle, with the recording listener on it.
    ElementPointer bind(const juce::String& handle) {
        const ElementPointer element = model.getElement(handle);
        // An unresolved handle gives null, which is passed on to the caller. All bound elements
        // share this one listener and therefore one log.
        if (element) element->addListener(&listener);
        return element;
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    TestDataModel inner;
    const std::shared_ptr<TestElement> a = inner.add("a", TestElement::make(0.2));
    const std::shared_ptr<TestElement> b = inner.add("b", TestElement::make(0.7));
    StandardModifiersDataModel model{&inner};
    RecordingListener listener;
    TestPageSettings page;
    // Lists properties with their values. The display range may run backwards, a text with spaces
    // needs quotes, and the non-numeric abc does not keep the handle from resolving.
    const juce::String fixed =
        "Fixed/displayRange 10 0 valueRange 0 1 fineIncrement 0.01 coarseIncrement abc defaultValue 0.5 "
        "displayString 'Half way' name Mix value 0.5";
};

TEST_F(Modifiers, ShowTheirValueAndText) {
    // Modifiers apply from right to left: AsDB/Invert/a turns 0.2 into 0.8 and then shows that as
    // -20.0dB. AffineMap[2,0.5] gives 2 * 0.2 + 0.5 = 0.9 but keeps the inner text.
    // FilterEmptyStrings counts fine steps, hence 0.7 / 0.01 = 70.
    const std::tuple<juce::String, double, const char*> cases[] = {
        {"Invert/a", 0.8, "0.20"},
        {"AsDB/Invert/a", 0.8, "-20.0dB"},
        {"NonZero/a", 1.0, "0.20"},
        {"Max[a, b]", 0.7, "0.70"},
        {"Hold/Min[b, a]", 0.2, "0.20"},
        {"AffineMap[2,0.5]/a", 0.9, "0.20"},
        {"AffineMap[x,y]/a", 0.0, "0.20"},
        {"DisplayValue[%.0f %%]/AffineMap[100,0]/a", 20.0, "20 %"},
        {"WithPrefix[[A] ]/WithSuffix[ ms]/a", 0.2, "[A] 0.20 ms"},
        {"IndexedEnabling/x1/6/a", 0.2, "0.20"},
        {"IndexedEnabling/1/2/Max[a, b]", 0.7, "0.70"},
        {"FilterEmptyStrings/Max[a, b]", 70.0, "0.70"},
        {"RangedEnabling/0/3/4/a", 0.2, "0.20"},
        {"ModulatedParameter[a,b,nothing]", 0.7, "0.70"},
        {"AsDB/Max[a, b]", 0.7, "-30.0dB"},
        {fixed, 0.5, "Half way"},
    };
    for (const auto& [handle, value, text] : cases) {
        const ElementPointer element = bind(handle);
        ASSERT_TRUE(element && element->isValid()) << handle;
        EXPECT_NEAR(element->getValue(), value, 1e-12) << handle;
        EXPECT_EQ(element->getText(), text) << handle;
        EXPECT_EQ(element, model.getElement(handle));
        EXPECT_EQ(listener.takeLog(), "") << handle;
    }
    // The wrappers went away with the last pointer to them, so none is left listening to a.
    EXPECT_FALSE(a->hasListeners.get());
    EXPECT_EQ(model.getElement(fixed)->getDisplayRange(), (ValueRange{10.0, 0.0}));
}

TEST_F(Modifiers, MapTheRangeTheDefaultAndTheStep) {
    a->defaultValue = 0.25;
    a->displayRange = {0.0, 0.5};
    inner.add("list", TestElement::makeChoice({"A", "", "C"}))->defaultValue = 2.0;
    // The offset of AffineMap moves ranges and defaults but not steps: 0.25 becomes 1.0, while 0.1
    // becomes 0.2. Invert also swaps the ends of the display range, so that it still rises.
    const std::tuple<const char*, ValueRange, ValueRange, double, double> cases[] = {
        {"AffineMap[2,0.5]/a", {0.5, 2.5}, {0.5, 1.5}, 1.0, 0.2},
        {"Invert/a", {0.0, 1.0}, {0.5, 1.0}, 0.75, 0.1},
        {"NonZero/a", {0.0, 1.0}, {0.0, 1.0}, 1.0, 0.1},
        {"DisableCoarseIncrement/a", {0.0, 1.0}, {0.0, 0.5}, 0.25, 0.01},
        {"FilterEmptyStrings/list", {0.0, 1.0}, {0.0, 1.0}, 1.0, 1.0},
    };
    for (const auto& [handle, range, displayRange, defaultValue, coarseStep] : cases) {
        const ElementPointer element = bind(handle);
        ASSERT_TRUE(element) << handle;
        EXPECT_EQ(element->getValueRange(), range) << handle;
        EXPECT_EQ(element->getDisplayRange(), displayRange) << handle;
        EXPECT_EQ(element->getDefaultValue(), defaultValue) << handle;
        EXPECT_DOUBLE_EQ(element->getIncrement(true), coarseStep) << handle;
    }
}

TEST_F(Modifiers, ConvertTypedTextsAndMenuTexts) {
    inner.add("list", TestElement::makeChoice({"Low|A", "", "High|C"}));
    // "Key 2" loses its prefix before the number is parsed, and the filtered list turns 2 into 1
    // because the empty entry is skipped. In a menu path the prefix goes on the last part only.
    const std::tuple<const char*, const char*, double, const char*> cases[] = {
        {"AffineMap[2,0]/a", "0.5", 1.0, "1.00"},
        {"DisplayValue[%.1f ms]/a", "0.5 ms", 0.5, "0.5 ms"},
        {"FilterEmptyStrings/list", "2", 1.0, "High>C"},
        {"WithPrefix[Key ]/list", "Key 2", 2.0, "High>Key C"},
    };
    for (const auto& [handle, typed, value, menuPath] : cases) {
        const ElementPointer element = bind(handle);
        EXPECT_TRUE(element->supportsValueForText()) << handle;
        EXPECT_EQ(element->getValueForText(typed), value) << handle;
        EXPECT_EQ(element->getHierarchicalTextForValue(value).joinIntoString(">"), menuPath) << handle;
    }
}

TEST_F(Modifiers, EqualHandlesWithArgumentsShareTheirElementAndOthersDoNot) {
    const juce::StringArray handles{"AffineMap[2,0]/a",        "AffineMap[2,1]/a",
                                    "DisplayValue[%f]/a",      "DisplayValue[%g]/a",
                                    "ModulatedParameter[a,b]", "ModulatedParameter[b,a]"};
    // Keeping the elements alive lets the second lookup find them, and no new element can reuse
    // the address of a released one.
    std::vector<ElementPointer> elements;
    for (const juce::String& handle : handles) elements.push_back(model.getElement(handle));
    for (const juce::String& handle : handles)
        EXPECT_EQ(std::ranges::count(elements, model.getElement(handle)), 1) << handle;
}

TEST_F(Modifiers, MalformedHandlesResolveToNull) {
    // Min and Max take exactly two handles separated by a comma and a space, ModulatedParameter
    // wants bare commas. An index must lie below its count, a range must start below its end, and
    // names are case-sensitive.
    for (const juce::String& handle : juce::StringArray{"",
                                                        "Invert/",
                                                        "Invert/x",
                                                        "invert/a",
                                                        "Min[a,b]",
                                                        "Min[a, b, a]",
                                                        "Max[a, x]",
                                                        "Max[a, b",
                                                        "ModulatedParameter[a]",
                                                        "ModulatedParameter[a, b]",
                                                        "ModulatedParameter[a,a,a,a,a,a]",
                                                        "AffineMap[2]/a",
                                                        "AffineMap[1,2,3]/a",
                                                        "IndexedEnabling/2/2/a",
                                                        "IndexedEnabling/0/1/a",
                                                        "IndexedEnabling/-1/4/a",
                                                        "RangedEnabling/1/1/4/a",
                                                        "Local/0/Mode",
                                                        "Local/2/",
                                                        "DisplayValue[%f]",
                                                        fixed + " ",
                                                        fixed.replace("name", "Name"),
                                                        fixed.replace("'", "")})
        EXPECT_EQ(model.getElement(handle), nullptr) << handle;
}

TEST_F(Modifiers, WriteThroughToTheInnerElement) {
    // Writes go through the inverse map: (1.5 - 0.5) / 2 = 0.5. A factor of 0 has no inverse, so
    // nothing is written. FromGesture adds a 1 when the gesture begins and a 0 when it ends.
    const std::tuple<const char*, double, std::vector<double>> cases[] = {
        {"Invert/a", 0.75, {0.25}},
        {"AffineMap[2,0.5]/a", 1.5, {0.5}},
        {"AffineMap[0,1]/a", 1.0, {}},
        {"NonZero/a", 0.0, {}},
        {"FromGesture/a", 0.5, {1.0, 0.5, 0.0}},
        {"Hold/a", 0.5, {}},
        {"Max[a, b]", 0.5, {}},
        {"ModulatedParameter[b,a]", 0.5, {}},
        {"FilterEmptyStrings/a", NAN, {}},
    };
    for (const auto& [handle, value, writes] : cases) {
        const ElementPointer element = bind(handle);
        element->setGestureActive(true);
        element->setValue(value);
        element->setGestureActive(false);
        EXPECT_EQ(std::exchange(a->writes, {}), writes) << handle;
    }
    a->takeLog();
    const ElementPointer momentary = bind("FromGesture/a");
    for (const bool active : {true, false}) momentary->setGestureActive(active);
    EXPECT_EQ(a->takeLog(), "begin, set, set, end");
}

TEST_F(Modifiers, FollowAutomation) {
    const auto larger = bind("Max[a, b]"), held = bind("Hold/a"), decibels = bind("AsDB/a");
    const auto span = bind("ModulatedParameter[a,b]"), enabled = bind("IndexedEnabling/1/2/a");
    a->automate(0.9);
    a->automate(0.8);
    EXPECT_EQ(larger->getValue(), 0.8);
    EXPECT_EQ(held->getValue(), 0.9);
    EXPECT_EQ(span->getValueRange().end, 0.8);
    EXPECT_TRUE(enabled->isValid());

    // Set without a notification, the range reaches the wrappers with the next automate, which
    // reports everything. Max and AsDB do not accept 0 to 2 here, and Hold forgets its peak of
    // 0.9.
    a->range = {0.0, 2.0};
    a->automate(0.4);
    EXPECT_FALSE(larger->isValid());
    EXPECT_FALSE(decibels->isValid());
    EXPECT_EQ(held->getValue(), 0.4);
}

TEST_F(Modifiers, MaxNotifiesOnlyOfANewResultAndNeedsAListener) {
    EXPECT_FALSE(model.getElement("Max[a, b]")->isValid());
    const auto larger = bind("Max[a, b]"), smaller = model.getElement("Min[a, b]");
    // Stays below the 0.7 of b, so the maximum does not change and nothing is reported.
    a->changeValue(0.3);
    EXPECT_EQ(listener.takeLog(), "");
    a->changeValue(0.9);
    EXPECT_EQ(listener.takeLog(), "value");
    smaller->addListener(&listener);
    // NaN drops out of the comparison, which leaves 0.9 as both maximum and minimum.
    b->changeValue(NAN);
    EXPECT_EQ(larger->getValue(), 0.9);
    EXPECT_EQ(smaller->getValue(), 0.9);
}

TEST_F(Modifiers, RangeChangesBringTheirConsequencesInOrder) {
    const std::pair<const char*, const char*> cases[] = {
        {"AsDB/a", "validity, range"},   {"Invert/a", "range, value"},
        {"Hold/a", "range, validity"},   {"Max[a, b]", "validity, range"},
        {"ModulatedParameter[a,b]", ""}, {"IndexedEnabling/1/4/a", "validity, range"},
    };
    for (const auto& [handle, log] : cases) {
        // Restores the range silently, so that each case starts from 0 to 1. On the change,
        // IndexedEnabling loses its validity because 0.2 * 3 = 0.6 rounds to position 1, but 0.1 *
        // 3 = 0.3 to position 0.
        a->range = {0.0, 1.0};
        const ElementPointer element = bind(handle);
        a->changeRange({0.0, 2.0});
        EXPECT_EQ(listener.takeLog(), log) << handle;
    }
}

TEST_F(Modifiers, EnablingIsCurrentEvenWithoutListeners) {
    const ElementPointer middle = model.getElement("RangedEnabling/1/2/4/a");
    // Of the four positions, 0.3 and 0.7 round to 1 and 2, which are enabled, while 0.1 and 0.9
    // round to 0 and 3.
    for (const auto& [value, enabled] : {std::pair{0.1, false}, {0.3, true}, {0.7, true}, {0.9, false}}) {
        a->changeValue(value);
        EXPECT_EQ(middle->isValid(), enabled) << value;
    }
    // An empty range counts as position 0.
    a->changeRange({0.0, 0.0});
    const ElementPointer first = model.getElement("IndexedEnabling/0/4/a");
    EXPECT_TRUE(first->isValid());
    a->changeValidity(false);
    EXPECT_FALSE(first->isValid());
}

TEST_F(Modifiers, ModulationSpansFollowTheMode) {
    a->value = 0.6;
    b->value = 0.5;
    const auto mode = inner.add("mode"), from = inner.add("from");
    const ElementPointer span = bind("ModulatedParameter[a,b,mode,from]");
    // The mode picks one of four spans. With 0.6 and 0.5 the first runs from 0.6 * 0.5 = 0.3 to
    // 0.6, the second from 0.6 - 0.5 = 0.1 to 0.6 + 0.5 = 1.1, without being clipped at 1. Setting
    // from to 0.5 makes the second start at 0.6.
    const std::tuple<double, double, ValueRange> cases[] = {
        {0.0, 0.0, {0.3, 0.6}}, {0.3, 0.0, {0.1, 1.1}}, {0.6, 0.0, {0.5, 0.55}},
        {1.0, 0.0, {1.0, 0.8}}, {0.3, 0.5, {0.6, 1.1}},
    };
    for (const auto& [modeValue, fromValue, expected] : cases) {
        mode->changeValue(modeValue);
        from->changeValue(fromValue);
        EXPECT_NEAR(span->getDisplayRange().start, expected.start, 1e-12) << modeValue;
        EXPECT_NEAR(span->getValueRange().end, expected.end, 1e-12) << modeValue;
    }
}

TEST_F(Modifiers, APeakIsHeldForThreeSecondsAndThenFalls) {
    using namespace std::chrono_literals;
    for (const double sign : {1.0, -1.0}) {
        HoldingElement::TimePoint now;
        // The model reads the time through the lambda, so now is declared first and outlives it.
        // In the second pass the range lies below zero and the peak is the lowest value.
        HoldingDataModel<juce::String> holding(&inner, [&] { return now; });
        a->range = sign > 0 ? ValueRange{0.0, 1.0} : ValueRange{-1.0, 0.0};
        const ElementPointer held = holding.getElement("a");
        EXPECT_FALSE(holding.isTimerRunning());
        held->addListener(&listener);
        EXPECT_TRUE(holding.isTimerRunning());

        a->changeValue(0.9 * sign);
        const auto drop = now += 10s;  // the hold begins when the peak ends
        holding.timerCallback();
        a->changeValue(0.1 * sign);
        // After 3 s the held value falls by a third per second: 0.9 - 0.333 = 0.567 at 4 s and 0.9
        // - 2.4 / 3 = 0.1 at 5.4 s, where it meets the current value and stops.
        for (const auto& [time, value] :
             {std::pair{3000ms, 0.9}, {4000ms, 0.567}, {5400ms, 0.1}, {9000ms, 0.1}}) {
            now = drop + time;
            holding.timerCallback();
            EXPECT_NEAR(held->getValue(), value * sign, 0.001) << time.count();
        }
        held->removeListener(&listener);
        EXPECT_FALSE(holding.isTimerRunning());
    }
}

TEST_F(Modifiers, ReplacementStringsMakeAChoiceOfAnElementThatIsBoundAlready) {
    a->value = 0.5;
    const ElementPointer element = bind("a");
    DataModelToMenuItem menu(element);
    page.strings = {{"a", {"Off", "Slow", "Fast"}}};
    // Reaches elements that were handed out earlier. The three strings lie at 0, 0.5 and 1, so 0.5
    // reads Slow and menu id 3 writes 1.0.
    model.initialise(page);
    EXPECT_EQ(listener.takeLog(), "all");
    EXPECT_EQ(element->getText(), "Slow");
    EXPECT_EQ(element->getTextForValue(-1.0), "Off");
    EXPECT_EQ(menu.rootItem.get()->getNumItems(), 3);
    EXPECT_EQ(menu.rootItem.get()->getItemAt(2)->name, "Fast");
    menu.selectedId.set(3);
    element->setValue(NAN);
    EXPECT_EQ(a->writes, std::vector{1.0});
    EXPECT_FALSE(elementsAreEquivalent(element, a, sameChoices));
    EXPECT_TRUE(elementsAreEquivalent(model.getElement("Invert/a"), a, sameQuantity));

    model.initialise(TestPageSettings());
    EXPECT_EQ(element->getText(), "1.00");
    EXPECT_TRUE(elementsAreEquivalent(element, a, sameChoices));
}

TEST_F(Modifiers, EmptyTextsAreFilteredOut) {
    const auto list = inner.add("list", TestElement::makeChoice({"A", "", "C", "", "E"}, 3.0));
    const ElementPointer filtered = bind("FilterEmptyStrings/list");
    EXPECT_EQ(filtered->getValueRange(), (ValueRange{0.0, 2.0}));
    // The list's 3 points at an empty text, so the value falls back to the entry before it, C at
    // filtered index 1.
    EXPECT_EQ(filtered->getValue(), 1.0);
    EXPECT_EQ(filtered->getTextForValue(2.0), "E");
    filtered->setValue(2.0);
    filtered->setValue(3.0);
    EXPECT_EQ(list->writes, std::vector{4.0});

    list->textForValue = [](double) { return "all named"; };
    // Asks from inside the callback, because the new mapping has to be in place before listeners
    // are told.
    listener.onChange = [&] { EXPECT_EQ(filtered->getValueRange().end, 4.0); };
    list->notify(ElementChange::Text);
}

TEST_F(Modifiers, AnAffixIsStrippedFromTypedText) {
    // The prefix has to go before parsing, since it begins with a number itself. A suffix is
    // removed only where it is present, so 15 stays 15.
    EXPECT_EQ(bind("WithPrefix[1 to ]/a")->getValueForText("1 to 4"), 4.0);
    EXPECT_EQ(bind("WithSuffix[00]/a")->getValueForText("1200"), 12.0);
    EXPECT_EQ(bind("WithSuffix[00]/a")->getValueForText("15"), 15.0);
}

TEST_F(Modifiers, LocalValuesLiveInThePagesStorage) {
    const ElementPointer local = bind("Local/4/Page/Tab");
    EXPECT_FALSE(local->isValid());
    // The key contains the count, so Local/3 below reads another entry. The stored 7 is outside 0
    // to 3 and reads as 0, whereas written values are rounded and clamped, and NaN is ignored.
    page.storage->setValue("Page/Tab - 4", 7);
    model.initialise(page);
    EXPECT_EQ(listener.takeLog(), "validity");
    EXPECT_EQ(local->getValue(), 0.0);
    for (const auto& [written, kept] : {std::pair{9.0, 3.0}, {-1.0, 0.0}, {1.5, 2.0}, {NAN, 2.0}}) {
        local->setValue(written);
        EXPECT_EQ(local->getValue(), kept);
    }

    StandardModifiersDataModel next(&inner);
    next.initialise(page);
    EXPECT_EQ(next.getElement("Local/4/Page/Tab")->getValue(), 2.0);
    EXPECT_EQ(next.getElement("Local/3/Page/Tab")->getValue(), 0.0);
}

TEST(NumberFormat, MatchesPrintfForTheFormatsThatItAccepts) {
    for (const char* format : {"%f", "%.1f ms", "%+08.2f", "%-8.0f|", "% e", "%#.0f", "%g", "%#.3g", "%.0g",
                               "%.f%%", "%F", "%lf", "%G", "%.1E"})
        for (const double value : {0.0, -12.345, 1e-7, 2.5e8, double(INFINITY)}) {
            char expected[64];
            std::snprintf(expected, sizeof(expected), format, value);
            EXPECT_EQ(NumberFormat(format).apply(value), juce::String(expected)) << format;
        }
    EXPECT_EQ(NumberFormat(juce::String::fromUTF8("%.0f°")).apply(90.0), juce::String::fromUTF8("90°"));
}

TEST(NumberFormat, ShowsAnyOtherFormatAsItStands) {
    // Formats such as %s or %f %f would make printf look for arguments that are not there, so they
    // come back as plain text.
    for (const char* format : {"%s", "%n", "%d", "%f %f", "%100f", "%.100f", "%*f", "50 %", "%% %", "text"})
        EXPECT_EQ(NumberFormat(format).apply(1.0), format);
}

TEST(CachingElement, PassesOnOnlyWhatHasChangedForItsReaders) {
    const auto inner = TestElement::make(0.1);
    const auto cache = std::make_shared<CachingElement>(inner);
    inner->changeValue(0.2);
    EXPECT_EQ(cache->getValue(), 0.1);
    // Without a listener the cache keeps its old value; adding one refreshes it.
    RecordingListener listener(cache);
    EXPECT_EQ(cache->getValue(), 0.2);

    inner->changeValue(0.2);
    inner->changeRange({0.0, 2.0});
    // Nobody has read the range, name or validity yet, so their changes are not passed on. A value
    // equal to the cached one is neither reported nor written.
    inner->notify({ElementChange::Name, ElementChange::Validity});
    cache->setValue(0.2);
    EXPECT_EQ(listener.takeLog() + inner->takeLog(), "");

    // Once read, the range is worth reporting, and the text must be renewed when the value
    // changes.
    EXPECT_EQ(cache->getValueRange().end, 2.0);
    EXPECT_EQ(cache->getText(), "0.20");
    inner->changeRange({0.0, 3.0});
    cache->setValue(0.5);
    EXPECT_EQ(listener.takeLog(), "range, value");
    EXPECT_EQ(cache->getText(), "0.50");
}

TEST(CachingElement, RenamesOnlyWhatCanBeRenamedAndOnlyToANewName) {
    for (const bool renamable : {false, true}) {
        const auto inner = TestElement::make();
        inner->renamable = renamable;
        const auto cache = std::make_shared<CachingElement>(inner);
        const RecordingListener listener(cache);
        // The second call repeats the name that is already set, so at most one rename reaches
        // inner.
        for (int i = 0; i < 2; ++i) cache->setName("Drive");
        EXPECT_EQ(inner->takeLog(), renamable ? "rename" : "");
        EXPECT_EQ(cache->getName(), inner->name);
    }
}

}  // namespace
}  // namespace Zel
