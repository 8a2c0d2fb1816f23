#include "ui/touch/records/touch/TouchConnectableMenuOverlayData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableMenuOverlayData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadTouchOverlayData(archive);
    archive.load("withNumbers", withNumbers);
    loadString(archive, "handleName", handleName);
}

}  // namespace Zel
