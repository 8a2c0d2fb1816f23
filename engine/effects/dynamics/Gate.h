#pragma once

#include <atomic>

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/GlidingSplit.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Lets sound through while it is loud enough, or, with a negative range, while it is not. It can detect on a
// part of the spectrum only.
class Gate final : public H3Effect {
public:
    Gate(kxDSP_Parent* owner, H3ProcessContext* context);

    // 9: an int32, 2 while the sound opens the gate, 1 while it is held open, 0 else. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t {
        Thresh,
        Attack,
        Hold,
        Release,
        Range,
        Highpass,
        Lowpass,
        KeyFilter,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    enum KeyMode { Out, In, Listen };

    struct LowPass {
        float first = 0.0f, second = 0.0f;

        float process(float x, float coefficient) {
            first += (x + 1e-8f - first - second) * coefficient;
            return second += first * coefficient;
        }
    };

    Double2 filterKey(float left, float right);
    float nextGain(float key);

    float threshold = 0.0f;  // amplitude
    float attackCoefficient = 1.0f, releaseCoefficient = 1.0f;
    int32_t holdLength = 0, holdCounter = 0;  // samples
    BlockSmoother openLevel, closedLevel;
    float gain = 0.0f;

    int32_t keyMode = Out;
    BlockSmoother listening;  // 1 plays the filtered key
    BlockSmoother lowpassCoefficient{1.0f};
    LowPass lowpassLeft, lowpassRight;
    GlidingSplit highpassFrequency;
    StereoAllpassCrossover highpass;

    bool triggered = false;  // in this block
    std::atomic<int32_t> state = 0;
    int32_t propertyResult = 0;
};

}  // namespace Zel::H3M
