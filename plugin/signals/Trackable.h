#pragma once

#include <type_traits>

namespace Zel {

namespace Detail {

// A node of an intrusive list of T, which derives from it. Linking, unlinking and destruction cost only a few
// assignments.
template <class T>
class Link {
public:
    Link() = default;
    ~Link() { unlink(); }
    Link(const Link&) = delete;
    Link& operator=(const Link&) = delete;

// GCC doesn't see that a link on the stack leaves the list again in its destructor.
#pragma GCC diagnostic push
#if __GNUC__ >= 12
#pragma GCC diagnostic ignored "-Wdangling-pointer"
#endif
    void linkAtFront(T*& first) {
        unlink();
        place = &first;
        next = first;
        if (next) asLink(next)->place = &next;
        first = static_cast<T*>(this);
    }
#pragma GCC diagnostic pop

    // Harmless when in no list.
    void unlink() {
        *place = next;
        if (next) asLink(next)->place = place;
        place = &next;
        next = nullptr;
    }

private:
    static Link* asLink(T* item) { return item; }

    T* next = nullptr;
    T** place = &next;  // the pointer that leads here; its own when in no list
};

}  // namespace Detail

class Trackable;

// Is notified when the object that it watches is destroyed.
class Tracker : public Detail::Link<Tracker> {
public:
    virtual ~Tracker() = default;

    void track(Trackable* object);  // in place of the one before; null for none
    // The object is partly destroyed: only its address may be used. May delete this tracker.
    virtual void trackedObjectDestroyed(Trackable* object) {}
};

// An object that notifies its trackers when it is destroyed. Its trackers are added and removed on the thread
// that destroys it.
class Trackable {
public:
    Trackable() = default;
    ~Trackable() {
        while (Tracker* tracker = trackers) {
            tracker->unlink();
            tracker->trackedObjectDestroyed(this);
        }
    }
    Trackable(const Trackable&) {}  // trackers stay with the original
    Trackable& operator=(const Trackable&) { return *this; }

private:
    friend class Tracker;
    Tracker* trackers = nullptr;
};

inline void Tracker::track(Trackable* object) {
    unlink();
    if (object) linkAtFront(object->trackers);
}

// The base of whatever has members connected to signals. Destroying it ends these connections. T tells the
// listeners of a class and of its bases apart.
template <class T = void>
class TypedSignalListener : public Trackable {};

// The part of an object that others track, where it has several: what its class uses as a signal listener.
template <class T>
Trackable* trackableOf(T* object) {
    if constexpr (std::is_convertible_v<T*, TypedSignalListener<T>*>)
        return static_cast<TypedSignalListener<T>*>(object);
    else if constexpr (std::is_convertible_v<T*, TypedSignalListener<void>*>)
        return static_cast<TypedSignalListener<void>*>(object);
    else
        return object;
}

// Becomes null when the object is destroyed.
template <class T>
class TrackingPointer final : private Tracker {
public:
    TrackingPointer(T* object = nullptr) { *this = object; }
    TrackingPointer(const TrackingPointer& other) : TrackingPointer(other.object) {}
    TrackingPointer& operator=(const TrackingPointer& other) { return *this = other.object; }
    TrackingPointer& operator=(T* newObject) {
        object = newObject;
        track(object ? trackableOf(object) : nullptr);
        return *this;
    }

    T* get() const { return object; }
    operator T*() const { return object; }
    T* operator->() const { return object; }

private:
    void trackedObjectDestroyed(Trackable*) override { object = nullptr; }

    T* object = nullptr;
};

}  // namespace Zel
