#pragma once

#include <cstdint>

#include "engine/blocks/oscillators/NoiseColourFilter.h"
#include "engine/blocks/oscillators/OscillatorModelBank.h"
#include "engine/blocks/oscillators/OversamplingDecimator.h"
#include "engine/blocks/oscillators/SubOscillator.h"
#include "engine/blocks/oscillators/WaveKernels.h"

namespace Zel::H3M {

// The oscillator of an analogue synthesizer voice: nine classic waves and eleven models, six parameters that
// shape them, and beside the wave its sub-oscillator, its noise, its sine and its ring modulation. A second
// oscillator can be synchronised to the first, or modulated by it. All of it runs on the audio thread.
class AnalogOscillator {
public:
    enum Shape : int32_t {
        Saw,
        Square,
        Pulse,
        SawPlusPulse,
        SawTimesPulse2,
        SawTimesPulse3,
        SawTimesPulse4,
        Triangle,
        Sine,
        FirstModel,  // of those in OscillatorModelBank
        shapeCount = FirstModel + OscillatorModelBank::modelCount
    };
    enum class FmMode : int32_t { Off, Linear, Exponential };

    struct Note {
        float sampleRate = 44100.0f;
        int32_t oversampling = 4;  // 1, 2 or 4; most models use less
        int32_t shape = Saw;
        int32_t subShape = SubOscillator::Square1;
        float startPhase = 0.0f;  // 0..1
        FmMode fmMode = FmMode::Off;
        bool noiseOn = false;
        int32_t noiseColour = NoiseColourFilter::White;
        bool sineOn = false;
    };
    struct Output {
        float main = 0.0f;
        float left = 0.0f, right = 0.0f;  // a wider image of main
        float ring = 0.0f, sub = 0.0f, noise = 0.0f, sine = 0.0f;
    };

    explicit AnalogOscillator(OscillatorModelBank& models) : models(models) {}  // its own, which outlives it

    void prepareNote(const Note& note);

    // From the note's first sample on these are smoothed. 0..1 each.
    void setParam1(float value) { setParameter(Morph, value); }  // or the width of a pulse
    void setParam2(float value) { setParameter(Lean, value); }   // early or late; 0.5 is even
    void setParam3(float value) { setParameter(OvertonePitch, value); }
    void setParam4(float value) { setParameter(OvertoneLevel, value); }
    void setParam5(float value) { setParameter(Saturation, value); }  // of the top
    void setParam6(float value) { setParameter(Quantisation, value); }
    void setFm(float amount, float offset);
    void setSoftSync(float amount);  // how close to its own end the wave must be to restart
    void setRingModLowpass(float frequency);
    void setSubLowpass(float frequency);

    // What nobody hears isn't computed, and stays 0. May change at any sample.
    void setHeard(bool ringIsHeard, bool subIsHeard, bool noiseIsHeard) {
        hearsRing = ringIsHeard;
        hearsSub = subIsHeard;
        hearsNoise = noiseIsHeard;
    }

    // The next sample of a note at a frequency of 0 to 20000 Hz. The other oscillator has already played this
    // sample: it modulates this one in frequency and in the ring, and restarts it when synced.
    Output render(float frequency, const AnalogOscillator* other = nullptr, bool synced = false);
    // Whether skip can stand in for render while nothing of the oscillator is heard.
    bool canSkip() const { return !playsModel() && fmMode == FmMode::Off && !noteStart; }
    void skip(float frequency, int32_t frames);

private:
    enum Parameter {
        Morph,
        Lean,
        OvertonePitch,
        OvertoneLevel,
        Saturation,
        Quantisation,
        Knee,  // of the saturation; models know only those before it
        FmAmount,
        parameterCount
    };

    bool playsModel() const { return shape >= FirstModel; }
    void setParameter(int index, float value);
    void setTarget(int index, float value);
    bool smoothParam(int index);
    void updateShapeParams();
    void chooseWaveKernels();
    float modulated(float frequency, float modulator) const;
    float nextModel(float frequency, Output& out);
    float nextWave(int32_t quarter, float frequency, const AnalogOscillator* synchroniser);
    float shapeWave(float increment);
    bool renderPlainSaw(float increment, float threshold, float& trigger);
    void appendStep(float wave);

    OscillatorModelBank& models;
    ModelSettings modelSettings;
    bool modelChanged = true;

    int32_t shape = Saw;
    FmMode fmMode = FmMode::Off;
    bool noiseOn = false, sineOn = false;
    bool hearsRing = true, hearsSub = true, hearsNoise = true;
    bool noteStart = true;    // until the first sample has been played
    bool settled = false;     // no parameter is being smoothed
    bool isPlainSaw = false;  // without effects, at the full oversampling

    float sampleRate = 44100.0f;
    int32_t stepWidth = 4;  // quarters of a sample
    float oversampledPeriod = 1.0f / 44100.0f;
    float smoothing = 1.0f;

    BlockSmoother parameters[parameterCount] = {
        BlockSmoother(1.0f), BlockSmoother(0.5f), {}, BlockSmoother(0.5f)};

    // What follows from them.
    WaveKernel mainKernel = waveSaw, harmonicKernel = waveSaw;
    PhaseShaper phaseShaper = phaseIdentity;
    SaturationStage saturate = stageNone;
    WaveSettings waveSettings;
    RationalCurve skew;
    TopSaturation saturation;
    float harmonicRatio = 1.0f, harmonicLevel = 0.0f;
    float quantiserFactor = 0.0f, quantiserDivisor = 1.0f;  // factor 0: off
    float linearDepth = 0.0f, exponentialDepth = 0.0f;
    float fmOffset = 0.0f;

    WaveKernelState mainState, harmonicState;
    float phase = 0.0f;
    float lastShapedPhase = 0.0f;
    bool wrapped = true;  // a cycle began in the last sub-step
    float sinePhase = 0.0f;
    float softSyncThreshold = 0.0f;
    bool aboveThreshold = false;  // of the sub-oscillator

    // For the other oscillator, whose oversampling may differ: the wave and the
    // sync of each quarter of this sample.
    Float4 subSteps{};
    int32_t syncQuarter = -1;  // in which a cycle began; negative for none
    float syncPhase = 0.0f;

    OversamplingDecimator decimator, ringDecimator;
    DcBlocker subStepDc, mainDc, ringDc, noiseDc;
    float ringLowpassCoefficient = 1.0f, ringLowpass = 0.0f;
    SubOscillator sub;
    NoiseColourFilter noise;
};

}  // namespace Zel::H3M
