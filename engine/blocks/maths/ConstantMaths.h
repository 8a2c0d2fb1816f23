#pragma once

#include <cstddef>
#include <span>

// Functions for tables that are computed at compile time. Too slow for anything else.
namespace Zel::H3M::ConstantMaths {

inline constexpr double pi = 3.14159265358979323846;

constexpr double sine(double x) {
    while (x > pi) x -= 2.0 * pi;
    while (x < -pi) x += 2.0 * pi;
    double term = x, sum = x;
    for (int n = 2; n < 30; n += 2) sum += term *= -x * x / (n * (n + 1));
    return sum;
}

constexpr double powerOf2(double x) {
    double whole = 1.0;
    for (; x >= 1.0; x -= 1.0) whole *= 2.0;
    for (; x < 0.0; x += 1.0) whole *= 0.5;
    double term = 1.0, sum = 1.0;
    for (int n = 1; n < 20; ++n) sum += term *= x * 0.69314718055994530942 / n;
    return whole * sum;
}

struct Point {
    double x, y;
};

// Monotone cubic interpolation through points in rising order of x: it never overshoots.
constexpr double curveThrough(std::span<const Point> points, double x) {
    const auto slope = [&](size_t i) {  // of the line from point i to the next
        return (points[i + 1].y - points[i].y) / (points[i + 1].x - points[i].x);
    };
    const auto tangent = [&](size_t i) {
        if (i == 0) return slope(0);
        if (i + 1 == points.size()) return slope(i - 1);
        const double before = slope(i - 1), after = slope(i);
        if (before * after <= 0.0) return 0.0;
        const double widthBefore = points[i].x - points[i - 1].x, widthAfter = points[i + 1].x - points[i].x;
        return 3.0 * (widthBefore + widthAfter) /
               ((2.0 * widthAfter + widthBefore) / before + (widthAfter + 2.0 * widthBefore) / after);
    };
    size_t i = 0;
    while (i + 2 < points.size() && x > points[i + 1].x) ++i;
    const double width = points[i + 1].x - points[i].x;
    const double t = (x - points[i].x) / width, u = 1.0 - t;
    return u * u * ((1.0 + 2.0 * t) * points[i].y + t * width * tangent(i)) +
           t * t * ((1.0 + 2.0 * u) * points[i + 1].y - u * width * tangent(i + 1));
}

}  // namespace Zel::H3M::ConstantMaths
