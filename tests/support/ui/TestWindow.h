#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>
#include <optional>

namespace Zel {

// Keeps JUCE's GUI running without an X server, with one made-up display. Instances may nest.
class HeadlessGui {
public:
    HeadlessGui();

    static inline const juce::Rectangle<int> displayArea{0, 0, 6000, 4000};

    // These run timers and pending messages. Prefer runUntil, which doesn't depend on the machine's speed;
    // it returns false if the condition is still unmet after 20 seconds.
    static void runFor(int milliseconds);
    static bool runUntil(const std::function<bool()>& condition);

private:
    std::optional<juce::ScopedJuceInitialiser_GUI> initialiser;
};

// A window that needs no display. Its events take the same way as real ones: through hit tests, touch
// targets, mouse listeners and the keyboard focus. Declare it before the components that it shows.
// Points are in the window's coordinates. Event times are made up, while timers follow the real clock.
class TestWindow : public HeadlessGui, public juce::Component {
public:
    using Point = juce::Point<int>;

    explicit TestWindow(int width = 1280, int height = 800);
    ~TestWindow() override;

    void show(juce::Component& child, juce::Rectangle<int> bounds);
    Point pointIn(const juce::Component& child, Point local) const { return getLocalPoint(&child, local); }
    Point centreOf(const juce::Component& child) const;

    // The milliseconds are those since the previous event. By default, two clicks are no double click.
    void moveTo(Point point);
    void press(Point point, int milliseconds = 1000);
    void dragTo(Point point, int milliseconds = 20);
    void release(int milliseconds = 20);

    void click(Point point);
    void click(const juce::Component& child) { click(centreOf(child)); }
    void doubleClick(Point point);
    void doubleClick(const juce::Component& child) { doubleClick(centreOf(child)); }
    void drag(Point from, Point to, int steps = 10);  // with its press and release
    void turnWheel(Point point, float deltaY);

    void holdModifiers(juce::ModifierKeys keys);  // until the next call
    bool pressKey(const juce::KeyPress& key);     // returns whether a component used it
    void type(const juce::String& text);

    // The area that asked for a repaint since the last call.
    juce::RectangleList<int> takeRepaintedArea();

private:
    class Peer;

    juce::ComponentPeer* createNewPeer(int styleFlags, void* nativeParent) override;
    void sendMouseEvent(Point point, bool buttonDown, int milliseconds);

    Point pointer;
    juce::RectangleList<int> repaintedArea;
};

// Paints a component into an image. If the environment variable KYT9_SNAPSHOTS names a folder and a name is
// given, the image is also saved there as a PNG file.
juce::Image snapshotOf(juce::Component& component, const juce::String& name = {});

// The first descendant of a type, depth first; with a name, the first that has this component name.
template <class T = juce::Component>
T* findDescendant(const juce::Component& parent, const juce::String& name = {}) {
    for (juce::Component* child : parent.getChildren()) {
        auto* found = dynamic_cast<T*>(child);
        if (found && (name.isEmpty() || child->getName() == name)) return found;
        if (auto* deeper = findDescendant<T>(*child, name)) return deeper;
    }
    return nullptr;
}

}  // namespace Zel
