#include "ui/touch/records/classic/ConnectablePlotterData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void ConnectablePlotterData::load(JsonArchive& archive) {
    const uint32_t version = loadVersion(archive, 2);
    if (version == 0) return;
    loadColour(archive, "backgroundColour", backgroundColour);
    loadColour(archive, "lineColourStart", lineColourStart);
    loadColour(archive, "lineColourEnd", lineColourEnd);
    archive.load("horizLineGradient", horizLineGradient);
    archive.load("lineWidth", lineWidth);
    loadColour(archive, "fillColourStart", fillColourStart);
    loadColour(archive, "fillColourEnd", fillColourEnd);
    archive.load("horizFillGradient", horizFillGradient);
    archive.load("fillZero", fillZero);
    loadString(archive, "dataHandle", dataHandle);
    archive.loadOptional([&] { archive.load("dataMin", dataMin); });
    archive.loadOptional([&] { archive.load("dataMax", dataMax); });
    if (version == 1) return;
    archive.loadOptional([&] { archive.load("drawLine", drawLine); });
    archive.loadOptional([&] { loadEnumByName(archive, "lineDirection", lineDirection); });
    archive.loadOptional([&] { archive.load("tightClip", tightClip); });
    archive.loadOptional([&] { archive.load("drawHistory", drawHistory); });
    archive.loadOptional([&] { loadEnumByName(archive, "historyDirection", historyDirection); });
    archive.loadOptional([&] { loadColour(archive, "historyColour1", historyColour1); });
    archive.loadOptional([&] { loadColour(archive, "historyColour2", historyColour2); });
    archive.loadOptional([&] { archive.load("historyTime", historyTime); });
    archive.loadOptional([&] { archive.load("historySkipFrames", historySkipFrames); });
}

}  // namespace Zel
