#pragma once

#include "plugin/signals/Trackable.h"

namespace Zel {

// What the keys of a control surface send to the focused control. The commands 0 to 9 type that digit.
struct HWCommand {
    static constexpr int toggleSign = 10;
    static constexpr int enter = 11;
    static constexpr bool isDigit(int command) { return command >= 0 && command <= 9; }
};

enum class HWNavigation { Back, Forward, Previous, Next };

// A control that can hold the hardware focus: the one control in the process that receives the keys and
// encoder steps of a control surface. Message thread only.
class HWFocusable : public Trackable {
public:
    virtual ~HWFocusable();  // gives up the focus without a call of hwFocusLost

    void grabFocus();  // does nothing unless canGrabFocus is set
    bool hasFocus() const { return currentFocus == this; }
    static HWFocusable* getCurrentHWFocus() { return currentFocus; }

    // The alternate flag says that the surface's modifier key is held.
    virtual bool handleNavigation(HWNavigation kind, bool alternate) { return false; }  // true if handled
    virtual void handleCommand(int command) {}
    virtual void increment(bool alternate) { step(+1, alternate); }
    virtual void decrement(bool alternate) { step(-1, alternate); }
    virtual void step(int direction, bool alternate) {}

    bool canGrabFocus = true;

protected:
    virtual void hwFocusGained() {}
    virtual void hwFocusLost() {}

private:
    virtual void repaintFocusIndicator() {}  // called when the focus comes and when it goes

    static HWFocusable* currentFocus;
};

// A group of focusable controls, as the navigation of a control surface sees it.
class HWFocusablesContainer {
public:
    virtual ~HWFocusablesContainer() = default;

    // The control that should take the focus when the container is entered, if any.
    virtual HWFocusable* getRememberedHWFocusable() { return nullptr; }
};

// An ancestor component may implement this to follow the selection of a list with the hardware focus.
class TouchFocusController {
public:
    virtual ~TouchFocusController() = default;

    enum class Axis { Horizontal, Vertical };
    virtual void moveFocus(Axis axis, int steps) = 0;
};

}  // namespace Zel
