#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

// Runs JUCE's GUI on an X server with a window manager, for tests that open menus, alerts or other windows.
// The server is started on a free display at first use, and ends with the process.
class VirtualDisplay {
public:
    VirtualDisplay();

    // Only the server, for other programs. Returns the name of its display.
    static std::string startServer();

    // The first visible window of a type, or null.
    template <class T>
    static T* findWindow() {
        const juce::Desktop& desktop = juce::Desktop::getInstance();
        for (int i = 0; i < desktop.getNumComponents(); ++i)
            if (auto* window = dynamic_cast<T*>(desktop.getComponent(i)); window && window->isVisible())
                return window;
        return nullptr;
    }

private:
    std::optional<juce::ScopedJuceInitialiser_GUI> initialiser;
};
