#pragma once

#include <cstdint>

namespace Zel::H3M {

// A resonant filter of four stages for drum voices. It saturates gently, and an envelope that starts with the
// hit moves its cutoff.
class DrumFilter {
public:
    enum Output : int32_t { FourPole, ThreePole, TwoPole, OnePole, Bandpass, Highpass };

    struct Settings {
        float sampleRate = 44100.0f;
        int32_t output = FourPole;
        float cutoff = 1.0f;         // 0 to 1: 13 Hz to 40 kHz, as far as the sample rate allows
        float resonance = 0.0f;      // 0 to 1, where it sings
        float envelopeDecay = 0.0f;  // 0 to 1: 2.5 ms to 7.4 s
        float envelopeDepth = 0.0f;  // of the cutoff's logarithm
        bool mono = false;           // the right output copies the left
        float mix = 1.0f;            // 0 dry, 1 filtered
    };
    struct Coefficients {
        float stage = 0.0f;
        float feedback = 0.0f;
    };

    void setup(const Settings& settings);  // starts a hit
    // Takes the envelope over into the sound; callers do this every few samples, or once.
    Coefficients updateCoefficients();
    void setCoefficients(Coefficients newCoefficients) { coefficients = newCoefficients; }

    void processStereo(float& left, float& right, bool stepEnvelope);
    void processSingle(float& sample, bool stepEnvelope);
    float getEnvelope() const { return envelope; }  // 1 falling to 0

private:
    struct Channel {
        float stages[4] = {};  // first to last
        float previous = 0.0f;

        float process(float x, Coefficients c, int32_t output);
    };

    void advanceEnvelope(bool step);
    float filter(Channel& channel, float x) const;

    Channel left, right;
    Coefficients coefficients;
    int32_t output = FourPole;
    bool mono = false;
    float mix = 1.0f;
    float logCutoff = 0.0f;  // as a fraction of the sample rate
    float resonance = 0.0f;
    float envelope = 0.0f;
    float envelopeCoefficient = 1.0f;
    float envelopeDepth = 0.0f;
    bool starting = true;
    float offset = 1e-8f;  // keeps silence from turning into denormal numbers
};

}  // namespace Zel::H3M
