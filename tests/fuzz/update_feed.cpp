// Whatever an update server sends, only a secure link is offered for download.
#include <cstdlib>

#include "editor/online/Links.h"
#include "editor/update/PluginWrapperUpdateChecker.h"
#include "editor/update/UpdateFeed.h"

using namespace Zel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const auto feed = UpdateFeed::parse(juce::String::createStringFromData(data, int(size)));
    if (!feed) return 0;
    const auto update = feed->findNewest("linux64", "1.2.0.8", OvekUpdateDelegateBase::isNewerVersion);
    if (update && !isSecureLink(update->url)) std::abort();
    return 0;
}
