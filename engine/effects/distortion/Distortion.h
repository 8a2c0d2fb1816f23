#pragma once

#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/shapers/AntialiasedClipper.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Seam.h"

namespace Zel::H3M {

// Drives the sound against a threshold, where it clips hard, clips softly or folds back. Works on the sum of
// both sides, or on each by itself.
class Distortion final : public H3Effect {
public:
    Distortion(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Mode,
        PreShape,
        Drive,
        Headroom,
        Bias,
        HighCut,
        Output,
        Stereo,
        Mix,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    struct Side {
        BlockSmoother inputGain, bias;
        TwoPole<> preShape;
        float steepness = 0.0f, lastDriven = 0.0f;
        AntialiasedClipper clipper;
        float dc = 0.0f, lowPass = 0.0f;
    };

    void updateGains();
    void startRightSide();
    void settleAtRest();
    bool beginBlock();
    float bend(float y) const;
    float distort(Side& side, float x);

    bool isSmoothing = false;
    bool isStereo = false;
    bool isBent = false;  // other than in mode Hard

    BlockSmoother mix, preShape, outputGain, highCut;
    BlockSmoother curve;  // 0 clips hard, 110 softly, and 220 folds back
    float preShapeCoefficient = 0.0f, slopeCoefficient = 0.0f, slopeScale = 0.0f, dcCoefficient = 0.0f;
    Side sides[2];  // only the first one works in mono
    Seam seam;      // between mono and stereo
};

}  // namespace Zel::H3M
