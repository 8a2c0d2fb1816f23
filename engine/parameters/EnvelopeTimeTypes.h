#pragma once

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

// An exponential time whose two ends read "Transient" and "Inf".
class kxParameterTypeShapeDec : public kxParameterTypeExp {
public:
    kxParameterTypeShapeDec() : kxParameterTypeExp(0.001f, 4.0f, "s") {}
    ShortText formatValue(float x) const override;
    ShortText formatUnit(float x) const override;
    float parseText(std::string_view text, float current) const override;
};

// An exponential time that moves more slowly around the middle of the control.
class kxParameterTypeWarpedExp : public kxParameterTypeExp {
public:
    explicit kxParameterTypeWarpedExp(float min = 0.001f, float max = 100.0f, const char* unit = "s")
        : kxParameterTypeExp(min, max, unit) {}
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
};

}  // namespace Zel::H3M
