#pragma once

#include <juce_core/juce_core.h>

#include <string_view>

namespace Zel {

// juce::parseXML for files from outside. What would crash or hang that parser counts as malformed and gives
// null: elements nested more than 256 deep, declared entities, and processing instructions inside an element.
std::unique_ptr<juce::XmlElement> parseGuardedXml(std::string_view bytes);

}  // namespace Zel
