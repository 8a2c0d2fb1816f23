#pragma once

#include "engine/core/kxDSP.h"

namespace Zel::H3M::Poly {

// Pitches and cutoffs are natural logarithms of frequencies per sample, or of ratios. A tick is the voices'
// control period, a millisecond.

inline constexpr float logOfSemitone = 0.057762265f;

// What the modulation slot and the LFOs can move; the first ten in the order of the parameters' list.
namespace Target {
enum : int32_t {
    Pitch,
    Osc1Shape,
    Osc2Shape,
    Osc1Pitch,
    Osc2Pitch,
    Cutoff,
    QuadDetune,
    EqFrequency,
    EqGain,
    RingLevel,
    Level,
    Pan,
    None,
    count
};
}
enum class Envelope3Target {
    Off,
    Pitch,
    Osc2Pitch,
    Lfo1Rate,
    Lfo2Rate,
    QuadDetune,
    Osc1Shape,
    Osc2Shape,
    Osc1Level,
    Osc2Level,
    RingLevel
};
enum class ModSource { FilterEnvelope, AmpEnvelope, Osc1, Osc2 };
enum class LfoShape { Sine, Square, SawUp, SawDown, Pump, SampleAndHold, Drift };

struct EnvelopeSettings {
    float attack = 0.0f, decay = 0.0f, release = 0.0f;  // coefficients per tick
    float sustain = 0.0f;
};

struct Envelope3Settings {
    struct Slope {
        float perTick = 0.0f;  // 0 is flat
        float direction = 1.0f;
    };
    float startLevel = 0.0f;  // -1 to 1
    float startTicks = 0.0f;
    Slope hold, release;
    Envelope3Target target = Envelope3Target::Off;
};

struct LfoSettings {
    float rate = 0.0f;  // the knob's value
    bool isSynced = false;
    LfoShape shape = LfoShape::Sine;
    float fadeStep = 0.0f;  // per tick: positive fades in, negative out
    float depth = 0.0f;
    int32_t target = Target::None;
};

// The amounts by which velocity, mod wheel or pressure move their destinations.
struct Routing {
    float main = 0.0f;  // the level for velocity, the depth of LFO 1 for the others
    float cutoff = 0.0f;
    float shapes[2] = {};
};

struct OscillatorSettings {
    float pitch = 0.0f;  // for middle C
    float shape = 0.0f;  // -1 to 1.99
    float envelopeToShape = 0.0f;
    float level = 0.0f;
};

// What the parameters of AnaloguePoly mean to its voices at one sample rate.
struct Settings {
    Settings() = default;
    Settings(const kxDSP& values, float sampleRate);

    float sampleRate = 44100.0f;
    int32_t tickSamples = 44;

    int32_t voiceLimit = 1;
    bool retriggers = false;
    bool glidesAll = false;
    float glideCoefficient = 0.0f;  // per tick
    bool doubles = false;
    float doublingSpeed = 1.0f;

    OscillatorSettings oscillators[2];
    bool isQuad = false;
    float quadDetune = 0.0f;
    bool osc2IsLfo = false;
    bool osc2IsSynced = false;
    float osc2Phase = 0.0f;  // cycles
    float subShape = 0.0f;
    float subLevel = 0.0f;
    float ringLevel = 0.0f;

    float eqGain = 0.0f, eqFrequency = 0.0f, eqKeytrack = 0.0f;  // the knobs' values
    float eqDrive = 1.0f;
    float mixerDrive = 0.0f;
    float mixerAsymmetry = 0.0f;

    float cutoff = 0.0f;  // of radians per sample
    float damping = 1.0f;
    float slope = 0.0f;  // poles, 0 to below 4
    float saturation = 0.0f;
    float envelopeToCutoff = 0.0f;
    float keytrack = 0.0f;

    EnvelopeSettings filterEnvelope, ampEnvelope;
    Envelope3Settings envelope3;
    LfoSettings lfos[2];
    float lfo1Scale = 0.0f;  // what a depth of 1 means at its target
    ModSource modSource = ModSource::FilterEnvelope;
    int32_t modTarget = Target::None;
    float modDepth = 0.0f;
    Routing velocity[2], wheel, pressure;

    float ampShape = 0.0f;
    float ampLevel = 0.0f;
    float width = 0.0f;

private:
    void readOscillators(const kxDSP& values);
    void readMixerAndFilter(const kxDSP& values);
    void readModulation(const kxDSP& values);
};

// The coefficient per tick for a value of a time knob.
float timeCoefficient(float value);

}  // namespace Zel::H3M::Poly
