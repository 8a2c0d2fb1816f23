#pragma once

#include <juce_events/juce_events.h>

#include "plugin/signals/Trackable.h"

namespace Zel {

// One T for the whole process, made when first asked for and deleted when JUCE shuts down. A later call makes
// a new one. Message thread.
template <class T>
class SingletonDeletedAtShutdown final : public juce::DeletedAtShutdown, public Trackable {
public:
    static T& get() {
        static TrackingPointer<SingletonDeletedAtShutdown> holder;
        if (!holder) holder = new SingletonDeletedAtShutdown;
        return holder->object;
    }

private:
    T object;
};

}  // namespace Zel
