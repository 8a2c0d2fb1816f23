#include "engine/effects/dynamics/kxParameterTypeRatio.h"

#include "engine/util/Numbers.h"

namespace Zel::H3M {

ShortText kxParameterTypeRatio::formatValue(float x) const {
    return formatNumber(x > 0.906f ? highFormat : format, 1.0 / (1.0 - 0.99 * double(x)));
}

float kxParameterTypeRatio::parseText(std::string_view text, float current) const {
    constexpr std::string_view expansion = "1:";
    if (std::string_view(format).starts_with(expansion) && text.starts_with(expansion)) text.remove_prefix(2);
    const auto ratio = parseFloat(text);
    if (!ratio) return current;
    if (*ratio < 1.0f) return 0.0f;
    return *ratio > 100.0f ? 1.0f : (1.0f - 1.0f / *ratio) / 0.99f;
}

}  // namespace Zel::H3M
