#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>
#include <vector>

namespace Zel {

// Keeps a component at the place that the text of a juce::RelativeRectangle gives, such as
// "knob.right, 0, left + 40, parent.height". Unlike JUCE's own positioner it is safe with any text: one that
// is malformed, too long or circular leaves the component where it is. Message thread.
class RelativePlacement final : public juce::Component::Positioner, private juce::ComponentListener {
public:
    // The component owns its placement. If it has one already, that one is applied again.
    static void apply(juce::Component& component, const juce::String& text);
    ~RelativePlacement() override;

    // Whether the text refers to other components than those that enclose it. Any thread.
    static bool dependsOnSiblings(const juce::String& text);

private:
    class Scope;

    RelativePlacement(juce::Component& component, const juce::String& text);

    void update();
    void place();
    std::optional<juce::Rectangle<int>> resolve(Scope& scope) const;
    void listenTo(std::vector<juce::Component*> components);
    bool dependsOnItself() const;

    void applyNewBounds(const juce::Rectangle<int>&) override {}
    void componentMovedOrResized(juce::Component&, bool, bool) override { update(); }
    void componentChildrenChanged(juce::Component&) override;
    void componentBeingDeleted(juce::Component& source) override { std::erase(sources, &source); }

    std::optional<juce::RelativeRectangle> rectangle;  // empty if the text is of no use
    std::vector<juce::Component*> sources;             // the components that it refers to
    bool awaitsSibling = false;
    bool isQueued = false;
};

}  // namespace Zel
