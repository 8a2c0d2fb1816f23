#include "editor/analytics/UserIdentity.h"

#include <random>

#include "plugin/facade/SettingsStore.h"

namespace Zel::Analytics::PostHog {
namespace {
constexpr const char* opaqueIdKey = "AnalyticsSettings.PostHog.opaqueId";
constexpr const char* userIdKey = "AnalyticsSettings.PostHog.userId";
constexpr const char* userEmailKey = "AnalyticsSettings.PostHog.userEmail";
}  // namespace

// juce::Uuid seeds itself through a global that isn't safe on several threads.
juce::String makeIdentifier() {
    std::random_device random;
    uint8_t bytes[16];
    for (uint8_t& byte : bytes) byte = uint8_t(random());
    bytes[6] = (bytes[6] & 0x0f) | 0x40;  // the version
    bytes[8] = (bytes[8] & 0x3f) | 0x80;  // the variant
    return juce::Uuid(bytes).toDashedString();
}

UserIdentityStorage::UserIdentityStorage(juce::PropertiesFile& settings) : settings(settings) {
    const juce::ScopedLock lock(settings.getLock());  // instances that start together get the same id
    if (!reloadSettings(settings).containsKey(opaqueIdKey))
        storeSetting(settings, opaqueIdKey, makeIdentifier());
    opaqueId = settings.getValue(opaqueIdKey);
    if (opaqueId.isEmpty()) opaqueId = makeIdentifier();  // for this run only
    userId = settings.getValue(userIdKey);
    userEmail = settings.getValue(userEmailKey);
}

void UserIdentityStorage::save() {
    storeSetting(settings, opaqueIdKey, opaqueId);
    storeSetting(settings, userIdKey, userId);
    storeSetting(settings, userEmailKey, userEmail);
}

}  // namespace Zel::Analytics::PostHog
