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
    archive.load("handleLineWidth", handleLineWidth);
    loadColour(archive, "handleLineColour", handleLineColour);
    loadColour(archive, "handleFillColour", handleFillColour);
    loadColour(archive, "handleTextColour", handleTextColour);
    archive.load("handleLineWidthOnPressed", handleLineWidthOnPressed);
    loadColour(archive, "handleLineColourOnPressed", handleLineColourOnPressed);
    loadColour(archive, "handleFillColourOnPressed", handleFillColourOnPressed);
    loadColour(archive, "handleTextColourOnPressed", handleTextColourOnPressed);
    loadColour(archive, "handleArrowLineColourOnPressed", handleArrowLineColourOnPressed);
    loadColour(archive, "handleArrowFillColourOnPressed", handleArrowFillColourOnPressed);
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
