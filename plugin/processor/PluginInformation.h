#pragma once

#include <array>

#include "engine/patch/H3Patch.h"
#include "plugin/facade/ProcessorMixins.h"

namespace Zel {

// What the plug-in shows beside its parameters: meters, voices and the preset's name.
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
    enum Info { OutputLeft, OutputRight, Voices, Preset, count };
    static bool isNumber(int info) { return info >= 0 && info < Preset; }

    std::array<float, Preset> values = {};
    juce::String preset;
    uint32_t changes = 0;
};

}  // namespace Zel
