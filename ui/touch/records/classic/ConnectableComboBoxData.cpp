#include "ui/touch/records/classic/ConnectableComboBoxData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableComboBoxData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadTextStyleData(archive, "textStyle", textStyle);
    loadEnumByName(archive, "style", style);
    loadColour(archive, "backgroundColour", backgroundColour);
    archive.load("gap", gap);
    loadString(archive, "handleName", handleName);
}

}  // namespace Zel
