#pragma once

#include <bit>
#include <cstdint>
#include <functional>
#include <optional>

#include "plugin/signals/Signal.h"

namespace Zel {

// Whether setting a property from one value to the other changes nothing. Floating-point numbers are compared
// bit by bit: 0 and -0 differ, and a NaN equals itself.
template <class T>
bool isSameValue(const T& a, const T& b) {
    if constexpr (std::is_same_v<T, float>)
        return std::bit_cast<uint32_t>(a) == std::bit_cast<uint32_t>(b);
    else if constexpr (std::is_same_v<T, double>)
        return std::bit_cast<uint64_t>(a) == std::bit_cast<uint64_t>(b);
    else if constexpr (requires { a.x + b.y; })  // a point
        return isSameValue(a.x, b.x) && isSameValue(a.y, b.y);
    else
        return a == b;
}
template <class T>
bool isSameValue(const std::optional<T>& a, const std::optional<T>& b) {
    return a && b ? isSameValue(*a, *b) : a.has_value() == b.has_value();
}

// Receives the property's previous value as well.
template <class Value, class Call>
class ListenerOldNew final : public Detail::ValueListener<Value> {
public:
    ListenerOldNew(Trackable* receiver, Call function)
        : Detail::ValueListener<Value>(receiver), function(std::move(function)) {}
    void call(const Value& value, const Value& previous) override { function(previous, value); }

private:
    Call function;
};

// A value that notifies its listeners when it changes. Only its owner sets it; anybody does when the owner is
// void.
template <class T, class Owner = void, class Policy = LockingPolicies::UIThreadOnly>
class ConstProperty : public ConstSignalBase<T, Policy> {
public:
    explicit ConstProperty(T value = T()) : value(std::move(value)) {}

    T get() const {
        const typename ConstSignalBaseBase::Lock lock(*this);
        return value;
    }

    // As connect, and calls the function at once with the present value. It may disconnect itself.
    template <class Receiver, class Function, class... Extra>
    void connectAndCall(Receiver* receiver, Function function, Extra... extra) {
        const T present = get();
        const typename ConstSignalBaseBase::Emission emission(*this);
        ListenerBase& listener = this->connect(receiver, std::move(function), std::move(extra)...);
        static_cast<Detail::ValueListener<T>&>(listener).call(present, present);
    }
    // The function gets the old value and the new one.
    template <class Receiver, class Function, class... Extra>
    ListenerBase& connectOldNew(Receiver* receiver, Function function, Extra... extra) {
        return this->template add<ListenerOldNew>(
            receiver, [receiver, function = std::move(function), ... extra = std::move(extra)](
                          const T& previous, const T& value) mutable {
                Detail::callFor(receiver, function, previous, value, extra...);
            });
    }

    void set(const T& newValue)
        requires std::is_void_v<Owner>
    {
        change(newValue);
    }

private:
    friend Owner;
    void set(const T& newValue)
        requires(!std::is_void_v<Owner>)
    {
        change(newValue);
    }

    // NOLINTNEXTLINE(performance-unnecessary-value-param): a listener may delete what the value came from.
    void change(T newValue) {
        const typename ConstSignalBaseBase::Lock lock(*this);
        if (isSameValue(value, newValue)) return;
        const T previous = std::exchange(value, newValue);
        // When a listener sets the property, all listeners get the newest value, and the rest of the older
        // notification is dropped.
        this->endEmissions();
        this->callListeners(newValue, previous);
    }

    T value;
};

// One value that threads share, with a signal of its changes.
template <class T, class Policy = LockingPolicies::RecursiveMutexLocking>
using Value = ConstProperty<T, void, Policy>;

// A property that anybody sets. It can constrain its values by a rule, such as a range.
template <class T, class Policy = LockingPolicies::UIThreadOnly>
class Property : public ConstProperty<T, void, Policy> {
public:
    explicit Property(T value = T(), std::function<T(const T&)> constrain = nullptr)
        : ConstProperty<T, void, Policy>(std::move(value)), constrain(std::move(constrain)) {}

    void set(const T& value) { ConstProperty<T, void, Policy>::set(constrain ? constrain(value) : value); }

private:
    const std::function<T(const T&)> constrain;
};

// Each follows the changes of the other from now on. Set one of them from the other to start with.
template <class A, class B>
void bindBothWays(A& a, B& b) {
    a.connect(b);
    b.connect(a);
}

// Points to an object. When that is destroyed, it becomes null and notifies its listeners.
template <class T, class Policy = LockingPolicies::UIThreadOnly>
class TrackingProperty : public ConstProperty<T*, TrackingProperty<T, Policy>, Policy>, private Tracker {
public:
    void set(T* object) {
        track(object ? trackableOf(object) : nullptr);
        Base::set(object);
    }

private:
    using Base = ConstProperty<T*, TrackingProperty<T, Policy>, Policy>;
    void trackedObjectDestroyed(Trackable*) override { Base::set(nullptr); }
};

}  // namespace Zel
