#pragma once

#include <variant>

#include "ui/touch/records/ButtonData.h"
#include "ui/touch/records/CustomComponentData.h"
#include "ui/touch/records/classic/ConnectableComboBoxData.h"
#include "ui/touch/records/classic/ConnectableDecoratorData.h"
#include "ui/touch/records/classic/ConnectableEditNumberSliderData.h"
#include "ui/touch/records/classic/ConnectableHaloDisplayData.h"
#include "ui/touch/records/classic/ConnectableImageComponentData.h"
#include "ui/touch/records/classic/ConnectableIndicatorData.h"
#include "ui/touch/records/classic/ConnectableKnobData.h"
#include "ui/touch/records/classic/ConnectableMeterData.h"
#include "ui/touch/records/classic/ConnectablePathData.h"
#include "ui/touch/records/classic/ConnectablePlotterData.h"
#include "ui/touch/records/classic/ConnectableXYPadData.h"
#include "ui/touch/records/envelope/EnvelopeCommonData.h"
#include "ui/touch/records/touch/TouchConnectableComboBoxData.h"
#include "ui/touch/records/touch/TouchConnectableFocusComponentData.h"
#include "ui/touch/records/touch/TouchConnectableKnobData.h"
#include "ui/touch/records/touch/TouchConnectableKnobOverlayData.h"
#include "ui/touch/records/touch/TouchConnectableLabelData.h"
#include "ui/touch/records/touch/TouchConnectableMenuOverlayData.h"
#include "ui/touch/records/touch/TouchConnectableNumericOverlayData.h"
#include "ui/touch/records/touch/TouchConnectableSeparatorComponentData.h"
#include "ui/touch/records/touch/TouchConnectableSliderData.h"
#include "ui/touch/records/touch/TouchConnectableTextEditorOverlayData.h"

namespace Zel {

// The record of any control. The custom component stays last: it takes every type name that no other has.
using ComponentDataVariant = std::variant<
    ConnectableButtonData, ConnectableComboBoxData, ConnectableDecoratorData, ConnectableEditNumberSliderData,
    ConnectableHaloDisplayData, ConnectableImageComponentData, ConnectableIndicatorData, ConnectableKnobData,
    ConnectableMeterData, ConnectablePathData, ConnectablePlotterData, ConnectableXYPadData,
    TouchConnectableButtonData, TouchConnectableComboBoxData, TouchConnectableEnvelopeData,
    TouchConnectableEnvelopeOverlayData, TouchConnectableFocusComponentData, TouchConnectableKnobData,
    TouchConnectableKnobOverlayData, TouchConnectableLabelData, TouchConnectableMenuOverlayData,
    TouchConnectableNumericOverlayData, TouchConnectableSeparatorComponentData, TouchConnectableSliderData,
    TouchConnectableTextEditorOverlayData, CustomComponentData>;

// Reads the member "data" into the record that the type name selects. If that throws, the variant is
// unchanged.
void loadComponentData(JsonArchive& archive, const juce::String& name, const juce::String& typeName,
                       ComponentDataVariant& data);

const ComponentDataBase& recordOf(const ComponentDataVariant& data);

}  // namespace Zel
