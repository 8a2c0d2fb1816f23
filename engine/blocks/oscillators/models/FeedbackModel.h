#pragma once

#include <cstdint>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/oscillators/Blamp.h"
#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// A triangle, saw or pulse that feeds a delay one period long, like a string, with a second delay in its
// feedback. The last note's echoes ring on into the next.
class FeedbackModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float&, float&) override;

private:
    // A ring buffer written and read downwards. A new length comes in by a crossfade.
    class Delay {
    public:
        void clear();
        void restart();
        void setLength(float samples);
        float read(float crossfade) const;  // 0 at the old length, 1 at the new one
        void write(float x);                // once for each read

    private:
        static constexpr int length = 4000;
        struct Tap {
            int32_t index = 100;
            float fraction = 0.0f;
        };
        float readAt(const Tap& tap) const;

        float line[length + 1] = {};  // the first value again after the last
        int32_t writeIndex = 0;
        Tap from, to;
    };

    void updateLengths(float increment);
    float nextSaw(float increment);
    float nextPulse(float increment);

    float sampleRate = 44100.0f;
    float gainCoefficient = 1.0f;

    BlampTriangle triangle;
    float sawPhase = 0.0f, sawPending = 0.0f;
    float pulsePhase = 0.0f, pulsePending = 0.0f;
    bool pulseHigh = false;
    float triangleWeight = 0.0f, sawWeight = 1.0f, pulseWeight = 0.0f;
    float pulseWidth = 0.5f;

    Delay string, echo;
    BlockSmoother feedback;
    float echoPosition = 0.0f;       // 0..1: its length, of the note's period
    float fixedEchoLength = 100.0f;  // samples
    float tracking = 0.0f;           // 0 the echo keeps its length, 1 it follows the note
    float crossfade = 1.0f;
    bool lengthsChanged = true;
    float loopCoefficient = 1.0f;
    float loopState = 0.0f;
    DcBlocker dc;
};

}  // namespace Zel::H3M
