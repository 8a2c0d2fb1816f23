#include "engine/instance/GlobalSetting.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::GlobalSetting {

namespace {

const kxParameterTypeFloat fineTuneType{-100.0f, 100.0f, "%+.1f", "cents"};
const kxParameterTypeInt transposeType{-24, 24, "%+d", "semi"};
const kxParameterTypeInt polyphonyType{32, 64};
const kxParameterTypeInt controllerType{0, 119};
const kxParameterTypeString middleCType{"60|C3|C4"};
const kxParameterTypeFloat usageType{20.0f, 90.0f, "%.0f", "%"};

}  // namespace

const kxParameterInfo table[count] = {
    {MasterVolume, "MasterVolume", 0, 0.5f, "Global Volume", &SharedTypes::levelTo12dB},
    {MasterFineTune, "MasterFineTune", 0, 0.5f, "Global Fine Tune", &fineTuneType},
    {MasterTranspose, "MasterTranspose", 0, 0.5f, "Global Transpose", &transposeType},
    {MaxPolyphony, "MaxPolyphony", 0, 1.0f, "Max Polyphony", &polyphonyType},
    {BypassAllFX, "BypassAllFX", 0, 0.0f, "Bypass All Effects", &SharedTypes::onOff},
    {Knob1DefaultCC, "Knob1DefaultCC", 0, 91.0f / 119.0f, "Smart Knob 1 CC", &controllerType},
    {Knob2DefaultCC, "Knob2DefaultCC", 0, 93.0f / 119.0f, "Smart Knob 2 CC", &controllerType},
    {Knob3DefaultCC, "Knob3DefaultCC", 0, 74.0f / 119.0f, "Smart Knob 3 CC", &controllerType},
    {Knob4DefaultCC, "Knob4DefaultCC", 0, 71.0f / 119.0f, "Smart Knob 4 CC", &controllerType},
    {Knob5DefaultCC, "Knob5DefaultCC", 0, 73.0f / 119.0f, "Smart Knob 5 CC", &controllerType},
    {Knob6DefaultCC, "Knob6DefaultCC", 0, 72.0f / 119.0f, "Smart Knob 6 CC", &controllerType},
    {KeyswitchStart, "KeyswitchStart", 0, 24.0f / 127.0f, "Keyswitch Start", &SharedTypes::note},
    {KeyswitchDrums, "KeyswitchDrums", 0, 84.0f / 127.0f, "Keyswitch Start (Drums)", &SharedTypes::note},
    {OctaveDisplay, "OctaveDisplay", 0, 0.5f, "Label Middle C as", &middleCType},
    {MaxCPUUsage, "MaxCPUUsage", 0, 1.0f, "Max CPU Usage", &usageType},
    {ViewGroupName1, "ViewGroupName1"},
    {ViewGroupName1 + 1, "ViewGroupName2"},
    {ViewGroupName1 + 2, "ViewGroupName3"},
    {ViewGroupName1 + 3, "ViewGroupName4"},
    {ViewGroupName1 + 4, "ViewGroupName5"},
    {ViewGroupName1 + 5, "ViewGroupName6"},
    {ViewGroupName1 + 6, "ViewGroupName7"},
    {ViewGroupName8, "ViewGroupName8"},
};

}  // namespace Zel::H3M::GlobalSetting
