#include "ui/touch/records/envelope/EnvelopeCommonData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

EnvelopeCommonData::EnvelopeCommonData() {
    for (size_t row = 0; row < envelopeValues.size(); ++row)
        handleNames[row] = envelopeValues[row].defaultHandleName;
}

void EnvelopeCommonData::loadEnvelopeCommonData(JsonArchive& archive) {
    loadSettings(archive);
    for (size_t row = 0; row < envelopeValues.size(); ++row)
        if (envelopeValues[row].isPresent(envelopeType))
            loadString(archive, envelopeValues[row].key, handleNames[row]);
    if (TouchEnvelopeTypes::hasShapeHandles(envelopeType)) {
        archive.loadOptional([&] { archive.load("forceHideShapeHandles", forceHideShapeHandles); });
        archive.loadOptional([&] { archive.load("forceCurveShape", forceCurveShape); });
    }
}

void EnvelopeCommonData::loadSettings(JsonArchive& archive) {
    loadEnumByName(archive, "envelopeType", envelopeType);
    loadEnumByName(archive, "envelopeStyle", envelopeStyle);
    loadString(archive, "envelopeName", envelopeName);
    loadColour(archive, "backgroundColour", backgroundColour);
    loadColour(archive, "scaleColour", scaleColour);
    loadColour(archive, "lineColour", lineColour);
    loadColour(archive, "fillColour", fillColour);
    loadColour(archive, "highlightColour", highlightColour);
    archive.load("lineWidth", lineWidth);
    archive.load("handleWidth", handleWidth);
    archive.load("handleHeight", handleHeight);
    loadEnumByName(archive, "handleShape", handleShape);
    const auto loadLook = [&](HandleLook& look, const char* state) {
        const std::string suffix = state;
        archive.load(("handleLineWidth" + suffix).c_str(), look.lineWidth);
        loadColour(archive, ("handleLineColour" + suffix).c_str(), look.line);
        loadColour(archive, ("handleFillColour" + suffix).c_str(), look.fill);
        loadColour(archive, ("handleTextColour" + suffix).c_str(), look.text);
    };
    loadLook(normalHandle, "");
    loadLook(pressedHandle, "OnPressed");
    loadColour(archive, "handleArrowLineColourOnPressed", pressedHandle.arrowLine);
    loadColour(archive, "handleArrowFillColourOnPressed", pressedHandle.arrowFill);
}

std::vector<juce::String> EnvelopeCommonData::getHandleNames() const {
    std::vector<juce::String> names;
    for (size_t row = 0; row < envelopeValues.size(); ++row)
        if (envelopeValues[row].isPresent(envelopeType)) names.push_back(handleNames[row]);
    return names;
}

void TouchConnectableEnvelopeData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadEnvelopeCommonData(archive);
}

void TouchConnectableEnvelopeOverlayData::load(JsonArchive& archive) {
    requireVersion(archive, 1);
    loadTouchOverlayData(archive);
    loadEnvelopeCommonData(archive);
}

}  // namespace Zel
