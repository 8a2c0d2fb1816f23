/*
 * Each input replaces one preset file on disk, which is then loaded through a trial object kept
 * across all runs.
 */
#include "tests/fuzz/PluginOnTrial.h"

// Any file is a preset or refused.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static PluginOnTrial trial;
    const juce::File file(
        trial.content.folder.write("damaged.xpl", {reinterpret_cast<const char*>(data), size}));
    trial.check([&](Zel::PluginWrapperBase& plugin) { return Zel::loadPresetFile(file, &plugin); });
    return 0;
}
