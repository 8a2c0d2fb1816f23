#pragma once

#include "ui/binding/DrexPluginWrapperDataModel.h"
#include "ui/binding/models/StandardModifiersDataModel.h"

namespace Zel {

// The root of the editor's data models, where every control finds its element: the handles of
// DrexPluginWrapperDataModel with the modifiers of StandardModifiersDataModel in front.
// The queues and the facade have to outlive it. Elements may outlive it too: those of the plug-in are then
// invalid, and their last edits have been made.
class DrexPluginDataModel final : public NumericDataModel<juce::String> {
public:
    DrexPluginDataModel(PluginThreadQueues* queues, PluginWrapper* facade,
                        HoldingElement::Clock holdClock = std::chrono::steady_clock::now)
        : plugin(queues, facade), modifiers(&plugin, std::move(holdClock)) {
        wrapper.connect(plugin.wrapper);
        parameterMap.connect(plugin.parameterMap);
        bindBothWays(tab, plugin.tab);
    }

    ElementPointer getElement(const juce::String& handle) override { return modifiers.getElement(handle); }

    // To be called after each build of a page, when its controls hold their elements already.
    void initialise(const StandardModifiersDataModelInitialisationInterface& page) {
        modifiers.initialise(page);
    }

    ConstProperty<PluginWrapper*> wrapper;  // null at first; setting it replaces the constructor's facade
    ConstProperty<ProgramEditParameterMap*> parameterMap;
    ConstProperty<TabIndex> tab;  // sub-page selectors change it too

private:
    DrexPluginWrapperDataModel plugin;
    StandardModifiersDataModel modifiers;
};

}  // namespace Zel
