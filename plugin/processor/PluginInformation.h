#pragma once

#include <array>

#include "engine/instruments/fm/VO6Parameters.h"
#include "engine/patch/H3Patch.h"
#include "plugin/facade/ProcessorMixins.h"

namespace Zel {

// What the plug-in shows beside its parameters: meters, voices, the preset's name, and which macros and buses
// are in use.
class PluginInformation : public AudioPluginInstanceExtendedInformation {
public:
    int getNumInfos() override { return count; }
    juce::String getInfoName(int info) override;
    Type getInfoType(int info) override { return info == Preset ? Text : Number; }
    float getInfoValue(int info) override { return isNumber(info) ? values[size_t(info)] : 0.0f; }
    std::pair<float, float> getInfoRange(int info) override;
    juce::String getInfoText(int info) override;
    uint32_t getInfoChangeCounter() override { return changes; }

protected:
    void updateInformation(H3M::H3Patch& patch, const juce::String& presetName);  // message thread

private:
    enum Info {
        OutputLeft,
        OutputRight,
        Voices,
        Preset,
        FirstMacroUsed,
        FirstBusUsed = FirstMacroUsed + H3M::VO6::macroCount,
        count = FirstBusUsed + H3M::VO6::busCount
    };
    static bool isNumber(int info) { return info >= 0 && info < count && info != Preset; }

    std::array<float, count> values = {};
    juce::String preset;
    uint32_t changes = 0;
};

}  // namespace Zel
