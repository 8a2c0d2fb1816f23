#include "ui/touch/records/classic/ConnectableEditNumberSliderData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectableEditNumberSliderData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 2);
    loadTextStyleData(archive, "textStyle", textStyle);
    if (version >= 2) archive.load("editable", editable);
    loadString(archive, "handleName", handleName);
}

}  // namespace Zel
