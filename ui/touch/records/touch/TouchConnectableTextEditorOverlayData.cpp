#include "ui/touch/records/touch/TouchConnectableTextEditorOverlayData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableTextEditorOverlayData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadTouchOverlayData(archive);
    loadString(archive, "handleName", handleName);
}

}  // namespace Zel
