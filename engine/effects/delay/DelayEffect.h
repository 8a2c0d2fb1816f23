#pragma once

#include "engine/effects/common/DryWetEffect.h"
#include "engine/effects/common/EchoLengthType.h"
#include "engine/effects/common/kxParameterTypeDelayTime.h"
#include "engine/effects/delay/StereoDelayCore.h"

namespace Zel::H3M {

// What all delays have in common: echoes on a note value or at a time, which come back thinner and duller.
class DelayEffect : public DryWetEffect {
public:
    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // audio
    void notify(uint32_t flags, double value) override;                        // audio
    void setParameter(int32_t index, float value) override;                    // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == Time; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

protected:
    // Each delay's table starts with these rows. DelayEffect also serves the rows "PingPong" and "Ratio",
    // wherever a table has them.
    enum CommonParameter : int32_t { Sync, Time, Feedback, LowCut, HighCut, Mix, commonCount };
    using Frame = StereoDelayCore::Frame;

    // Full feedback keeps an echo as loud as it was; strong feedback lets it grow.
    DelayEffect(kxDSP_Parent* owner, H3ProcessContext* context, const kxParameterInfo* table, int32_t count,
                bool hasStrongFeedback = false);

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;

    virtual void updateTimes();   // after a change of time or tempo
    void setTimes(Frame delays);  // samples
    virtual void updateCuts();
    bool isSynced() const { return getParameter(Sync) >= 0.5f; }
    // Samples of a parameter that chooses a time or, when synced, a note value.
    float delayOf(int32_t index) const;
    Frame skewed(Frame delays) const;  // by the ratio: one side is shortened

    static const kxParameterTypeDelayTime timeType;
    EchoLengthType noteValueType;  // of times when synced

    StereoDelayCore core;

private:
    double samplesPerBeat() const;
    void followTempo();
    void showTimesAgain();

    const kxParameterInfo syncedTime;
    const float strongestFeedback;
    const int32_t pingPong, ratio;  // rows, or -1
};

// The default of a time that stands at a note value of echoLengths, counted from 0.
constexpr float noteValue(int32_t step) {
    return float(step) / 19.0f;
}

}  // namespace Zel::H3M
