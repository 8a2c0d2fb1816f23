#pragma once

#include <cstdint>

namespace Zel::H3M {

// A ramp from an old setting to a new one without a click: 1 when it starts, 0 after about 20 ms. Gains and
// coefficients follow it linearly.
class ChangeRamp {
public:
    void setSampleRate(float rate) { coefficient = 89.37601f / rate; }
    void start() { value = 1.0f; }
    void finish() { value = 0.0f; }
    void reverse() { value = 1.0f - value; }  // as start, for a switch that may turn back on the way
    bool isRunning() const { return value != 0.0f; }
    float get() const { return value; }
    float next() {
        value += (-0.2f - value) * coefficient;
        if (value < 0.0f) value = 0.0f;
        return value;
    }

private:
    float value = 0.0f;
    float coefficient = 89.37601f / 44100.0f;
};

// Decides when a block applies new settings. While deferring, a setter only stores what is wanted and calls
// note; at the end of a block the owner asks isPending, starts its ramp, and calls take when the new settings
// are in place. Several changes in between are applied together.
class DeferredChanges {
public:
    void setDeferred(bool on) { deferred = on; }
    bool isDeferred() const { return deferred; }
    void note() { ++noted; }
    bool isPending() const { return noted != taken; }
    void take() { taken = noted; }

private:
    bool deferred = false;
    uint32_t noted = 0;
    uint32_t taken = 0;
};

}  // namespace Zel::H3M
