#include "ui/binding/plugin/ExtendedPluginInstanceDataModel.h"

#include <utility>

namespace Zel {

ExtendedPluginInstanceDataModel::ExtendedPluginInstanceDataModel(PluginWrapper* wrapper) : wrapper(wrapper) {
    hasListenedElements.connect(this, &ExtendedPluginInstanceDataModel::updateActivation);
    information.connect(this, &ExtendedPluginInstanceDataModel::updateActivation);
    this->wrapper.connectAndCall(this, &ExtendedPluginInstanceDataModel::listenTo);
}

ExtendedPluginInstanceDataModel::~ExtendedPluginInstanceDataModel() {
    wrapper.set(nullptr);
}

std::shared_ptr<ExtendedPluginInstanceElement> ExtendedPluginInstanceDataModel::createElement(
    const int& index) {
    auto element = std::make_shared<ExtendedPluginInstanceElement>(index);
    element->update(information.get());
    return element;
}

void ExtendedPluginInstanceDataModel::listenTo(PluginWrapper* facade) {
    relay.reset();
    if (facade)
        relay.emplace(nullptr, *facade,
                      PluginWrapperRelay::Callbacks{.processorChanged = [this] { findTable(); }});
    findTable();
}

void ExtendedPluginInstanceDataModel::findTable() {
    // The same table may have other entries now, so listeners are always notified.
    information.set(nullptr);
    if (const PluginWrapper* const facade = wrapper.get())
        information.set(dynamic_cast<AudioPluginInstanceExtendedInformation*>(facade->getProcessor().get()));
}

void ExtendedPluginInstanceDataModel::updateActivation() {
    auto* const table = information.get();
    table&& hasListenedElements.get() ? startTimer(20) : stopTimer();
    lastChangeCounter = table ? table->getInfoChangeCounter() : 0;
    for (const auto& [index, element] : liveElements()) element->update(information.get());
}

void ExtendedPluginInstanceDataModel::timerCallback() {
    auto* const table = information.get();
    if (!table) return;
    const uint32_t seen = std::exchange(lastChangeCounter, table->getInfoChangeCounter());
    if (!table->hasAnyInfoChangedSince(seen)) return;
    for (const auto& [index, element] : liveElements())
        if (table->hasInfoChangedSince(index, seen)) element->update(information.get());
}

}  // namespace Zel
