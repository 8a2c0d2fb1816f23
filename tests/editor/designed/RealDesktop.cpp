/*
 * Runs a program on an X server of its own and lets a test see and operate it from outside. The
 * constructor starts the server and connects to it, and start() then launches the program as a
 * child process with that display. Windows are found and pixels read through Xlib, while input
 * goes through the xdotool command. The areas found are in screen coordinates, so they can be
 * passed to look() as they are.
 */
#include "tests/editor/designed/RealDesktop.h"

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <span>

#include "tests/support/ui/VirtualDisplay.h"

// Last, because of their macros.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

RealDesktop::RealDesktop()
    : displayName(VirtualDisplay::startServer()), display(XOpenDisplay(displayName.c_str())) {
    if (!display) throw std::runtime_error("Can't open the display " + displayName);
    // Xlib's default handler would end the whole test process. With this one a failed request
    // shows in the return value, which is why the methods below check it.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });  // windows may close while they are examined
}

RealDesktop::~RealDesktop() {
    // Positive only while there is a child that hasn't been waited for, as exitStatus() resets it.
    // Thus no signal goes to a process that has since been given the same number.
    if (process > 0) {
        ::kill(process, SIGKILL);
        ::waitpid(process, nullptr, 0);
    }
    XCloseDisplay(display);
}

void RealDesktop::start(const std::string& program, const std::string& home) {
    const std::string displaySetting = "DISPLAY=" + displayName, homeSetting = "HOME=" + home;
    const char* const environment[] = {displaySetting.c_str(), homeSetting.c_str(), "PATH=/nonexistent",
                                       nullptr};
    process = ::fork();
    // The parent leaves here. The child is to die with its parent, and gets exit code 127 if the
    // program can't be executed.
    if (process != 0) return;
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    ::execle(program.c_str(), program.c_str(), nullptr, environment);
    ::_exit(127);
}

// Empty while the program runs. The result is the raw wait status, in which exit code 127 reads as
// 127 * 256 = 32512, and it is handed out once.
std::optional<int> RealDesktop::exitStatus() {
    int status = 0;
    if (process <= 0 || ::waitpid(process, &status, WNOHANG) != process) return {};
    process = 0;
    return status;
}

RealDesktop::Area RealDesktop::focusedWindow(const std::string& title) const {
    Window window = 0, child = 0;
    int revertTo = 0, x = 0, y = 0;
    XGetInputFocus(display, &window, &revertTo);
    XTextProperty name{};
    if (!XGetWMName(display, window, &name)) return {};
    // Compared before XFree() releases the text.
    const bool hasTitle = name.value && title == reinterpret_cast<const char*>(name.value);
    XFree(name.value);
    XWindowAttributes attributes{};
    if (!hasTitle || !XGetWindowAttributes(display, window, &attributes)) return {};
    // The position in the attributes is relative to the parent, which may be a window manager's
    // frame, so the origin is translated to the root window.
    XTranslateCoordinates(display, window, attributes.root, 0, 0, &x, &y, &child);
    return {x, y, attributes.width, attributes.height};
}

std::vector<RealDesktop::Area> RealDesktop::menus() const {
    constexpr int widestShadow = 20;
    Window root = 0, parent = 0, *windows = nullptr;
    unsigned count = 0;
    XQueryTree(display, DefaultRootWindow(display), &root, &parent, &windows, &count);
    std::vector<Area> found;
    for (const Window window : std::span(windows, count)) {
        // Menus bypass the window manager, which override_redirect marks. Shadows can be such
        // windows too but are thin: one of 300 by 12 is left out.
        XWindowAttributes it{};
        if (XGetWindowAttributes(display, window, &it) && it.override_redirect &&
            it.map_state == IsViewable && std::min(it.width, it.height) > widestShadow)
            found.emplace_back(it.x, it.y, it.width, it.height);
    }
    XFree(windows);
    return found;
}

juce::Image RealDesktop::look(Area area) const {
    XImage* const pixels =
        XGetImage(display, DefaultRootWindow(display), area.getX(), area.getY(), unsigned(area.getWidth()),
                  unsigned(area.getHeight()), AllPlanes, ZPixmap);
    if (!pixels) return {};
    juce::Image image(juce::Image::ARGB, area.getWidth(), area.getHeight(), false, juce::SoftwareImageType());
    const juce::Image::BitmapData bitmap(image, juce::Image::BitmapData::writeOnly);
    // The pixels come without alpha, so it is set to opaque here.
    for (int y = 0; y < bitmap.height; ++y)
        for (int x = 0; x < bitmap.width; ++x)
            bitmap.setPixelColour(x, y, juce::Colour(0xff000000 | uint32_t(XGetPixel(pixels, x, y))));
    XDestroyImage(pixels);
    return image;
}

void RealDesktop::moveTo(Point point) const {
    xdotool("mousemove " + std::to_string(point.x) + " " + std::to_string(point.y));
}

void RealDesktop::xdotool(const std::string& commands) const {
    if (std::system(("DISPLAY=" + displayName + " xdotool " + commands).c_str()) != 0)
        throw std::runtime_error("xdotool failed: " + commands);
}
