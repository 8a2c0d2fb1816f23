#pragma once

namespace Zel {

// When the editor loses the focus, JUCE walks up the windows that have it now. If the window manager destroys
// one of them meanwhile, as it does while a host closes the editor, X11 reports an error to the host's
// handler, and that of GTK ends the process. JUCE itself copes with the failed request. So this drops
// "BadWindow" errors on the plug-in's own connection, and leaves the host's connection and its handler alone.
// Message thread.
void tolerateVanishedWindows();

}  // namespace Zel
