#include "engine/effects/distortion/ProfiledDistortion.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString modelType{
    "Amp Classic|Amp Heavy|Tubes|Transformer|Vinyl|Speaker|Diodes|Synth|Digital"};
const kxParameterTypeExp splitType{5, 20000, "Hz", "%.0f"};
const kxParameterTypeExp smoothType{1000, 20000, "Hz", "%.0f"};

const kxParameterTypePercent softType{0, 100, "%.2f"};
const kxParameterTypeExp lowPassType{20, 20000, "Hz", "%.0f"};
const kxParameterTypeFloat thresholdType{-24, 0};
const kxParameterTypeExp lowShelfType{100, 2000, "Hz", "%.0f"};
const kxParameterTypeExp highShelfType{500, 10000, "Hz", "%.0f"};
const kxParameterTypeFloat shelfGainType{-24, 24, "%.1f", "dB"};
const kxParameterTypeFloat qType{0, 1, "%.2f", "Hz"};
const kxParameterTypeString modeType{"BiTube|Sine|Vinyl|Integrate|Differentiate|Uni-Tube+|Wrapped|Diodes"};
const kxParameterTypeFloat differentiatorType{10, 200, "%.0f", "Hz"};
const kxParameterTypeExp dcType{5, 100, "Hz", "%.0f"};
const kxParameterTypeFloat copyType{10, 300};
const kxParameterTypeFloat leakType{1, 100, "%.1f", "hz"};
}  // namespace

