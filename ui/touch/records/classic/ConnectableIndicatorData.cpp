#include "ui/touch/records/classic/ConnectableIndicatorData.h"

#include "ui/assets/PageAssets.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableIndicatorData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadString(archive, "onImage", onImage);
    loadString(archive, "offImage", offImage);
    archive.load("numIndicatorsInGroup", numIndicatorsInGroup);
    archive.load("indicatorId", indicatorId);
    loadString(archive, "handleName", handleName);
}

void ConnectableIndicatorData::registerAssets(PageAssets& assets, const juce::File& folder) const {
    assets.addImage(onImage, folder);
    assets.addImage(offImage, folder);
}

}  // namespace Zel
