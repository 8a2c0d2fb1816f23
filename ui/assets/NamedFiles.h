#pragma once

#include <juce_core/juce_core.h>

namespace Zel {

// The file that a page file names, relative to its own folder; ".." is allowed. An absolute name gives no
// file.
juce::File resolveFileName(const juce::File& folder, const juce::String& name);

}  // namespace Zel
