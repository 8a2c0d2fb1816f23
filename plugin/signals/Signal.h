#pragma once

#include <functional>
#include <type_traits>
#include <utility>

#include "plugin/signals/ConstSignalBaseBase.h"
#include "plugin/signals/LockingPolicies.h"

namespace Zel {

namespace Detail {

// What a signal without a value carries.
struct NoValue {};

template <class Value>
class ValueListener : public ListenerBase {
public:
    using ListenerBase::ListenerBase;
    virtual void call(const Value& value, const Value& previous) = 0;
};

// Calls a member of the receiver, or a function that has no need of it.
template <class Receiver, class Function, class... Arguments>
void callFor(Receiver* receiver, Function& function, Arguments&... arguments) {
    if constexpr (std::is_member_function_pointer_v<Function>)
        std::invoke(function, receiver, arguments...);
    else
        function(arguments...);
}
template <class Receiver, class Function, class... Arguments>
inline constexpr bool takes =
    std::is_member_function_pointer_v<Function> ? std::is_invocable_v<Function&, Receiver*, Arguments&...>
                                                : std::is_invocable_v<Function&, Arguments&...>;

}  // namespace Detail

// Calls a function with the signal's value.
template <class Value, class Call>
class ListenerImpl final : public Detail::ValueListener<Value> {
public:
    ListenerImpl(Trackable* receiver, Call function)
        : Detail::ValueListener<Value>(receiver), function(std::move(function)) {}
    void call(const Value& value, const Value&) override { function(value); }

private:
    Call function;
};

// What signals and properties of a value have in common. Listeners are connected and disconnected on the
// message thread, and called in the order of connecting.
template <class Arg, class Policy>
class ConstSignalBase : public ConstSignalBaseBase {
public:
    using Value = std::conditional_t<std::is_void_v<Arg>, Detail::NoValue, Arg>;

    // Calls a member of the receiver, or any function for as long as the receiver lives. It gets the value if
    // it takes one, and then the extra arguments given here.
    template <class Receiver, class Function, class... Extra>
    ListenerBase& connect(Receiver* receiver, Function function, Extra... extra) {
        return add<ListenerImpl>(receiver, [receiver, function = std::move(function),
                                            ... extra = std::move(extra)](const Value& value) mutable {
            if constexpr (Detail::takes<Receiver, Function, const Value, Extra...>)
                Detail::callFor(receiver, function, value, extra...);
            else
                Detail::callFor(receiver, function, extra...);
        });
    }
    // Passes each value on to another signal or property.
    template <class Target>
    ListenerBase& connect(Target& target) {
        return connect(&target, [&target](const Value& value) {
            if constexpr (std::is_void_v<Arg>)
                target.emit();
            else if constexpr (requires { target.set(value); })
                target.set(value);
            else
                target.emit(value);
        });
    }

protected:
    ConstSignalBase() : ConstSignalBaseBase(Policy::makeMutex()) {}

    template <template <class, class> class Listener, class Receiver, class Call>
    ListenerBase& add(Receiver* receiver, Call call) {
        return append(std::make_unique<Listener<Value, Call>>(trackableOf(receiver), std::move(call)));
    }

    void callListeners(const Value& value, const Value& previous) {
        Emission emission(*this);
        while (ListenerBase* listener = emission.next())
            static_cast<Detail::ValueListener<Value>*>(listener)->call(value, previous);
    }
};

// Notifies its listeners that something happened, with one value or none. Only its owner emits it; anybody
// does when the owner is void.
template <class Arg = void, class Owner = void, class Policy = LockingPolicies::UIThreadOnly>
class ConstSignal : public ConstSignalBase<Arg, Policy> {
public:
    using Value = typename ConstSignalBase<Arg, Policy>::Value;

    void emit(const Value& value = Detail::NoValue())
        requires std::is_void_v<Owner>
    {
        this->callListeners(value, value);
    }

private:
    friend Owner;
    void emit(const Value& value = Detail::NoValue())
        requires(!std::is_void_v<Owner>)
    {
        this->callListeners(value, value);
    }
};

template <class Arg = void, class Policy = LockingPolicies::UIThreadOnly>
class Signal : public ConstSignal<Arg, void, Policy> {};

}  // namespace Zel
