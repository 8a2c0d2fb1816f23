#pragma once

#include <juce_core/juce_core.h>

#include <array>
#include <map>
#include <set>
#include <utility>

#include "plugin/signals/Notifier.h"
#include "ui/binding/slots/AutomationParameter.h"
#include "ui/binding/slots/ParameterIndex.h"

namespace Zel {

class ProgramEditParameterMap;

class ProgramEditParameterMapListener : public Trackable {
public:
    virtual ~ProgramEditParameterMapListener() = default;
    virtual void mappingChanged(ProgramEditParameterMap* map, const ParameterIndex& slot, int parameter) = 0;
    // An empty name means that the parameter is no longer offered.
    virtual void parameterListed(ProgramEditParameterMap* map, int parameter, const juce::String& name) {}

protected:
    void switchMaps(ProgramEditParameterMap* previous,
                    ProgramEditParameterMap* current);  // either may be null
};

// Which parameter each slot of the program-edit pages shows. Parameters are AutomationParameter values. The
// map has to outlive the data models that point to it. Message thread.
class ProgramEditParameterMap
    : public Notifier<ProgramEditParameterMapListener, LockingPolicies::SpinLockLocking> {
public:
    static constexpr int noParameter = int(AutomationParameter::None);

    void setParameter(const ParameterIndex& slot, int parameter);  // ignores an invalid slot
    int getParameter(const ParameterIndex& slot) const;
    std::set<ParameterIndex> getSlotsOf(int parameter) const;

    // Counts up to the last sub-page that has a name or a parameter, and 1 at least for a page that exists.
    int getNumSubPages(uint32_t page) const;
    juce::String getSubPageName(uint32_t page, uint32_t subPage) const;
    void setSubPageName(uint32_t page, uint32_t subPage, const juce::String& name);  // no page here has any

    // The parameters that the user may assign, with their names. An empty name withdraws one.
    const std::map<int, juce::String>& getOfferedParameters() const { return offeredParameters; }
    void setOfferedParameter(int parameter, const juce::String& name);

private:
    std::map<ParameterIndex, int> assignment;
    std::map<int, std::set<ParameterIndex>> slotsByParameter;
    std::map<int, juce::String> offeredParameters;
    std::map<std::pair<uint32_t, uint32_t>, juce::String> subPageNames;
    mutable std::array<int, ParameterIndex::pageCount> subPageCounts = {};  // 0 until it is asked for
};

// Makes "CC 7 (Volume)" of 7 and "Volume". A position outside 1 to 127 leaves the name as it is.
juce::String formatControllerLabel(int position, const juce::String& name);

// Splits "Cutoff (Filter 1)" into "Cutoff" and "Filter 1". Without parentheses both are the whole text.
std::pair<juce::String, juce::String> splitNameAndDetail(const juce::String& text);

}  // namespace Zel
