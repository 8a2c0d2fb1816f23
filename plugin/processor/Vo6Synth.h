#pragma once

#include "plugin/processor/H3DREXSynthBase.h"

namespace Zel {

// The product: its name, and the patch that it is.
class Vo6Synth : public H3DREXSynthBase {
public:
    static constexpr const char* name = "Kyt-9";
    static const char* const version;

    const juce::String getName() const override { return name; }
    void fillInPluginDescription(juce::PluginDescription& description) const override;

protected:
    Vo6Synth();
};

}  // namespace Zel
