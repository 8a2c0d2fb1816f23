#pragma once

#include <juce_events/juce_events.h>

namespace Zel {

// Mends three faults of JUCE's own connection to the X server, while one of the editor's looks exists and
// with it a window. Does nothing where there is no X server. Message thread.
//
// A request can fail because a window has just gone: when the editor loses the focus, JUCE walks up the
// windows that have it now, and when two modal windows open, it restacks them, while the window manager may
// be destroying or reparenting them. JUCE copes with that, but X11 reports it to the host's error handler,
// and that of GTK ends the process. So such errors are dropped on this connection; the host's own
// connection and its handler stay as they are.
//
// JUCE reads events when the connection has new data. Other requests may have read that data already, and
// the events would wait for the next ones: a resized window would stay blank until the pointer moves.
//
// At every click, JUCE takes the keyboard from the host's window, and never gives it back: the DAW's
// shortcuts, such as the space bar, would be dead. So only what takes text keeps it.
class X11Connection final : private juce::Timer {
public:
    X11Connection();

private:
    void timerCallback() override;

    int clicksSeen = 0;
    uint32_t lastClickMs = 0;
};

}  // namespace Zel
