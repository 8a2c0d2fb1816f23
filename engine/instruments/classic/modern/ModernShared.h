#pragma once

#include "engine/instruments/classic/BlockFollowers.h"
#include "engine/instruments/classic/VoiceLaws.h"
#include "engine/instruments/classic/modern/ModernSettings.h"

namespace Zel::H3M::Modern {

inline constexpr int32_t longestSlice = 512;  // frames that are rendered in one go

// The common pitch and those of the two oscillators: natural logarithms, relative to key 60.
using Pitches = std::array<float, 3>;

// The player's controllers and the step sequencer's tracks.
struct Performance {
    enum Followed : size_t { Wheel, Pressure, Expression, SoftPedal, Bend, followedCount };

    Performance() {
        followed.targets[Expression] = 1.0f;
        followed.snap();
        byNumber.fill(0.5f);
    }

    BlockFollowers<followedCount> followed;
    float bendPitch = 0.0f;  // natural logarithm
    float controller65 = 0.0f;
    bool sustainDown = false;
    std::array<float, 128> byNumber;  // poly pressure of a key and value of a controller share an entry

    float sequencerControls[2] = {};
    float smoothedSequencerControls[2] = {};
    float sequencerNote = 0.0f;
    float sequencerVelocity = 0.0f;
    float sequencerGate = 0.0f;
    bool sequencerLegato = false;
};

struct SongPlace {
    double position = 0.0;  // beats
    double beatsPerSample = 0.0;
    double tempo = 120.0;

    double at(int32_t frame) const { return position + frame * beatsPerSample; }
};

// What an instrument and its voices share. Audio thread.
struct Shared {
    float controlRate() const { return sampleRate / VoiceLaws::controlPeriod; }

    Settings settings;
    Performance performance;
    float sampleRate = 44100.0f;  // of the voices: at high rates a half or a quarter of the host's
    float rampFactor = 0.0f;      // share of the way to its target that a level moves per sample
    float sequencerSmoothing[2] = {1.0f, 1.0f};  // coefficients at the control rate

    // Modulators that run all the time, for voices to join.
    Lfo lfos[2];
    StepModulator stepModulators[2];
    RandomModulator randomModulators[2];
    float randomValues[2][longestSlice] = {};  // for each frame of the slice

    Pitches glideOrigin{};
};

}  // namespace Zel::H3M::Modern
