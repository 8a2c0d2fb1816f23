#include "plugin/processor/PluginWrapperBase.h"

// What the framework's wrappers of all formats call for each instance.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter() {
    return new Zel::PluginWrapperBase;
}
