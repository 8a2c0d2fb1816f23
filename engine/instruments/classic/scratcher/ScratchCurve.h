#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zel::H3M {

// A value over musical time, in straight or parabolic segments: the position of a record, or its level.
struct ScratchCurve {
    static constexpr size_t maxPoints = 10000;

    struct Point {
        double x = 0.0;  // beats, ascending
        float y = 0.0f;
        float bend = 0.0f;  // of the segment that ends here, whose middle bulges by a quarter of it
    };

    // The text holds the number of points, then x, y and bend of each, separated by commas or line feeds.
    // Missing, unreadable and non-finite values count as 0. Empty when the number is not 1 to maxPoints.
    static std::optional<ScratchCurve> fromText(std::string_view text);
    std::string toText() const;

    // Empty from the last point on. The cursor starts at 0 and follows a rising x. Audio thread.
    std::optional<float> valueAt(double x, size_t& cursor) const {
        while (cursor + 2 < points.size() && x > points[cursor + 1].x) ++cursor;
        if (cursor + 1 >= points.size()) return {};
        const Point &from = points[cursor], &to = points[cursor + 1];
        if (!(x < to.x && from.x < to.x)) return {};
        const float t = float(x - from.x) / float(to.x - from.x);
        return from.y + t * (to.y - from.y) + t * (1.0f - t) * to.bend;
    }

    std::vector<Point> points;
};

}  // namespace Zel::H3M
