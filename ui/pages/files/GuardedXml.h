#pragma once

#include <juce_core/juce_core.h>

#include <string_view>

namespace Zel {

// juce::parseXML for files from outside. That parser recurses, so a text that nests elements more than 256
// deep or declares entities counts as malformed, and gives null.
std::unique_ptr<juce::XmlElement> parseGuardedXml(std::string_view bytes);

}  // namespace Zel
