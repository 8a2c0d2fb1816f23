#include "engine/effects/tools/Oscilloscope.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

namespace Zel::H3M {

bool Oscilloscope::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != 0 || !data || size != int32_t(sizeof(DrawRequest)) || length == 0) return false;
    DrawRequest request;
    std::memcpy(&request, data, sizeof request);
    if (request.columns < 0 || request.columns > maxColumns || !request.values) return false;
    draw(request);
    return true;
}

bool Oscilloscope::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    if (const auto newLength = int32_t(0.25f * sampleRate); newLength != length) {
        ring = std::make_unique<std::atomic<float>[]>(size_t(newLength));
        length = newLength;
    }
    for (int32_t i = 0; i < length; ++i) ring[i].store(0.0f, std::memory_order_relaxed);
    position = 0;
    previous = 0.0f;
    trigger.store(0, std::memory_order_relaxed);
    return true;
}

void Oscilloscope::render(float** in, float**, int32_t frames, int32_t*, int32_t offset) {
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float sum = in[0][i] + in[1][i];
        ring[position].store(previous + sum, std::memory_order_relaxed);
        // release: pairs with the acquire in draw
        if (previous * sum <= 0.0f && sum > 0.0f) trigger.store(position, std::memory_order_release);
        if (++position == length) position = 0;
        previous = sum;
    }
}

// Goes back from the trigger, and fills the columns from the last one to the first.
void Oscilloscope::draw(const DrawRequest& request) const {
    struct Column {
        float lowest = 10.0f, highest = -10.0f;
    };
    std::vector<Column> columns(size_t(request.columns));
    const float columnsPerValue = std::min(float(request.columns) / (0.02f * sampleRate), 1.0f);
    int32_t index = trigger.load(std::memory_order_acquire);
    float filled = 0.0f, peak = 0.0f;
    for (auto column = columns.rbegin(); column != columns.rend(); ++column) {
        for (; filled < 1.0f; filled += columnsPerValue) {
            const float value = ring[index].load(std::memory_order_relaxed);
            if (std::isfinite(value)) {
                column->lowest = std::min(column->lowest, value);
                column->highest = std::max(column->highest, value);
            }
            index = index > 0 ? index - 1 : length - 1;
        }
        filled -= 1.0f;
        peak = std::max({peak, std::fabs(column->lowest), column->highest});
    }
    const float scale = peak > 1.0f ? 32760.0f / peak : 34398.0f / (peak + 0.05f);
    int16_t* value = request.values;
    for (const Column& column : columns) {
        *value++ = int16_t(scale * column.lowest);
        *value++ = int16_t(scale * column.highest);
    }
}

}  // namespace Zel::H3M
