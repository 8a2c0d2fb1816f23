#include "ui/touch/records/CustomComponentData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void CustomComponentData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadString(archive, "handleName", handleName);
}

}  // namespace Zel
