#pragma once

#include <functional>
#include <utility>

#include "plugin/signals/Property.h"
#include "plugin/threads/ThreadEnqueuer.h"

namespace Zel {

// Lets a control edit a value that only the audio side may touch: what the control sets is posted there, and
// the value there can be fetched.
template <class T, class SharedValue = Value<T>>
class AudioThreadForwardingPropertyValueConnector final : private ThreadEnqueuer {
public:
    // The target is notified of each value that is on its way to the audio side. Without one, nothing is
    // posted.
    AudioThreadForwardingPropertyValueConnector(PluginThreadQueues* queues, T initial,
                                                std::function<void(const T&)> target = nullptr)
        : ThreadEnqueuer(queues), audioValue(initial), value(std::move(initial)), target(std::move(target)) {}
    ~AudioThreadForwardingPropertyValueConnector() { cancelCalls(); }

    // Message thread

    T get() const { return value.get(); }
    void set(const T& newValue) {
        value.set(newValue);
        if (!target) return;
        target(newValue);
        callOnAudioSide([this, newValue] { audioValue = newValue; });
    }
    // Fetches the value that the audio side has when this request reaches it: see arrived.
    void fetch() {
        callOnAudioSide([this] {
            callOnMessageThread([this, present = audioValue] {
                value.set(present);
                arrived.emit(present);
            });
        });
    }

    SharedValue& changed() { return value; }                              // emits each new value
    ConstSignal<T, AudioThreadForwardingPropertyValueConnector> arrived;  // what was fetched, new or not

    T audioValue;  // audio side

private:
    SharedValue value;
    const std::function<void(const T&)> target;
};

}  // namespace Zel
