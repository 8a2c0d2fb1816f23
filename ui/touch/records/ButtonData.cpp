#include "ui/touch/records/ButtonData.h"

#include "ui/assets/PageAssets.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

void ButtonData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 2);
    loadString(archive, "onImage", onImage);
    loadString(archive, "offImage", offImage);
    archive.load("numButtonsInGroup", numButtonsInGroup);
    archive.load("buttonId", buttonId);
    if (version >= 2) loadEnumByName(archive, "gestureBehaviour", gestureBehaviour);
    loadString(archive, "handleName", handleName);
}

void ButtonData::registerAssets(PageAssets& assets, const juce::File& folder) const {
    assets.addImage(onImage, folder);
    assets.addImage(offImage, folder);
}

}  // namespace Zel
