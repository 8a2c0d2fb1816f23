#include "ui/touch/records/touch/TouchConnectableNumericOverlayData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableNumericOverlayData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadTouchOverlayData(archive);
    loadString(archive, "handleName", handleName);
}

}  // namespace Zel
