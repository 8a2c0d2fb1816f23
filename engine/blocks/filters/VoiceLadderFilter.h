#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

namespace Zel::H3M {

// The ladder of a synthesizer's voice: four stages with zero-delay feedback, so that it stays in tune up to
// the highest cutoffs. One channel. Audio thread.
class VoiceLadderFilter {
public:
    enum Mode : int32_t { LP24, LP18, LP12, LP6, HP24, HP12, BP24, BP12 };

    void setMode(int32_t mode);                              // silences it; goes with setCutoff
    void setCutoff(float cyclesPerSample, float resonance);  // resonance 0 to 1
    // Takes the mode, cutoff and resonance of another channel's filter, which saves computing them twice.
    void copyCutoffFrom(const VoiceLadderFilter& other) {
        const std::array<float, 4> ownStages = stages;
        *this = other;
        stages = ownStages;
    }
    // An impulse, as a click at the start of a note.
    void setStageStates(const std::array<float, 4>& states) { stages = states; }

    float process(float x) {
        const float state = feedback[0] * stages[0] + feedback[1] * stages[1] + feedback[2] * stages[2] +
                            feedback[3] * stages[3];
        float u = x * settings->inputGain - state * resonance;
        u = std::clamp(u, -settings->limit, settings->limit);
        u *= (1.0f - settings->bend * u * u) * normalisation;
        float sum = settings->mix[0] * u;
        for (size_t i = 0; i < 4; ++i) {
            const float change = (u - stages[i]) * coefficient;
            u = stages[i] + change;
            stages[i] = u + change;
            sum += settings->mix[i + 1] * u;
        }
        return sum * outputGain;
    }

private:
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
    std::array<float, 4> stages{};
    float feedback[4] = {};  // what each state adds to the output of the last stage
    float coefficient = 0.0f;
    float resonance = 0.0f;
    float normalisation = 1.0f;
    float outputGain = 0.0f;
};

}  // namespace Zel::H3M
