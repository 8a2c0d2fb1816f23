#pragma once

#include "ui/binding/core/SimpleDataModel.h"
#include "ui/binding/slots/ProgramEditParameterMap.h"

namespace Zel {

class ParameterMapRenamer {
public:
    virtual ~ParameterMapRenamer() = default;
    virtual void rename(void* context, const ParameterIndex& slot, const juce::String& name) = 0;
};

// Gives each slot the element that chooses its parameter: a list of "--", for none, and of the parameters
// that the map offers. Elements that outlive the model are invalid.
class ParameterMapSetterDataModel final : public SimpleDataModel<ParameterIndex>,
                                          public ProgramEditParameterMapListener {
public:
    explicit ParameterMapSetterDataModel(ParameterMapRenamer* renamer);  // may be null
    ~ParameterMapSetterDataModel() override;

    ConstProperty<ProgramEditParameterMap*> parameterMap;
    ConstProperty<void*> renameContext;

private:
    class Element;
    struct Choice {
        juce::String name;
        int parameter;
        bool operator==(const Choice&) const = default;
    };

    ElementPointer createElement(const ParameterIndex& slot) override;
    void mappingChanged(ProgramEditParameterMap*, const ParameterIndex& slot, int) override;
    void parameterListed(ProgramEditParameterMap*, int parameter, const juce::String& name) override;

    // Listeners get the changes given here if the list keeps its length, and otherwise elementChanged.
    void rebuildChoices(std::initializer_list<ElementChange> changesOfNames);

    ParameterMapRenamer* const renamer;
    const std::shared_ptr<ElementInterface::NameSetterDataInterface> nameSetterData;
    std::vector<Choice> choices;
};

}  // namespace Zel
