#pragma once

#include "engine/blocks/filters/SteppedPeakFilter.h"
#include "engine/blocks/shapers/TwiceRateClipper.h"
#include "engine/blocks/smoothing/ChangeRamp.h"
#include "engine/instruments/classic/bassline/BasslineAmpEnvelope.h"
#include "engine/instruments/classic/bassline/BasslineOscillator.h"

namespace Zel::H3M::Bassline {

struct Controllers {
    float bendRatio = 1.0f;
    float modWheel = 0.0f;  // 0 to 20: what the cutoff rises by, in multiples of itself
    float volume = 1.0f;
};

// The one voice of the bass line: oscillator, boost, clipper, three-pole low-pass, amplifier, drive and
// high-pass. Audio thread.
class Voice {
public:
    void prepare(const Settings& settings, int32_t blockSize);

    void startPhrase(const H3Event& note, const Settings& settings, const Controllers& controllers);
    void glideTo(const H3Event& note, const Settings& settings);
    void retrigger(const H3Event& note, const Settings& settings) { startEnvelopes(note, settings, true); }
    // The cutoff knob takes over from the note's velocity.
    void followCutoffKnob(const Settings& settings) { cutoff = settings.cutoffAt(settings.cutoff); }

    // Both add to the two channels. The tail lets the last sample fade once the envelope is silent, and
    // returns whether there was anything left of it.
    void render(const Settings& settings, const Controllers& controllers, float* left, float* right,
                int32_t frames);
    bool renderTail(float* left, float* right, int32_t frames);

    AmpEnvelope envelope;

private:
    void startEnvelopes(const H3Event& note, const Settings& settings, bool isLegato);
    float levelTarget(const Settings& settings, const Controllers& controllers) const;
    float boostFrequency(const Settings& settings, float cyclesPerSample) const;
    float boost(float x, const Settings& settings, float cyclesPerSample);
    float lowPass(float x, const Settings& settings, float modWheelTarget);
    float drive(float x, const Settings& settings);
    float overdrive(float x, const Settings& settings);

    float smoothing = 0.0f;       // per sample
    float blockSmoothing = 0.0f;  // per sample, of the distance at the start of a block

    Oscillator oscillator;
    float targetIncrement = 0.0f;  // this and the next: cycles per sample
    float increment = 0.0f;
    float pitchEnvelope = 0.0f;
    float pitchEnvelopeFactor = 0.0f;

    SteppedPeakFilter peak;
    float boostVelocity = 1.0f;
    float boostDecibels = 0.0f;
    float boostHarmonic = 1.0f;
    TwiceRateClipper boostClipper{0.2f};

    float cutoff = 0.0f;  // the filter's coefficient when its envelope is over
    float envelopeBase = 0.0f;
    float envelopeStart = 1.0f;
    float filterEnvelope = 0.0f;
    float knobRatio = 0.0f;  // of the knobs now to those at the note's start; rises from 0 with each note
    float modWheel = 0.0f;
    struct Poles {
        float input = 0.0f, band = 0.0f, low = 0.0f, third = 0.0f;
    } poles;

    bool clips = false;      // one of two kinds of drive
    ChangeRamp formerDrive;  // how much of the other one is still heard
    TwiceRateClipper driveClipper{0.1f};
    float overdriveInput = 0.0f;  // of the previous sample
    float driveGain = 1.0f;
    float clipGain = 1.0f;
    float clipMakeup = 1.0f;

    float ampVelocity = 1.0f;
    float level = 0.0f;
    float highPassState = 0.0f;
    float lastOutput = 0.0f;
};

}  // namespace Zel::H3M::Bassline
