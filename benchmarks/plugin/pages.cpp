// What a host waits for when the plug-in has a page of a thousand controls.
#include "benchmarks/Row.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/PageTexts.h"
#include "tests/support/ui/TestPictures.h"
#include "ui/pages/PluginWrapperScriptedUIEditor.h"

using namespace Zel;
using namespace PageTexts;

namespace {

// Ten rows of 25 cells, each with a knob, its name and its value.
struct LargePage {
    LargePage() {
        const json knob =
            child("GuiKnob", "", "0 16 44 44", "", {{"filmStrip", "knob.png"}, {"numFrames", 128}});
        Definitions definitions = {
            {"Cell", definition({child("Label", "", "0 0 44 16", "", {{"type", "Name"}}), knob,
                                 child("Label", "", "0 60 44 16")})}};
        std::vector<json> rows;
        for (int row = 0; row < 10; ++row) {
            const std::string name = "Row " + std::to_string(row);
            const std::string handle = "Parameter {Increment: Base " + std::to_string(24 * row) + "}";
            definitions[name] = definition({child("Cell", "", "0 0 44 76", handle)}, {{"repeats", 25}});
            rows.push_back(child(name, "", "0 " + std::to_string(76 * row) + " 1100 76"));
        }
        definitions["Main"] = definition(rows);
        content.folder.write("content/Resources/Pages/knob.png", encodedImage(greyFilmStrip(44, 44, 128)));
        content.folder.write("content/Resources/Pages/GUI-Popout.json",
                             pageFile(definitions, {tab("Main", "0 0 1100 760")}).dump());
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    const PluginContent content;
};

struct OpenEditor : LargePage {
    PluginWrapperBase plugin;
    std::unique_ptr<juce::AudioProcessorEditor> editor{plugin.createEditor()};
};

const Row instance("pages/open an instance", [](Measurement& row) {
    const LargePage page;
    row.call([] { PluginWrapperBase().prepareToPlay(Measurement::sampleRate, 512); });
});

const Row opening("pages/open and close the editor, 1000 controls", [](Measurement& row) {
    const LargePage page;
    PluginWrapperBase plugin;
    row.call([&] { delete plugin.createEditor(); });
});

const Row scaling("pages/change the scale, 1000 controls", [](Measurement& row) {
    const OpenEditor open;
    auto& scale = dynamic_cast<PluginWrapperScriptedUIEditor&>(*open.editor).getToolbar().scale;
    row.call([&] { scale.set(scale.get() == 1.0f ? 0.8f : 1.0f); });
});

const Row painting("pages/paint everything, 1000 controls", [](Measurement& row) {
    const OpenEditor open;
    row.call([&] { open.editor->createComponentSnapshot(open.editor->getLocalBounds()); });
});

}  // namespace
