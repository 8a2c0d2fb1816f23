#include "ui/binding/slots/ParameterMapSetterDataModel.h"

#include <algorithm>

#include "ui/binding/core/IndexMapping.h"
#include "ui/binding/slots/ParameterMapNameSetterData.h"

namespace Zel {

class ParameterMapSetterDataModel::Element final : public SimpleBaseNumericDataModelElement {
public:
    Element(ParameterMapSetterDataModel* model, const ParameterIndex& slot) : model(model), slot(slot) {}

    static Element& of(const ElementPointer& element) { return static_cast<Element&>(*element); }
    using NumericDataModelElement::notify;
    void detach() {
        model = nullptr;
        notify(ElementChange::Everything);
    }

    bool isValid() const override { return model != nullptr; }
    bool isWritable() const override { return getMap() != nullptr; }
    ValueRange getValueRange() const override {
        return {0.0, model ? double(model->choices.size() - 1) : 0.0};
    }

    double getValue() const override {
        if (!model) return 0.0;
        const auto found = std::ranges::find(model->choices, getAssigned(), &Choice::parameter);
        return found == model->choices.end() ? 0.0 : double(found - model->choices.begin());
    }
    void setValue(double value) override {
        if (!getMap() || std::isnan(value)) return;
        // The map gets copies, because its listeners may destroy this element.
        getMap()->setParameter(ParameterIndex(slot), model->choices[positionOf(value)].parameter);
    }

    bool supportsTextForValue() const override { return isValid(); }
    juce::String getTextForValue(double value) const override {
        if (!model) return {};
        const size_t position = positionOf(value);
        return formatControllerLabel(int(position), splitNameAndDetail(model->choices[position].name).first);
    }

    juce::String getName() const override { return splitNameAndDetail(getText()).second; }
    bool supportsRenaming() const override { return getAssigned() != ProgramEditParameterMap::noParameter; }
    std::shared_ptr<NameSetterDataInterface> getNameSetterData() const override {
        return model ? model->nameSetterData : nullptr;
    }
    void setName(juce::String name) override {
        if (model && model->renamer) model->renamer->rename(model->renameContext.get(), slot, name);
    }

private:
    ProgramEditParameterMap* getMap() const { return model ? model->parameterMap.get() : nullptr; }
    int getAssigned() const {
        return getMap() ? getMap()->getParameter(slot) : ProgramEditParameterMap::noParameter;
    }
    size_t positionOf(double value) const { return truncateToIndex(value, model->choices.size()); }

    ParameterMapSetterDataModel* model;
    const ParameterIndex slot;
};

ParameterMapSetterDataModel::ParameterMapSetterDataModel(ParameterMapRenamer* renamer)
    : renamer(renamer), nameSetterData(std::make_shared<ParameterMapNameSetterData>()) {
    parameterMap.connectOldNew(this, [this](auto* previous, auto* current) {
        switchMaps(previous, current);
        rebuildChoices({ElementChange::Text, ElementChange::Name});
    });
    rebuildChoices({});
}

ParameterMapSetterDataModel::~ParameterMapSetterDataModel() {
    for (const auto& [slot, element] : liveElements()) Element::of(element).detach();
}

ElementPointer ParameterMapSetterDataModel::createElement(const ParameterIndex& slot) {
    return std::make_shared<Element>(this, slot);
}

void ParameterMapSetterDataModel::mappingChanged(ProgramEditParameterMap*, const ParameterIndex& slot, int) {
    if (const auto element = findLiveElement(slot))
        Element::of(element).notify({ElementChange::Name, ElementChange::Value});
}

void ParameterMapSetterDataModel::parameterListed(ProgramEditParameterMap*, int, const juce::String&) {
    rebuildChoices({ElementChange::Name, ElementChange::Text});
}

void ParameterMapSetterDataModel::rebuildChoices(std::initializer_list<ElementChange> changesOfNames) {
    std::vector<Choice> offered{{"--", ProgramEditParameterMap::noParameter}};
    if (const ProgramEditParameterMap* const map = parameterMap.get())
        for (const auto& [parameter, name] : map->getOfferedParameters())
            if (parameter != ProgramEditParameterMap::noParameter) offered.push_back({name, parameter});
    if (offered == choices) return;

    const bool keepsLength = offered.size() == choices.size();
    choices = std::move(offered);
    for (const auto& [slot, element] : liveElements()) {
        if (keepsLength)
            Element::of(element).notify(changesOfNames);
        else
            Element::of(element).notify(ElementChange::Everything);
    }
}

}  // namespace Zel
