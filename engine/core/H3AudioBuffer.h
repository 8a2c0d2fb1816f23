#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>

namespace Zel::H3M {

// An owned buffer of samples with padding after its end.
class H3AudioBuffer {
public:
    // Allocates when the total changes, and then always holds zeros. Never on the audio thread.
    void setSize(int32_t newSize, int32_t newExtra, bool clear) {
        const int32_t total = newSize + newExtra;
        if (total > 0 && total != size + extra) {
            data = std::make_unique<float[]>(total);
            size = newSize;
            extra = newExtra;
        } else if (clear) {
            std::fill_n(data.get(), size + extra, 0.0f);
        }
    }
    void release() {
        data.reset();
        size = extra = 0;
    }

    float* get() { return data.get(); }
    const float* get() const { return data.get(); }
    float& operator[](int32_t index) { return data[index]; }
    float operator[](int32_t index) const { return data[index]; }
    int32_t getSize() const { return size; }

private:
    std::unique_ptr<float[]> data;
    int32_t size = 0;
    int32_t extra = 0;
};

}  // namespace Zel::H3M
