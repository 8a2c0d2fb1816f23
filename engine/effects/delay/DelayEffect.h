#pragma once

#include "engine/effects/common/DryWetEffect.h"
#include "engine/effects/common/kxParameterTypeDelayTime.h"
#include "engine/effects/delay/StereoDelayCore.h"
#include "engine/parameters/SteppedTypes.h"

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
    // Each delay's table starts with these rows.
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
    // Samples of a parameter that chooses a time or, when synced, a note value. One that is too long is
    // halved until it fits, and so stays on the beat.
    float delayOf(int32_t index) const;
    // Shortens one of two delays; the ratio is a value of SharedTypes::delayRatio.
    static Frame skewed(Frame delays, float ratio) {
        return {delays.left * std::min(ratio + 0.5f, 1.0f), delays.right * std::min(1.5f - ratio, 1.0f)};
    }

    static const kxParameterTypeOnOff onOffType;
    static const kxParameterTypeDelayTime timeType;

    StereoDelayCore core;

private:
    const kxParameterInfo syncedTime;
    const float strongestFeedback;
};

// The default of a time that stands at a note value of echoLengths, counted from 0.
constexpr float noteValue(int32_t step) {
    return float(step) / 19.0f;
}

}  // namespace Zel::H3M
