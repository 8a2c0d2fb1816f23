#include "ui/binding/plugin/HostParameterWriter.h"

#include <utility>

namespace Zel {

HostParameterWriter::HostParameterWriter(PluginThreadQueues* queues, PluginWrapper& wrapper, int index,
                                         std::function<void()> lastWriteDone)
    : ThreadEnqueuer(queues), wrapper(wrapper), index(index), lastWriteDone(std::move(lastWriteDone)) {}

HostParameterWriter::~HostParameterWriter() {
    // This cancels both legs of every write, so no older one can arrive after the last.
    cancelCalls();
    if (isWriting()) wrapper.setParameterNotifyingHost(index, lastValue);
    if (gestureActive) wrapper.endGestureLater(index);
}

void HostParameterWriter::setGestureActive(bool active) {
    gestureActive = active;
    active ? wrapper.beginGesture(index) : wrapper.endGestureLater(index);
}

void HostParameterWriter::write(float value) {
    lastValue = value;
    ++writesUnderWay;
    if (!callOnAudioSide([this, value] { passOn(value); })) --writesUnderWay;
}

void HostParameterWriter::passOn(float value) {
    if (!callOnMessageThread([this, value] { apply(value); }))
        lostWrites.fetch_add(1, std::memory_order_relaxed);  // a count that publishes nothing else
}

void HostParameterWriter::apply(float value) {
    const TrackingPointer<HostParameterWriter> self(this);  // the host may close the editor meanwhile
    wrapper.setParameterNotifyingHost(index, value);
    if (!self) return;
    --writesUnderWay;
    const auto callback = lastWriteDone;  // a copy, because it may destroy the writer
    if (!isWriting()) callback();
}

}  // namespace Zel
