#pragma once

#include "ui/binding/core/DelegatingElement.h"
#include "ui/binding/plugin/ExtendedPluginInstanceDataModel.h"

namespace Zel {

// Hands out the elements of an indexed model by name. Every name gets an element, which is invalid for as
// long as nothing has that name. Of two equal names the later one wins.
class NamedDataModel : public SimpleDataModel<juce::String, DelegatingElement> {
protected:
    explicit NamedDataModel(NumericDataModel<int>* indexModel) : indexModel(indexModel) {}

    void setNames(int count, const std::function<juce::String(int)>& nameAt);

private:
    std::shared_ptr<DelegatingElement> createElement(const juce::String& name) final;
    ElementPointer findTarget(const juce::String& name) const;

    NumericDataModel<int>* const indexModel;
    std::unordered_map<juce::String, int> indices;
};

// The entries of the processor's information table by name.
class NamedExtendedPluginInstanceDataModel final : public NamedDataModel {
public:
    NamedExtendedPluginInstanceDataModel(NumericDataModel<int>* indexModel,
                                         ExtendedPluginInstanceDataModel::Information& information);
};

// The host parameters by their present names. Two effect slots can have values of the same name.
class NamedPluginParameterDataModel final : public NamedDataModel {
public:
    NamedPluginParameterDataModel(PluginWrapper* wrapper, NumericDataModel<int>* parameterModel);

    ConstProperty<PluginWrapper*> wrapper;

private:
    void listenTo(PluginWrapper* facade);

    std::optional<PluginWrapperRelay> relay;
};

}  // namespace Zel
