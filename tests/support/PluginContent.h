#pragma once

#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

#include "plugin/facade/PresetFile.h"
#include "plugin/processor/SessionState.h"
#include "tests/support/TemporaryFolder.h"

// A home and a content folder of their own for the plug-ins that a test makes, whether they are loaded from
// the bundle or not. The presets are put there first.
class PluginContent {
public:
    using Values = std::vector<std::pair<std::string, float>>;

    PluginContent() {
        ::setenv("HOME", folder.path("home").c_str(), 1);
        ::setenv("KYT9_CONTENT", folder.path("content").c_str(), 1);
    }
    ~PluginContent() { ::unsetenv("KYT9_CONTENT"); }

    // Parameters that aren't named have their defaults.
    juce::File addPreset(const std::string& name, const Values& values, const std::string& bank = "Factory") {
        juce::PluginDescription plugin;
        plugin.uniqueId = 0x4B797439;
        const juce::File file(folder.path("content/Presets/Kyt-9/" + bank + "/" + name + ".xpl"));
        file.getParentDirectory().createDirectory();
        const std::vector<uint8_t> state = Zel::writeSessionState({0, name, values}, "Kyt-9", "1.2.0.8");
        Zel::writePresetFile(file, state, plugin, name);
        return file;
    }

    TemporaryFolder folder;
};
