#include "ui/touch/records/touch/TouchConnectableFocusComponentData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableFocusComponentData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadColour(archive, "backgroundColour", backgroundColour);
    loadColour(archive, "outlineColour", outlineColour);
    archive.load("backgroundInset", backgroundInset);
    archive.load("outlineThickness", outlineThickness);
}

}  // namespace Zel
