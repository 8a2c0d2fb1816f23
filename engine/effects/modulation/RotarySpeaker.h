#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/filters/LatticeFilter.h"
#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// An organ's rotating loudspeaker: a horn for the highs and a drum for the lows, which take their time to
// speed up and slow down.
class RotarySpeaker final : public H3Effect {
public:
    RotarySpeaker(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t {
        Speed,
        Slow,
        Fast,
        Xover,
        Balance,
        Drive,
        Width,
        Mix,
        Model,
        Chorus,
        FlaDepth,
        ChoDepth,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    struct Rotor {
        float phase = 0.0f;
        float speed = 0.0f, targetSpeed = 0.0f;  // phase per tick
        float acceleration = 0.0f;

        void turn(float fullTurn) {
            speed += speed < targetSpeed ? acceleration : -acceleration;
            phase += speed;
            if (phase >= fullTurn) phase -= fullTurn;
        }
    };
    struct Ear {  // one side of what the horn sends out
        RampedTap tap;
        float gain = 0.0f, gainStep = 0.0f;
        float drumGain = 0.0f, drumGainTarget = 0.0f;
    };

    void updateSpeeds();
    void beginBlock(int32_t frames);
    void moveRotors();
    float overdrive(float x);
    float hornBand(float x);

    bool isSecondModel = false;
    ControlTick tick;
    Rotor horn;  // 16 to a turn
    Rotor drum;  // 1 to a turn
    int32_t startingBlocks = 0;

    DelayRing ring;  // what the horn plays
    Ear ears[2];
    float dopplerDepth = 0.0f, shortest = 0.0f;  // samples
    float hornGain = 0.0f;

    TwoPole<> boxFilter;  // of model A, as the next one
    float boxLow = 0.0f;
    TwoPole<> crossover;
    float crossoverCoefficient = 0.0f;
    TwoPole<> hornFilter;
    float hornDamping = 0.0f;
    float hornLow = 0.0f;  // of model B
    LatticeFilter cabinet;

    float driveLow = 0.0f, driveCoefficient = 0.0f;
    BlockSmoother driveGain, driveAmount, balance, narrowing, mix;
};

}  // namespace Zel::H3M
