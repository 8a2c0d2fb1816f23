#pragma once

#include <atomic>
#include <cmath>
#include <cstdint>
#include <thread>
#include <vector>

namespace Zel::H3M {

// Lets another thread borrow an instrument while audio runs. The audio thread never waits for it: it keeps
// off the instrument, and leaves the parameter values that it is given here.
class Suspension {
public:
    // Held by each call on the audio thread. Both atomics are sequentially consistent: either the call sees
    // `deferring`, or `begin` sees the call and waits for it.
    class AudioCall {
    public:
        explicit AudioCall(Suspension& suspension) : suspension(suspension) { ++suspension.processing; }
        ~AudioCall() { --suspension.processing; }
        bool isSuspended() const { return suspension.deferring; }

    private:
        Suspension& suspension;
    };

    // The borrowing thread. When `begin` returns, no audio call uses the instrument.
    void begin() {
        deferring = true;
        while (processing != 0) std::this_thread::yield();
    }
    void end() { deferring = false; }
    bool isOn() const { return deferring; }

    void setParameterCount(int32_t count) {  // while the instrument is constructed
        deferred = std::vector<std::atomic<float>>(size_t(count));
        for (std::atomic<float>& value : deferred) value = none;
    }
    void defer(int32_t index, float value) {
        deferred[size_t(index)] = value;
        hasDeferred = true;
    }
    // Passes each deferred value to `apply(index, value)` and forgets it.
    template <class Function>
    void takeDeferred(Function apply) {
        if (!hasDeferred || !hasDeferred.exchange(false)) return;
        for (size_t index = 0; index < deferred.size(); ++index)
            if (const float value = deferred[index].exchange(none); !std::isnan(value))
                apply(int32_t(index), value);
    }

private:
    static constexpr float none = NAN;

    std::atomic<bool> deferring = false;
    std::atomic<int32_t> processing = 0;
    std::atomic<bool> hasDeferred = false;
    std::vector<std::atomic<float>> deferred;
};

}  // namespace Zel::H3M
