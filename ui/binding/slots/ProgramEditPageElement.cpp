#include "ui/binding/slots/ProgramEditPageElement.h"

namespace Zel {

ProgramEditPageElement::ProgramEditPageElement(uint32_t page)
    : FixedDelegatingElement(std::make_shared<SimplePropertyBasedElement>()),
      list(static_cast<SimplePropertyBasedElement&>(*inner)),
      page(page) {
    tabIndex.connect(this, &ProgramEditPageElement::followTab);
    parameterMap.connectOldNew(this, [this](auto* previous, auto* current) {
        switchMaps(previous, current);
        rebuildList();
    });
    list.selectedIndex.connect(this, &ProgramEditPageElement::moveSubTab);
    followTab();
}

void ProgramEditPageElement::followTab() {
    const ElementPointer self = weak_from_this().lock();  // listeners may release this element
    if (page == currentPage) rebuildList();
    list.selectedIndex.set(isOnCurrentTab() ? tabIndex.get().subIndex : TabIndex::none);
}

void ProgramEditPageElement::moveSubTab(uint64_t subPage) {
    if (isOnCurrentTab()) tabIndex.set({tabIndex.get().index, uint32_t(subPage)});
}

void ProgramEditPageElement::rebuildList() {
    const uint32_t shownPage = page == currentPage ? tabIndex.get().index : page;
    std::vector<juce::String> names;
    if (const ProgramEditParameterMap* const map = parameterMap.get())
        for (int subPage = 0; subPage < map->getNumSubPages(shownPage); ++subPage)
            names.push_back(map->getSubPageName(shownPage, uint32_t(subPage)));
    list.choices.set(names);
}

ElementPointer ProgramEditPageDataModel::createElement(const uint32_t& page) {
    const auto element = std::make_shared<ProgramEditPageElement>(page);
    element->tabIndex.set(tab.get());
    element->parameterMap.set(parameterMap.get());
    bindBothWays(tab, element->tabIndex);
    bindBothWays(parameterMap, element->parameterMap);
    return element;
}

}  // namespace Zel
