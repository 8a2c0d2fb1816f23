/*
 * Builds the JSON body for one analytics event. The product's fixed properties come first, then
 * the event's own are laid over them, and the result is wrapped with the key, the user's id and
 * the event name. It keeps no state.
 */
#include "editor/analytics/EventDocument.h"

#include <nlohmann/json.hpp>

namespace Zel::Analytics {

juce::String buildAnalyticsEvent(const ApplicationInformation& information, const juce::String& distinctId,
                                 const juce::String& sessionId, const Event& event, int32_t elapsedMs) {
    nlohmann::json properties = {
        {"$lib", information.lib.toStdString()},
        {"namespace", information.nameSpace.toStdString()},
        {"application", information.application.toStdString()},
        {"application_version", information.version.toString().toStdString()},
        {"application_sku", information.sku.toStdString()},
        {"platform", information.platform.toStdString()},
        {"platform_version", information.platformVersion.toStdString()},
        {"device", information.device.toStdString()},
        {"device_code", information.deviceCode.toStdString()},
        {"build_type", information.buildType.toStdString()},
        {"$session_id", sessionId.toStdString()},
        {"msecs_since_last_event", elapsedMs},
    };
    // Runs after the fixed properties are in place, so an event property of the same name wins: an
    // event's own "platform" would replace the product's. Event values go out as JSON strings,
    // whereas the elapsed time is a number.
    for (const juce::String& key : event.properties.getAllKeys())
        properties[key.toStdString()] = event.properties[key].toStdString();

    const nlohmann::json document = {
        {"api_key", information.apiKey.toStdString()},
        {"distinct_id", distinctId.toStdString()},
        {"event", event.name.toStdString()},
        {"properties", properties},
    };
    // File names, such as the host's, needn't be valid UTF-8.
    return document.dump(4, ' ', false, nlohmann::json::error_handler_t::replace);
}

}  // namespace Zel::Analytics
