#include "editor/online/OnlineConfiguration.h"

#include <OnlineSettings.h>

namespace Zel {

const char* getReleaseChannelName(ReleaseChannel channel) {
    return channel == ReleaseChannel::Release ? "release"
           : channel == ReleaseChannel::Beta  ? "beta"
                                              : "alpha";
}

OnlineConfiguration OnlineConfiguration::ofThisBuild() {
    OnlineConfiguration configuration;
    configuration.updateUrl = KYT9_UPDATE_URL;
    configuration.analyticsUrl = KYT9_ANALYTICS_URL;
    configuration.analyticsKey = KYT9_ANALYTICS_KEY;
    configuration.userGuideUrl = KYT9_USER_GUIDE_URL;
    configuration.sku = KYT9_SKU;
    configuration.feedSalt = KYT9_FEED_SALT;
    for (const ReleaseChannel channel : {ReleaseChannel::Alpha, ReleaseChannel::Beta})
        if (juce::String(KYT9_CHANNEL) == getReleaseChannelName(channel)) configuration.channel = channel;
    return configuration;
}

}  // namespace Zel
