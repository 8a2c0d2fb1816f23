/*
 * Gathers what the analytics events tell about the product, its host and the computer. One
 * function fills the properties that go with each event, two others build the events a session
 * sends about software and platform. How the host is described depends on whether its path
 * contains the product's name, which is taken as the sign of the standalone application.
 */
#include "editor/analytics/SessionInformation.h"

namespace Zel {
namespace {

// The argument is a set of characters, not a pattern, so the square brackets are removed too:
// "A/B: Synth" becomes "AB Synth".
juce::String fileSafePluginName(const juce::PluginDescription& product) {
    return product.name.removeCharacters("[/?<>\\:*|]");
}

// Searches the full path, so a folder with the product's name matches as well as the file.
bool isHostNamedAfter(const juce::PluginDescription& product) {
    return Platform::hostApplication().getFullPathName().contains(fileSafePluginName(product));
}

// A host that JUCE recognises goes by JUCE's description. Otherwise it is the standalone
// application or, failing that, the name of the executable without its extension.
juce::String describeHost(const juce::PluginDescription& product) {
    const juce::PluginHostType host;
    if (host.type != juce::PluginHostType::UnknownHost) return host.getHostDescription();
    return isHostNamedAfter(product) ? "RQ58 Standalone"
                                     : Platform::hostApplication().getFileNameWithoutExtension();
}

juce::StringArray describeDisplays() {
    juce::StringArray entries;
    // The displays belong to the message thread. On another thread, or without a message manager,
    // the list stays empty.
    if (!juce::MessageManager::existsAndIsCurrentThread()) return entries;
    for (const auto& display : juce::Desktop::getInstance().getDisplays().displays)
        entries.add("size='" + display.totalArea.toString() + "' scale=" + juce::String(display.scale) +
                    " dpi=" + juce::String(display.dpi));
    return entries;
}

}  // namespace

// Linux goes by the plug-in format and the product's own version, the other systems by the host's
// path and version. The result is empty when this isn't the standalone application.
juce::String standaloneApplicationVersion(const juce::PluginDescription& product) {
#if JUCE_LINUX
    return product.pluginFormatName == "Standalone" ? product.version : juce::String();
#else
    return isHostNamedAfter(product) ? Platform::hostApplicationVersion() : juce::String();
#endif
}

namespace Analytics {

ApplicationInformation describeApplication(const juce::PluginDescription& product,
                                           const OnlineConfiguration& configuration) {
    // The library and namespace keep their defaults, and the device fields stay empty.
    ApplicationInformation information;
    information.apiKey = configuration.analyticsKey;
    information.application = product.name;
    information.version = VersionNumber::parse(product.version);
    information.sku = configuration.sku;
    information.platform = Platform::systemName();
    information.platformVersion = Platform::systemVersion();
    information.buildType = getReleaseChannelName(configuration.channel);
    return information;
}

Event makeSoftwareInfoEvent(const juce::PluginDescription& product, ReleaseChannel channel) {
    return {"session.software_info", makeProperties({
                                         {"host_name", describeHost(product)},
                                         {"host_version", Platform::hostApplicationVersion()},
                                         {"wrapper_type", product.pluginFormatName},
                                         {"bit_depth", "64"},
                                         {"app_version", product.version},
                                         {"app_type", getReleaseChannelName(channel)},
                                         {"plugin_type", "instrument"},
                                         {"manufacturer", product.manufacturerName},
                                     })};
}

Event makePlatformInfoEvent() {
    using juce::SystemStats;
    // When the end of the session sends this event from another thread, it reports 0 displays; the
    // other entries don't depend on the thread.
    const juce::StringArray displays = describeDisplays();
    return {"session.platform_info",
            makeProperties({
                {"os", Platform::systemName()},
                {"os_version", Platform::systemVersion()},
                {"os_nameversion", Platform::systemName() + " " + Platform::systemVersion()},
                {"cpu_arch", "Intel"},
                {"num_displays", juce::String(displays.size())},
                {"displays", displays.joinIntoString(", ")},
                {"language", Platform::displayLanguage()},
                {"timezone", juce::Time(0).getTimeZone()},
                {"logical_cpus", juce::String(SystemStats::getNumCpus())},
                {"physical_cpus", juce::String(SystemStats::getNumPhysicalCpus())},
                {"cpu_speed", juce::String(SystemStats::getCpuSpeedInMegahertz()) + " MHz"},
                {"cpu_vendor", SystemStats::getCpuVendor()},
                {"cpu_model", SystemStats::getCpuModel().trim()},
                {"total_memory", juce::String(SystemStats::getMemorySizeInMegabytes()) + " MB"},
            })};
}

}  // namespace Analytics
}  // namespace Zel
