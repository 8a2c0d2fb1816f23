#include "ui/binding/slots/ProgramEditParameterMap.h"

#include <algorithm>

namespace Zel {

namespace {

template <class Key, class Mapped>
Mapped findOr(const std::map<Key, Mapped>& map, const Key& key, const Mapped& fallback = {}) {
    const auto found = map.find(key);
    return found == map.end() ? fallback : found->second;
}

}  // namespace

void ProgramEditParameterMapListener::switchMaps(ProgramEditParameterMap* previous,
                                                 ProgramEditParameterMap* current) {
    if (previous) previous->removeListener(this);
    if (current) current->addListener(this);
}

void ProgramEditParameterMap::setParameter(const ParameterIndex& slot, int parameter) {
    if (!slot.isValid()) return;
    subPageCounts[size_t(slot.page)] = 0;
    if (const auto previous = assignment.find(slot); previous != assignment.end()) {
        if (previous->second == parameter) return;
        slotsByParameter[previous->second].erase(slot);
    }
    assignment[slot] = parameter;
    slotsByParameter[parameter].insert(slot);
    notify(&ProgramEditParameterMapListener::mappingChanged, this, slot, parameter);
}

int ProgramEditParameterMap::getParameter(const ParameterIndex& slot) const {
    return findOr(assignment, slot, noParameter);
}

std::set<ParameterIndex> ProgramEditParameterMap::getSlotsOf(int parameter) const {
    return findOr(slotsByParameter, parameter);
}

int ProgramEditParameterMap::getNumSubPages(uint32_t page) const {
    if (page >= ParameterIndex::pageCount) return 0;
    int& count = subPageCounts[page];
    if (count != 0) return count;
    count = 1;
    for (const auto& [slot, parameter] : assignment)
        if (uint32_t(slot.page) == page && parameter != noParameter)
            count = std::max(count, slot.subPage + 1);
    for (const auto& [place, name] : subPageNames)
        if (place.first == page) count = std::max(count, int(place.second) + 1);
    return count;
}

juce::String ProgramEditParameterMap::getSubPageName(uint32_t page, uint32_t subPage) const {
    return findOr(subPageNames, {page, subPage});
}

void ProgramEditParameterMap::setSubPageName(uint32_t page, uint32_t subPage, const juce::String& name) {
    if (page >= ParameterIndex::pageCount || subPage >= ParameterIndex::subPageCount) return;
    subPageNames[{page, subPage}] = name;
    subPageCounts[page] = 0;
}

void ProgramEditParameterMap::setOfferedParameter(int parameter, const juce::String& name) {
    if (findOr(offeredParameters, parameter) == name) return;
    if (name.isEmpty())
        offeredParameters.erase(parameter);
    else
        offeredParameters[parameter] = name;
    notify(&ProgramEditParameterMapListener::parameterListed, this, parameter, name);
}

juce::String formatControllerLabel(int position, const juce::String& name) {
    const juce::String label = "CC " + juce::String(position);
    return position < 1 || position > 127 || name == label ? name : label + " (" + name + ")";
}

std::pair<juce::String, juce::String> splitNameAndDetail(const juce::String& text) {
    const int opening = text.indexOfChar('(');
    const int closing = opening < 0 ? -1 : text.indexOfChar(opening, ')');
    if (closing < 0) return {text, text};
    return {text.substring(0, opening - 1), text.substring(opening + 1, closing)};
}

}  // namespace Zel
