#include "plugin/processor/VanishedWindows.h"

#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

void tolerateVanishedWindows() {
#if JUCE_LINUX
    Display* const display = juce::XWindowSystem::getInstance()->getDisplay();
    if (!display) return;
    // Xlib passes an error on only if the connection's filter for its kind returns True.
    using Filter = Bool (*)(Display*, XErrorEvent*, void*);
    using SetFilter = Filter (*)(Display*, int, Filter);
    juce::DynamicLibrary xlib("libX11.so.6");  // JUCE keeps it loaded
    if (const auto setFilter = reinterpret_cast<SetFilter>(xlib.getFunction("XESetWireToError")))
        setFilter(display, BadWindow, [](Display*, XErrorEvent*, void*) -> Bool { return False; });
#endif
}

}  // namespace Zel
