/*
 * Exercises the elements that a data model hands out for host parameters, with a real plug-in
 * behind them. An element's write travels through the plug-in's queues to the processor while a
 * block is processed, and the outcome comes back when processAll() runs on the test's thread.
 * HostParameterElements tests drive both steps by hand, mostly through settle(); those of
 * BoundPluginThreads leave the blocks to a thread and run the message loop instead. The shared
 * listener logs what bound elements report, and takeLog() empties that log, so a check covers only
 * what came since the last one.
 */
#include <thread>

#include "tests/support/RealtimeGuard.h"
#include "tests/ui/binding/plugin/BoundPlugin.h"

namespace Zel {
namespace {

// Logs the gestures of one parameter, and keeps its last value, as a host sees them.
struct RecordingHost final : juce::AudioProcessorParameter::Listener {
    // The parameter holds the address of this object until the destructor removes it, so the
    // parameter has to outlive the host.
    explicit RecordingHost(juce::AudioProcessorParameter& parameter) : parameter(parameter) {
        parameter.addListener(this);
    }
    ~RecordingHost() override { parameter.removeListener(this); }
    void parameterValueChanged(int, float newValue) override { value = newValue; }
    void parameterGestureChanged(int, bool starts) override { gestures += starts ? "(" : ")"; }

