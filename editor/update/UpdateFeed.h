#pragma once

#include <optional>
#include <vector>

#include "editor/update/CheckForUpdates.h"

namespace Zel {

// The builds that an update server offers, read from an RSS 2.0 document with appcast attributes.
class UpdateFeed {
public:
    // Returns nothing unless the text is a whole feed. Items without a secure download link are left out.
    static std::optional<UpdateFeed> parse(const juce::String& text);

    // The newest build for the platform, if it is newer than the current one. Of equal versions the first
    // wins.
    std::optional<CheckForUpdates::UpdateInfo> findNewest(
        const juce::String& platform, const juce::String& currentVersion,
        CheckForUpdates::Delegate::VersionComparison isNewer) const;

private:
    struct Item {
        juce::String platform;
        CheckForUpdates::UpdateInfo info;
    };

    std::vector<Item> items;
};

}  // namespace Zel
