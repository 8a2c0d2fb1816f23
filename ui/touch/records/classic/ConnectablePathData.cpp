#include "ui/touch/records/classic/ConnectablePathData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectablePathData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadString(archive, "handleName", handleName);
    archive.load("path", path);  // as long as it likes
    archive.load("drawPath", drawPath);
    loadColour(archive, "colour", colour);
    archive.load("opacity", opacity);
}

}  // namespace Zel
