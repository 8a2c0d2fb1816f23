#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include "editor/analytics/Session.h"
#include "editor/online/OnlineConfiguration.h"

namespace Zel {

// The usage statistics of one plug-in instance: reports the start of its session when it is created, and the
// end when it is destroyed. Any thread.
class RQ58Analytics {
public:
    // The settings outlive it. Without an address and a key for the service, it sends and collects nothing.
    static std::unique_ptr<RQ58Analytics> create(juce::PropertiesFile& settings,
                                                 const juce::PluginDescription& product,
                                                 const OnlineConfiguration& configuration);

    virtual ~RQ58Analytics() = default;
    virtual Analytics::Session& getSession() = 0;

private:
    class Impl;
};

}  // namespace Zel
