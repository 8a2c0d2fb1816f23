/*
 * Computes a component's bounds from four edge expressions and repeats this when a component they
 * refer to moves or resizes. update() puts a placement in a queue, and the outermost update()
 * empties it through place(), which resolves the edges, listens to the components they named and
 * sets the bounds. Setting them can notify other placements, which join the same queue. Queue and
 * flag are shared by all placements without a lock, so all of this must stay on one thread; only
 * the sibling check keeps clear of them.
 */
#include "ui/touch/connectables/RelativePlacement.h"

#include <deque>
#include <unordered_set>

#include "ui/values/BoundsData.h"
#include "ui/values/PageLimits.h"

namespace Zel {

namespace {

// One move leads to others. They wait here instead of nesting, so a long chain can't overflow the stack.
std::deque<RelativePlacement*> queuedPlacements;
bool isPlacing = false;

std::optional<juce::RelativeRectangle> parseRelativeRectangle(const juce::String& text) {
    if (text.length() > PageLimits::expressionLength) return std::nullopt;  // JUCE's parser recurses
    auto position = text.getCharPointer();
    juce::RelativeRectangle rectangle;
    // parse() reads up to the next comma and moves `position` past it, so each pass gets the
    // following edge.
    for (auto* edge : {&rectangle.left, &rectangle.top, &rectangle.right, &rectangle.bottom}) {
        juce::String error;
        const juce::Expression expression = juce::Expression::parse(position, error);
        if (error.isNotEmpty()) return std::nullopt;
        *edge = expression;
    }
    return rectangle;
}

// Notes whether an expression looks beyond the components that enclose it.
struct SiblingFinder final : juce::Expression::Scope {
    // The value doesn't matter here, but JUCE's default would give up at the first symbol and miss
    // later names.
    juce::Expression getSymbolValue(const juce::String&) const override { return {}; }
    // Visiting itself again follows chains: "parent.parent.width" finds no sibling,
    // "parent.knob.right" does.
    void visitRelativeScope(const juce::String& name, Visitor& visitor) const override {
        if (name == "parent")
            visitor.visit(*this);
        else
            hasFoundSibling = true;
    }

    mutable bool hasFoundSibling = false;
};

}  // namespace

bool RelativePlacement::dependsOnSiblings(const juce::String& text) {
    const SiblingFinder finder;
    if (const auto rectangle = parseRelativeRectangle(text)) rectangle->resolve(&finder);
    return finder.hasFoundSibling;
}

// Gives the symbols of an expression their values, and notes which components it refers to.
class RelativePlacement::Scope final : public juce::Expression::Scope {
public:
    struct References {
        std::vector<juce::Component*> components;
        bool lacksSibling = false;
    };

    Scope(juce::Component& component, References& references)
        : bounds(component.getBounds()), component(component), references(references) {}

    juce::Expression getSymbolValue(const juce::String& symbol) const override {
        const std::pair<const char*, int> values[] = {
            {"x", bounds.getX()},         {"left", bounds.getX()},       {"y", bounds.getY()},
            {"top", bounds.getY()},       {"right", bounds.getRight()},  {"bottom", bounds.getBottom()},
            {"width", bounds.getWidth()}, {"height", bounds.getHeight()}};
        for (const auto& [name, value] : values)
            if (symbol == name) return juce::Expression(double(value));
        return juce::Expression::Scope::getSymbolValue(symbol);
    }

    void visitRelativeScope(const juce::String& name, Visitor& visitor) const override {
        juce::Component* parent = component.getParentComponent();
        juce::Component* target = !parent || name == "parent" ? parent : parent->findChildWithID(name);
        // If no sibling has the name, the parent is noted instead: it reports new children, and
        // componentChildrenChanged() then tries again.
        if (parent) references.components.push_back(target ? target : parent);
        if (target) return visitor.visit(Scope(*target, references));
        references.lacksSibling = true;
        juce::Expression::Scope::visitRelativeScope(name, visitor);  // the edge evaluates to 0
    }

