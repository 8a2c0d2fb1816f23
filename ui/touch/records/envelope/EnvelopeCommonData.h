#pragma once

#include "ui/touch/records/TouchOverlayData.h"
#include "ui/touch/records/envelope/EnvelopeValues.h"

namespace Zel {

// What a page file says about an envelope, on the page or in an overlay. Sizes are in pixels.
struct EnvelopeCommonData {
    EnvelopeCommonData();

    void loadEnvelopeCommonData(JsonArchive& archive);
    // The names of the values that the type has, in the order of envelopeValues.
    std::vector<juce::String> getHandleNames() const;

    std::array<juce::String, envelopeValues.size()> handleNames;  // one for each row of envelopeValues

    TouchEnvelopeTypes::Type envelopeType = TouchEnvelopeTypes::Type::AD;
    TouchEnvelopeTypes::Style envelopeStyle = TouchEnvelopeTypes::Style::WithHeader;
    juce::String envelopeName;

    juce::Colour backgroundColour;
    juce::Colour scaleColour{0xFFFFFFFF};
    juce::Colour lineColour{0xFFFF0000};
    juce::Colour fillColour;
    juce::Colour highlightColour;
    int32_t lineWidth = 3;

    int32_t handleWidth = 15;
    int32_t handleHeight = 10;
    TouchEnvelopeTypes::HandleShape handleShape = TouchEnvelopeTypes::HandleShape::Circle;
    int32_t handleLineWidth = 3;
    juce::Colour handleLineColour{0xFFFFFFFF};
    juce::Colour handleFillColour{0xFFFFFFFF};
    juce::Colour handleTextColour{0xFF000000};

    int32_t handleLineWidthOnPressed = 3;
    juce::Colour handleLineColourOnPressed{0xFFFFFFFF};
    juce::Colour handleFillColourOnPressed{0xFFFFFFFF};
    juce::Colour handleTextColourOnPressed{0xFF000000};
    juce::Colour handleArrowLineColourOnPressed{0xFFFFFFFF};
    juce::Colour handleArrowFillColourOnPressed{0xFFFFFFFF};

    bool forceHideShapeHandles = false;
    float forceCurveShape = 0.5f;  // for segments without a shape value

private:
    void loadSettings(JsonArchive& archive);
};

struct TouchConnectableEnvelopeData final : ComponentDataBase, EnvelopeCommonData {
    static constexpr const char* typeName = "Envelope";

    TouchConnectableEnvelopeData() : ComponentDataBase("Envelope") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return EnvelopeCommonData::getHandleNames(); }
};

struct TouchConnectableEnvelopeOverlayData final : TouchOverlayData, EnvelopeCommonData {
    static constexpr const char* typeName = "EnvelopeOverlay";

    TouchConnectableEnvelopeOverlayData() : TouchOverlayData("EnvelopeOverlay") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return EnvelopeCommonData::getHandleNames(); }
};

}  // namespace Zel
