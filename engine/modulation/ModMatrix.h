#pragma once

#include <array>
#include <atomic>
#include <cstdint>

namespace Zel::H3M {

class kxParameterType;

// One row of the matrix: a source, changed by a "via", moves a destination by an amount.
struct ModMatrixRow {
    enum Field : int32_t { Source, Via, ViaParameter, Destination, Amount, fieldCount };

    // Below these the via is a second source that scales the first.
    enum ViaFunction : int32_t {
        Switch = 33,
        Offset,
        Scale,
        ClipHigh,
        ClipLow,
        Drive,
        Wrap,
        CrossFade,
        Curve,
        Exp,
        Quantize,
        SampleAndHold,
        Drift,
        FadeIn,
        FadeOut,
        Lag,
        Smooth,
        PeakHold,
    };

    // How a slot moves the destination: one of these, a ViaFunction, or the sum of a ViaFunction and one of
    // the last two, which let it multiply instead of adding.
    enum EvaluationCode : int32_t {
        Plain,
        AmpBipolar,
        AmpUnipolar,
        AmpViaLinear,
        AmpViaQuadratic,
        MultiplyUnipolar = 256,
        MultiplyBipolar = 512
    };

    int32_t source = 0;
    float viaParameter = 0.5f;
    // Other threads read these two, which decide on the types of the fields beside them.
    std::atomic<int32_t> via = 0;
    std::atomic<int32_t> destination = 0;  // 0: the row is off
    float shapedAmount = 0.0f;             // in the destination's own unit
    int32_t evaluationCode = Plain;
    float amount = 0.5f;  // as set
};

// The modulation matrix of the classic synthesizers: sixteen rows. Voices turn
// each into a ModMatrixSlot of their own.
class ModMatrix {
public:
    static constexpr int32_t rowCount = 16;
    static constexpr int32_t parameterCount = rowCount * ModMatrixRow::fieldCount;

    // parameter: row * 5 + field. The type follows the row's via and destination. Any thread.
    const kxParameterType* getParameterType(int32_t parameter) const;
    // Choices use the step, other fields the value from 0 to 1. Audio.
    void setParameter(int32_t parameter, float value, int32_t step);

    // Rows that voices need to look at: up to the last one with a destination.
    int32_t getActiveRows() const { return activeRows; }
    const ModMatrixRow& getRow(int32_t index) const { return rows[index]; }
    int32_t getChangeCount() const { return changeCount; }

    // Ticks of the slots per second. While the audio side leaves the object alone.
    void setControlRate(float rate);
    // What a ramp or a smoother moves with each tick, for a time from 10 ms (0) to 100 s (1). From 0.99 on it
    // is infinite.
    float timeToStep(float x) const;
    float rateToStep(float x) const;  // the same, with more room for short times

private:
    std::array<ModMatrixRow, rowCount> rows;
    int32_t activeRows = 0;
    int32_t changeCount = 0;
    float timeBase = 0.0f;  // ln of the step of the shortest time
};

}  // namespace Zel::H3M
