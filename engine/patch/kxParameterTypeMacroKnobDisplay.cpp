#include "engine/patch/kxParameterTypeMacroKnobDisplay.h"

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

ShortText kxParameterTypeMacroKnobDisplay::formatValue(float) const {
    const H3Assignment* assignment = patch.getKnobTarget(knob);
    if (!assignment) return "";
    const H3PartSlot& target = *assignment->target;
    const int32_t index = assignment->destination;
    if (isPartSwitch(index)) {
        if (target.getBase(index) < 0.5f) return "On";
        return index == PartSwitch::mute ? "Mute" : "Solo";
    }
    const kxParameterInfo* info = target.dsp->getParameterInfo(index);
    const float value = target.dsp->getParameter(index);
    if (info && info->type) return info->type->formatText(value);
    return value < 0.5f ? "On" : "Solo";
}

}  // namespace Zel::H3M
