#pragma once

#include <unordered_map>

#include "plugin/signals/Trackable.h"

namespace Zel {

// Watches any number of objects and learns when one of them is destroyed.
class MultiTracker {
public:
    MultiTracker() = default;
    virtual ~MultiTracker() = default;
    MultiTracker(const MultiTracker&) = delete;
    MultiTracker& operator=(const MultiTracker&) = delete;

protected:
    void startTracking(Trackable* object) { connections.try_emplace(object, *this, object); }
    void stopTracking(Trackable* object) { connections.erase(object); }
    bool isTrackingAnything() const { return !connections.empty(); }

    // The object is no longer tracked, and only its address is left.
    virtual void trackedObjectDestroyed(Trackable* object) {}

private:
    class Connection final : public Tracker {
    public:
        Connection(MultiTracker& owner, Trackable* object) : owner(owner) { track(object); }

    private:
        void trackedObjectDestroyed(Trackable* object) override {
            MultiTracker& tracker = owner;
            tracker.stopTracking(object);  // deletes this connection
            tracker.trackedObjectDestroyed(object);
        }

        MultiTracker& owner;
    };

    std::unordered_map<Trackable*, Connection> connections;
};

}  // namespace Zel
