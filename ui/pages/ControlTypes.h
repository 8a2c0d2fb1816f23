#pragma once

#include "ui/touch/connectables/TouchConnectableFocusComponent.h"
#include "ui/touch/connectables/classic/ConnectableButton.h"
#include "ui/touch/connectables/classic/ConnectableComboBox.h"
#include "ui/touch/connectables/classic/ConnectableDecorator.h"
#include "ui/touch/connectables/classic/ConnectableEditNumberSlider.h"
#include "ui/touch/connectables/classic/ConnectableKnob.h"
#include "ui/touch/connectables/controls/TouchConnectableButton.h"
#include "ui/touch/connectables/controls/TouchConnectableComboBox.h"
#include "ui/touch/connectables/controls/TouchConnectableKnob.h"
#include "ui/touch/connectables/controls/TouchConnectableLabel.h"
#include "ui/touch/connectables/controls/TouchConnectableSeparatorComponent.h"
#include "ui/touch/connectables/controls/TouchConnectableSlider.h"
#include "ui/touch/connectables/displays/ConnectableHaloDisplay.h"
#include "ui/touch/connectables/displays/ConnectableImageComponent.h"
#include "ui/touch/connectables/displays/ConnectableIndicator.h"
#include "ui/touch/connectables/displays/ConnectableMeter.h"
#include "ui/touch/connectables/displays/ConnectablePath.h"
#include "ui/touch/connectables/displays/ConnectablePlotter.h"
#include "ui/touch/connectables/displays/ConnectableXYPad.h"
#include "ui/touch/connectables/overlays/TouchConnectableKnobOverlay.h"
#include "ui/touch/connectables/overlays/TouchConnectableMenuOverlay.h"
#include "ui/touch/connectables/overlays/TouchConnectableNumericOverlay.h"
#include "ui/touch/connectables/overlays/TouchConnectableTextEditorOverlay.h"
#include "ui/touch/envelope/TouchConnectableEnvelope.h"
#include "ui/touch/envelope/TouchConnectableEnvelopeOverlay.h"

namespace Zel {

template <class... Controls>
struct ControlList {};

// The controls that pages can name, one to a line. Each names its record as Data.
// clang-format off
using ControlTypes = ControlList<
    ConnectableButton,
    ConnectableComboBox,
    ConnectableDecorator,
    ConnectableEditNumberSlider,
    ConnectableHaloDisplay,
    ConnectableImageComponent,
    ConnectableIndicator,
    ConnectableKnob,
    ConnectableMeter,
    ConnectablePath,
    ConnectablePlotter,
    ConnectableXYPad,
    TouchConnectableButton,
    TouchConnectableComboBox,
    TouchConnectableEnvelope,
    TouchConnectableEnvelopeOverlay,
    TouchConnectableKnob,
    TouchConnectableKnobOverlay,
    TouchConnectableLabel,
    TouchConnectableMenuOverlay,
    TouchConnectableNumericOverlay,
    TouchConnectableSeparatorComponent,
    TouchConnectableSlider,
    TouchConnectableTextEditorOverlay,
    TouchConnectableFocusComponent>;
// clang-format on

}  // namespace Zel
