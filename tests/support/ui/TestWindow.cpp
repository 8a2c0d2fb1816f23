#include "tests/support/ui/TestWindow.h"

#include <cstdlib>
#include <utility>

#include "tests/support/ui/MessageLoop.h"

namespace Zel {

namespace {

// Shared by all windows, because JUCE's mouse source outlives them and remembers its last clicks.
juce::int64 eventTimeMilliseconds = juce::Time::currentTimeMillis();

}  // namespace

HeadlessGui::HeadlessGui() {
    // Under an X server the stub peer's null handle would end the process. Unset, DISPLAY would mean ":0".
    setenv("DISPLAY", "none", 1);
    initialiser.emplace();

    auto& displays = const_cast<juce::Displays&>(juce::Desktop::getInstance().getDisplays()).displays;
    if (!displays.isEmpty()) return;
    juce::Displays::Display display{};
    display.isMain = true;
    display.totalArea = display.userArea = displayArea;
    display.scale = 1.0;
    display.dpi = 96.0;
    displays.add(display);
}

void HeadlessGui::runFor(int milliseconds) {
    juce::MessageManager::getInstance()->runDispatchLoopUntil(milliseconds);
}

bool HeadlessGui::runUntil(const std::function<bool()>& condition) {
    return runMessagesUntil(condition);
}

// Stands in for the native window: it keeps its bounds and its focus, and collects repaint requests.
class TestWindow::Peer final : public juce::ComponentPeer {
public:
    Peer(TestWindow& window, int styleFlags) : ComponentPeer(window, styleFlags), window(window) {}

    void setBounds(const juce::Rectangle<int>& newBounds, bool) override { bounds = newBounds; }
    juce::Rectangle<int> getBounds() const override { return bounds; }
    juce::Point<float> localToGlobal(juce::Point<float> point) override { return point + origin(); }
    juce::Point<float> globalToLocal(juce::Point<float> point) override { return point - origin(); }
    bool contains(Point point, bool) const override { return bounds.withZeroOrigin().contains(point); }
    bool isFocused() const override { return focused; }
    void grabFocus() override { focused = true; }
    void repaint(const juce::Rectangle<int>& area) override { window.repaintedArea.add(area); }

    void* getNativeHandle() const override { return nullptr; }
    void setVisible(bool) override {}
    void setTitle(const juce::String&) override {}
    void setMinimised(bool) override {}
    bool isMinimised() const override { return false; }
    void setFullScreen(bool) override {}
    bool isFullScreen() const override { return false; }
    bool isShowing() const { return true; }  // overrides since JUCE 8
    void setIcon(const juce::Image&) override {}
    OptionalBorderSize getFrameSizeIfPresent() const override { return {}; }
    juce::BorderSize<int> getFrameSize() const override { return {}; }
    bool setAlwaysOnTop(bool) override { return true; }
    void toFront(bool) override {}
    void toBehind(ComponentPeer*) override {}
    void performAnyPendingRepaintsNow() override {}
    void setAlpha(float) override {}
    juce::StringArray getAvailableRenderingEngines() override { return {"None"}; }
    void textInputRequired(Point, juce::TextInputTarget&) override {}

private:
    juce::Point<float> origin() const { return bounds.getPosition().toFloat(); }

    TestWindow& window;
    juce::Rectangle<int> bounds;
    bool focused = false;
};

TestWindow::TestWindow(int width, int height) {
    // Away from the corner, so that screen and window coordinates differ and drags have room.
    setBounds(1500, 1200, width, height);
    setVisible(true);
    addToDesktop(0);
}

TestWindow::~TestWindow() {
    removeAllChildren();
    release();
    holdModifiers({});
    removeFromDesktop();
}

juce::ComponentPeer* TestWindow::createNewPeer(int styleFlags, void*) {
    return new Peer(*this, styleFlags);
}

void TestWindow::show(juce::Component& child, juce::Rectangle<int> bounds) {
    addAndMakeVisible(child);
    child.setBounds(bounds);
}

TestWindow::Point TestWindow::centreOf(const juce::Component& child) const {
    return pointIn(child, child.getLocalBounds().getCentre());
}

void TestWindow::sendMouseEvent(Point point, bool buttonDown, int milliseconds) {
    auto& modifiers = juce::ModifierKeys::currentModifiers;
    modifiers =
        modifiers.withoutMouseButtons().withFlags(buttonDown ? juce::ModifierKeys::leftButtonModifier : 0);
    pointer = point;
    eventTimeMilliseconds += milliseconds;
    getPeer()->handleMouseEvent(juce::MouseInputSource::InputSourceType::mouse, point.toFloat(), modifiers,
                                juce::MouseInputSource::defaultPressure,
                                juce::MouseInputSource::defaultOrientation, eventTimeMilliseconds);
}

void TestWindow::moveTo(Point point) {
    sendMouseEvent(point, false, 0);
}

void TestWindow::press(Point point, int milliseconds) {
    moveTo(point);
    sendMouseEvent(point, true, milliseconds);
}

void TestWindow::dragTo(Point point, int milliseconds) {
    sendMouseEvent(point, true, milliseconds);
}

void TestWindow::release(int milliseconds) {
    sendMouseEvent(pointer, false, milliseconds);
}

void TestWindow::click(Point point) {
    press(point);
    release();
}

void TestWindow::doubleClick(Point point) {
    click(point);
    press(point, 50);
    release();
}

void TestWindow::drag(Point from, Point to, int steps) {
    press(from);
    for (int i = 1; i <= steps; ++i) dragTo(from + (to - from) * i / steps);
    release();
}

void TestWindow::turnWheel(Point point, float deltaY) {
    moveTo(point);
    const juce::MouseWheelDetails wheel{0.0f, deltaY, false, false, false};
    getPeer()->handleMouseWheel(juce::MouseInputSource::InputSourceType::mouse, point.toFloat(),
                                eventTimeMilliseconds += 100, wheel);
}

void TestWindow::holdModifiers(juce::ModifierKeys keys) {
    auto& modifiers = juce::ModifierKeys::currentModifiers;
    modifiers = modifiers.withOnlyMouseButtons().withFlags(keys.getRawFlags());
}

bool TestWindow::pressKey(const juce::KeyPress& key) {
    return getPeer()->handleKeyPress(key);
}

void TestWindow::type(const juce::String& text) {
    for (const juce::juce_wchar character : text) pressKey({int(character), {}, character});
}

juce::RectangleList<int> TestWindow::takeRepaintedArea() {
    return std::exchange(repaintedArea, {});
}

juce::Image snapshotOf(juce::Component& component, const juce::String& name) {
    const juce::Image image = component.createComponentSnapshot(component.getLocalBounds());
    const char* folder = std::getenv("KYT9_SNAPSHOTS");
    if (folder && name.isNotEmpty()) {
        const auto file =
            juce::File::getCurrentWorkingDirectory().getChildFile(folder).getChildFile(name + ".png");
        file.deleteFile();
        file.create();
        juce::FileOutputStream stream(file);
        juce::PNGImageFormat().writeImageToStream(image, stream);
    }
    return image;
}

}  // namespace Zel
