#pragma once

#include <array>
#include <cstddef>

#include "engine/core/kxParameterInfo.h"

namespace Zel::H3M {

// The parameters that a version of SynthMulti has. Both use the same names, at different indices.
class SynthMultiParameters {
public:
    // clang-format off
    enum Id : int32_t {
        DriveOn, DistModel, DistMasterDrive, DistMix, DistSplitHP, DistSplitLP, DistSmooth, Mod1On,
        Mod1Mode, Mod1Rate, Mod1Drift, Mod1Stereo, Mod1Depth, Mod2On, Mod2Mode, Mod2Rate, Mod2Mix,
        Mod2Stereo, Mod2Fdbk, Mod2Depth, PitchOn, PitchInterval, PitchMode, PitchDepth,
        PitchPosition, DelOn, TapMode, Sync, Time, Time2, TapWidth, Feedback, FdbkSetup,
        FdbkResetOn, FdbkResetThresh, RevOn, SpaceMode, SpaceTime, SpaceDamp, SpacePreDel,
        EnvFdbkOn, EnvFdbk, EnvMixOn, EnvMix, WetEQOn, Low, High, HP, LP, Balance, Width, CompOn,
        CompAttack, CompRelease, CompDepth, CompMakeUp, CompRouting, DelOutMix, RevOutMix,
        CombinedMix, EQOn, EQMode, EQDepth, EQLowGain, EQLowFreq, EQMidGain, EQMidFreq, EQMidQ,
        EQHiMidGain, EQHiMidFreq, EQHiMidQ, EQHighGain, EQHighFreq, EQLowCut, EQHighCut, OutWidth,
        OutGain, OutLimit, OTT01, OTT02, OTT03, OTT04, OTT05, OTT06, OTT07, OTT08, OTT09, OTT10,
        FdbkHP, FdbkLP, FdbkFilterReso, FdbkResoFreq, FdbkLFO, FdbkLFORate, FdbkDist, FdbkComp,
        count
    };
    // clang-format on

    static const SynthMultiParameters first, second;

    const kxParameterInfo* getTable() const { return infos.data(); }
    int32_t getCount() const { return size; }
    int32_t getPublicCount() const { return indices[FdbkHP]; }  // without the shape of the feedback
    Id getId(int32_t index) const { return ids[size_t(index)]; }
    int32_t getIndex(Id id) const { return indices[id]; }  // -1 for one that this version doesn't have

    // The usual meaning of a value.
    static float toPlain(Id id, float x);
    static int32_t toStep(Id id, float x);

    // Rows of parameters with another meaning for now; their indices are the same in both versions.
    static const kxParameterInfo wowRate, tremoloRate, syncedTime, syncedTime2, spread;
    const kxParameterInfo* getIdleInfo(int32_t index) const { return &idleInfos[size_t(index)]; }  // "-"

private:
    enum Version { First, Second };
    explicit SynthMultiParameters(Version version);

    int32_t size = 0;
    std::array<kxParameterInfo, count> infos{}, idleInfos{};
    std::array<Id, count> ids{};
    std::array<int32_t, count> indices{};
};

}  // namespace Zel::H3M
