#include "ui/touch/records/touch/TouchConnectableKnobOverlayData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableKnobOverlayData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 2);
    loadTouchOverlayData(archive);
    if (version >= 2) {
        loadEnumByName(archive, "overlayType", overlayType);
        loadEnumByName(archive, "scaleType", scaleType);
        const bool isFader = overlayType >= OverlayType::FaderCapGeneric;
        if (!isFader) {
            loadEnumByName(archive, "polarityType", polarityType);
            archive.load("showMinusSign", showMinusSign);
        }
    }
    loadString(archive, "handleName", handleName);
}

}  // namespace Zel
