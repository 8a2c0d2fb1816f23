#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include "editor/analytics/EventDocument.h"
#include "editor/online/OnlineConfiguration.h"

namespace Zel {

// The version of the standalone application when the product runs in it, and empty inside a host.
juce::String standaloneApplicationVersion(const juce::PluginDescription& product);

namespace Analytics {

// Everything that a session reports about the product, the host and the machine is collected here.

ApplicationInformation describeApplication(const juce::PluginDescription& product,
                                           const OnlineConfiguration& configuration);
Event makeSoftwareInfoEvent(const juce::PluginDescription& product, ReleaseChannel channel);
// Only the message thread may ask for the displays. On any other thread, none are reported.
Event makePlatformInfoEvent();

}  // namespace Analytics
}  // namespace Zel
