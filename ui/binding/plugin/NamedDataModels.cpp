#include "ui/binding/plugin/NamedDataModels.h"

namespace Zel {

void NamedDataModel::setNames(int count, const std::function<juce::String(int)>& nameAt) {
    indices.clear();
    for (int index = 0; index < count; ++index) indices[nameAt(index)] = index;
    for (const auto& [name, element] : liveElements()) element->delegate.set(findTarget(name));
}

std::shared_ptr<DelegatingElement> NamedDataModel::createElement(const juce::String& name) {
    return std::make_shared<DelegatingElement>(findTarget(name));
}

ElementPointer NamedDataModel::findTarget(const juce::String& name) const {
    const auto found = indices.find(name);
    return found == indices.end() ? nullptr : indexModel->getElement(found->second);
}

NamedExtendedPluginInstanceDataModel::NamedExtendedPluginInstanceDataModel(
    NumericDataModel<int>* indexModel, ExtendedPluginInstanceDataModel::Information& information)
    : NamedDataModel(indexModel) {
    information.connectAndCall(this, [this](AudioPluginInstanceExtendedInformation* table) {
        setNames(table ? table->getNumInfos() : 0, [table](int index) { return table->getInfoName(index); });
    });
}

NamedPluginParameterDataModel::NamedPluginParameterDataModel(PluginWrapper* wrapper,
                                                             NumericDataModel<int>* parameterModel)
    : NamedDataModel(parameterModel), wrapper(wrapper) {
    this->wrapper.connectAndCall(this, &NamedPluginParameterDataModel::listenTo);
}

void NamedPluginParameterDataModel::listenTo(PluginWrapper* facade) {
    const auto readNames = [this, facade] {
        setNames(facade ? facade->getNumParameters() : 0,
                 [facade](int index) { return facade->getParameterName(index); });
    };
    relay.reset();
    if (facade) relay.emplace(nullptr, *facade, PluginWrapperRelay::Callbacks{nullptr, readNames, readNames});
    readNames();
}

}  // namespace Zel
