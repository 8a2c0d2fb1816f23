#pragma once

#include "engine/blocks/modulators/Lfo.h"
#include "engine/blocks/modulators/RandomModulator.h"
#include "engine/instruments/classic/modern/ModernMatrix.h"
#include "engine/modulation/Envelope.h"

namespace Zel::H3M::Modern {

// Gains that voices ramp sample by sample. Up to Filter2 they are the channels that have a pan.
namespace Level {
enum : size_t {
    Osc1,
    Sub1,
    Ring,
    Noise,
    Osc2,
    Sub2,
    Feedback,
    Filter1,
    Filter2,
    Post,
    Filter1Out,
    Filter2Out,
    Master,
    count
};
}

// Values that voices smooth at the control rate.
namespace Smoothed {
enum : size_t {
    Reso1,
    Reso2,
    SvfMode,
    SvfBand,
    Pans,
    SubLowpass1 = Pans + Level::Post,
    SubLowpass2,
    RingLowpass,  // Hz
    Drive,
    DriveBias,
    DriveWet,
    Macros,
    count = Macros + 4
};
}

using Levels = std::array<float, Level::count>;
using SmoothedValues = std::array<float, Smoothed::count>;

// What the parameters of a ModernAnalogV2 mean to its voices. Audio thread.
struct Settings {
    Settings();

    void set(int32_t index, float value);

    Values values;  // for what needs no conversion
    Levels levels{};
    SmoothedValues smoothed{};
    Destinations unmodulated{};      // without what a voice adds: smoothed values and the velocity's gain
    float tuning[2] = {1.0f, 1.0f};  // frequency ratios of the oscillators
    float spikeLength = 1.0f;        // milliseconds or periods
    int32_t spikeClock = 0;          // 0 time, else the number of an oscillator
    float sallenKnee = 0.8f;

    EnvelopeParams envelopes[3];  // voices write their modulated times into these
    StepModulatorSettings stepModulators[2];
    RandomModulatorSettings randomModulators[2];
    LfoSettings lfos[2];
    Matrix matrix;

private:
    void setEnvelope(int32_t number, int32_t field, float value);
    void updateSound();
    void updateLevels();
    void updateSmoothed();
    void updateUnmodulated();
};

}  // namespace Zel::H3M::Modern