const kxParameterInfo ProfiledDistortion::parameters[] = {
    {DistMasterDrive, "DistMasterDrive", 0, 0, "Distortion Depth", &SharedTypes::percent},
    {DistVary, "DistVary", 0, 0, "Distortion Vary", &SharedTypes::percent},
    {DistModel, "DistModel", 0, 0, "Distortion Model", &modelType},
    {DistMix, "DistMix", 0, 1, "Distortion Mix", &SharedTypes::percent},
    {DistSplitHP, "DistSplitHP", 0, 0, "Distortion Input HP", &splitType},
    {DistSplitLP, "DistSplitLP", 0, 1, "Distortion Input LP", &splitType},
    {DistSmooth, "DistSmooth", 0, 1, "Distortion Smooth", &smoothType},
    {DistDepthOffset, "DistDepthOffset", 0, 1, "Distortion Depth Offset", &SharedTypes::percent},
    {DistOversample, "DistOversample", 0, 1, "DistOversample", &SharedTypes::onOff},
    {DistTube1On, "DistTube1On", 0, 0, "DistTube1On", &SharedTypes::onOff},
    {DistTube1Drive, "DistTube1Drive", 0, 0, "DistTubeDrive", &SharedTypes::percent},
    {DistTube1Soft, "DistTube1Soft", 0, 0, "DistTubePoint", &softType},
    {DistTube1Bias, "DistTube1Bias", 0, 0.5f, "DistTubeDepth", &SharedTypes::biPercent},
    {DistTube1VolComp, "DistTube1VolComp", 0, 0, "DistTube1VolComp", &SharedTypes::percent},
    {DistTube1OutLPFreq, "DistTube1OutLPFreq", 0, 1, "DistTube1OutLPFreq", &lowPassType},
    {DistTube1OutVol, "DistTube1OutVol", 0, 1, "DistTube1OutVol", &SharedTypes::levelTable},
    {DistTube1VolCompThresh, "DistTube1VolCompThresh", 0, 0, "DistTube1VolCompThresh", &thresholdType},
    {DistTube2On, "DistTube2On", 0, 0, "DistTube2On", &SharedTypes::onOff},
    {DistTube2Drive, "DistTube2Drive", 0, 0, "DistTubeDrive", &SharedTypes::percent},
    {DistTube2Soft, "DistTube2Soft", 0, 0, "DistTubePoint", &softType},
    {DistTube2Bias, "DistTube2Bias", 0, 0.5f, "DistTubeDepth", &SharedTypes::biPercent},
    {DistTube2VolComp, "DistTube2VolComp", 0, 0, "DistTube2VolComp", &SharedTypes::percent},
    {DistTube2OutLPFreq, "DistTube2OutLPFreq", 0, 1, "DistTube2OutLPFreq", &lowPassType},
    {DistTube2OutVol, "DistTube2OutVol", 0, 1, "DistTube2OutVol", &SharedTypes::levelTable},
    {DistTube2VolCompThresh, "DistTube2VolCompThresh", 0, 0, "DistTube2VolCompThresh", &thresholdType},
    {DistTube3On, "DistTube3On", 0, 1, "DistTube3On", &SharedTypes::onOff},
    {DistTube3Drive, "DistTube3Drive", 0, 0, "DistTube3Drive", &SharedTypes::percent},
    {DistTube3Soft, "DistTube3Soft", 0, 0, "DistTube3Soft", &softType},
    {DistTube3Bias, "DistTube3Bias", 0, 0.5f, "DistTube3Bias", &SharedTypes::biPercent},
    {DistTube3VolComp, "DistTube3VolComp", 0, 0, "DistTube3VolComp", &SharedTypes::percent},
    {DistTube3OutLPFreq, "DistTube3OutLPFreq", 0, 1, "DistTube3OutLPFreq", &lowPassType},
    {DistTube3OutVol, "DistTube3OutVol", 0, 1, "DistTube3OutVol", &SharedTypes::levelTable},
    {DistTube3VolCompThresh, "DistTube3VolCompThresh", 0, 0, "DistTube3VolCompThresh", &thresholdType},
    {DistTube3PreLoShelfFreq, "DistTube3PreLoShelfFreq", 0, 0.5f, "DistTube3PreLoShelfFreq", &lowShelfType},
    {DistTube3PreLoShelfGain, "DistTube3PreLoShelfGain", 0, 0.5f, "DistTube3PreLoShelfGain", &shelfGainType},
    {DistTube3PreLoShelfQ, "DistTube3PreLoShelfQ", 0, 0.5f, "DistTube3PreLoShelfQ", &qType},
    {DistTube3PreHiShelfFreq, "DistTube3PreHiShelfFreq", 0, 1, "DistTube3PreHiShelfFreq", &highShelfType},
    {DistTube3PreHiShelfGain, "DistTube3PreHiShelfGain", 0, 0.5f, "DistTube3PreHiShelfGain", &shelfGainType},
    {DistTube3PreHiShelfQ, "DistTube3PreHiShelfQ", 0, 0.27f, "DistTube3PreHiShelfQ", &qType},
    {DistTube3PostLoShelfFreq, "DistTube3PostLoShelfFreq", 0, 1, "DistTube3PostLoShelfFreq", &lowShelfType},
    {DistTube3PostLoShelfGain, "DistTube3PostLoShelfGain", 0, 0.5f, "DistTube3PostLoShelfGain",
     &shelfGainType},
    {DistTube3PostLoShelfQ, "DistTube3PostLoShelfQ", 0, 0.27f, "DistTube3PostLoShelfQ", &qType},
    {DistTube3PostHiShelfFreq, "DistTube3PostHiShelfFreq", 0, 1, "DistTube3PostHiShelfFreq", &highShelfType},
    {DistTube3PostHiShelfGain, "DistTube3PostHiShelfGain", 0, 0.5f, "DistTube3PostHiShelfGain",
     &shelfGainType},
    {DistTube3PostHiShelfQ, "DistTube3PostHiShelfQ", 0, 0.27f, "DistTube3PostHiShelfQ", &qType},
    {DistTube3Mode, "DistTube3Mode", 0, 0, "DistTube3Mode", &modeType},
    {DistTube3SineStereo, "DistTube3SineStereo", 0, 0, "DistTube3SineStereo", &SharedTypes::onOff},
    {DistLowShelfMasterLink, "DistLowShelfMasterLink", 0, 0, "DistLowShelfMasterLink", &SharedTypes::percent},
    {DistTube3DiffHPFreq, "DistTube3DiffHPFreq", 0, 0, "DistTube3DiffHPFreq", &differentiatorType},
    {DistOutGain, "DistOutGain", 0, 0.708f, "DistOutGain", &SharedTypes::levelTo6dB},
    {DistDCFreq, "DistDCFreq", 0, 0, "DistDCFreq", &dcType},
    {DistOutLPQ, "DistOutLPQ", 0, 0.7f, "DistOutLPQ", &qType},
    {DistAddLPFreq, "DistAddLPFreq", 0, 0, "DistAddLPFreq", &copyType},
    {DistAddLPGain, "DistAddLPGain", 0, 0, "DistAddLPGain", &SharedTypes::levelTo6dB},
    {DistIntegratorLeak, "DistIntegratorLeak", 0, 0, "DistIntegratorLeak", &leakType},
    {firstSpareOfModel + 0, "DistTube1Unused", 0, 1, "DistTube1Unused", &SharedTypes::percent},
    {firstSpareOfModel + 1, "DistTube2Unused", 0, 1, "DistTube2Unused", &SharedTypes::percent},
    {firstSpareOfModel + 2, "DistTube3Dummy6", 0, 0, "DistTube3Dummy6", &SharedTypes::percent},
    {firstSpareOfModel + 3, "DistTube3Dummy7", 0, 0, "DistTube3Dummy7", &SharedTypes::percent},
    {firstSpareOfModel + 4, "DistTube3Dummy8", 0, 0, "DistTube3Dummy8", &SharedTypes::percent},
    {firstSpareOfModel + 5, "DistTube3Dummy9", 0, 0, "DistTube3Dummy9", &SharedTypes::percent},
    {firstSpareOfModel + 6, "DistTube3Dummy10", 0, 0, "DistTube3Dummy10", &SharedTypes::percent},
    {firstSpare + 0, "DistDummy6", 0, 0, "DistDummy6", &SharedTypes::percent},
    {firstSpare + 1, "DistDummy7", 0, 0, "DistDummy7", &SharedTypes::percent},
    {firstSpare + 2, "DistDummy8", 0, 0, "DistDummy8", &SharedTypes::percent},
    {firstSpare + 3, "DistDummy9", 0, 0, "DistDummy9", &SharedTypes::percent},
    {firstSpare + 4, "DistDummy10", 0, 0, "DistDummy10", &SharedTypes::percent},
    {firstSpare + 5, "DistDummy11", 0, 0, "DistDummy11", &SharedTypes::percent},
    {firstSpare + 6, "DistDummy12", 0, 0, "DistDummy12", &SharedTypes::percent},
    {firstSpare + 7, "DistDummy13", 0, 0, "DistDummy13", &SharedTypes::percent},
    {firstSpare + 8, "DistDummy14", 0, 0, "DistDummy14", &SharedTypes::percent},
    {firstSpare + 9, "DistWriteAction", 0, 0, "DistWriteAction", &SharedTypes::onOff},
};

