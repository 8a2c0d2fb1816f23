/*
 * Keeps the process-wide list of sessions and the current one, both under one mutex. Sessions
 * enter the list when constructed and leave it when destroyed, and a change of the user's choice
 * is applied to all of them.
 */
#include "editor/analytics/Session.h"

#include <mutex>
#include <vector>

#include "plugin/facade/SettingsStore.h"

namespace Zel::Analytics {
namespace {

constexpr const char* enabledKey = "AnalyticsSettings.enabled";

// Recursive, so that code called under the lock may come back here on the same thread.
std::recursive_mutex sessionsMutex;  // guards the two below
std::vector<Session*> allSessions;
Session* currentSession = nullptr;

}  // namespace

juce::StringPairArray makeProperties(std::initializer_list<std::pair<const char*, juce::String>> pairs) {
    juce::StringPairArray properties;
    for (const auto& [key, value] : pairs) properties.set(key, value);
    return properties;
}

// The variable is read once per session, and no value but "yes" counts.
Session::Session() : doNotTrack(juce::SystemStats::getEnvironmentVariable("KYT9_DO_NOT_TRACK", {}) == "yes") {
    const std::lock_guard lock(sessionsMutex);
    allSessions.push_back(this);
}

Session::~Session() {
    const std::lock_guard lock(sessionsMutex);
    std::erase(allSessions, this);
}

void Session::readEnabledSetting(juce::PropertiesFile& settings) {
    const std::lock_guard lock(sessionsMutex);
    // Without a stored choice, reporting is on.
    const bool isEnabled = reloadSettings(settings).getBoolValue(enabledKey, true);
    for (Session* session : allSessions) session->enabled.set(isEnabled);
}

void Session::writeEnabledSetting(juce::PropertiesFile& settings) {
    changeEnabledSetting(settings, enabled.get());
}

void Session::changeEnabledSetting(juce::PropertiesFile& settings, bool isEnabled) {
    const std::lock_guard lock(sessionsMutex);
    for (Session* session : allSessions) session->enabled.set(isEnabled);
    storeSetting(settings, enabledKey, isEnabled);
}

void Session::setCurrent(Session* session) {
    const std::lock_guard lock(sessionsMutex);
    currentSession = session;
}

void trackEvent(const juce::String& category, const juce::String& action,
                const juce::StringPairArray& properties) {
    const juce::String name = category + "." + action;
    // An empty part leaves a dot at one end, as in "menu.", and such an event is dropped.
    if (name.startsWithChar('.') || name.endsWithChar('.')) return;
    // Held during track, so that setCurrent, and with it the end of the session, waits for the
    // call.
    const std::lock_guard lock(sessionsMutex);
    if (currentSession) currentSession->track({name, properties});
}

}  // namespace Zel::Analytics
