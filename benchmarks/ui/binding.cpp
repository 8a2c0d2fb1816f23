// What an open editor's data binding costs the audio thread and the message thread.
#include "benchmarks/Row.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"
#include "ui/binding/DrexPluginDataModel.h"
#include "ui/binding/menus/DataModelToMenuItem.h"

using namespace Zel;

namespace {

// A silent plug-in with 200 automated parameters, and a control on every parameter once the editor is open.
class AutomatedPlugin : private ElementListener {
public:
    AutomatedPlugin() { plugin.prepareToPlay(Measurement::sampleRate, 512); }

    // An earlier model is destroyed before the next is built, so a reference from an earlier call
    // no longer holds.
    DrexPluginDataModel& openModel() { return model.emplace(&plugin.getQueues(), &plugin.getFacade()); }
    void openEditor() {
        openModel();
        for (int index = 0; index < plugin.getParameters().size(); ++index) {
            elements.push_back(model->getElement("Parameter " + juce::String(index)));
            elements.back()->addListener(this);
            // Parameters with at most 64 steps get a menu as well as the listener.
            if (plugin.getFacade().getParameterNumSteps(index) <= 64)
                menus.push_back(std::make_unique<DataModelToMenuItem>(elements.back()));
        }
    }

    void play(float* left, float* right, int frames) {
        // The value climbs by 0.001 per block and drops to 0.1 once it has reached 0.9, so each
        // block moves the parameters.
        value = value < 0.9f ? value + 0.001f : 0.1f;
        // Indices 14 to 213 are the 200 moving parameters, so the plug-in needs at least 214.
        for (int index = 14; index < 214; ++index) plugin.getParameters()[index]->setValue(value);
        float* channels[] = {left, right};
        juce::AudioBuffer<float> audio(channels, 2, frames);
        plugin.processBlock(audio, midi);
    }
    void updateControls() { plugin.getQueues().processAll(); }

private:
    void elementTextChanged(ElementPointer element) override { element->getText(); }
    void elementRangeChanged(ElementPointer element) override { element->getValueRange(); }

    // Members are destroyed in reverse order: menus and elements go before the model, the model
    // before the plug-in whose queues and facade it points to, and JUCE last.
    const juce::ScopedJuceInitialiser_GUI juce;
    const PluginContent content;
    PluginWrapperBase plugin;
    juce::MidiBuffer midi;
    float value = 0.0f;
    std::optional<DrexPluginDataModel> model;
    std::vector<ElementPointer> elements;
    std::vector<std::unique_ptr<DataModelToMenuItem>> menus;
};

const Row unbound("binding/200 parameters moving, no editor", [](Measurement& row) {
    AutomatedPlugin host;
    row.play([&](float* left, float* right, int32_t frames) { host.play(left, right, frames); });
});

// Nothing calls updateControls here, so compared with the row above this shows what binding adds
// to the audio thread alone.
const Row bound("binding/200 parameters moving, all bound", [](Measurement& row) {
    AutomatedPlugin host;
    host.openEditor();
    row.play([&](float* left, float* right, int32_t frames) { host.play(left, right, frames); });
});

// The message thread does this up to 100 times a second.
const Row updating("binding/update 200 controls and their menus", [](Measurement& row) {
    AutomatedPlugin host;
    host.openEditor();
    float left[16], right[16];
    // The short block moves the values first, so that each update has changes to pass on.
    row.call([&] {
        host.play(left, right, 16);
        host.updateControls();
    });
});

const Row cachedLookUps("binding/look up a bound handle 1000 times", [](Measurement& row) {
    AutomatedPlugin host;
    DrexPluginDataModel& model = host.openModel();
    const juce::String handle = "Invert/Parameter 59";
    const ElementPointer held = model.getElement(handle);
    row.call([&] {
        for (int count = 0; count < 1000; ++count) model.getElement(handle);
    });
});

const Row newLookUps("binding/look up 1000 new handles", [](Measurement& row) {
    AutomatedPlugin host;
    juce::StringArray handles;
    // Five modifiers times 200 indices give 1000 different handles, such as "Invert/Parameter 7".
    // The inner parentheses make a juce::String first, since two character pointers can't be
    // added.
    for (const char* modifier : {"", "Invert/", "AsDB/", "WithSuffix[ ms]/", "IndexedEnabling/1/4/"})
        for (int index = 0; index < 200; ++index)
            handles.add(modifier + ("Parameter " + juce::String(index)));
    row.call([&] {
        // A fresh model per round keeps the handles new to it; building it is part of the measured
        // time.
        DrexPluginDataModel& model = host.openModel();
        std::vector<ElementPointer> elements;
        for (const juce::String& handle : handles) elements.push_back(model.getElement(handle));
    });
});

}  // namespace
