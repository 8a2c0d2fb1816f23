#pragma once

#include "engine/effects/delay/DelayEffect.h"
#include "engine/effects/delay/TapPattern.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

// What delays with a rhythm of four echoes have in common. The Time is that of the whole pattern.
template <size_t speakers>
class PatternDelay : public DelayEffect {
public:
    void setParameter(int32_t index, float value) override {  // audio
        DelayEffect::setParameter(index, value);
        if (index < firstTap || index >= firstTap + tapCount * rowsPerTap) return;
        const int32_t tap = (index - firstTap) / rowsPerTap;
        if (index == rowOf(tap, Place)) updateTimes();
        const float level = getParameter(rowOf(tap, Level));  // the square root of its gain
        pattern.setGains(size_t(tap), gainsAt(getParameter(rowOf(tap, Pan)), level * level));
    }

protected:
    static constexpr int32_t tapCount = 4;
    // Each tap has these rows; a delay may add more after them.
    enum TapParameter : int32_t { Place, Level, Pan, commonTapRows };
    using Gains = std::array<float, speakers>;

    PatternDelay(kxDSP_Parent* owner, H3ProcessContext* context, const kxParameterInfo* table, int32_t count,
                 int32_t firstTap, int32_t rowsPerTap, bool hasStrongFeedback = false)
        : DelayEffect(owner, context, table, count, hasStrongFeedback),
          firstTap(firstTap),
          rowsPerTap(rowsPerTap) {}

    virtual Gains gainsAt(float pan, float gain) const = 0;
    int32_t rowOf(int32_t tap, int32_t row) const { return firstTap + tap * rowsPerTap + row; }

    void build() override {
        DelayEffect::build();
        pattern.prepare(sampleRate);
    }
    void settle() override {
        DelayEffect::settle();
        pattern.settle();
    }
    void updateTimes() override {
        const float whole = delayOf(Time);
        setTimes({whole, whole});
        for (int32_t tap = 0; tap < tapCount; ++tap)
            pattern.setPlace(size_t(tap), whole / 16.0f * placeType.toPlain(getParameter(rowOf(tap, Place))));
    }

    static constexpr kxParameterTypeInt placeType{1, 16, "%d/16"};
    static constexpr float sixteenth(int32_t n) { return float(n - 1) / 15.0f; }  // for defaults of Place

    TapPattern<speakers> pattern;

private:
    const int32_t firstTap, rowsPerTap;
};

// A pan position. In the middle both sides are as loud as at their ends.
constexpr std::array<float, 2> stereoGains(float pan, float gain) {
    return {gain * std::min(2.0f - 2.0f * pan, 1.0f), gain * std::min(2.0f * pan, 1.0f)};
}

}  // namespace Zel::H3M
