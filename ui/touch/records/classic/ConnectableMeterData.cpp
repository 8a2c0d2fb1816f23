#include "ui/touch/records/classic/ConnectableMeterData.h"

#include "ui/assets/PageAssets.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableMeterData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 3);
    loadEnumByName(archive, "direction", direction);
    if (version == 1) return loadVersion1(archive);
    archive.load("invert", invert);
    loadString(archive, "inactiveImage", inactiveImage);
    loadString(archive, "peakImage", peakImage);
    loadString(archive, "rmsImage", rmsImage);
    loadString(archive, "peakHandle", peakHandle);
    loadString(archive, "rmsHandle", rmsHandle);
    loadString(archive, "peakHoldHandle", peakHoldHandle);
    if (version != 2) {
        archive.load("peakHoldSize", peakHoldSize);
        loadColour(archive, "peakHoldColour", peakHoldColour);
    }
}

// The first version has one bar and one handle.
void ConnectableMeterData::loadVersion1(JsonArchive& archive) {
    loadString(archive, "inactive", inactiveImage);
    loadString(archive, "active", peakImage);
    loadString(archive, "handleName", peakHandle);
    invert = direction == Direction::Down || direction == Direction::Right;
    rmsHandle = "Invalid";
    peakHoldHandle = "Hold/" + peakHandle;
}

void ConnectableMeterData::registerAssets(PageAssets& assets, const juce::File& folder) const {
    assets.addImage(inactiveImage, folder);
    assets.addImage(peakImage, folder);
    assets.addImage(rmsImage, folder);
}

}  // namespace Zel