    juce::AudioProcessorParameter& parameter;
    // Lies outside the normalised range of 0 to 1, so no comparison can succeed before a first
    // change has arrived.
    float value = -1.0f;
    // One finished gesture reads "()", while a second one would make it "()()" and a missing end
    // "(".
    std::string gestures;
};

using HostParameterElements = BoundPlugin;

TEST_F(HostParameterElements, ThreeHandlesNameOneParameter) {
    const ElementPointer element = bind("Parameter 59");
    // Automation numbers count host parameters from 4096, so 4096 + 59 = 4155 is parameter 59
    // again.
    for (const char* handle : {"Automation Parameter 4155", "Parameter/Named/Cutoff"})
        EXPECT_TRUE(elementsAreEquivalent(element, bind(handle), sameChoices)) << handle;
    // Numbers out of range, signs, leading zeros, trailing characters and missing or surplus
    // indices give no element at all.
    for (const char* handle : {"Parameter 4096", "Parameter -1", "Parameter 01", "Parameter +1",
                               "Parameter 1x", "Parameter ", "Automation Parameter 4095", "SubTab/02",
                               "PageIndex 1", "PageIndex 1,2,3,4", "Info/Index/99999999999"})
        EXPECT_EQ(model->getElement(handle), nullptr) << handle;
    // Well-formed handles that stand for nothing at present do give an element, so callers have to
    // check for null and for isValid().
    for (const char* handle : {"Parameter 4095", "Parameter/Named/None", "Info/Index/-1", "PageIndex 0,0"})
        EXPECT_FALSE(bind(handle)->isValid()) << handle;
}

TEST_F(HostParameterElements, AreDescribedForNumericEntryByTheirTexts) {
    const auto frequency = bind("Parameter 59")->getNumericInputDisplayData();
    EXPECT_EQ(frequency->getMinimum(), 20.0);
    EXPECT_EQ(frequency->getMaximum(), 20000.0);
    EXPECT_EQ(frequency->getUnit(), " Hz");
    // A prefix scales the number, 1.5 kHz being 1500 Hz, but a foreign unit such as dB is dropped
    // and its number taken as it stands.
    EXPECT_EQ(frequency->getValueForText("1.5 kHz"), 1500.0);
    EXPECT_EQ(frequency->getValueForText("-6 dB"), -6.0);

    for (int index = 0; index < plugin.getParameters().size(); ++index) {
        const auto data = bind("Parameter " + juce::String(index))->getNumericInputDisplayData();
        // One check covers all four numbers, because a sum with an infinite or NaN term is never
        // finite; even opposite infinities add up to NaN.
        EXPECT_TRUE(std::isfinite(data->getMinimum() + data->getMaximum() + data->getFineIncrement() +
                                  data->getCoarseIncrement()))
            << index;
        EXPECT_FALSE(data->getUnit().contains("Inf")) << index;
        EXPECT_GE(data->getNumDecimalPlaces(), 0) << index;
    }
}

TEST_F(HostParameterElements, StepThroughListsAndContinuousRanges) {
    EXPECT_EQ(bind("Parameter 59")->getIncrement(false), 0.001);
    EXPECT_EQ(bind("Parameter 59")->getIncrement(true), 0.01);
    // A list of n steps has n - 1 gaps between 0 and 1, so five entries would lie 0.25 apart.
    EXPECT_EQ(bind("Parameter 115")->getIncrement(true),
              1.0 / (plugin.getFacade().getParameterNumSteps(115) - 1));
}

TEST_F(HostParameterElements, AWriteIsShownAtOnceWithItsText) {
    const ElementPointer element = bind("Parameter 59");
    // Runs inside setValue(), before any block is processed, so the text must already be that of
    // the new value and not wait for the processor.
    listener.onChange = [&] { EXPECT_EQ(element->getText(), parameter(cutoff).getText(0.0f, 100)); };
    element->setValue(0.0);
    EXPECT_EQ(listener.takeLog(), "value");
    settle();
    // The processor's echo of the same value must not be reported a second time.
    EXPECT_EQ(listener.takeLog(), "");
    listener.onChange = nullptr;

    // Out of range on purpose: the limit of 1.0 is applied on the processor's side, so the element
    // has it only after the round trip.
    element->setValue(1.5);
    settle();
    EXPECT_EQ(element->getValue(), 1.0);  // as the processor has corrected it
}

TEST_F(HostParameterElements, AutomationInAGestureRefreshesOnlyValueAndText) {
    const ElementPointer element = bind("Parameter 59");
    parameter(cutoff).setValue(0.25f);
    settle();
    // Outside a gesture a change is reported as "all"; the same kind of change within one gives
    // the narrower log below.
    EXPECT_EQ(listener.takeLog(), "all");
    element->getText();
    element->setGestureActive(true);
    parameter(cutoff).setValue(0.5f);
    settle();
    EXPECT_EQ(listener.takeLog(), "value, text");
}

TEST_F(HostParameterElements, AnElementWithoutAModelListensByItself) {
    const auto element =
        std::make_shared<PluginWrapperElement>(&plugin.getQueues(), &plugin.getFacade(), cutoff);
    const ElementPointer other = bind("Parameter 59");
    parameter(cutoff).setValue(0.25f);
    settle();
    EXPECT_EQ(element->getValue(), 0.25);
    // Reads the text in the middle of a report, when a text made for the old 0.25 could be kept;
    // at the end it has to be the one for 0.5.
    listener.onChange = [&] { other->getText(); };
    element->setValue(0.5);
    settle();
    EXPECT_EQ(other->getText(), parameter(cutoff).getText(0.5f, 100));
}

TEST_F(HostParameterElements, ClosingTheEditorInMidDragKeepsTheLastEditAndEndsTheGesture) {
    RecordingHost host(parameter(cutoff));
    const ElementPointer element = bind("Parameter 59");
    element->setGestureActive(true);
    element->setValue(0.125);
    processBlock();  // the first write is now on its way back, and the second hasn't left
    element->setValue(0.25);
    // Nobody has called setGestureActive(false) and 0.25 is still unsent, so closing the model has
    // to see to both.
    model.reset();
    EXPECT_FALSE(element->isValid());
    settle();
    EXPECT_EQ(parameter(cutoff).getValue(), 0.25f);
    EXPECT_EQ(host.value, 0.25f);
    // The value is there after settle(), but the end of the gesture is awaited with the message
    // loop running.
    EXPECT_TRUE(runMessagesUntil([&] { return host.gestures == "()"; }));
}

TEST_F(HostParameterElements, AListenerMayCloseTheEditorDuringAReport) {
    ElementPointer first = bind("Parameter 0"), second = bind("Parameter 1");
    listener.onChange = [&] {
        first = second = nullptr;
        model.reset();
    };
    parameter(0).setValue(0.25f);
    // Puts a report for the second element under way as well, which must not arrive once the first
    // report has closed the model.
    parameter(1).setValue(0.25f);
    settle();
    EXPECT_EQ(listener.takeLog(), "all, all");  // the report, and the first element losing its facade
}

TEST_F(HostParameterElements, AutomationNeitherBlocksNorFloodsWhileTheMessageThreadIsBusy) {
    std::vector<ElementPointer> elements;
    for (int index = 14; index < 114; ++index) elements.push_back(bind("Parameter " + juce::String(index)));
    settle();
    int notifications = 0;
    listener.onChange = [&] { ++notifications; };
    for (int block = 1; block <= 100; ++block) {
        // Multiples of 1/128 are exact in float and in double, which lets the last check compare
        // with == after the conversion.
        for (int index = 14; index < 114; ++index) parameter(index).setValue(float(block) / 128.0f);
        // Created after the parameters are set, so it watches the processing of the block and not
        // the loop above.
        const RealtimeGuard guard;
        plugin.processBlock(audio, midi);
        EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
    }
    // The first time the queues are emptied since the automation began: 100 blocks of 100 changes
    // are 10,000 changes, yet each element reports once, with its newest value.
    plugin.getQueues().processAll();
    EXPECT_EQ(notifications, 100);
    for (const ElementPointer& element : elements) EXPECT_EQ(element->getValue(), 100.0 / 128.0);
}

// The same with the audio running on a thread.
class BoundPluginThreads : public BoundPlugin {
protected:
    // Locals of the test body are already gone here, so a test whose beforeBlock refers to them
    // must call stopAudio() itself before it ends.
    void TearDown() override { stopAudio(); }

