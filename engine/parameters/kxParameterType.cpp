#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

ShortText kxParameterType::formatText(float x) const {
    ShortText text = formatValue(x);
    if (!text.empty()) text.append(" ").append(formatUnit(x));
    return text;
}

int32_t kxParameterType::toStep(float x) const {
    if (!(x > 0.0f)) return firstStep;  // NaN counts as 0
    if (x >= 1.0f) return firstStep + stepCount;
    return firstStep + int32_t(double(float(stepCount) * x) + 0.5);
}

float kxParameterType::fromStep(int32_t step) const {
    if (step <= firstStep) return 0.0f;
    if (step >= firstStep + stepCount) return 1.0f;
    return float(double(step - firstStep) / stepCount);
}

ShortText withoutSignOfZero(ShortText text) {
    const std::string_view all = text;
    if ((all.starts_with("-0") || all.starts_with("+0")) && all.find_first_of("123456789", 2) == all.npos)
        text.removePrefix(1);
    return text;
}

}  // namespace Zel::H3M
