#pragma once

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/oscillators/Phases.h"
#include "engine/instruments/fmbass/Settings.h"

namespace Zel::H3M::FMBass {

// The tone of one voice: three sines an octave apart, and a pair of sweep oscillators that restart with each
// cycle of the fundamental and are shaped by the AM waveform. A note may begin with the Kick-In burst
// instead. Audio thread.
class Oscillator {
public:
    // What the voice computes for each sample.
    struct Controls {
        float hz;  // above 0, and at most half the sample rate
        float fmEnvelope, amShapeEnvelope, distortionEnvelope;
        float lfo, random;
        float subGain, fundGain, octaveGain;
    };

    explicit Oscillator(const Settings& settings) : settings(settings) {}

    void start(float hz, float velocityCurve);
    float next(const Controls& controls);

private:
    enum AmWave : int32_t { Saw, Sine, Triangle };

    // A sine whose frequency moves exponentially, and which ends where a cycle does.
    struct KickIn {
        bool isActive = false;
        float gain = 0.0f, gainCurve = 0.0f;
        float length = 1.0f, count = 0.0f;  // samples
        double logRatio = 0.0;              // of its first frequency to its last
        double cyclesPerRatio = 0.0;
        double phase = 0.0;
    };
    struct Sweep {
        float phase = 0.0f;
        float hz = 0.0f, endHz = 0.0f;  // before key tracking
    };

    void beginKickIn(const Controls& controls);
    float nextKickIn(const Controls& controls);
    float nextAm(const Controls& controls, float fundamental, bool& cycleStarts);
    void tuneShapeLowpass(float hardness, float hz, bool reset);
    void restartSweeps(const Controls& controls);
    float nextSweeps(const Controls& controls);
    float unmodulatedFrequency(int32_t which) const;
    float envelopeModulation(int32_t which, const Controls& controls) const;
    float distort(float x, const Controls& controls) const;

    const Settings& settings;
    int32_t amWave = Saw;  // as at the start of the note, like the destinations
    Settings::Destinations destinations;
    float fmVelocityFactor = 1.0f;

    float fundPhase = 0.0f, subPhase = 0.0f, octavePhase = 0.0f;
    PhaseAccumulator amPhase;
    Biquad shapeLowpass;
    float tunedHardness = 0.0f, tunedHz = 0.0f;  // of shapeLowpass
    float shapeExponent = 1.0f, shapeExponentCoefficient = 0.0f;
    Sweep plainSweep, modulatedSweep;
    KickIn kickIn;
    bool isFirstCycle = true;
    bool isCrossfading = false;  // from the Kick-In into the AM waveform
};

}  // namespace Zel::H3M::FMBass