    // From this call on, audio and midi belong to the thread. A test has to add its MIDI events
    // beforehand and must not call processBlock() or settle() until stopAudio().
    void startAudio(std::function<void()> beforeBlock = [] {}) {
        audioThread = std::jthread([this, beforeBlock](std::stop_token stop) {
            for (; !stop.stop_requested(); ++blocks) {
                beforeBlock();
                processBlock();
                std::this_thread::sleep_for(std::chrono::microseconds(300));
            }
        });
    }
    // Assigning an empty jthread requests the old one to stop and joins it, so no block is running
    // when this returns.
    void stopAudio() { audioThread = {}; }
    // The first block counted may have begun before the call; only the later ones are sure to have
    // started after it.
    void runBlocks(int count) {
        EXPECT_TRUE(runMessagesUntil([this, end = blocks + count] { return blocks >= end; }, 120000));
    }

    std::atomic<int> blocks = 0;
    // Declared after blocks, so it is destroyed and joined before the counter that its loop
    // increments.
    std::jthread audioThread;
};

TEST_F(BoundPluginThreads, ADragNeverShowsAnOlderValueAndReachesTheHostAsOneGesture) {
    RecordingHost host(parameter(cutoff));
    const ElementPointer knob = bind("Parameter 59"), label = bind("Parameter/Named/Cutoff");
    double newest = 0.0;
    listener.onChange = [&] { EXPECT_EQ(label->getValue(), newest); };
    startAudio();
    knob->setGestureActive(true);
    for (int step = 1; step <= 100; ++step) {
        // newest is assigned while the argument is evaluated, so the callback, which runs within
        // setValue(), already compares with the new value.
        knob->setValue(newest = step / 128.0);
        EXPECT_EQ(label->getValue(), newest);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        // Emptying the queues only at every third step lets reports of older values meet newer
        // ones: at step 3 an echo of 1/128 may arrive while 3/128 is shown, and must not replace
        // it.
        if (step % 3 == 0) plugin.getQueues().processAll();
    }
    knob->setGestureActive(false);
    EXPECT_TRUE(runMessagesUntil([&] { return host.gestures == "()" && host.value == float(newest); }));
}

TEST_F(BoundPluginThreads, EveryElementEqualsItsParameterAfterAutomationAndAfterAPresetLoad) {
    std::vector<ElementPointer> elements;
    for (int index = 0; index < plugin.getParameters().size(); ++index)
        elements.push_back(bind("Parameter " + juce::String(index)));
    const ElementPointer larger = bind("Max[Parameter 0, Parameter 1]");
    const auto allAgree = [&] {
        listener.takeLog();
        for (size_t index = 0; index < elements.size(); ++index)
            if (elements[index]->getValue() != parameter(int(index)).getValue()) return false;
        return larger->getValue() == std::max(parameter(0).getValue(), parameter(1).getValue());
    };
    // Taken before the automation starts, so loading it later moves the parameters away from their
    // random values.
    juce::MemoryBlock preset;
    plugin.getStateInformation(preset);

    juce::Random random(1);
    std::atomic<bool> automating = true;
    startAudio([&] {
        for (int index = 0; index < 200 && automating; ++index) parameter(index).setValue(random.nextFloat());
    });
    for (int round = 0; round < 20; ++round) {
        runBlocks(25);
        // These die while reports for them are under way.
        DrexPluginDataModel(&plugin.getQueues(), &plugin.getFacade())
            .getElement("Parameter 3")
            ->setValue(0.5);
        // Without this, the old element would still be alive while bind() runs, since the
        // right-hand side is evaluated before the assignment releases it.
        elements[size_t(round + 2)] = nullptr;
        elements[size_t(round + 2)] = bind("Parameter " + juce::String(round + 2));
    }
    automating = false;
    // The first of these blocks may have started while automating was still true; the second can't
    // have, so no parameter moves after it.
    runBlocks(2);
    EXPECT_TRUE(runMessagesUntil(allAgree));

    plugin.setStateInformation(preset.getData(), int(preset.getSize()));
    EXPECT_TRUE(runMessagesUntil(allAgree));
    // The thread's callback refers to random and automating, which end with this function, before
    // TearDown().
    stopAudio();
}

TEST_F(BoundPluginThreads, ChoosingAnEffectNamesItsValues) {
    const ElementPointer type = bind("Parameter 115"), value = bind("Parameter 116");
    const ElementPointer rate = bind("Parameter/Named/Rate");
    // The name stands for no parameter until an effect that has a rate is chosen.
    EXPECT_FALSE(rate->isValid());
    startAudio();
    type->setValue(type->getValueForText("Chorus"));
    EXPECT_TRUE(runMessagesUntil([&] { return value->getName() == "Rate" && value->getValue() == 0.5; }));
    EXPECT_TRUE(runMessagesUntil([&] { return rate->isValid(); }));
}

TEST_F(BoundPluginThreads, AHeldMeterKeepsThePeakOfANote) {
    // This clock stands still, so no time passes for the held element and its peak can't expire
    // during the test. The model has to be replaced before elements are bound to it.
    model.emplace(&plugin.getQueues(), &plugin.getFacade(), [] { return HoldingElement::TimePoint(); });
    const ElementPointer meter = bind("Info/Named/Output Left"), held = bind("Hold/Info/Named/Output Left");
    midi.addEvent(juce::MidiMessage::noteOn(1, 60, uint8_t(100)), 0);
    startAudio();
    ASSERT_TRUE(runMessagesUntil([&] { return meter->getValue() > 0.01; }));
    const double peak = meter->getValue();
    plugin.reset();
    ASSERT_TRUE(runMessagesUntil([&] { return meter->getValue() < peak / 2; }));
    // The meter may have been higher before peak was read, so the held value can exceed it.
    EXPECT_GE(held->getValue(), peak);
}

TEST_F(HostParameterElements, AnEditChangesTheSound) {
    const ElementPointer level = bind("Parameter/Named/Level");
    midi.addEvent(juce::MidiMessage::noteOn(1, 60, uint8_t(100)), 0);
    // Each settle() runs two blocks of 64 samples, so this is 2560 samples, about 53 ms at 48 kHz.
    // The note sounds once, as processBlock() clears the MIDI.
    for (int block = 0; block < 20; ++block) settle();
    EXPECT_GT(audio.getMagnitude(0, blockSize), 0.01f);
    level->setValue(0.0);
    for (int block = 0; block < 50; ++block) settle();
    // The buffer holds just the last block, so the fade during the 100 blocks before doesn't
    // count.
    EXPECT_LT(audio.getMagnitude(0, blockSize), 0.001f);
}

}  // namespace
}  // namespace Zel
