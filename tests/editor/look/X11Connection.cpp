#include <gtest/gtest.h>

#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include <juce_gui_basics/juce_gui_basics.h>

#include "editor/look/DrexLookAndFeel.h"
#include "tests/support/ui/MessageLoop.h"
#include "tests/support/ui/VirtualDisplay.h"

namespace Zel {
namespace {

int hostErrors = 0;

class X11ConnectionTest : public testing::Test {
protected:
    const VirtualDisplay server;
    Display* const display = juce::XWindowSystem::getInstance()->getDisplay();
    juce::X11Symbols& xlib = *juce::X11Symbols::getInstance();
};

TEST_F(X11ConnectionTest, VanishedWindowsDoNotReachTheHostsErrorHandlerOnceThereIsALook) {
    const XErrorHandler previous = xlib.xSetErrorHandler([](Display*, XErrorEvent*) { return ++hostErrors; });
    juce::Component window;
    window.addToDesktop(0);
    const auto handle = static_cast<Window>(reinterpret_cast<uintptr_t>(window.getWindowHandle()));
    const auto makeImpossibleRequests = [&] {
        auto* const system = juce::XWindowSystem::getInstance();
        system->isParentWindowOf(1, 0x1FFFFFF);                  // BadWindow: there is none
        system->toBehind(handle, xlib.xRootWindow(display, 0));  // BadMatch: they are no siblings
        xlib.xSync(display, False);
    };
    makeImpossibleRequests();
    EXPECT_EQ(hostErrors, 2);
    const DrexLookAndFeel look;
    makeImpossibleRequests();
    EXPECT_EQ(hostErrors, 2);
    xlib.xSetErrorHandler(previous);
}

TEST_F(X11ConnectionTest, EventsThatAnotherRequestHasReadAreHandledWithoutNewOnes) {
    const DrexLookAndFeel look;
    juce::Component window;
    window.setSize(100, 100);
    window.addToDesktop(0);
    window.setVisible(true);
    const auto waiting = [&] { return xlib.xEventsQueued(display, QueuedAlready); };
    const auto isAtRest = [&] {
        for (int i = 0; i < 20; ++i) {
            juce::MessageManager::getInstance()->runDispatchLoopUntil(20);
            xlib.xSync(display, False);
            if (waiting() > 0) return false;
        }
        return true;
    };
    ASSERT_TRUE(runMessagesUntil(isAtRest));

    XClientMessageEvent event{};
    event.type = ClientMessage;
    event.window = static_cast<Window>(reinterpret_cast<uintptr_t>(window.getWindowHandle()));
    event.format = 32;
    xlib.xSendEvent(display, event.window, False, NoEventMask, reinterpret_cast<XEvent*>(&event));
    xlib.xSync(display, False);
    ASSERT_GT(waiting(), 0);
    EXPECT_TRUE(runMessagesUntil([&] { return waiting() == 0; }, 5000));
}

// Some hosts have a window of their own for the keyboard, and have to be told.
TEST_F(X11ConnectionTest, TheHostGetsTheKeyboardBackAfterAClickIntoTheEditor) {
    const DrexLookAndFeel look;
    Display* const host = xlib.xOpenDisplay(nullptr);
    const Window window =
        xlib.xCreateWindow(host, xlib.xRootWindow(host, 0), 0, 0, 200, 200, 0, CopyFromParent, InputOutput,
                           static_cast<Visual*>(CopyFromParent), 0, nullptr);
    xlib.xMapRaised(host, window);
    xlib.xSync(host, False);

    juce::Component editor;
    editor.setSize(100, 100);
    editor.addToDesktop(0, reinterpret_cast<void*>(window));
    editor.setVisible(true);
    const auto hasKeyboard = [this](Window candidate) {
        Window focused = 0;
        int revertTo = 0;
        xlib.xGetInputFocus(display, &focused, &revertTo);
        return focused == candidate;
    };
    ASSERT_TRUE(runMessagesUntil([&] { return hasKeyboard(window); }));
    const juce::int64 clockOfServer = juce::Time::currentTimeMillis() + 3600000;  // the system's was set back
    for (const int buttons : {int(juce::ModifierKeys::leftButtonModifier), 0})
        editor.getPeer()->handleMouseEvent(juce::MouseInputSource::InputSourceType::mouse, {50.0f, 50.0f},
                                           juce::ModifierKeys(buttons), 0.0f, 0.0f, clockOfServer);
    editor.toFront(true);  // as JUCE does at every click
    bool wasTold = false;
    EXPECT_TRUE(runMessagesUntil([&] {
        while (xlib.xPending(host) > 0) {
            XEvent event;
            xlib.xNextEvent(host, &event);
            wasTold |= event.type == ClientMessage;
        }
        return wasTold && hasKeyboard(window);
    }));
    editor.removeFromDesktop();
    xlib.xCloseDisplay(host);
}

}  // namespace
}  // namespace Zel
