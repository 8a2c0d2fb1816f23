#pragma once

#include <juce_core/juce_core.h>

namespace Zel {

class JsonArchive;

// Names something that the page does when a control reports an event.
struct ActionDescription {
    void loadDescription(JsonArchive& archive);

    juce::String handler;  // such as "Toggle Switch"
    juce::String handleName;
    juce::String additionalData;
};

}  // namespace Zel
