#include "ui/touch/records/TouchOverlayData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

namespace {

void loadOverlayAction(JsonArchive& archive, TouchOverlayData::Action& action) {
    requireVersion(archive, 1);
    loadEnumByName(archive, "onAction", action.onAction);
    action.loadDescription(archive);
}

}  // namespace

void TouchOverlayData::loadTouchOverlayData(JsonArchive& archive) {
    loadObjectList(archive, "actions", actions, loadOverlayAction);
}

}  // namespace Zel
