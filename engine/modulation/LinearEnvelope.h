#pragma once

#include <cstdint>
#include <optional>

namespace Zel::H3M {

struct LinearEnvelopeSettings {
    float attackSeconds = 0.0f;
    float sustain = 1.0f;
    float decaySeconds = 0.0f;
    float releaseSeconds = 0.0f;
    // What the step is multiplied by after each sample of a segment of up to 100 samples; 1 is a straight
    // line. Longer segments get the same overall curve.
    float attackFactor = 0.99f;
    float decayFactor = 0.975f;
    float releaseFactor = 0.975f;
};

// The ADSR envelope of the analogue models. Each segment is counted in samples and lands exactly on its
// target; its step shrinks on the way, which bends it into a curve. Audio thread.
class LinearEnvelope {
public:
    enum Stage : int32_t { Attack, Decay, Sustain, Release };

    LinearEnvelope() = default;
    // reaimFactor: the step factor of a running segment whose length or target changes. Without one, every
    // stage keeps the curve of its settings. endThreshold: a release that ends below it ends the envelope.
    LinearEnvelope(std::optional<float> reaimFactor, float endThreshold)
        : reaimFactor(reaimFactor), endThreshold(endThreshold) {}

    // Takes the settings and starts the attack: from 0, or as restartFromCurrent does.
    void start(float sampleRate, const LinearEnvelopeSettings& settings, bool fromCurrent = false);
    // Rises from the present level in the remaining share of the attack time. A running attack continues.
    void restartFromCurrent();
    void release();
    void releaseKeepingGate();  // falls to 0, but doesn't finish
    void releaseIn(int32_t samples);

    // These three reach a running segment at once.
    void setStageLength(Stage changed, int32_t samples);
    void setSustain(float level);
    void updateStage(Stage changed, float sampleRate, const LinearEnvelopeSettings& settings);

    void render(float* out, int32_t count);

    float getLevel() const { return current; }  // the last value rendered
    Stage getStage() const { return stage; }
    bool hasGate() const { return gate; }
    bool isFinished() const { return finished; }

private:
    void startSegment(float newTarget, int32_t samples, float newFactor);
    void reaim(float newTarget, int32_t samples);
    void advanceStage();

    std::optional<float> reaimFactor = 0.99f;
    float endThreshold = 1e-5f;

    float current = 0.0f;
    float target = 0.0f;
    float step = 0.0f;
    float factor = 1.0f;
    int32_t counter = 0;  // samples left; the segment ends when it drops below 0
    Stage stage = Release;
    int32_t lengths[4] = {};                          // samples, by stage
    float baseFactors[4] = {1.0f, 1.0f, 1.0f, 1.0f};  // from the settings
    float factors[4] = {1.0f, 1.0f, 1.0f, 1.0f};      // the same, adjusted to the lengths
    float sustain = 0.0f;
    bool gate = false;
    bool finished = true;
};

}  // namespace Zel::H3M
