#pragma once

#include "ui/pages/files/PageData.h"

namespace Zel {

// Converts a page in the older XML form: panels with a background picture, and controls on them that are
// bound to parameters by number. Panels of the same "XOffset" are stacked into one tab. A panel or a control
// whose pictures don't load is left out; a file that isn't such XML throws. Any thread.
PageData readLegacyPageFile(const juce::File& file, const juce::File& folder);
PageData parseLegacyPage(std::string_view xml, const juce::File& folder);

}  // namespace Zel
