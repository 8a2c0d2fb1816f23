#include "ui/touch/records/touch/TouchConnectableSliderData.h"

#include "ui/assets/PageAssets.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableSliderData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 4);
    if (version >= 2) loadEnumByName(archive, "sliderType", sliderType);
    if (sliderType != SliderType::GenericLegacy) loadEnumByName(archive, "direction", direction);
    if (sliderType == SliderType::ColourBar) {
        loadColour(archive, "backgroundColour", backgroundColour);
        loadColour(archive, "outlineColour", outlineColour);
        loadColour(archive, "valueColour", valueColour);
        archive.load("isBipolar", isBipolar);
    } else if (sliderType == SliderType::TrackAndThumb) {
        loadString(archive, "thumbImage", thumbImage);
        if (version >= 3) {
            archive.load("thumbTrackVisible", thumbTrackVisible);
            loadString(archive, "revealedImage", revealedImage);
        }
        if (version == 4) loadEnumByName(archive, "revealType", revealType);
    }
    loadString(archive, "handleName", handleName);
}

void TouchConnectableSliderData::registerAssets(PageAssets& assets, const juce::File& folder) const {
    if (sliderType != SliderType::TrackAndThumb) return;
    assets.addImage(thumbImage, folder);
    assets.addImage(revealedImage, folder);
}

}  // namespace Zel
