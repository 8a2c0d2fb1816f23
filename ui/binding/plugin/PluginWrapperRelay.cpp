#include "ui/binding/plugin/PluginWrapperRelay.h"

#include <utility>

namespace Zel {

PluginWrapperRelay::PluginWrapperRelay(PluginThreadQueues* queues, PluginWrapper& wrapper,
                                       Callbacks callbacks)
    : ThreadEnqueuer(queues),
      wrapper(wrapper),
      callbacks(std::move(callbacks)),
      pendingReports(queues && this->callbacks.parameterChanged ? size_t(wrapper.getNumParameters()) : 0) {
    wrapper.addListener(this);
}

PluginWrapperRelay::~PluginWrapperRelay() {
    wrapper.removeListener(this);  // waits for a report that is under way
    cancelCalls();
}

// Callbacks are called through copies, because they may destroy the relay.

void PluginWrapperRelay::processorLayoutChanged(PluginWrapper*) {
    if (const auto callback = callbacks.layoutChanged) callback();
}

void PluginWrapperRelay::processorChanged(PluginWrapper*) {
    if (const auto callback = callbacks.processorChanged) callback();
}

void PluginWrapperRelay::parameterChanged(PluginWrapper*, int index, float, float value) {
    receive(index, value, OutsideGesture);
}

void PluginWrapperRelay::parameterChangedInGesture(PluginWrapper*, int index, float, float value) {
    receive(index, value, InGesture);
}

void PluginWrapperRelay::receive(int index, float value, Report report) {
    if (size_t(index) >= pendingReports.size()) return;
    if (!queues->isAudioSide() && juce::MessageManager::existsAndIsCurrentThread()) {
        const auto callback = callbacks.parameterChanged;
        return callback(index, value, report == InGesture);
    }

    // Both flags are sequentially consistent, and deliverPendingReports clears them in the opposite order:
    // either that delivery sees this report, or this thread sees that it has to post another.
    pendingReports[size_t(index)] |= report;
    if (isDeliveryPosted || isDeliveryPosted.exchange(true)) return;
    if (!callOnMessageThread([this] { deliverPendingReports(); })) isDeliveryPosted = false;
}

void PluginWrapperRelay::deliverPendingReports() {
    isDeliveryPosted = false;
    const auto callback = callbacks.parameterChanged;
    const TrackingPointer<PluginWrapperListener> self(this);
    for (int index = 0; self && size_t(index) < pendingReports.size(); ++index) {
        // The value is read now: the reported one may be older than an edit that has been made since.
        if (const uint8_t reports = pendingReports[size_t(index)].exchange(0))
            callback(index, wrapper.getParameter(index), reports == InGesture);
    }
}

}  // namespace Zel
