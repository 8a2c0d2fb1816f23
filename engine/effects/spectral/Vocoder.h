#pragma once

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/GlidingSplit.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Seam.h"
#include "engine/effects/spectral/VocoderBands.h"
#include "engine/effects/spectral/VocoderFrames.h"

namespace Zel::H3M {

// Makes an instrument speak: one input channel is the voice, the other the carrier that takes on its sounds.
// Below a split around 8 kHz it has the choice of an analogue and a digital vocoder; the highs follow the
// loudness of the voice.
class Vocoder final : public H3Effect {
public:
    Vocoder(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Modulator,
        Mode,
        Bands,
        LowBand,
        HighBand,
        LogLin,
        Resonance,
        Attack,
        Release,
        Formant,
        ModMix,
        ModHigh,
        VocMix,
        VocHigh,
        CarMix,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    void setMode(bool newIsDigital);
    void updateBands();
    float vocodeLows(float voice, float carrier, float level);

    bool isDigital = false;
    BlockSmoother voiceSide;  // 0 left, 1 right; the carrier is on the other side
    VocoderBands bands;
    VocoderFrames digital;
    VocoderBands::Layout layout;
    bool layoutChanged = true;
    float bandGain = 1.0f;

    int32_t decimation = 1;  // the lows run at 22 to 44 kHz
    int32_t countdown = 1;
    float lows = 0.0f;  // as vocoded, until their next sample

    GlidingSplit split;
    AllpassCrossover carrierSplit, voiceSplit, outputSplit;
    float rumble = 0.0f;  // of the voice, which does without it
    BlockSmoother rumbleCoefficient;
    float highEnvelope = 0.0f;

    BlockSmoother voiceMix, voiceHighs, vocodedMix, vocodedHighs, carrierMix;
    Seam seam;  // for the mode and the number of bands
};

}  // namespace Zel::H3M
