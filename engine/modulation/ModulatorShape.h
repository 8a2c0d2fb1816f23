#pragma once

#include <cstdint>

namespace Zel::H3M {

// The drawn waveform of a breakpoint modulator, laid out as patches store it.
struct ModulatorShape {
    static constexpr int32_t maximumPoints = 33;
    struct Point {
        float x;  // phase, 0..1, never falling
        float y;  // -1..1
    };

    uint8_t version = 1;
    uint8_t bigEndian = 0;
    uint8_t editorGrid = 33;  // kept for editors, as is editorSetting
    uint8_t pointCount = 4;
    uint8_t loopStart = 0;  // points
    uint8_t loopEnd = 3;
    uint8_t stepCount = 0;  // that random starts snap to in step mode
    uint8_t editorSetting = 0;
    Point points[maximumPoints] = {{0.0f, 0.0f}, {0.25f, 1.0f}, {0.75f, -1.0f}, {1.0f, 0.0f}};

    // Reads a stored shape. Returns the default one, a triangle, when the data holds none that can be played.
    static ModulatorShape fromData(const void* data, int32_t size);
    int32_t getSize() const { return headerSize + pointCount * int32_t(sizeof(Point)); }

private:
    static constexpr int32_t headerSize = 8;

    bool isPlayable() const;
};

// The segment between two points that holds this phase.
int32_t findSegment(const ModulatorShape& shape, float phase);
// Change of the value for each unit of phase; 0 for a segment that is practically vertical.
float segmentSlope(const ModulatorShape& shape, int32_t segment);

}  // namespace Zel::H3M
