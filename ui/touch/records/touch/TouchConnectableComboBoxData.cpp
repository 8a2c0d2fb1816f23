#include "ui/touch/records/touch/TouchConnectableComboBoxData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableComboBoxData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadTextStyleData(archive, "textStyle", textStyle);
    loadString(archive, "handleName", handleName);
}

}  // namespace Zel
