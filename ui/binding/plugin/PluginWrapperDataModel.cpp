#include "ui/binding/plugin/PluginWrapperDataModel.h"

namespace Zel {

PluginWrapperDataModel::PluginWrapperDataModel(PluginThreadQueues* queues, PluginWrapper* wrapper)
    : wrapper(wrapper), queues(queues) {
    this->wrapper.connectAndCall(this, &PluginWrapperDataModel::listenTo);
}

PluginWrapperDataModel::~PluginWrapperDataModel() {
    wrapper.set(nullptr);
}

std::shared_ptr<PluginWrapperElement> PluginWrapperDataModel::createElement(const int& index) {
    auto element = std::make_shared<PluginWrapperElement>(queues, wrapper.get(), index,
                                                          PluginWrapperElement::Reports::FromModel);
    wrapper.connect(element->wrapper);
    return element;
}

void PluginWrapperDataModel::listenTo(PluginWrapper* facade) {
    relay.reset();
    if (!facade) return;
    const auto report = [this](int index, float value, bool inGesture) {
        if (const auto element = findLiveElement(index)) element->parameterChanged(value, inGesture);
    };
    const auto refresh = [this] {
        for (const auto& [index, element] : liveElements()) element->processorChanged();
    };
    relay.emplace(queues, *facade, PluginWrapperRelay::Callbacks{report, refresh, refresh});
}

}  // namespace Zel
