#pragma once

#include "ui/binding/core/DelegatingElement.h"
#include "ui/binding/core/SimpleDataModel.h"
#include "ui/binding/core/TabIndex.h"
#include "ui/binding/slots/ProgramEditParameterMap.h"
#include "ui/binding/slots/SimplePropertyBasedElement.h"

namespace Zel {

// The sub-page selector of a program-edit page: it lists the names of the sub-pages and moves the current
// sub-tab. It is valid only while its page is the current tab.
class ProgramEditPageElement final : public FixedDelegatingElement, public ProgramEditParameterMapListener {
public:
    static constexpr uint32_t currentPage = TabIndex::none;  // for a selector that follows the tab

    explicit ProgramEditPageElement(uint32_t page);

    Property<TabIndex> tabIndex;
    Property<ProgramEditParameterMap*> parameterMap;

private:
    void mappingChanged(ProgramEditParameterMap*, const ParameterIndex&, int) override { rebuildList(); }

    bool isOnCurrentTab() const { return page == currentPage || page == tabIndex.get().index; }
    void followTab();
    void moveSubTab(uint64_t subPage);
    void rebuildList();

    SimplePropertyBasedElement& list;  // the inner element
    const uint32_t page;
};

// The sub-page selectors by page. They all share the model's tab and map.
class ProgramEditPageDataModel final : public SimpleDataModel<uint32_t> {
public:
    ~ProgramEditPageDataModel() override { parameterMap.set(nullptr); }  // its elements may outlive the map

    ConstProperty<TabIndex> tab;
    ConstProperty<ProgramEditParameterMap*> parameterMap;

private:
    ElementPointer createElement(const uint32_t& page) override;
};

}  // namespace Zel
