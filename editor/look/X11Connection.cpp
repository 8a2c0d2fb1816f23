#include "editor/look/X11Connection.h"

#if JUCE_LINUX

// Not built in a batch, because of the macros of X11.
#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include <juce_gui_basics/juce_gui_basics.h>

#if __has_include(<juce_events/native/juce_EventLoopInternal_linux.h>)
#include <juce_events/native/juce_EventLoopInternal_linux.h>  // since JUCE 8
#else
#include <juce_events/native/juce_linux_EventLoopInternal.h>
#endif

namespace Zel {

namespace {

// The window that the window manager knows: this one or a parent. 0 if there is none.
Window findManagedWindow(Display* display, Window window) {
    using namespace juce::XWindowSystemUtilities;
    const Atom state = Atoms::getIfExists(display, "WM_STATE");
    while (window != 0 && !GetXProperty(display, window, state, 0, 1, false, AnyPropertyType).success) {
        Window root = 0, parent = 0, *children = nullptr;
        unsigned count = 0;
        const auto* const xlib = juce::X11Symbols::getInstance();
        if (!xlib->xQueryTree(display, window, &root, &parent, &children, &count)) return 0;
        if (children) xlib->xFree(children);
        window = parent;
    }
    return window;
}

bool isOfThisPlugin(Window window) {
    for (int i = 0; i < juce::ComponentPeer::getNumPeers(); ++i)
        if (Window(juce::ComponentPeer::getPeer(i)->getNativeHandle()) == window) return true;
    return false;
}

// Menus close when no window of the plug-in has the keyboard.
bool isKeyboardInUse() {
    return juce::Component::getCurrentlyFocusedComponent() ||
           juce::Component::getNumCurrentlyModalComponents() > 0 ||
           juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown();
}

void returnKeyboardToHost(Display* display) {
    const auto* const xlib = juce::X11Symbols::getInstance();
    Window window = 0;
    int revertTo = 0;
    xlib->xGetInputFocus(display, &window, &revertTo);
    if (!isOfThisPlugin(window)) return;
    const Window managed = findManagedWindow(display, window);
    if (managed == 0 || managed == window) return;
    xlib->xSetInputFocus(display, managed, RevertToParent, CurrentTime);
    // As from a window manager: the host may have a window of its own for the keyboard, as GTK has.
    using juce::XWindowSystemUtilities::Atoms;
    XClientMessageEvent message{};
    message.type = ClientMessage;
    message.window = managed;
    message.message_type = Atoms::getIfExists(display, "WM_PROTOCOLS");
    message.format = 32;
    message.data.l[0] = long(Atoms::getIfExists(display, "WM_TAKE_FOCUS"));
    message.data.l[1] = CurrentTime;
    xlib->xSendEvent(display, managed, False, NoEventMask, reinterpret_cast<XEvent*>(&message));
}

}  // namespace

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
    if (!display) return;
    const auto* const xlib = juce::X11Symbols::getInstance();
    if (xlib->xEventsQueued(display, QueuedAlready) > 0)
        juce::LinuxEventLoopInternal::invokeEventLoopCallbackForFd(xlib->xConnectionNumber(display));

    // After a click, another one may follow and open a text field, from which a slow host would then take the
    // keyboard. JUCE dates clicks by the X server's clock, from which the system's departs when it is set or
    // the computer sleeps.
    const int clicks = juce::Desktop::getInstance().getMouseButtonClickCounter();
    const uint32_t now = juce::Time::getMillisecondCounter();
    if (std::exchange(clicksSeen, clicks) != clicks) lastClickMs = now;
    const bool mayClickAgain = now - lastClickMs < uint32_t(juce::MouseEvent::getDoubleClickTimeout());
    if (juce::Process::isForegroundProcess() && !mayClickAgain && !isKeyboardInUse())
        returnKeyboardToHost(display);
}

}  // namespace Zel

#else

namespace Zel {
X11Connection::X11Connection() = default;
void X11Connection::timerCallback() {}
}  // namespace Zel

#endif
