/*
 * Turns a text into four numbers and back. Parsing reports no error: a text that doesn't begin
 * with a number, such as "beta", simply gives 0.0.0.0.
 */
#include "editor/online/VersionNumber.h"

#include <sstream>

namespace Zel {

VersionNumber VersionNumber::parse(const juce::String& text) {
    std::istringstream stream(text.toStdString());
    stream.imbue(std::locale::classic());  // the host's locale may group digits with "."
    VersionNumber version;
    char separator = 0;
    for (uint32_t& part : version.parts) stream >> part >> separator;
    return version;
}

juce::String VersionNumber::toString() const {
    return juce::String::formatted("%u.%u.%u.%u", parts[0], parts[1], parts[2], parts[3]);
}

}  // namespace Zel
