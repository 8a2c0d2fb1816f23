/*
 * Checks the data model that exposes a plugin's information table as elements, by index and by
 * name. The tests edit the table of a stub processor, make the model read it again and look at
 * what the listeners were told. A rising change counter tells the model that there is something
 * new, and its timer runs only while an element is listened to.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestElement.h"
#include "ui/binding/plugin/NamedDataModels.h"

namespace Zel {
namespace {

// A processor that has nothing but an information table.
struct TableProcessor final : juce::AudioPluginInstance, AudioPluginInstanceExtendedInformation {
    struct Entry {
        juce::String name;
        Type type;
        float value = 0.0f;
        float maximum = 1.0f;
    };
    std::vector<Entry> entries{{"Level", Number, 0.5f}, {"Names", StringList}, {"Scope", FloatArray, 0.25f}};
    uint32_t changes = 1;

    int getNumInfos() override { return int(entries.size()); }
    juce::String getInfoName(int info) override { return entries.at(size_t(info)).name; }
    Type getInfoType(int info) override { return entries.at(size_t(info)).type; }
    float getInfoValue(int info) override { return entries.at(size_t(info)).value; }
    std::pair<float, float> getInfoRange(int info) override {
        return {0.0f, entries.at(size_t(info)).maximum};
    }
    juce::String getInfoText(int) override { return "text"; }
    juce::StringArray getInfoStrings(int) override { return {"a", "b"}; }
    std::pair<const float*, int64_t> getInfoFloats(int info) override {
        // Points into the entries themselves, so the pointer is good only until the vector is
        // replaced or grows.
        return {&entries.at(size_t(info)).value, 1};
    }
    uint32_t getInfoChangeCounter() override { return changes; }

    void fillInPluginDescription(juce::PluginDescription&) const override {}
    const juce::String getName() const override { return {}; }
    void prepareToPlay(double, int) override {}
    void releaseResources() override {}
    void processBlock(juce::AudioBuffer<float>&, juce::MidiBuffer&) override {}
    double getTailLengthSeconds() const override { return 0.0; }
    bool acceptsMidi() const override { return false; }
    bool producesMidi() const override { return false; }
    juce::AudioProcessorEditor* createEditor() override { return nullptr; }
    bool hasEditor() const override { return false; }
    int getNumPrograms() override { return 1; }
    int getCurrentProgram() override { return 0; }
    void setCurrentProgram(int) override {}
    const juce::String getProgramName(int) override { return {}; }
    void changeProgramName(int, const juce::String&) override {}
    void getStateInformation(juce::MemoryBlock&) override {}
    void setStateInformation(const void*, int) override {}
};

class Information : public testing::Test {
protected:
    void publish() {
        // The counter has to move before the tick, since a tick with an unchanged counter reports
        // nothing. Calling the callback directly spares the test a running message loop.
        ++processor.changes;
        model.timerCallback();
    }

    // Declared first so that JUCE is set up before the members below and shut down after them.
    // Each of those is handed a pointer to the one before it, which fixes their order too.
    const juce::ScopedJuceInitialiser_GUI juce;
    TableProcessor processor;
    PluginWrapper facade{&processor, nullptr};
    ExtendedPluginInstanceDataModel model{&facade};
    NamedExtendedPluginInstanceDataModel named{&model, model.information};
};

TEST_F(Information, IsPolledOnlyWhileSomebodyListens) {
    const ElementPointer level = named.getElement("Level");
    EXPECT_FALSE(model.isTimerRunning());
    processor.entries[0].value = 0.75f;
    {
        // Adding the listener starts the timer and also refreshes the value at once: 0.75 is read
        // although neither the counter nor a tick has announced it.
        RecordingListener listener(level);
        EXPECT_TRUE(model.isTimerRunning());
        EXPECT_EQ(level->getValue(), 0.75);
    }
    EXPECT_FALSE(model.isTimerRunning());
    // Indices outside the table give an invalid element, not null.
    EXPECT_FALSE(model.getElement(-1)->isValid());
    EXPECT_FALSE(model.getElement(3)->isValid());
}

TEST_F(Information, NotifiesAccordingToTheKindOfEntry) {
    const ElementPointer level = model.getElement(0), names = model.getElement(1),
                         scope = model.getElement(2);
    RecordingListener ofLevel(level), ofNames(names), ofScope(scope);
    model.timerCallback();
    processor.entries[0] = {"Gain", TableProcessor::Number, 1.5f, 2.0f};
    publish();
    EXPECT_EQ(ofLevel.takeLog(), "name, range, value");
    // Numbers are compared and report just what differs, whereas string lists and float arrays are
    // reported after every counter change, even with the same contents.
    EXPECT_EQ(ofNames.takeLog(), "strings");
    EXPECT_EQ(ofScope.takeLog(), "floats");
    EXPECT_EQ(names->getStringArray()->size(), 2);
    EXPECT_EQ(scope->getFloatArray()[0], 0.25f);

    processor.entries[0].type = TableProcessor::Text;
    publish();
    // The second round finds the same type and text, so "all" is logged once. As a text the entry
    // reads as 0, although the table still holds 1.5.
    publish();
    EXPECT_EQ(ofLevel.takeLog(), "all");
    EXPECT_EQ(level->getText(), "text");
    EXPECT_EQ(level->getValue(), 0.0);
}

TEST_F(Information, NamesFollowTheTableAndTheLaterOneWins) {
    // Peak is requested before the table has such an entry. The element starts out invalid and
    // comes to life when the name appears.
    const ElementPointer level = named.getElement("Level"), peak = named.getElement("Peak");
    RecordingListener listener(peak);
    EXPECT_FALSE(peak->isValid());
    processor.entries = {{"Peak", TableProcessor::Number, 0.25f}, {"Peak", TableProcessor::Number, 1.0f}};
    // Makes the model read the new table without a tick or a raised counter.
    facade.programsChanged();
    EXPECT_EQ(peak->getValue(), 1.0);
    EXPECT_FALSE(level->isValid());
    EXPECT_TRUE(model.isTimerRunning());
}

}  // namespace
}  // namespace Zel
