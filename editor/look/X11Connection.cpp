#include "editor/look/X11Connection.h"

#if JUCE_LINUX

// Not built in a batch, because of the macros of X11.
#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include <juce_gui_basics/juce_gui_basics.h>

#include <juce_events/native/juce_linux_EventLoopInternal.h>

namespace Zel {

X11Connection::X11Connection() {
    Display* const display = juce::XWindowSystem::getInstance()->getDisplay();
    if (!display) return;
    // Xlib passes an error on only if the connection's filter for its kind returns True.
    using Filter = Bool (*)(Display*, XErrorEvent*, void*);
    using SetFilter = Filter (*)(Display*, int, Filter);
    juce::DynamicLibrary xlib("libX11.so.6");  // JUCE keeps it loaded
    if (const auto setFilter = reinterpret_cast<SetFilter>(xlib.getFunction("XESetWireToError")))
        for (const int kind : {BadWindow, BadMatch})
            setFilter(display, kind, [](Display*, XErrorEvent*, void*) -> Bool { return False; });
    startTimerHz(50);
}

void X11Connection::timerCallback() {
    const juce::XWindowSystem* const system = juce::XWindowSystem::getInstanceWithoutCreating();
    Display* const display = system ? system->getDisplay() : nullptr;
    const auto* const xlib = juce::X11Symbols::getInstance();
    if (display && xlib->xEventsQueued(display, QueuedAlready) > 0)
        juce::LinuxEventLoopInternal::invokeEventLoopCallbackForFd(xlib->xConnectionNumber(display));
}

}  // namespace Zel

#else

namespace Zel {
X11Connection::X11Connection() = default;
void X11Connection::timerCallback() {}
}  // namespace Zel

#endif
