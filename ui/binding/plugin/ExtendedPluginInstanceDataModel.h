#pragma once

#include "ui/binding/core/SimpleDataModel.h"
#include "ui/binding/plugin/ExtendedPluginInstanceElement.h"
#include "ui/binding/plugin/PluginWrapperRelay.h"

namespace Zel {

// The entries of the processor's information table by index. It polls the table while any of its elements has
// a listener.
class ExtendedPluginInstanceDataModel final : public SimpleDataModel<int, ExtendedPluginInstanceElement>,
                                              public juce::Timer {
public:
    using Information =
        ConstProperty<AudioPluginInstanceExtendedInformation*, ExtendedPluginInstanceDataModel>;

    explicit ExtendedPluginInstanceDataModel(PluginWrapper* wrapper);
    ~ExtendedPluginInstanceDataModel() override;  // elements that outlive it become invalid

    ConstProperty<PluginWrapper*> wrapper;
    Information information;  // null when the processor has no table

    void timerCallback() override;

private:
    std::shared_ptr<ExtendedPluginInstanceElement> createElement(const int& index) override;
    void listenTo(PluginWrapper* facade);
    void findTable();
    void updateActivation();

    uint32_t lastChangeCounter = 0;
    std::optional<PluginWrapperRelay> relay;
};

}  // namespace Zel
