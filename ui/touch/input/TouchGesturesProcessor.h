#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "plugin/signals/Notifier.h"
#include "ui/touch/input/EnableableBase.h"
#include "ui/touch/input/TouchGesturesListener.h"

namespace Zel {

// Recognises gestures in the mouse and touch events of a component and reports them to its listeners. It
// starts enabled. A listener may delete it from a callback.
class TouchGesturesProcessor final : private juce::MouseListener,
                                     private juce::MultiTimer,
                                     public EnableableBase<LockingPolicies::UIThreadOnly> {
public:
    TouchGesturesProcessor(juce::Component* watched, TouchGestureFlags flags, bool includeChildren = true);
    ~TouchGesturesProcessor() override;

    void addListener(TouchGesturesListener* listener, bool atEnd = true);
    void removeListener(TouchGesturesListener* listener);
    // After a long press, the drags that follow aren't reported. So whoever drags doesn't ask for it in
    // passing.
    void setFlags(TouchGestureFlags newFlags) { flags = newFlags; }

    // Takes events from a further component, also while the processor is disabled.
    void watchComponent(juce::Component* component);
    void unwatchComponent(juce::Component* component);

    // Two-finger tracking, which the mouse handlers feed. Only the input sources 1 and 2 take part.
    void fingerPressed(int sourceIndex, juce::Point<int> screenPosition);
    void fingerMoved(int sourceIndex, juce::Point<int> screenPosition);
    void fingerReleased(int sourceIndex);
    int countActiveTouches() const;

private:
    enum TimerId { longPressTimer, tapTimer };
    using Listeners = Notifier<TouchGesturesListener>;

    void enabledChanged(bool enabled) override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void mouseDoubleClick(const juce::MouseEvent& event) override;
    void timerCallback(int timerId) override;

    bool wants(TouchGestureFlags anyOf) const { return (uint8_t(flags) & uint8_t(anyOf)) != 0; }
    bool tracksFinger(int sourceIndex) const;
    bool isInside(const juce::MouseEvent& event) const;
    TouchDragInfo advanceDrag(const juce::MouseEvent& event);
    void stopTimers();

    // Returns false if a listener has deleted the processor.
    template <class Operation, class... Arguments>
    bool report(Operation operation, const Arguments&... arguments);

    const std::shared_ptr<Listeners> listeners = std::make_shared<Listeners>();  // shared with report
    const juce::Component::SafePointer<juce::Component> watched;
    std::vector<juce::Component::SafePointer<juce::Component>> listenedTo;
    TouchGestureFlags flags;
    const bool includeChildren;

    std::optional<juce::Point<float>> lastDragPosition;      // on the screen
    std::array<std::optional<juce::Point<int>>, 2> fingers;  // on the screen, while down
    TwoTouchInfo twoTouch;
    bool longPressFired = false;
    bool pressedInside = false;
    bool twoTouchActive = false;
};

}  // namespace Zel
