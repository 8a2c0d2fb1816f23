#include "plugin/processor/Vo6Synth.h"

namespace Zel {

namespace {
constexpr const char* builtInPatch =
    "<?xml version='1.0'?><H3Patch><LevelTrim>0.42</LevelTrim><H3Part Type='VO6' "
    "Name='VO6'></H3Part></H3Patch>";
}

const char* const Vo6Synth::version = KYT9_VERSION;

Vo6Synth::Vo6Synth() : H3DREXSynthBase(builtInPatch) {}

void Vo6Synth::fillInPluginDescription(juce::PluginDescription& description) const {
    description.name = description.descriptiveName = name;
    description.manufacturerName = "ZEL Zavir Technology";
    description.category = "Synth";
    description.version = version;
    description.pluginFormatName = getWrapperTypeDescription(wrapperType);
    description.uniqueId = description.deprecatedUid = 0x4B797439;  // "Kyt9"
    description.isInstrument = true;
    description.numInputChannels = getTotalNumInputChannels();
    description.numOutputChannels = getTotalNumOutputChannels();
}

}  // namespace Zel
