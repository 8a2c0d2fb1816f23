#pragma once

#include <array>

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A light equaliser: a low shelf, a bell in the middle and a high shelf of up to 15 dB each.
class ThreeBandEQ final : public H3Effect {
public:
    enum Parameter : int32_t {
        LowGain,
        LowFreq,
        MidGain,
        MidFreq,
        MidQ,
        HighGain,
        HighFreq,
        Output,
        MonoMode,  // plays the left channel of the output buffers on both, without reading the inputs
        parameterCount
    };

    ThreeBandEQ(kxDSP_Parent* owner, H3ProcessContext* context);

    // For an editor. 9: how many points the curve has, 1 to 512. 10: the curve, in dB. 11: six int32, the
    // points between which the low, the mid and the high frequency can move. Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    static const kxParameterInfo parameters[parameterCount];
    static constexpr int32_t mostPoints = 512;

    struct Settings {
        float lowCoefficient, lowAmount;
        float midTuning, midAmount, midDamping;
        float highCoefficient, highAmount;
        float outputGain;
    };
    struct Channel {
        float band = 0.0f, low = 0.0f, previousInput = 0.0f;          // of the bell
        float lowShelf = 0.0f, highShelf = 0.0f, previousMid = 0.0f;  // of the shelves

        float bell(float x, const Settings& s);
        float shelves(float mid, const Settings& s);
        void endBlock(bool hasBell);
    };

    void updateLow();
    void updateMid();
    void updateHigh();
    bool beginBlock();
    Settings settledSettings() const;
    Settings nextSettings();
    void drawCurve();

    bool changed = false;
    bool mono = false;
    BlockSmoother lowCoefficient, lowAmount;
    BlockSmoother midTuning, midAmount, midDamping;
    BlockSmoother highCoefficient, highAmount;
    BlockSmoother outputGain;
    Channel left, right;

    // Message thread
    int32_t points = mostPoints;
    std::array<float, mostPoints> curve{};
    std::array<int32_t, 6> marks{};
};

}  // namespace Zel::H3M
