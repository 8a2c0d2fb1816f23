#include "plugin/processor/ComponentHandler.h"

#include <chrono>

namespace Zel {

using Steinberg::Vst::IEditController;

void ComponentHandler::insertInto(juce::AudioProcessorListener& wrapper, Steinberg::FUnknown* handlerOfHost) {
    auto* const controller = dynamic_cast<IEditController*>(&wrapper);
    if (!controller || !handlerOfHost) return;
    host = static_cast<IComponentHandler*>(handlerOfHost);
    controller->setComponentHandler(this);
}

void ComponentHandler::removeFrom(juce::AudioProcessorListener& wrapper) {
    const Steinberg::IPtr<IComponentHandler> handlerOfHost = host;  // the call lets go of it
    auto* const controller = dynamic_cast<IEditController*>(&wrapper);
    if (controller && handlerOfHost) controller->setComponentHandler(handlerOfHost);
}

Steinberg::tresult ComponentHandler::restartComponent(Steinberg::int32 flags) {
    requests |= flags;
    return Steinberg::kResultOk;
}

void ComponentHandler::passRequestsOn() {
    const Steinberg::int32 flags = requests.exchange(0);
    const Steinberg::IPtr<IComponentHandler> present = host;
    if (present && flags != 0) present->restartComponent(flags);
}

Steinberg::uint32 ComponentHandler::release() {
    const Steinberg::uint32 left = --references;
    if (left == 0) {
        const std::unique_lock lock(reporting, std::chrono::seconds(1));  // it may wait for this thread
        host = nullptr;
    }
    return left;
}

}  // namespace Zel
