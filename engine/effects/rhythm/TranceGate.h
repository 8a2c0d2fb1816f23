#pragma once

#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ReadOut.h"
#include "engine/effects/common/Seam.h"
#include "engine/effects/rhythm/PatchGroove.h"
#include "engine/effects/rhythm/TranceGatePatterns.h"

namespace Zel::H3M {

// Chops a held sound into a rhythm. Each step of the pattern has its own length, level, pan and tone, and
// fades out under the next one.
class TranceGate final : public H3Effect {
public:
    // What its editor sends and reads beside the patterns that are saved.
    enum EditorProperty : uint32_t {
        PlayingStep = 46,    // get: int32
        Changes = 47,        // get: int32, changes whenever there is something new to draw
        PatternLength = 48,  // of the chosen pattern, in steps; get: int32, set: a byte
        MarkEdited = 49,     // set: the chosen pattern is saved from now on
        PatternBytes = 50,   // get: those of the first pattern, edited or not; the others follow
    };

    TranceGate(kxDSP_Parent* owner, H3ProcessContext* context);

    // "PTCC" restores all patterns. Message thread.
    bool setProperty(uint32_t property, const void* data, int32_t size) override;
    const void* getProperty(uint32_t property, int32_t* size) override;  // message thread
    void idle() override;                                                // message thread
    bool prepare(H3ProcessContext* context) override;                    // message thread, audio stopped
    void notify(uint32_t flags, double value) override;                  // audio
    void setParameter(int32_t index, float value) override;              // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t {
        Pattern,
        Rate,
        Swing,
        Attack,
        Gate,
        Release,
        FilterMode,
        Cutoff,
        Reso,
        EnvMod,
        LfoMod,
        LfoSteps,
        Mix,
        publicCount,
        FirstPatternData = publicCount,
        parameterCount = FirstPatternData + TranceGatePatterns::patternCount
    };
    static const kxParameterInfo parameters[parameterCount];

    enum Tone : int32_t { Off, Lowpass, Bandpass, Highpass, Phaser };

    int32_t currentPattern() const { return TranceGatePatterns::names.toStep(getParameter(Pattern)); }  // any
    void setTone(Tone newTone);
    void clearTone();
    void updateIncrement();
    void startStep(int32_t samplesFromBlockStart);
    float nextLfo(int64_t number) const;  // -1 to 1
    void tune(const TranceGatePatterns::Step& step, int64_t number, float loudness);
    Float4 nextGains(int32_t samplesFromBlockStart);
    Float4 filter(Float4 x);
    Float4 phaser(Float4 x);
    template <class Shape>
    void play(float** in, float** out, int32_t frames, int32_t offset, Shape shape);

    TranceGatePatterns patterns;
    PatchGroove groove;

    // As set
    float stepsPerBeat = 4.0f;
    float swing = 0.0f;                   // share by which even steps go slower and odd ones faster
    float attackSpeed = 1.0f;             // steps go by during one attack
    float releaseFactor = 0.0f;           // per sample
    float hold = 0.0f, resonance = 0.0f;  // -1 to 1, move those of the steps
    float cutoff = 0.0f, envelopeDepth = 0.0f, lfoDepth = 0.0f;  // natural logarithms
    int32_t lfoSteps = 0;                                        // 0 is random
    Tone tone = Off;
    BlockSmoother mix;

    // The step that plays, and the one before it that fades out
    double stepBeats = 0.25;  // length
    float increment = 0.0f;   // of the phase, per sample
    float phase = 0.0f;       // 0 to 1 within the step
    float attackPhase = 0.0f;
    float gate = 0.0f;  // phase at which the release begins
    float level = 0.0f, oldLevel = 0.0f;
    float energy = 0.0f;  // of the input since the step began

    // Left and right of the step that plays, left and right of the old one
    Float4 pan{};
    Float4 filterCutoff{}, filterDamping{};
    Float4 previousInput{};
    TwoPole<Float4> filterState;
    Float4 allpass{}, phaserFeedback{}, phaserShare{};
    Float4 phaserState[7]{};  // the input of the chain and its six stages

    CountReadOut stepIndex;
    CountReadOut changes;  // of the patterns, for an editor
    int32_t lengthResult = 0;
    Seam seam;  // for the filter mode
};

}  // namespace Zel::H3M
