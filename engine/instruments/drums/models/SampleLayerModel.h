#pragma once

#include <variant>

#include "engine/blocks/drums/DrumFilter.h"
#include "engine/blocks/maths/Double2.h"
#include "engine/instruments/drums/models/DrumSampleReader.h"
#include "engine/instruments/drums/models/DrumShapes.h"

namespace Zel::H3M {

struct SampleLayerParams {
    float level;
    float fadeTime;  // seconds
    DrumSpike spike;
    float tune;  // playback speed
    float width;
    float filterCutoff;  // a position; 0 is no filter
    float resonance;
    // Swing saturates the sample around a bias and has filters of its own.
    bool swings;
    float swingBias;
    float swingLowpassHz, swingHighpassHz;
    float swingResonance;  // of the low-pass
    bool swingFirstOrder;  // the high-pass has a third pole
};

// A biquad in direct form II for both channels. A low corner amplifies the bias in its state, hence
// doubles.
struct SwingSection {
    Double2 process(Double2 x);

    double b0 = 1.0, b1 = 0.0, b2 = 0.0, a1 = 0.0, a2 = 0.0;
    Double2 w1 = {}, w2 = {};
};

// A cymbal sample through high-pass filters, plain or saturated. Audio.
class SampleLayerModel {
public:
    void setup(const DrumSample& sample, float period, const SampleLayerParams& params);
    // The voice's envelope acts before the filters.
    void render(float& left, float& right, float envelope);
    bool isFadeDone() const { return fade.value == 1.0f; }

private:
    void setupSwing(float period);
    float saturate(float x) const;

    SampleLayerParams params;  // its spike decays
    const int16_t* frames;
    DrumSampleReader reader;
    DrumFadeIn fade;
    // A voice has no room for both.
    using Highpasses = std::array<DrumFilter, 2>;
    using SwingFilters = std::array<SwingSection, 3>;
    std::variant<Highpasses, SwingFilters> filters;
};

}  // namespace Zel::H3M
