#pragma once

#include <gtest/gtest.h>

#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/MessageLoop.h"
#include "tests/support/ui/TestElement.h"
#include "ui/binding/DrexPluginDataModel.h"

namespace Zel {

// A real plug-in with a root data model, as an open editor has it.
class BoundPlugin : public testing::Test {
protected:
    static constexpr int blockSize = 64;
    static constexpr int cutoff = 59;

    BoundPlugin() { plugin.prepareToPlay(48000.0, blockSize); }

    // Returns the element of a handle, with the recording listener on it.
    ElementPointer bind(const juce::String& handle) {
        const ElementPointer element = model->getElement(handle);
        element->addListener(&listener);
        return element;
    }
    juce::AudioProcessorParameter& parameter(int index) { return *plugin.getParameters()[index]; }

    void processBlock() {
        plugin.processBlock(audio, midi);
        midi.clear();
    }
    // Lets everything that is under way arrive.
    void settle() {
        for (int round = 0; round < 2; ++round) {
            processBlock();
            plugin.getQueues().processAll();
        }
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    PluginContent content;
    PluginWrapperBase plugin;
    juce::AudioBuffer<float> audio{2, blockSize};
    juce::MidiBuffer midi;
    ProgramEditParameterMap map;
    std::optional<DrexPluginDataModel> model{std::in_place, &plugin.getQueues(), &plugin.getFacade()};
    RecordingListener listener;
};

}  // namespace Zel
