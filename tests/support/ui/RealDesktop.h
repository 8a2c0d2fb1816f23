#pragma once

#include <juce_graphics/juce_graphics.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

struct _XDisplay;

// An X server with a window manager, as a person meets it: this sees its screen, and moves its pointer and
// keyboard with xdotool. Points are on the screen.
class RealDesktop {
public:
    using Area = juce::Rectangle<int>;
    using Point = juce::Point<int>;

    struct MenuEntry {
        int index, count;
    };
    // Returns when the condition holds and throws when it never does; meanwhile the test's own programs go
    // on.
    using Await = std::function<void(const std::string& what, const std::function<bool()>& condition)>;

    explicit RealDesktop(Await await);
    ~RealDesktop();  // ends the program if it still runs

    // The program has no search path, so it finds no other desktop's file dialog and shows its own.
    void start(const std::string& program, const std::string& home);
    std::optional<int> exitStatus();  // as waitpid gives it; empty while the program runs

    Area focusedWindow(const std::string& title) const;  // empty unless the one with the focus has this title
    std::vector<Area> menus() const;                     // the latest last
    juce::Image look(Area area) const;

    void moveTo(Point point) const;
    void click(Point point) const;
    void xdotool(const std::string& commands) const;
    // Gives the input, and again whenever it hasn't worked after a while: a program that is busy, or whose
    // window is about to open, can miss it. So the input must lead to the same result then.
    void persist(const std::string& what, const std::function<void()>& input,
                 const std::function<bool()>& hasWorked) const;
    // Follows the entries through the menu that the input opens and its sub-menus, and chooses the last.
    void choose(const std::function<void()>& openMenu, const std::vector<MenuEntry>& path) const;
    void enterFileName(const std::string& dialogTitle, const std::string& name) const;

private:
    void pause(uint32_t milliseconds) const;

    const Await await;
    const std::string displayName;
    _XDisplay* const display;
    int process = 0;
};
