// What a musician waits for with the editor that comes with the plug-in.
#include "benchmarks/Row.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/TestWindow.h"
#include "tools/host/HeapUse.h"

using namespace Zel;

namespace {

struct BuiltContent {
    BuiltContent() {
        std::filesystem::create_directory_symlink(KYT9_BUILT_CONTENT, content.folder.path("content"));
    }

    TestWindow window;  // pictures are only held while they are on a screen
    const PluginContent content;
};

void paint(juce::Component& editor) {
    editor.createComponentSnapshot(editor.getLocalBounds());
}

const Row instance("designed editor/open an instance", [](Measurement& row) {
    const BuiltContent built;
    const PluginWrapperBase first;
    const int64_t before = heapUse();
    const auto second = std::make_unique<PluginWrapperBase>();
    second->prepareToPlay(Measurement::sampleRate, 512);
    row.bytes = heapUse() - before;
    row.call([] { PluginWrapperBase().prepareToPlay(Measurement::sampleRate, 512); });
});

// Returns the memory that is still in use once the editor is closed.
int64_t openAndClose(Measurement& row) {
    BuiltContent built;
    PluginWrapperBase plugin;
    const int64_t before = heapUse();
    row.call([&] {
        const std::unique_ptr<juce::Component> editor(plugin.createEditor());
        built.window.addAndMakeVisible(*editor);
        paint(*editor);
        row.bytes = heapUse() - before;
    });
    return heapUse() - before;
}

const Row opening("designed editor/open, paint and close", [](Measurement& row) { openAndClose(row); });
const Row closing("designed editor/the same, and what it leaves in memory",
                  [](Measurement& row) { row.bytes = openAndClose(row); });

const Row painting("designed editor/paint everything", [](Measurement& row) {
    BuiltContent built;
    PluginWrapperBase plugin;
    const std::unique_ptr<juce::Component> editor(plugin.createEditor());
    built.window.addAndMakeVisible(*editor);
    row.call([&] { paint(*editor); });
});

}  // namespace
