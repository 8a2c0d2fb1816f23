/*
 * Shows a delay time in milliseconds or seconds and turns typed text back into a knob position.
 */
#include "engine/effects/common/kxParameterTypeDelayTime.h"

#include "engine/util/Numbers.h"

namespace Zel::H3M {

ShortText kxParameterTypeDelayTime::formatValue(float x) const {
    return isInSeconds(x) ? formatFixed(toPlain(x) * 0.001f, 2) : formatFixed(toPlain(x), 1);
}

ShortText kxParameterTypeDelayTime::formatUnit(float x) const {
    return isInSeconds(x) ? "s" : "ms";
}

float kxParameterTypeDelayTime::parseText(std::string_view text, float current) const {
    const auto seconds = parseSeconds(text);
    if (!seconds) return current;
    const bool hasUnit = text.find('s') != text.npos;
    const float milliseconds = *seconds * 1000.0f;
    // With a maximum of 4000, a bare "3" becomes 3000 ms, but "300" would be 300000 ms and is
    // taken as 300 ms.
    return toNormalised(clampPlain(milliseconds > max && !hasUnit ? *seconds : milliseconds));
}

}  // namespace Zel::H3M
