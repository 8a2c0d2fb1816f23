#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace Zel {

// The user's settings, in one file for all instances. A damaged file is renamed to "Kyt-9.damaged".
class SettingsStore final : public juce::ApplicationProperties {
public:
    SettingsStore();
};

}  // namespace Zel
