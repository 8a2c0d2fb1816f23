#pragma once

#include "engine/blocks/modulators/Lfo.h"
#include "engine/blocks/modulators/RandomModulator.h"
#include "engine/instruments/fmbass/Envelopes.h"
#include "engine/instruments/fmbass/FMBassParameters.h"

namespace Zel::H3M::FMBass {

// The parameters in the form in which the voices read them. Audio thread.
struct Settings {
    enum Glide : int32_t { NoGlide, LegatoGlide, AlwaysGlide };
    // Which of the two sweep frequencies each source modulates: 0 or 1.
    struct Destinations {
        int32_t envelope = 0, velocity = 0, lfo = 0, random = 0;
    };

    void prepare(float rate, int32_t blockSize);  // all values have to be set again afterwards
    void set(int32_t index, float value);

    float sampleRate = 44100.0f;
    float inverseRate = 1.0f / 44100.0f;
    float basePitch = 0.0f;        // the logarithm of key 84 in cycles per sample
    float gainStep = 0.0f;         // the share of a gain change that one sample takes
    int32_t controlInterval = 32;  // samples

    float sweepFrequencies[2] = {};  // normalised
    float slopeCoefficient = 0.0f;
    float fmKeytrack = 0.0f, fmDistortion = 0.0f;
    int32_t amWave = 0;
    float amShape = 0.0f, amShapeEnvDepth = 0.0f;
    float subLevel = 0.0f, fundLevel = 0.0f, octaveLevel = 0.0f, noiseLevel = 0.0f, masterGain = 0.0f;
    int32_t noiseColour = 0;
    bool noiseStereo = false;

    bool kickInOn = false, kickInDistortion = false;
    float kickInLength = 1.0f;  // samples
    float kickInHz = 20.0f;
    float kickInLevel = 0.0f, kickInKeytrack = 0.0f;

    int32_t filterMode = 0;
    float cutoff = 1.0f, resonance = 0.0f, filterKeytrack = 0.0f;
    float filterEnvDepth = 0.0f, lfoFilterDepth = 0.0f, randomFilterDepth = 0.0f;  // natural logarithms

    EnvelopeStages fmStages, ampStages, amShapeStages, distortionStages, filterStages, noiseStages;
    float fastCoefficient = 0.0f;  // of a voice that makes room
    PitchEnvelope::Settings pitchEnvelope;
    LfoSettings lfo;
    RandomModulatorSettings random;

    Destinations destinations;
    bool fmEnvOn = false, lfoByModWheel = false;
    float fmEnvDepth = 0.0f, lfoFmDepth = 0.0f, randomFmDepth = 0.0f, vibratoDepth = 0.0f;
    float veloToAmp = 0.0f, veloToFm = 0.0f, veloToFilter = 0.0f, veloToKickIn = 0.0f;

    int32_t glideMode = NoGlide;
    float glideCoefficient = 1.0f;
    int32_t transpose = 0;
    bool legato = false, unisonOn = false;
    int32_t unisonVoices = 2;
    float unisonGain = 1.0f, unisonDetune = 0.0f, unisonSpread = 0.0f;

private:
    struct Value;
    void setOscillators(int32_t index, const Value& value);
    void setFilter(int32_t index, const Value& value);
    void setEnvelopes(int32_t index, const Value& value);
    void setModulators(int32_t index, float x);
    void setRouting(int32_t index, const Value& value);
    void setPlayMode(int32_t index, const Value& value);
    float coefficientOfRate(float rate) const;
};

}  // namespace Zel::H3M::FMBass
