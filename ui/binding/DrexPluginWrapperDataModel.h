#pragma once

#include "ui/binding/models/DataModelTemplates.h"
#include "ui/binding/plugin/NamedDataModels.h"
#include "ui/binding/plugin/PluginWrapperDataModel.h"
#include "ui/binding/slots/ParameterIndexDataModel.h"
#include "ui/binding/slots/ParameterMapSetterDataModel.h"
#include "ui/binding/slots/ProgramEditPageElement.h"

namespace Zel {

// Resolves the handles of the plug-in itself:
//
//     Parameter n                      host parameter n, counted from 0
//     Automation Parameter n           host parameter n - 4096
//     Parameter/Named/name
//     Info/Index/n  Info/Named/name    an entry of the processor's information table
//     PageIndex page,[subPage,]slot    the parameter assigned to a slot, all counted from 1
//     PageIndex/Set/page,[subPage,]slot    the choice of that parameter
//     CurrentSubTab  SubTab/page       the sub-page selector of the current page, or of a fixed one
class DrexPluginWrapperDataModel final : public NumericDataModel<juce::String> {
public:
    DrexPluginWrapperDataModel(PluginThreadQueues* queues, PluginWrapper* wrapper);

    ElementPointer getElement(const juce::String& handle) override { return grammar.getElement(handle); }

    ConstProperty<PluginWrapper*> wrapper;
    ConstProperty<ProgramEditParameterMap*> parameterMap;
    ConstProperty<TabIndex> tab;  // sub-page selectors change it too

private:
    PluginWrapperDataModel parameters;
    CachingDataModel<int> cachedParameters{&parameters};
    ConvertingDataModel<AutomationParameter, int> automationParameters{&cachedParameters};
    ParameterIndexDataModel slots{&automationParameters};
    NamedPluginParameterDataModel namedParameters{wrapper.get(), &cachedParameters};
    ExtendedPluginInstanceDataModel information{wrapper.get()};
    NamedExtendedPluginInstanceDataModel namedInformation{&information, information.information};
    ParameterMapSetterDataModel slotSetters{nullptr};
    ProgramEditPageDataModel subPageSelectors;
    CollatingDataModel<juce::String> grammar;
};

}  // namespace Zel
