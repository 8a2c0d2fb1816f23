/*
 * Parses the feed's XML into a list of builds and picks the best one for a platform. parse()
 * rejects unsuitable text before it reaches the XML parser, then keeps the items that have an
 * enclosure with a secure link. findNewest() works on that list and leaves the comparison of
 * versions to the function it is given.
 */
#include "editor/update/UpdateFeed.h"

#include "editor/online/Links.h"
#include "plugin/facade/GuardedXml.h"

namespace Zel {
namespace {

// An absent child element or attribute gives an empty string, so an incomplete item is still read.
CheckForUpdates::UpdateInfo readFeedItem(const juce::XmlElement& item, const juce::XmlElement& enclosure) {
    CheckForUpdates::UpdateInfo info;
    info.title = item.getChildElementAllSubText("title", {}).trim();
    info.releaseNotesLink = item.getChildElementAllSubText("sparkle:releaseNotesLink", {}).trim();
    info.pubDate = item.getChildElementAllSubText("pubDate", {}).trim();
    info.url = enclosure.getStringAttribute("url");
    info.version = enclosure.getStringAttribute("sparkle:version");
    info.shortVersion = enclosure.getStringAttribute("sparkle:shortVersionString");
    // Makes sure there is something to show when the feed gives just the one version.
    if (info.shortVersion.isEmpty()) info.shortVersion = info.version;
    return info;
}

}  // namespace

std::optional<UpdateFeed> UpdateFeed::parse(const juce::String& text) {
    // A document type can declare entities that name local files or expand without end.
    if (text.containsIgnoreCase("<!DOCTYPE")) return std::nullopt;
    // JUCE's parser accepts a document that was cut inside a closing tag.
    if (!text.containsIgnoreCase("</rss")) return std::nullopt;
    const std::unique_ptr<juce::XmlElement> root = parseGuardedXml(text.toRawUTF8());
    // A null root, from text that can't be parsed, ends up as a null channel just like a wrong
    // root element.
    const juce::XmlElement* const channel =
        root && root->hasTagName("rss") ? root->getChildByName("channel") : nullptr;
    if (!channel) return std::nullopt;

    UpdateFeed feed;
    for (const juce::XmlElement* item : channel->getChildWithTagNameIterator("item")) {
        const juce::XmlElement* const enclosure = item->getChildByName("enclosure");
        if (enclosure && isSecureLink(enclosure->getStringAttribute("url")))
            feed.items.push_back(
                {enclosure->getStringAttribute("drex:platform"), readFeedItem(*item, *enclosure)});
    }
    // A channel without usable items is still a valid feed, which leads to "no update" and not to
    // an error.
    return feed;
}

std::optional<CheckForUpdates::UpdateInfo> UpdateFeed::findNewest(
    const juce::String& platform, const juce::String& currentVersion,
    CheckForUpdates::Delegate::VersionComparison isNewer) const {
    // Holds the best so far, and the current version is the bar until there is one. From 1.0 with
    // items 1.2, 1.1 and 1.3, it becomes 1.2, skips 1.1 and ends as 1.3. The order of the feed
    // doesn't matter, except between equal versions.
    std::optional<CheckForUpdates::UpdateInfo> newest;
    for (const Item& item : items)
        if (item.platform == platform &&
            isNewer(newest ? newest->version : currentVersion, item.info.version))
            newest = item.info;
    return newest;
}

}  // namespace Zel
