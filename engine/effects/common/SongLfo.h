#pragma once

#include "engine/blocks/modulators/SongTime.h"
#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

// An LFO of several waves, which runs freely or follows the song. Audio thread.
class SongLfo {
public:
    enum Wave : int32_t { Sine, Triangle, Saw, Square, Morse, SampleAndHold, Random };

    void reset() { *this = {}; }

    // The start of a block. The rate is a knob's value: of lfoDivisions if it is synced, else of
    // SharedTypes::lfoRate.
    void begin(const H3ProcessContext& context, Wave newWave, float rate, bool isSynced) {
        wave = newWave;
        const float cyclesPerBeat = lfoDivisions.at(rate);
        const bool followsSong = isSynced && wave != Random;
        cyclesPerSample = isSynced ? float(context.beatsPerSample) * cyclesPerBeat
                                   : SharedTypes::lfoRate.toPlain(rate) / context.sampleRate;
        // The random waves draw twice in a cycle, unless they are locked to the song.
        if (wave >= Morse && !followsSong) cyclesPerSample *= 2.0f;
        if (followsSong) follow(songPhase(context, cyclesPerBeat));
    }
    void skip(int32_t samples) { phase = float(wrap(phase + cyclesPerSample * float(samples))); }

    float next(int32_t samples) {  // the value after so many samples, 0 to 1
        phase += cyclesPerSample * float(samples);
        if (phase > 1.0f) {
            phase = float(wrap(phase));
            previous = current;
            current = whiteNoiseUnipolar();
        }
        const bool isFirstHalf = phase < 0.5f;
        switch (wave) {
            case Sine: {
                const float x = phase - (isFirstHalf ? 0.25f : 0.75f), arch = 8.0f * x * x;
                return isFirstHalf ? 1.0f - arch : arch;
            }
            case Triangle:
                return isFirstHalf ? 2.0f * phase : 2.0f - 2.0f * phase;
            case Saw:
                return phase;
            case Square:
                return isFirstHalf ? 1.0f : 0.0f;
            case Morse:
                return current > 0.5f ? 1.0f : 0.0f;
            case SampleAndHold:
                return current;
            case Random:
                return previous + phase * (current - previous);
        }
        return 0.0f;
    }

private:
    // The song and the LFO may wrap in different blocks, but only one of them draws a random value.
    void follow(float song) {
        if (song - phase > 0.9f) return;                   // the song is about to wrap
        phase = song < phase - 0.9f ? song + 1.0f : song;  // the next step sees that it wrapped
    }

    Wave wave = Sine;
    float cyclesPerSample = 0.0f;
    float phase = 0.0f;
    float current = 0.0f, previous = 0.0f;  // random values
};

}  // namespace Zel::H3M
