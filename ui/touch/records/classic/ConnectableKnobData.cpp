#include "ui/touch/records/classic/ConnectableKnobData.h"

#include "ui/assets/PageAssets.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableKnobData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 3);
    if (version >= 2) loadEnumByName(archive, "sliderStyle", sliderStyle);
    if (version >= 3) archive.load("sensitivityScale", sensitivityScale);
    loadString(archive, "filmStrip", filmStrip);
    archive.load("numFrames", numFrames);
    archive.load("showsTooltip", showsTooltip);
    loadString(archive, "handleName", handleName);
}

void ConnectableKnobData::registerAssets(PageAssets& assets, const juce::File& folder) const {
    assets.addFilmStrip(numFrames, filmStrip, folder);
}

}  // namespace Zel
