#pragma once

#include "plugin/signals/Trackable.h"

namespace Zel {

class PluginWrapper;

// Is notified of changes in the plug-in. A derived class removes itself from the facade's notifier in its own
// destructor: calls come from other threads.
class PluginWrapperListener : public Trackable {
public:
    virtual ~PluginWrapperListener() = default;

    // On the audio side, on the thread of whoever set the parameter, or on the message thread for what the
    // engine has changed by itself. Both values are the new one.
    virtual void parameterChanged(PluginWrapper* wrapper, int index, float value, float sameValue) {}
    // The same while the user holds the control.
    virtual void parameterChangedInGesture(PluginWrapper* wrapper, int index, float value, float sameValue) {
        parameterChanged(wrapper, index, value, sameValue);
    }

    // Message thread.
    virtual void gestureBegan(PluginWrapper* wrapper, int index) {}
    virtual void gestureEnded(PluginWrapper* wrapper, int index) {}
    virtual void processorLayoutChanged(PluginWrapper* wrapper) {}  // names, ranges or texts of parameters
    virtual void processorChanged(PluginWrapper* wrapper) {}        // programs or presets
    virtual void wrapperDeleted(PluginWrapper* wrapper) {}
};

}  // namespace Zel
