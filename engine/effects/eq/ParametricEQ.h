#pragma once

#include <atomic>

#include "engine/effects/common/Meters.h"
#include "engine/effects/eq/SixBandEQ.h"

namespace Zel::H3M {

// The six-band equaliser for stereo sound.
class ParametricEQ final : public SixBandEQ {
public:
    ParametricEQ(kxDSP_Parent* owner, H3ProcessContext* context);

    // 1089 leaves the low, low mid and high bands only, for good: they then work on the output buffers alone,
    // and LowMidFreq reaches 16 kHz. 28 is the response curve of an equaliser that is a part of a patch.
    // "omtl" and "omtr" are output meters. Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    void followBandCount();

    const kxParameterInfo wideLowMidFreq;
    std::atomic<bool> hasThreeBands = false;  // the message thread sets it
    bool playsThreeBands = false;             // the audio side follows
    PeakMeter outputLeft, outputRight;
    std::atomic<bool> isMetered = false;  // from the first reading on; the message thread writes
};

}  // namespace Zel::H3M
