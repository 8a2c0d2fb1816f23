#pragma once

#include <atomic>
#include <cstdint>

namespace Zel::H3M {

// The outline of a sound that scrolls by, in columns from its lowest to its highest value. Each zoom shows
// twice as much of it as the one before.
class ScrollingOverview {
public:
    static constexpr int32_t zoomCount = 3;
    static constexpr int32_t maxWidth = 320;  // columns that can be read
    struct Column {
        int16_t lowest, highest;
    };

    void clear();  // audio
    // Adds a column to the nearest zoom. Returns how many zooms have a new one. Audio.
    int32_t add(float lowest, float highest);

    // The newest columns of a zoom, the latest last; the last `blank` ones are left
    // for what comes next. Message thread.
    void read(int32_t zoom, int32_t width, int32_t blank, Column* columns) const;

private:
    struct Zoom {
        std::atomic<uint32_t> count = 0;  // of all columns since the start
        std::atomic<Column> columns[512] = {};
    };
    Zoom zooms[zoomCount];
};

}  // namespace Zel::H3M
