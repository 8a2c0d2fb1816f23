#pragma once

#include "plugin/signals/Property.h"

namespace Zel {

// An on/off switch with a hook, off at first. It is independent of a juce::Component's own enablement.
template <class Locking = LockingPolicies::UIThreadOnly>
class EnableableBase : public TypedSignalListener<void> {
public:
    EnableableBase() { enabledState.connect(this, &EnableableBase::enabledChanged); }
    virtual ~EnableableBase() = default;

    void setEnabledState(bool enabled) { enabledState.set(enabled); }

    Property<bool, Locking> enabledState{false};

protected:
    virtual void enabledChanged(bool enabled) {}
};

}  // namespace Zel
