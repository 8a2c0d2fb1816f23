#include "plugin/processor/PluginInformation.h"

namespace Zel {

juce::String PluginInformation::getInfoName(int info) {
    constexpr const char* names[] = {"Output Left", "Output Right", "Voices", "Preset"};
    if (info < 0 || info >= count) return {};
    if (info < FirstMacroUsed) return names[info];
    const bool isMacro = info < FirstBusUsed;
    return (isMacro ? "Macro " : "Bus ") +
           juce::String(1 + info - (isMacro ? FirstMacroUsed : FirstBusUsed)) + " Used";
}

std::pair<float, float> PluginInformation::getInfoRange(int info) {
    return {0.0f, info == Voices ? float(H3M::H3VoiceManager::maxVoices) : 1.0f};
}

juce::String PluginInformation::getInfoText(int info) {
    if (info == Preset) return preset;
    return isNumber(info) ? juce::String(values[size_t(info)]) : juce::String();
}

void PluginInformation::updateInformation(H3M::H3Patch& patch, const juce::String& presetName) {
    int32_t size = 0;
    std::array<float, count> present = {};
    if (const auto* meters =
            static_cast<const float*>(patch.getProperty(H3M::PatchProperty::StereoMeter, &size)))
        // Below -62 dB the engine's meters turn negative, which a peak hold would take for a peak.
        std::transform(meters, meters + 2, present.begin(),
                       [](float level) { return std::max(level, 0.0f); });
    if (const auto* voices =
            static_cast<const int32_t*>(patch.getProperty(H3M::PatchProperty::Voices, &size)))
        present[Voices] = float(*voices);
    const H3M::kxDSP& instrument = *patch.getPartDsp(0);
    for (int macro = 0; macro < H3M::VO6::macroCount; ++macro)
        present[size_t(FirstMacroUsed + macro)] = H3M::VO6::isMacroUsed(instrument, macro);
    for (int bus = 0; bus < H3M::VO6::busCount; ++bus)
        present[size_t(FirstBusUsed + bus)] = H3M::VO6::isBusUsed(instrument, bus);
    if (present == values && presetName == preset) return;
    values = present;
    preset = presetName;
    ++changes;
}

}  // namespace Zel
