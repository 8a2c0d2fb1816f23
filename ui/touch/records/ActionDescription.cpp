#include "ui/touch/records/ActionDescription.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void ActionDescription::loadDescription(JsonArchive& archive) {
    loadString(archive, "handler", handler);
    loadString(archive, "handleName", handleName);
    loadString(archive, "additionalData", additionalData);
}

}  // namespace Zel
