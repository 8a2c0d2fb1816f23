/*
 * Drives a program on a separate X display from outside: Xlib calls find its windows and read
 * pixels, and xdotool sends the input. The constructor starts the server and connects, start
 * launches the program, and the destructor kills it before closing the connection. Anything that
 * takes time goes through the Await callback. Input that may be missed goes through persist, on
 * which choose and enterFileName build their sequences of menus and dialogs.
 */
#include "tests/support/ui/RealDesktop.h"

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <span>

#include "tests/support/ui/VirtualDisplay.h"

// Last, because of their macros.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

RealDesktop::RealDesktop(Await await)
    : await(std::move(await)),
      displayName(VirtualDisplay::startServer()),
      display(XOpenDisplay(displayName.c_str())) {
    if (!display) throw std::runtime_error("Can't open the display " + displayName);
    // Xlib's default handler would end the test process on such an error. The handler applies to
    // the whole process, not just to this display.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });  // windows may close while they are examined
}

RealDesktop::~RealDesktop() {
    if (process > 0) {
        ::kill(process, SIGKILL);
        ::waitpid(process, nullptr, 0);
    }
    XCloseDisplay(display);
}

void RealDesktop::start(const std::string& program, const std::string& home) {
    // These strings are built before the fork, so the child only has to use them.
    const std::string displaySetting = "DISPLAY=" + displayName, homeSetting = "HOME=" + home;
    const char* const environment[] = {displaySetting.c_str(), homeSetting.c_str(), "PATH=/nonexistent",
                                       nullptr};
    process = ::fork();
    // The parent returns here. The child asks to be killed when its parent dies, then becomes the
    // program, or exits with 127 if that can't be run.
    if (process != 0) return;
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    ::execle(program.c_str(), program.c_str(), nullptr, environment);
    ::_exit(127);
}

std::optional<int> RealDesktop::exitStatus() {
    int status = 0;
    if (process <= 0 || ::waitpid(process, &status, WNOHANG) != process) return {};
    // The process has been reaped, so its id may be reused; zero keeps the destructor from killing
    // a stranger. The status is thus returned only once.
    process = 0;
    return status;
}

RealDesktop::Area RealDesktop::focusedWindow(const std::string& title) const {
    Window window = 0, child = 0;
    int revertTo = 0, x = 0, y = 0;
    XGetInputFocus(display, &window, &revertTo);
    XTextProperty name{};
    if (!XGetWMName(display, window, &name)) return {};
    const bool hasTitle = name.value && title == reinterpret_cast<const char*>(name.value);
    XFree(name.value);
    XWindowAttributes attributes{};
    if (!hasTitle || !XGetWindowAttributes(display, window, &attributes)) return {};
    // The attributes give a position relative to the parent, which may be the window manager's
    // frame, so the origin is translated to the root window.
    XTranslateCoordinates(display, window, attributes.root, 0, 0, &x, &y, &child);
    return {x, y, attributes.width, attributes.height};
}

std::vector<RealDesktop::Area> RealDesktop::menus() const {
    constexpr int widestShadow = 20;
    Window root = 0, parent = 0, *windows = nullptr;
    unsigned count = 0;
    // Lists the children from the bottom of the stack to the top, so a sub-menu comes after the
    // menu below it.
    XQueryTree(display, DefaultRootWindow(display), &root, &parent, &windows, &count);
    std::vector<Area> found;
    for (const Window window : std::span(windows, count)) {
        XWindowAttributes it{};
        // Menus bypass the window manager, which override_redirect shows. Narrow windows of that
        // kind are shadows and are left out.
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
    // The pixels carry no usable alpha, so it is set to opaque.
    for (int y = 0; y < bitmap.height; ++y)
        for (int x = 0; x < bitmap.width; ++x)
            bitmap.setPixelColour(x, y, juce::Colour(0xff000000 | uint32_t(XGetPixel(pixels, x, y))));
    XDestroyImage(pixels);
    return image;
}

void RealDesktop::moveTo(Point point) const {
    xdotool("mousemove " + std::to_string(point.x) + " " + std::to_string(point.y));
}

void RealDesktop::click(Point point) const {
    moveTo(point);
    xdotool("click 1");
}

void RealDesktop::pause(uint32_t milliseconds) const {
    const uint32_t start = juce::Time::getMillisecondCounter();
    await("the time to pass", [&] { return juce::Time::getMillisecondCounter() - start > milliseconds; });
}

void RealDesktop::persist(const std::string& what, const std::function<void()>& input,
                          const std::function<bool()>& hasWorked) const {
    constexpr uint32_t patience = 4000;  // ms
    // Starts one period in the past so that the first check gives the input at once. The unsigned
    // differences stay right when the counter wraps.
    uint32_t givenAt = juce::Time::getMillisecondCounter() - patience;
    await(what, [&] {
        if (hasWorked()) return true;
        if (juce::Time::getMillisecondCounter() - givenAt < patience) return false;
        input();
        givenAt = juce::Time::getMillisecondCounter();
        return false;
    });
}

void RealDesktop::choose(const std::function<void()>& openMenu, const std::vector<MenuEntry>& path) const {
    // First the caller's input, later the hovering over an entry that opens its sub-menu.
    std::function<void()> openNext = openMenu;
    for (size_t depth = 0; depth < path.size(); ++depth) {
        persist("a menu", openNext, [&] { return menus().size() == depth + 1; });
        pause(300);  // menus ignore the pointer for their first quarter of a second
        const Area menu = menus().back();
        // Aims at the middle of the entry, taking all as equally high: index 2 of 4 in a menu 80
        // pixels high is 50 below its top.
        const Point entry = menu.getRelativePoint(0.0, (path[depth].index + 0.5) / path[depth].count);
        openNext = [this, entry, wiggle = 0]() mutable {
            // Alternates between 25 and 20 pixels to the right, so each repetition really moves
            // the pointer.
            moveTo(entry.translated(20 + 5 * (++wiggle % 2), 0));
        };
        await("the highlight", [&] {
            openNext();
            // Samples one pixel in the entry's left margin, where a bright colour means that it is
            // highlighted.
            const juce::Image margin = look(Area(1, 1) + entry.translated(5, 0));
            return margin.getPixelAt(0, 0).getBrightness() > 0.5f;
        });
    }
    const auto press = [&] {
        xdotool("mousedown 1");
        pause(100);  // they poll the button
        xdotool("mouseup 1");
    };
    persist("the menus to close", press, [&] { return menus().empty(); });
}

void RealDesktop::enterFileName(const std::string& dialogTitle, const std::string& name) const {
    Area dialog;
    // The window manager may move it to its final place a little later.
    await(dialogTitle, [&] {
        dialog = focusedWindow(dialogTitle);
        // This waits inside a condition, so the Await callback must allow nested calls.
        pause(200);
        return !dialog.isEmpty() && dialog == focusedWindow(dialogTitle);
    });
    const auto enter = [&] {
        // Selects what is already typed, so a repeated attempt replaces the name instead of
        // appending to it.
        xdotool("key ctrl+a");
        xdotool("type '" + name + "'");
        xdotool("key Return");
    };
    persist("the dialog to close", enter, [&] { return focusedWindow(dialogTitle).isEmpty(); });
}

void RealDesktop::xdotool(const std::string& commands) const {
    if (std::system(("DISPLAY=" + displayName + " xdotool " + commands).c_str()) != 0)
        throw std::runtime_error("xdotool failed: " + commands);
}
