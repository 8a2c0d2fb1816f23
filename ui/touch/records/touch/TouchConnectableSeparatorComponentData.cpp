#include "ui/touch/records/touch/TouchConnectableSeparatorComponentData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableSeparatorComponentData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadColour(archive, "colour", colour);
    int32_t number = 0;
    archive.load("separatorType", number);
    separatorType = SeparatorType(number);
}

}  // namespace Zel
