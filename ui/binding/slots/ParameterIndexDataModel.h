#pragma once

#include "ui/binding/core/DelegatingElement.h"
#include "ui/binding/core/SimpleDataModel.h"
#include "ui/binding/slots/ProgramEditParameterMap.h"

namespace Zel {

// Gives each slot an element that behaves as the assigned parameter, and follows every new assignment.
class ParameterIndexDataModel final : public SimpleDataModel<ParameterIndex, DelegatingElement>,
                                      public ProgramEditParameterMapListener {
public:
    explicit ParameterIndexDataModel(NumericDataModel<AutomationParameter>* parameterModel);

    ConstProperty<ProgramEditParameterMap*> parameterMap;

private:
    std::shared_ptr<DelegatingElement> createElement(const ParameterIndex& slot) override;
    void mappingChanged(ProgramEditParameterMap*, const ParameterIndex& slot, int) override;
    ElementPointer findAssigned(const ParameterIndex& slot) const;

    NumericDataModel<AutomationParameter>* const parameterModel;
};

}  // namespace Zel
