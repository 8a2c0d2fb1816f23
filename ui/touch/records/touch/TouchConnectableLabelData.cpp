#include "ui/touch/records/touch/TouchConnectableLabelData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void TouchConnectableLabelData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadTextStyleData(archive, "textStyle", textStyle);
    loadEnumByName(archive, "type", type);
    loadString(archive, "handleName", handleName);
    if (type == LabelType::Text) archive.load("text", text);  // its length counts as memory
}

}  // namespace Zel
