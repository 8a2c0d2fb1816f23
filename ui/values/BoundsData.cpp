/*
 * Reads a control's placement and visibility from a page archive. Coordinates pass through
 * limitCoordinate, whether they come from parsed text or from a caller's numbers.
 */
#include "ui/values/BoundsData.h"

#include <algorithm>
#include <cmath>

#include "engine/util/Numbers.h"
#include "ui/values/JsonArchive.h"
#include "ui/values/PageLimits.h"

namespace Zel {

float limitCoordinate(double coordinate) {
    constexpr double limit = PageLimits::coordinate;
    // The finite test comes first because clamp would let NaN through. Clamping happens in double,
    // before the narrowing to float.
    return std::isfinite(coordinate) ? float(std::clamp(coordinate, -limit, limit)) : 0.0f;
}

juce::Rectangle<float> limitedRectangle(double x, double y, double width, double height) {
    return {limitCoordinate(x), limitCoordinate(y), limitCoordinate(width), limitCoordinate(height)};
}

juce::Rectangle<float> parseBoundsRectangle(const juce::String& text) {
    const juce::StringArray pieces = juce::StringArray::fromTokens(text.trimStart(), ",; \t\r\n", "");
    // An index past the last piece yields an empty string, so missing numbers become 0.
    const auto number = [&](int index) { return H3M::parseFloat(pieces[index].toRawUTF8()).value_or(0.0f); };
    return limitedRectangle(number(0), number(1), number(2), number(3));
}

void loadBoundsData(JsonArchive& archive, BoundsData& data) {
    const uint32_t version = loadVersion(archive, 2);
    loadEnumByName(archive, "acceptsHWFocus", data.acceptsHWFocus);
    loadEnumByName(archive, "showWhenDataModelInvalid", data.showWhenDataModelInvalid);
    loadEnumByName(archive, "whenVisible", data.whenVisible);
    loadEnumByName(archive, "boundsType", data.boundsType);
    // The type must be loaded by now, as it selects which field is read; the other keeps its
    // value.
    if (data.boundsType == BoundsData::BoundsType::Relative) {
        loadString(archive, "relativeBounds", data.relativeBounds);
    } else {
        juce::String text;
        loadString(archive, "bounds", text);
        data.bounds = parseBoundsRectangle(text);
    }
    // Versions 0 and 2 must have this list; for version 1 the handles stay as they were.
    if (version != 1)
        loadStringList(archive, "additionalInvalidatingHandles", data.additionalInvalidatingHandles);
}

}  // namespace Zel
