/*
 * Rejects absolute names before the lookup, because getChildFile would accept one and ignore the
 * folder.
 */
#include "ui/assets/NamedFiles.h"

namespace Zel {

juce::File resolveFileName(const juce::File& folder, const juce::String& name) {
    return juce::File::isAbsolutePath(name) ? juce::File() : folder.getChildFile(name);
}

}  // namespace Zel
