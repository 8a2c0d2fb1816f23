#include "ui/touch/records/classic/ConnectableDecoratorData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableDecoratorData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 2);
    loadEnumByName(archive, "type", type);
    loadColour(archive, "foregroundColour", foregroundColour);
    loadColour(archive, "backgroundColour", backgroundColour);
    if (version >= 2) loadString(archive, "handleName", handleName);
}

}  // namespace Zel
