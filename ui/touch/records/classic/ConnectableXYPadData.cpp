#include "ui/touch/records/classic/ConnectableXYPadData.h"

#include "ui/assets/PageAssets.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableXYPadData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadString(archive, "xPositionHandle", xPositionHandle);
    loadString(archive, "yPositionHandle", yPositionHandle);
    loadString(archive, "image", image);
}

void ConnectableXYPadData::registerAssets(PageAssets& assets, const juce::File& folder) const {
    assets.addImage(image, folder);
}

}  // namespace Zel
