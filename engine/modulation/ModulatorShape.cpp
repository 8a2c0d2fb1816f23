/*
 * Checks stored shapes and finds the place and slope of a phase within them. fromData accepts the
 * data as a whole or falls back to the default shape, so the lookups can index points without
 * checks of their own.
 */
#include "engine/modulation/ModulatorShape.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/util/ByteOrder.h"

namespace Zel::H3M {

// The object itself serves as the stored format, so it must not contain padding.
static_assert(sizeof(ModulatorShape) == 8 + 8 * ModulatorShape::maximumPoints);

ModulatorShape ModulatorShape::fromData(const void* data, int32_t size) {
    ModulatorShape shape;
    if (!data || size < headerSize + 2 * int32_t(sizeof(Point))) return {};
    std::memcpy(static_cast<void*>(&shape), data, headerSize);
    // The point count has to pass before it is used for the size and the copy; four points need 40
    // bytes.
    if (shape.version != 1 || shape.pointCount < 2 || shape.pointCount > maximumPoints ||
        size < shape.getSize())
        return {};
    std::memcpy(shape.points, static_cast<const uint8_t*>(data) + headerSize,
                shape.pointCount * sizeof(Point));
    for (int32_t i = 0; i < shape.pointCount; ++i) {
        auto& [x, y] = shape.points[i];
        // Needed for the floats alone, as the header consists of single bytes.
        if (shape.bigEndian) {
            reverseBytes(&x, sizeof(x));
            reverseBytes(&y, sizeof(y));
        }
        y = std::clamp(y, -1.0f, 1.0f);
    }
    shape.bigEndian = 0;
    return shape.isPlayable() ? shape : ModulatorShape();
}

bool ModulatorShape::isPlayable() const {
    float previous = 0.0f;
    for (int32_t i = 0; i < pointCount; ++i) {
        const Point& point = points[i];
        // Written as a negation so that a NaN in x fails too. A NaN in y passes through the clamp
        // and is caught here.
        if (!(point.x >= previous && point.x <= 1.0f) || std::isnan(point.y)) return false;
        previous = point.x;
    }
    return loopStart < pointCount && loopEnd < pointCount;
}

// Stops at the last but one point, so segment + 1 stays valid. A phase exactly on a point belongs
// to the segment before it.
int32_t findSegment(const ModulatorShape& shape, float phase) {
    int32_t segment = 0;
    while (segment < shape.pointCount - 2 && phase > shape.points[segment + 1].x) ++segment;
    return segment;
}

float segmentSlope(const ModulatorShape& shape, int32_t segment) {
    const auto& [x0, y0] = shape.points[segment];
    const auto& [x1, y1] = shape.points[segment + 1];
    return x1 - x0 > 1e-6f ? (y1 - y0) / (x1 - x0) : 0.0f;
}

}  // namespace Zel::H3M
