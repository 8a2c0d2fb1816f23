#include "tests/support/ui/VirtualDisplay.h"

#include <dlfcn.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>
#include <string>

namespace {

// Starts a program that writes a line to descriptor 3 when it is ready, and returns that line.
std::string startAndWait(const std::string& command) {
    int ends[2];
    if (::pipe(ends) != 0) throw std::runtime_error("Can't make a pipe.");
    const std::string script = "exec " + command + " >/dev/null 2>&1";
    if (::fork() == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGTERM);
        ::dup2(ends[1], 3);
        ::execl("/bin/sh", "sh", "-c", script.c_str(), nullptr);
        ::_exit(127);
    }
    ::close(ends[1]);
    std::string line;
    for (char character = 0; ::read(ends[0], &character, 1) == 1 && character != '\n';) line += character;
    ::close(ends[0]);
    if (line.empty()) throw std::runtime_error("Can't start: " + command);
    return line;
}

// Without a window manager, JUCE's first window ends the process with an X error.
std::string startDisplay() {
    // Never ":0": tests without a display, which run beside this one, would connect to that.
    const std::string display = ":" + std::to_string(100 + ::getpid() % 50000);
    startAndWait("Xvfb " + display + " -displayfd 3 -screen 0 1920x1200x24 -nolisten tcp -noreset");
    startAndWait(
        "env DISPLAY=" + display +
        " XDG_CACHE_HOME=/dev/null openbox --sm-disable --startup 'sh -c \"echo ready >/proc/'$$'/fd/3\"'");
    return display;
}

}  // namespace

std::string VirtualDisplay::startServer() {
    static const std::string display = startDisplay();
    return display;
}

VirtualDisplay::VirtualDisplay() {
    // JUCE unloads these at every shutdown, and the leak checker would then report their caches.
    for (const char* library : {"libX11.so.6", "libXext.so.6", "libXcursor.so.1", "libXinerama.so.1",
                                "libXrender.so.1", "libXrandr.so.2"})
        ::dlopen(library, RTLD_NOW | RTLD_NODELETE);
    ::setenv("DISPLAY", startServer().c_str(), 1);
    initialiser.emplace();
}
