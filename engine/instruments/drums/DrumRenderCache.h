#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

namespace Zel::H3M {

// The recording of one hit, so that an equal one costs next to nothing. It holds the sum of the modules
// before the voice's gain, in 16 bits. Audio, but for prepare.
class DrumRenderCache {
public:
    void prepare(float sampleRate) {
        frames.resize(size_t(10.0f * sampleRate));
        cacheValid = false;
    }

    bool isPlayable() const { return cacheValid && !cacheDirty && recordLength > 0; }
    bool isDirty() const { return cacheDirty; }
    void setDirty(bool soundHasChanged) { cacheDirty = soundHasChanged; }
    int32_t getLength() const { return recordLength; }

    void beginRecording() {
        recordLength = 0;
        cacheDirty = cacheValid = clipped = false;
    }
    bool hasRoomFor(int32_t count) const { return size_t(recordLength + count) < frames.size(); }
    void append(const float* left, const float* right, int32_t count) {
        for (int32_t i = 0; i < count; ++i)
            clipped |= !(std::abs(left[i]) < largest && std::abs(right[i]) < largest);
        for (int32_t i = 0; i < count && !clipped; ++i)
            frames[size_t(recordLength + i)] = {int16_t(left[i] * steps), int16_t(right[i] * steps)};
        recordLength += count;
    }
    // The hit has run to its end. A recording that is broken off, or too loud to be stored, is never played.
    void finishRecording() { cacheValid = !clipped; }

    float left(int32_t position) const { return float(frames[size_t(position)].left) * (1.0f / steps); }
    float right(int32_t position) const { return float(frames[size_t(position)].right) * (1.0f / steps); }

private:
    struct Frame {
        int16_t left, right;
    };
    static constexpr float steps = 32768.0f / 1.2f, largest = 32767.0f / steps;

    std::vector<Frame> frames;
    int32_t recordLength = 0;
    bool cacheDirty = true;  // a new hit would sound otherwise than the recording
    bool cacheValid = false, clipped = false;
};

}  // namespace Zel::H3M
