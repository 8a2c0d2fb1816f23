#include "ui/touch/scrolling/DrexComponentAnimator.h"

#include <vector>

namespace Zel {

DrexComponentAnimator::DrexComponentAnimator(juce::ComponentAnimator& animator) : animator(animator) {
    animator.addChangeListener(this);
}

DrexComponentAnimator::~DrexComponentAnimator() {
    animator.removeChangeListener(this);
}

void DrexComponentAnimator::animateComponent(juce::Component* component, juce::Rectangle<int> finalBounds,
                                             float finalAlpha, int milliseconds, bool useProxy,
                                             double startSpeed, double endSpeed, Completion completion) {
    if (completion) pending[component] = {component, std::move(completion)};
    animator.animateComponent(component, finalBounds, finalAlpha, milliseconds, useProxy, startSpeed,
                              endSpeed);
}

// The finished ones are taken out first, because a completion may start an animation or delete this object.
void DrexComponentAnimator::changeListenerCallback(juce::ChangeBroadcaster*) {
    std::vector<Pending> finished;
    std::erase_if(pending, [&](const auto& entry) {
        if (animator.isAnimating(entry.first)) return false;
        finished.push_back(entry.second);
        return true;
    });
    for (auto& [component, completion] : finished)
        if (component) completion(component);
}

}  // namespace Zel
