#pragma once

#include <juce_core/juce_core.h>

#include <map>
#include <unordered_map>

namespace Zel {

// Translates the handles that a reusable component definition uses into those of the data models, so that one
// definition can be placed many times. An empty remapping changes nothing.
struct HandleRemapping {
    HandleRemapping() = default;
    // The remapping in force inside a child, from its parent's and the one that its definition brings.
    HandleRemapping(const HandleRemapping& parent, const HandleRemapping& child, int repeatIndex);

    // "Osc*" remaps what is left of a handle without "Osc" through the table, and puts the result in place of
    // the star.
    void addPattern(const juce::String& key) { patterns.emplace(key, key.removeCharacters("*")); }

    // A result of more than 1024 characters becomes "Invalid", which names nothing.
    juce::String remap(const juce::String& handle) const;

    std::map<juce::String, juce::String> patterns;  // and what they hold beside the stars
    std::unordered_map<juce::String, juce::String> table;
};

// Replaces each "{Increment: Base 1, Step 2, Offset 10}" by Base + Offset + repeatIndex * Step, but not by
// less than 0. Step and Offset are optional. If any placeholder lacks Base, the text is returned as it is.
juce::String expandIncrementPlaceholders(const juce::String& text, int repeatIndex);

}  // namespace Zel
