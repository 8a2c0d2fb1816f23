#pragma once

#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// An organ of eight footages in three groups, with a percussion that rings out once a note.
class DrawbarOrganModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float&, float&) override;

private:
    static constexpr int partialCount = 8;

    void updatePartials(float noteIncrement);

    float phases[partialCount] = {};
    float amplitudes[partialCount] = {};
    float increments[partialCount] = {};
    float sampleRate = 44100.0f;
    float smoothing = 1.0f;
    ControlTick clock{8};
    float fundamentalLevel = 1.0f;
    float groupLevels[3] = {};      // octaves, fifths, the third
    BlockSmoother highest, lowest;  // partials that sound; 0 to 7.5, the lowest counted from the top
    float percussion = 0.0f;        // 0 to 1
    int percussionPartial = 2;      // or 3
    float percussionEnvelope = 0.0f;
    float percussionDecay = 1.0f;  // factor each control tick
    bool first = true;
};

}  // namespace Zel::H3M
