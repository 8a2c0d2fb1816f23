#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/TestPictures.h"
#include "ui/pages/PageDescription.h"
#include "ui/pages/files/LegacyPageFile.h"

// Any text is refused, or converted into a page. The one picture that it can name is "a.png".
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const TemporaryFolder files;
    static const juce::File picture(files.write("a.png", encodedImage(greyFilmStrip(2, 2, 2))));
    const std::string_view xml(reinterpret_cast<const char*>(data), size);
    try {
        Zel::describePage(Zel::parseLegacyPage(xml, picture.getParentDirectory()), 1.0f);
    } catch (const std::exception&) {
    }
    return 0;
}
