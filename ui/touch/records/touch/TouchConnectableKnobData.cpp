#include "ui/touch/records/touch/TouchConnectableKnobData.h"

#include "ui/assets/PageAssets.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableKnobData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 4);
    loadEnumByName(archive, "knobType", knobType);
    if (knobType == KnobType::FilmStrip) {
        loadString(archive, "filmStrip", filmStrip);
        archive.load("numFrames", numFrames);
        if (version >= 2) archive.load("invert", invert);
    } else if (knobType == KnobType::ValueSlider) {
        loadTextStyleData(archive, "textStyle", textStyle);
    } else if (knobType == KnobType::RotatingImage) {
        loadString(archive, "foregroundImage", foregroundImage);
        loadString(archive, "backgroundImage", backgroundImage);
        archive.load("imageScale", imageScale);
    }
    if (version == 4 || (version == 3 && knobType == KnobType::FilmStrip))
        loadEnumByName(archive, "dragOrientation", dragOrientation);
    loadString(archive, "handleName", handleName);
}

void TouchConnectableKnobData::registerAssets(PageAssets& assets, const juce::File& folder) const {
    if (knobType == KnobType::FilmStrip) {
        assets.addFilmStrip(numFrames, filmStrip, folder);
    } else if (knobType == KnobType::RotatingImage) {
        assets.addImage(backgroundImage, folder);
        assets.addImage(foregroundImage, folder);
    }
}

}  // namespace Zel
