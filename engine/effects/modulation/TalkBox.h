#pragma once

#include <array>

#include "engine/blocks/filters/LatticeFilter.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/core/Noise.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ReadOut.h"
#include "engine/effects/common/SongLfo.h"
#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

// Speaks vowels with whatever plays: the mouth follows the Vowel knob, an LFO and how loud the sound is.
class TalkBox final : public H3Effect {
public:
    class kxParameterTypeVowel : public kxParameterTypeFloat {
    public:
        constexpr kxParameterTypeVowel() : kxParameterTypeFloat(0, 1, nullptr) {}
        ShortText formatValue(float x) const override;
        float parseText(std::string_view text, float current) const override;
    };

    TalkBox(kxDSP_Parent* owner, H3ProcessContext* context);

    // 12: where the vowel is, 0 to 1. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == LfoRate; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t {
        Vowel,
        Formant,
        LfoSync,
        LfoRate,
        LfoWave,
        LfoDepth,
        EnvThresh,
        EnvAttack,
        EnvRelease,
        EnvDepth,
        Mix,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo syncedRate;

    bool isSynced() const { return getParameter(LfoSync) >= 0.5f; }
    void beginLfo();
    void moveMouth();
    void speak(float** in, float** out, int32_t offset, int32_t frames);
    void moveEnvelope();

    ControlTick tick;
    float vowel = 0.0f;  // 0 to 1
    float formantShift = 1.0f;
    ReadOut position;

    SongLfo lfo;
    float lfoDepth = 0.0f;  // -1 to 1

    float peak = 0.0f, envelope = 0.0f;
    float threshold = 0.0f, attack = 0.0f, release = 0.0f, envelopeDepth = 0.0f;

    SimpleNoise rounding;
    float gain = 0.0f;
    std::array<float, 20> reflections{};
    LatticeFilter mouths[2];
    BlockSmoother mix;
};

}  // namespace Zel::H3M
