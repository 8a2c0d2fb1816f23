#pragma once

#include "ui/binding/core/SimpleDataModel.h"
#include "ui/binding/plugin/PluginWrapperElement.h"

namespace Zel {

// The host parameters by index. An index that the plug-in doesn't have gives an invalid element.
class PluginWrapperDataModel final : public SimpleDataModel<int, PluginWrapperElement> {
public:
    PluginWrapperDataModel(PluginThreadQueues* queues, PluginWrapper* wrapper);
    ~PluginWrapperDataModel() override;  // elements that outlive it become invalid

    ConstProperty<PluginWrapper*> wrapper;

private:
    std::shared_ptr<PluginWrapperElement> createElement(const int& index) override;
    void listenTo(PluginWrapper* facade);

    PluginThreadQueues* const queues;
    std::optional<PluginWrapperRelay> relay;
};

}  // namespace Zel
