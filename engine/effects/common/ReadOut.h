#pragma once

#include <atomic>
#include <cstdint>

namespace Zel::H3M {

// A number that an editor follows while the effect plays, such as the position of an LFO.
class ReadOut {
public:
    void set(float newValue) { value.store(newValue, std::memory_order_relaxed); }  // audio
    const float* read(int32_t* size) {                                              // message thread
        *size = sizeof answer;
        answer = value.load(std::memory_order_relaxed);
        return &answer;
    }

private:
    std::atomic<float> value = 0.0f;
    float answer = 0.0f;
};

}  // namespace Zel::H3M
