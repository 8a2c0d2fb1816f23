#pragma once

#include <array>

#include "engine/blocks/filters/EQBand.h"
#include "engine/blocks/smoothing/SmoothedGain.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A six-band equaliser apart from its channels: a low and a high cut, a low and a high band that are shelves
// or bells, two bells in the middle, and an output gain. Every change is smoothed, so nothing ever clicks.
class SixBandEQ : public H3Effect {
public:
    enum Parameter : int32_t {
        LowCutFreq,
        LowCutType,
        LowCutIn,
        LowFreq,
        LowGain,
        LowQ,
        LowType,
        LowIn,
        LowMidFreq,
        LowMidGain,
        LowMidQ,
        LowMidIn,
        HighMidFreq,
        HighMidGain,
        HighMidQ,
        HighMidIn,
        HighFreq,
        HighGain,
        HighQ,
        HighType,
        HighIn,
        HighCutFreq,
        HighCutType,
        HighCutIn,
        Gain,
        parameterCount
    };
    using Table = std::array<kxParameterInfo, parameterCount>;

    // 26: how many points the response curve has, 1 to 512. 27: the curve in dB,
    // from 20 Hz to 20 kHz. Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    // The gain and Q of the low and the high band depend on what the band is.
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

protected:
    enum Section { LowCutA, LowCutB, Low, LowMid, HighMid, High, HighCutA, HighCutB, sectionCount };

    static const Table stereoTable, surroundTable;

    SixBandEQ(kxDSP_Parent* owner, H3ProcessContext* context, const Table& table);

    void rest(int32_t) override;  // audio

    using Sections = std::array<EQBand, sectionCount>;
    Sections sections;
    SmoothedGain output;

private:
    static constexpr int32_t mostPoints = 512;

    void setDeferred(bool on);
    // Sets the band that the parameter belongs to. Any thread, with sections of its own.
    void designBand(int32_t parameter, Sections& target) const;
    void designCut(EQBand& first, EQBand& second, int32_t frequency, bool isLowCut) const;
    void designBell(EQBand& band, int32_t frequency, int32_t in, EQBand::Type type) const;
    float plain(int32_t parameter) const;
    float fraction(int32_t frequency) const { return 2.0f * plain(frequency) / sampleRate; }  // of Nyquist
    bool isIn(int32_t parameter) const { return getParameter(parameter) >= 0.5f; }
    bool isBell(int32_t type) const;
    void computeResponse(double lowest, double highest, int32_t intervals);  // Hz

    const kxParameterInfo lowBellGain, lowBellQ, highBellGain, highBellQ;

    // Message thread
    int32_t points = mostPoints;
    std::array<float, mostPoints> response{};
};

}  // namespace Zel::H3M
