#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>
#include <map>

namespace Zel {

// Animates components with one of JUCE's animators, and calls back when an animation has ended.
class DrexComponentAnimator final : private juce::ChangeListener {
public:
    using Completion = std::function<void(juce::Component*)>;

    explicit DrexComponentAnimator(juce::ComponentAnimator& animator);  // which outlives this
    ~DrexComponentAnimator() override;

    // A completion replaces the component's previous one. It isn't called if the component is deleted first.
    void animateComponent(juce::Component* component, juce::Rectangle<int> finalBounds, float finalAlpha,
                          int milliseconds, bool useProxy, double startSpeed, double endSpeed,
                          Completion completion = {});

private:
    struct Pending {
        juce::Component::SafePointer<juce::Component> component;
        Completion completion;
    };

    void changeListenerCallback(juce::ChangeBroadcaster*) override;

    juce::ComponentAnimator& animator;
    std::map<juce::Component*, Pending> pending;
};

}  // namespace Zel
