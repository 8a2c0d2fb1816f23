#include "ui/binding/slots/ParameterIndexDataModel.h"

namespace Zel {

ParameterIndexDataModel::ParameterIndexDataModel(NumericDataModel<AutomationParameter>* parameterModel)
    : parameterModel(parameterModel) {
    parameterMap.connectOldNew(this, [this](auto* previous, auto* current) {
        switchMaps(previous, current);
        for (const auto& [slot, element] : liveElements()) element->delegate.set(findAssigned(slot));
    });
}

std::shared_ptr<DelegatingElement> ParameterIndexDataModel::createElement(const ParameterIndex& slot) {
    return std::make_shared<DelegatingElement>(findAssigned(slot));
}

void ParameterIndexDataModel::mappingChanged(ProgramEditParameterMap*, const ParameterIndex& slot, int) {
    if (const auto element = findLiveElement(slot)) element->delegate.set(findAssigned(slot));
}

ElementPointer ParameterIndexDataModel::findAssigned(const ParameterIndex& slot) const {
    const ProgramEditParameterMap* const map = parameterMap.get();
    return parameterModel->getElement(map ? AutomationParameter(map->getParameter(slot))
                                          : AutomationParameter::None);
}

}  // namespace Zel
