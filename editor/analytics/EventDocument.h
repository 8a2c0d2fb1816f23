#pragma once

#include "editor/analytics/Session.h"
#include "editor/online/VersionNumber.h"

namespace Zel::Analytics {

// What every event says about the product.
struct ApplicationInformation {
    juce::String apiKey;
    juce::String lib = "desktop";
    juce::String nameSpace = "plugins";
    juce::String application;
    VersionNumber version;
    juce::String sku;
    juce::String platform;
    juce::String platformVersion;
    juce::String device;
    juce::String deviceCode;
    juce::String buildType;
};

// The JSON text that is posted for one event.
juce::String buildAnalyticsEvent(const ApplicationInformation& information, const juce::String& distinctId,
                                 const juce::String& sessionId, const Event& event, int32_t elapsedMs);

}  // namespace Zel::Analytics
