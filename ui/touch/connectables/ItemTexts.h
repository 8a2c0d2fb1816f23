#pragma once

#include "ui/binding/core/DataModelElementIndexAccessor.h"

namespace Zel {

// An element with more steps than this gets an empty list: nobody could choose from so many.
inline constexpr unsigned maxListedItems = 4096;

inline bool canListItems(const DataModelElementIndexAccessor& accessor) {
    return accessor.supportsTextForValue() && accessor.getMaxIndex() < maxListedItems;
}

// The text of every index, or nothing if they can't be listed.
inline juce::StringArray itemTextsOf(const DataModelElementIndexAccessor& accessor) {
    juce::StringArray texts;
    if (!canListItems(accessor)) return texts;
    for (unsigned index = 0, last = accessor.getMaxIndex(); index <= last; ++index)
        texts.add(accessor.getTextForIndex(index));
    return texts;
}

}  // namespace Zel
