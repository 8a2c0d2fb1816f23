#include "tests/support/PluginContent.h"
#include "ui/pages/PageDescription.h"

// Any text is refused, or gives a page whose tabs have been counted against the limits.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const PluginContent content;
    const juce::File folder(content.folder.path("content/Resources/Pages"));
    try {
        Zel::describePage(Zel::parsePageData({reinterpret_cast<const char*>(data), size}, folder), 1.0f);
    } catch (const std::exception&) {
    }
    return 0;
}
