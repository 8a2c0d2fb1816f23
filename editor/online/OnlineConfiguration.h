#pragma once

#include <juce_core/juce_core.h>

#include "editor/online/Platform.h"

namespace Zel {

enum class ReleaseChannel { Alpha, Beta, Release };

const char* getReleaseChannelName(ReleaseChannel channel);

// Where the online services are. An empty address switches its service off.
struct OnlineConfiguration {
    // What the CMake variables in editor/CMakeLists.txt were set to.
    static OnlineConfiguration ofThisBuild();

    juce::String updateUrl;  // the folder of the update feeds
    juce::String analyticsUrl;
    juce::String analyticsKey;
    juce::String userGuideUrl;  // the folder of the user guides
    juce::String sku;
    ReleaseChannel channel = ReleaseChannel::Release;
    juce::String feedSalt;  // makes the feed names of alpha and beta builds hard to guess
    juce::String feedPlatform = Platform::updateFeedName();
};

}  // namespace Zel
