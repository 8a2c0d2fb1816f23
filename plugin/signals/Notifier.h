#pragma once

#include "plugin/signals/LockingPolicies.h"
#include "plugin/signals/NotifierList.h"

namespace Zel {

// Calls functions of the listener interface L on all listeners, in order. The message thread adds and removes
// listeners; a listener of a notifier that other threads use removes itself in its own destructor, before it
// is partly destroyed.
template <class L, class Policy = LockingPolicies::UIThreadOnly>
class Notifier {
public:
    // Does nothing for a listener that is there already.
    void addListener(L* listener, bool atEnd = true) {
        listeners.add(trackableOf(listener), listener, atEnd);
    }
    // Returns when no other thread calls it any more.
    void removeListener(L* listener) { listeners.remove(listener); }

    // Listeners that are added meanwhile are notified too.
    template <class... Parameters, class... Arguments>
    void notify(void (L::*operation)(Parameters...), const Arguments&... arguments) {
        if (listeners.isEmpty()) return;
        {
            Detail::NotifierList::Walk walk(listeners);
            while (void* listener = walk.next()) (static_cast<L*>(listener)->*operation)(arguments...);
        }
        if constexpr (!Policy::notifiesOnAudioSide) listeners.purge();
    }

private:
    Detail::NotifierList listeners;
};

// Forwards notifications to one listener, if there is one.
template <class L>
class UnicastNotifier {
public:
    explicit UnicastNotifier(L* listener = nullptr) : listener(listener) {}

    template <class... Parameters, class... Arguments>
    void notify(void (L::*operation)(Parameters...), const Arguments&... arguments) {
        if (listener) (listener->*operation)(arguments...);
    }

private:
    L* listener;
};

}  // namespace Zel
