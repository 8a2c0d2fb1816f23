#pragma once

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

class H3Patch;

// Shows what a smart knob does: the text of the parameter that it is assigned to. Message thread.
class kxParameterTypeMacroKnobDisplay final : public kxParameterTypeFloat {
public:
    kxParameterTypeMacroKnobDisplay(const H3Patch& patch, int32_t knob)
        : kxParameterTypeFloat(0.0f, 1.0f), patch(patch), knob(knob) {}

    ShortText formatValue(float x) const override;
    ShortText formatText(float x) const override { return formatValue(x); }

private:
    const H3Patch& patch;
    const int32_t knob;  // from 0
};

}  // namespace Zel::H3M
