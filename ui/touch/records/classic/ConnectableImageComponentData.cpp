#include "ui/touch/records/classic/ConnectableImageComponentData.h"

#include "ui/assets/PageAssets.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableImageComponentData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 2);
    if (version != 1) loadEnumByName(archive, "imageType", imageType);
    loadColour(archive, "colour", colour);
    loadString(archive, "image", image);
    if (imageType == ImageType::FilmStrip) {
        archive.load("numFrames", numFrames);
        loadString(archive, "handleName", handleName);
        archive.loadOptional([&] { archive.load("animated", animated); });
    }
}

void ConnectableImageComponentData::registerAssets(PageAssets& assets, const juce::File& folder) const {
    assets.addFilmStrip(imageType == ImageType::FilmStrip ? int(numFrames) : 1, image, folder);
}

}  // namespace Zel