// clang-format off
const float ProfiledDistortion::models[firstSpare - DistTube1On][modelCount] = {
    {1, 0, 1, 0, 0, 0, 0, 0, 0},  // DistTube1On
    {0.1f, 0, 0.115f, 0.74f, 0.1f, 0, 0.1f, 0, 0.74f},  // DistTube1Drive
    {0.245f, 0, 1, 0.245f, 0.245f, 0, 0.245f, 0, 0.245f},  // DistTube1Soft
    {0.7485f, 0.5f, 0.5f, 0.7485f, 0.7485f, 0.5f, 0.7485f, 0.5f, 0.7485f},  // DistTube1Bias
    {0, 0, 0, 0, 0, 0, 0, 0, 0},  // DistTube1VolComp
    {1, 1, 1, 1, 1, 1, 1, 1, 1},  // DistTube1OutLPFreq
    {1, 1, 1, 1, 1, 1, 1, 1, 1},  // DistTube1OutVol
    {1, 1, 1, 1, 1, 1, 1, 1, 1},  // DistTube1VolCompThresh
    {1, 0, 0, 0, 0, 0, 0, 0, 0},  // DistTube2On
    {0.05f, 0, 0, 0, 0, 0, 0, 0, 0},  // DistTube2Drive
    {0.225f, 0, 1, 0.6f, 1, 0, 1, 0, 0.6f},  // DistTube2Soft
    {0.25f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f},  // DistTube2Bias
    {0, 0, 0, 0, 0, 0, 0, 0, 0},  // DistTube2VolComp
    {1, 1, 1, 0.42f, 1, 1, 1, 1, 0.42f},  // DistTube2OutLPFreq
    {1, 1, 1, 1, 1, 1, 1, 1, 1},  // DistTube2OutVol
    {1, 1, 1, 1, 1, 1, 1, 1, 1},  // DistTube2VolCompThresh
    {1, 1, 1, 1, 1, 1, 1, 1, 1},  // DistTube3On
    {0.4f, 1, 1, 0.97f, 0.7005f, 0.795f, 1, 0.3f, 0.405f},  // DistTube3Drive
    {0.245f, 0.02f, 0.71f, 0.5f, 0.6f, 0, 0.63f, 0, 0},  // DistTube3Soft
    {0.5f, 0.5f, 0.5f, 0.5f, 0, 0.5f, 0, 0.5f, 0.5f},  // DistTube3Bias
    {0.765f, 0.7f, 0, 0, 0, 0, 0, 0.1975f, 0.3f},  // DistTube3VolComp
    {0.94f, 0.941f, 0.865f, 0.885f, 1, 1, 0.92605f, 1, 0.95835f},  // DistTube3OutLPFreq
    {0.885f, 1, 0.612f, 0.7965f, 1, 1, 0.7065f, 0.5005f, 0.817f},  // DistTube3OutVol
    {0.5f, 0.25f, 1, 0.5f, 0.5f, 0, 0.5f, 0.5f, 0.5f},  // DistTube3VolCompThresh
    {0.1355f, 0.525f, 0.4905f, 0.4195f, 0, 0, 0.367f, 0.525f, 0.232f},  // DistTube3PreLoShelfFreq
    {0.312f, 0.246f, 0.5f, 0.437f, 0.3745f, 0.5f, 0, 0.5f, 0.4575f},  // DistTube3PreLoShelfGain
    {0.3035f, 0.5f, 0.3035f, 0.195f, 0.3035f, 0.37f, 0.8f, 0.5f, 0.195f},  // DistTube3PreLoShelfQ
    {0.468f, 0.695f, 0.5245f, 0.4f, 0.355f, 0, 0.555f, 0.695f, 0.46276f},  // DistTube3PreHiShelfFreq
    {0.374f, 0.3125f, 0.542f, 0.6255f, 0.4365f, 0.5f, 0.5f, 0.5f, 0.5415f},  // DistTube3PreHiShelfGain
    {0.502f, 0.5985f, 0.5015f, 0.502f, 0.502f, 0.5f, 0.502f, 0.5f, 0.502f},  // DistTube3PreHiShelfQ
    {0.135f, 0.232f, 0.311f, 0.4215f, 0, 0.2315f, 0.76862f, 0.232f, 0.2315f},  // DistTube3PostLoShelfFreq
    {0.687f, 0.7075f, 0.5f, 0.584f, 0.624f, 0.5f, 0.5f, 0.5835f, 0.5425f},  // DistTube3PostLoShelfGain
    {0.2955f, 0.4045f, 0.2955f, 0.195f, 0.2955f, 0.355f, 0.2955f, 0.2495f, 0.195f},  // DistTube3PostLoShelfQ
    {0.4705f, 0.6445f, 0.565f, 0.37f, 0.3555f, 0.2325f, 0.3555f, 0.6445f, 0.46276f},  // DistTube3PostHiShelfFreq
    {0.6255f, 0.668f, 0.459f, 0.3545f, 0.5625f, 0.58333f, 0.5f, 0.5f, 0.4585f},  // DistTube3PostHiShelfGain
    {0.505f, 0.602f, 0.505f, 0.505f, 0.505f, 0.327f, 0.505f, 0.602f, 0.505f},  // DistTube3PostHiShelfQ
    {0, 0, 0.71429f, 0.42857f, 0.28571f, 0.57143f, 1, 0.2f, 0.85714f},  // DistTube3Mode
    {0, 0, 0, 0, 0, 1, 0, 1, 1},  // DistTube3SineStereo
    {0.205f, 0.2f, 0.19f, 0.2f, 0.205f, 0.204f, 0.205f, 0.2f, 0.2f},  // DistLowShelfMasterLink
    {0, 0, 1, 0, 0, 1, 0, 0, 0},  // DistTube3DiffHPFreq
    {0.708f, 0.708f, 0.708f, 0.708f, 0.708f, 0.708f, 0.708f, 0.708f, 0.708f},  // DistOutGain
    {0.245f, 0, 0.69f, 0.245f, 0.245f, 0, 0.245f, 0, 0.245f},  // DistDCFreq
    {0.7f, 0.7f, 0.7f, 0.7f, 0.7f, 0.7f, 0.7f, 0.7f, 0.7f},  // DistOutLPQ
    {0, 0, 0, 0.0345f, 0, 0, 0, 0, 0.0345f},  // DistAddLPFreq
    {0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5015f},  // DistAddLPGain
    {0.1f, 0.1f, 0.1f, 0.1f, 0.1f, 0.0405f, 0.1f, 0.1f, 0},  // DistIntegratorLeak
};
// clang-format on

}  // namespace Zel::H3M