    // A working copy, so that resolve() can feed each round's result to the next without moving
    // the component.
    juce::Rectangle<int> bounds;

private:
    juce::Component& component;
    References& references;
};

void RelativePlacement::apply(juce::Component& component, const juce::String& text) {
    auto* placement = dynamic_cast<RelativePlacement*>(component.getPositioner());
    if (!placement) component.setPositioner(placement = new RelativePlacement(component, text));
    placement->update();
}

RelativePlacement::RelativePlacement(juce::Component& component, const juce::String& text)
    : Positioner(component), rectangle(parseRelativeRectangle(text)) {}

// The sources and the queue hold plain pointers to this placement, so both must forget it.
RelativePlacement::~RelativePlacement() {
    listenTo({});
    std::erase(queuedPlacements, this);
}

void RelativePlacement::componentChildrenChanged(juce::Component&) {
    if (awaitsSibling) update();
}

// If B follows the parent and A follows B, a resized parent queues B. Placing B notifies A, which
// only joins the queue because isPlacing is set, and the outer loop places it next.
void RelativePlacement::update() {
    if (!std::exchange(isQueued, true)) queuedPlacements.push_back(this);
    if (isPlacing) return;
    const juce::ScopedValueSetter placing(isPlacing, true);
    while (!queuedPlacements.empty()) {
        RelativePlacement& next = *queuedPlacements.front();
        queuedPlacements.pop_front();
        // Cleared before place(), so that a move caused by the placement can queue this one again.
        next.isQueued = false;
        next.place();
    }
}

void RelativePlacement::place() {
    if (!rectangle) return;
    Scope::References references;
    Scope scope(getComponent(), references);
    const std::optional<juce::Rectangle<int>> bounds = resolve(scope);
    awaitsSibling = references.lacksSibling;
    listenTo(std::move(references.components));
    // This check walks `sources`, so it must come after listenTo(). A circular text is dropped for
    // good.
    if (dependsOnItself()) {
        rectangle.reset();
        listenTo({});
    } else if (bounds) {
        getComponent().setBounds(*bounds);
    }
}

// Edges may refer to each other, as in "left + 40", so they are evaluated until they stop changing.
std::optional<juce::Rectangle<int>> RelativePlacement::resolve(Scope& scope) const {
    // With "100, 0, left + 40, 20" and bounds that start at zero, round 1 gets a right edge of 40
    // from the old left, round 2 gets 140, and round 3 confirms it.
    for (int round = 0; round < 8; ++round) {
        const juce::Rectangle<float> exact = rectangle->resolve(&scope);
        const auto bounds = limitedRectangle(exact.getX(), exact.getY(), exact.getWidth(), exact.getHeight())
                                .getSmallestIntegerContainer();
        if (bounds == std::exchange(scope.bounds, bounds)) return bounds;
    }
    // An edge such as "left + 1" for the left itself grows every round and never settles, so the
    // component stays put.
    return std::nullopt;
}

void RelativePlacement::listenTo(std::vector<juce::Component*> components) {
    std::ranges::sort(components);
    components.erase(std::unique(components.begin(), components.end()), components.end());
    // A listener that is added again during a notification would be called again, so only changes are made.
    for (juce::Component* source : sources)
        if (!std::ranges::binary_search(components, source)) source->removeComponentListener(this);
    // JUCE ignores a listener that it already has, so sources kept from before are unaffected.
    for (juce::Component* source : components) source->addComponentListener(this);
    sources = std::move(components);
}

// Follows sources from placement to placement. If A refers to B and is placed first, it finds no
// loop yet; when B, referring to A, is placed, the path B, A, B leads back and B gives up.
// `visited` ends the search in loops that don't contain this placement.
bool RelativePlacement::dependsOnItself() const {
    std::vector<juce::Component*> open = sources;
    std::unordered_set<const RelativePlacement*> visited;
    while (!open.empty()) {
        const auto* placement = dynamic_cast<RelativePlacement*>(open.back()->getPositioner());
        open.pop_back();
        if (placement == this) return true;
        if (placement && visited.insert(placement).second)
            open.insert(open.end(), placement->sources.begin(), placement->sources.end());
    }
    return false;
}

}  // namespace Zel
