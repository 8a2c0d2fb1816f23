#pragma once

#include <atomic>
#include <functional>
#include <vector>

#include "plugin/facade/PluginWrapper.h"

namespace Zel {

// Listens to a facade, which has to outlive it, and passes the reports on to the message thread. However many
// parameters the host automates, the audio side only sets a flag for each and posts at most one call.
class PluginWrapperRelay final : public PluginWrapperListener, private ThreadEnqueuer {
public:
    // Called on the message thread. Any of them may be empty.
    struct Callbacks {
        // Reports that pile up become one, which is in a gesture only if all of them were.
        std::function<void(int index, float value, bool inGesture)> parameterChanged = nullptr;
        std::function<void()> layoutChanged = nullptr;
        std::function<void()> processorChanged = nullptr;
    };

    // The queues are needed for parameterChanged only.
    PluginWrapperRelay(PluginThreadQueues* queues, PluginWrapper& wrapper, Callbacks callbacks);
    ~PluginWrapperRelay() override;

private:
    enum Report : uint8_t { InGesture = 1, OutsideGesture = 2 };

    void parameterChanged(PluginWrapper*, int index, float, float value) override;
    void parameterChangedInGesture(PluginWrapper*, int index, float, float value) override;
    void processorLayoutChanged(PluginWrapper*) override;
    void processorChanged(PluginWrapper*) override;

    void receive(int index, float value, Report report);  // any thread
    void deliverPendingReports();                         // message thread

    PluginWrapper& wrapper;
    const Callbacks callbacks;

    // Other threads set these, and the message thread clears them.
    std::vector<std::atomic<uint8_t>> pendingReports;  // Report bits, by parameter
    std::atomic<bool> isDeliveryPosted = false;
};

}  // namespace Zel
