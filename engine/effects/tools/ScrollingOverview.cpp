#include "engine/effects/tools/ScrollingOverview.h"

#include <algorithm>
#include <iterator>

namespace Zel::H3M {

namespace {

// Lifts quiet sound so that it can be seen.
int16_t heightOf(float magnitude) {
    float height = std::clamp(magnitude, 0.0f, 1.0f);
    for (int i = 0; i < 3; ++i) height *= 2.0f - height;
    return int16_t(32767.0f * height);
}

}  // namespace

void ScrollingOverview::clear() {
    for (Zoom& zoom : zooms) zoom.count.store(0, std::memory_order_relaxed);
}

int32_t ScrollingOverview::add(float lowest, float highest) {
    Column column{int16_t(-heightOf(-lowest)), heightOf(highest)};
    for (int32_t changed = 1; changed <= zoomCount; ++changed) {
        Zoom& zoom = zooms[changed - 1];
        const uint32_t count = zoom.count.load(std::memory_order_relaxed);
        zoom.columns[count % std::size(zoom.columns)].store(column, std::memory_order_relaxed);
        zoom.count.store(count + 1, std::memory_order_release);  // pairs with the acquire in read
        if (count % 2 == 0) return changed;
        // The next zoom gets one for each two of this one.
        const Column first =
            zoom.columns[(count - 1) % std::size(zoom.columns)].load(std::memory_order_relaxed);
        column = {std::min(first.lowest, column.lowest), std::max(first.highest, column.highest)};
    }
    return zoomCount;
}

void ScrollingOverview::read(int32_t zoom, int32_t width, int32_t blank, Column* columns) const {
    const Zoom& source = zooms[zoom];
    const int64_t count = source.count.load(std::memory_order_acquire);
    for (int64_t column = 0; column < width; ++column) {
        const int64_t index = count + blank - width + column;
        const bool exists = index >= 0 && index < count;
        columns[column] =
            exists ? source.columns[size_t(index) % std::size(source.columns)].load(std::memory_order_relaxed)
                   : Column{};
    }
}

}  // namespace Zel::H3M
