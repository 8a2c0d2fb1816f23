#pragma once

#include <cstdint>

#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// The bank of band filters of an analogue vocoder: each band of the carrier is as loud as the same band of
// the voice. Audio.
class VocoderBands {
public:
    static constexpr int32_t maxCount = 24;

    struct Layout {
        int32_t count = maxCount;
        float lowest = 0.0f, highest = 0.0f;  // radians per sample
        float linearity = 0.0f;               // 0 equal ratios between the bands, 1 equal distances
        float damping = 0.1f;
        float voiceRatio = 1.0f;              // of the frequencies at which the voice is analysed
        float attack = 0.0f, release = 0.0f;  // smoothing coefficient, per sample
    };

    void clear();
    void arrange(const Layout& layout);  // bands that are new begin in silence
    float process(float voice, float carrier);

private:
    struct Group {  // four bands in SIMD lanes
        Float4 carrierCutoff{}, voiceCutoff{};
        TwoPole<Float4> carrier[2], voice[2];
        Float4 envelope{};
    };

    void soften(float gain);
    static Float4 passBand(TwoPole<Float4> (&filters)[2], float x, Float4 cutoff, Float4 damping);

    Group groups[maxCount / 4];
    int32_t count = 0;
    float damping = 0.1f, attack = 0.0f, release = 0.0f;
    float lastVoice = 0.0f, lastCarrier = 0.0f;
};

}  // namespace Zel::H3M
