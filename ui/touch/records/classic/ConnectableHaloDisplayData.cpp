#include "ui/touch/records/classic/ConnectableHaloDisplayData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableHaloDisplayData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    archive.load("lineWidth", lineWidth);
    loadColour(archive, "lineColour", lineColour);
    loadColour(archive, "clipColour", clipColour);
    loadEnumByName(archive, "style", style);
    loadString(archive, "handleName", handleName);
    if (style == DisplayStyle::Circular) {
        archive.load("arcMin", arcMin);
        archive.load("arcMax", arcMax);
    }
}

}  // namespace Zel
