#pragma once

#include "engine/blocks/maths/Float4.h"
#include "engine/core/kxDSP.h"
#include "engine/modulation/LinearEnvelope.h"

namespace Zel::H3M::Mini {

inline constexpr int32_t oscillatorCount = 3;

enum class Glide { Off, Legato, All };
enum class Shape { Triangle, FatTriangle, HalfSaw, Ramp, Saw, Square, Pulse25, Pulse75 };

// The sources of the modulation bus, in the order of the parameters' list.
namespace Source {
enum : int32_t {
    Osc1,
    Osc2,
    Osc3,
    Lfo,
    Noise,
    AmpEnvelope,
    FilterEnvelope,
    Velocity,
    Pressure,
    Random,
    count
};
}
// What the lanes of Settings::filter and Settings::output hold.
namespace Lane {
enum : int32_t { Cutoff, Resonance };
enum : int32_t { Feedback, Gain, Volume, MixerSaturation };
}  // namespace Lane

// What the parameters of MiniClone mean to its voices at one sample rate and tempo.
struct Settings {
    Settings() = default;
    Settings(const kxDSP& values, const H3ProcessContext& context);

    float sampleRate = 44100.0f;
    int32_t voiceLimit = 1;
    bool retriggers = false;
    bool isUnison = false;
    float unisonDetune = 0.0f;
    Glide glide = Glide::Off;
    float glideFactor = 0.0f;
    float analog = 0.0f;

    // One lane for each oscillator; the fourth is the noise.
    Shape shapes[oscillatorCount] = {};
    Float4 frequencyRatios = broadcast(1.0f);
    Float4 pitchModulation{};  // 1 where it is switched on
    Float4 volumes{};
    bool osc3FollowsKeys = true;
    int32_t noiseColour = 0;

    Float4 filter{};  // the knobs' values
    bool isClassicFilter = false;
    float contourAmount = 0.0f;
    float keytrack = 0.0f;
    Float4 output{};
    LinearEnvelopeSettings ampEnvelope, filterEnvelope;

    int32_t lfoShape = 0;
    float lfoCyclesPerSample = 0.0f;
    float lfoScale = 1.0f, lfoOffset = 0.0f;  // from its shape, 0 to 1, to its output
    int32_t modSources[2] = {};
    float modMix = 0.0f;
    float modAmount = 0.0f;
    float filterModulation = 0.0f, ampModulation = 0.0f;  // 0 or 1

private:
    void readOscillators(const kxDSP& values);
    void readFilterAndOutput(const kxDSP& values);
    void readModulation(const kxDSP& values, const H3ProcessContext& context);
};

}  // namespace Zel::H3M::Mini
