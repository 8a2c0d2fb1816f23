#pragma once

#include <cstdlib>
#include <vector>

#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"

// Loads damaged states into a plug-in. What it rejects has to leave it as it was, and what it accepts has to
// be the same after it is saved and loaded.
class PluginOnTrial {
public:
    template <class Load>
    void check(Load&& load) {
        const Sound before = getSound();
        const Zel::LoadStatus status = load(plugin);
        if (status == Zel::LoadStatus::Valid) {
            juce::MemoryBlock saved, again;
            plugin.getStateInformation(saved);
            plugin.setStateInformation(saved.getData(), int(saved.getSize()));
            plugin.getStateInformation(again);
            if (plugin.getLastLoadResult() != Zel::LoadStatus::Valid || again != saved) std::abort();
        } else if (getSound() != before || Zel::getLoadStatusText(status).isEmpty()) {
            std::abort();
        }
        // Otherwise the notifications for the host pile up.
        if (++loads % 100 == 0) juce::MessageManager::getInstance()->runDispatchLoopUntil(60);
    }

    PluginContent content;

private:
    struct Sound {
        int program;
        juce::String name;
        std::vector<float> values;
        bool operator==(const Sound&) const = default;
    };
    Sound getSound() {
        Sound sound{plugin.getCurrentProgram(), plugin.getProgramName(plugin.getCurrentProgram()), {}};
        for (const juce::AudioProcessorParameter* parameter : plugin.getParameters())
            sound.values.push_back(parameter->getValue());
        return sound;
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    Zel::PluginWrapperBase plugin;
    int loads = 0;
};
