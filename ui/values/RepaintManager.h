#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// Holds the tabs of a page and draws nothing. Controls inside it repaint their whole area instead of a part.
class RepaintManager : public juce::Component {};

}  // namespace Zel
