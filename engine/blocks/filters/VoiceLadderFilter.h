#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// What the ladder below is set to.
class VoiceLadderTuning {
public:
    enum Mode : int32_t { LP24, LP18, LP12, LP6, HP24, HP12, BP24, BP12 };

    void setCutoff(float cyclesPerSample, float resonance);  // after the mode; resonance 0 to 1

protected:
    struct Settings {
        float inputGain;
        float mix[5];  // of the input and the stages
        float outputGain;
        float compensation;  // compensates the passband loss at high resonance
        float limit;         // where the input clips
        float resonance;
        float bend;  // towards the limit
    };
    static const Settings modes[8];

    const Settings* settings = &modes[LP24];
    float feedback[4] = {};  // what each state adds to the output of the last stage
    float coefficient = 0.0f;
    float resonance = 0.0f;
    float normalisation = 1.0f;
    float outputGain = 0.0f;
};

// The ladder of a synthesizer's voice: four stages with zero-delay feedback, so that it stays in tune up to
// the highest cutoffs. Sample: float, or Float4 with a channel in each lane. Audio thread.
template <class Sample>
class BasicVoiceLadder : public VoiceLadderTuning {
public:
    void setMode(int32_t mode) {  // silences it; goes with setCutoff
        if (mode >= LP24 && mode <= BP12) settings = &modes[mode];
        stages = {};
    }
    // An impulse, as a click at the start of a note.
    void setStageStates(const std::array<Sample, 4>& states) { stages = states; }

    Sample process(Sample x) {
        const Sample state = feedback[0] * stages[0] + feedback[1] * stages[1] + feedback[2] * stages[2] +
                             feedback[3] * stages[3];
        Sample u = x * settings->inputGain - state * resonance;
        u = clampLanes(u, -settings->limit, settings->limit);
        u *= (1.0f - settings->bend * u * u) * normalisation;
        Sample sum = settings->mix[0] * u;
        for (size_t i = 0; i < 4; ++i) {
            const Sample change = (u - stages[i]) * coefficient;
            u = stages[i] + change;
            stages[i] = u + change;
            sum += settings->mix[i + 1] * u;
        }
        return sum * outputGain;
    }

private:
    std::array<Sample, 4> stages{};
};

using VoiceLadderFilter = BasicVoiceLadder<float>;

}  // namespace Zel::H3M
