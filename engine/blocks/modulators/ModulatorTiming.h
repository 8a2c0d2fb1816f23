#pragma once

#include <array>
#include <cstdint>

namespace Zel::H3M {

// What the LFO, the step and the random modulator share: when they start, how
// they fade, and the lengths of notes.

// When a modulator retriggers.
enum class TriggerMode : int32_t {
    Free,       // never: it runs on from note to note
    BeatSync,   // at the song position
    FirstNote,  // with the first of several held notes
    Note,
};

struct ModulatorStart {
    float controlRate = 44100.0f / 32.0f;  // ticks per second
    double tempo = 120.0;                  // beats per minute
    double songPosition = 0.0;             // beats
    bool randomStart = false;              // start at a random phase, with TriggerMode::Free
    bool legato = false;                   // no fade
};

// Fades a modulator in or out after a note's start.
class ModulatorFade {
public:
    void start(float setting, float controlPeriod, bool legato);  // in from 0.5 to 1, out from 0.5 to 0
    float getGain() const { return gain; }
    float next();

private:
    float gain = 1.0f;
    float target = 1.0f;
    float step = 0.0f;  // 0 when no fade runs
};

// Lengths in beats of the choices "8/4" to "1/64", a whole note being 8.
extern const std::array<float, 23> noteLengths;

// How a modulation of -1 to 1 changes a rate: continuously from 1/33 to 33 times, or in musical ratios from
// 1/32 to 32.
float freeRateMultiplier(float modulation);
float syncedRateMultiplier(float modulation);

// How far into a cycle of this length a song position is, both in the same unit; before the song's start too.
double positionInCycle(double position, double length);

// Coefficient of a smoother that is stepped at each tick, for a frequency as a fraction of the control rate.
constexpr float modulatorCoefficient(float f) {
    return ((f * f - f) * 17.7f + 6.28f) * f;
}

// A setting of 0..1 as the frequency of a smoother or a decay, 50 Hz down to 0.
constexpr float smoothingFrequency(float setting) {
    return 50.0f * (1.0f - setting) * (1.0f - setting) * (1.0f - setting);
}
// Coefficient of the smoother for it; the highest frequencies don't smooth at all.
constexpr float smoothingCoefficient(float frequency, float controlPeriod) {
    return frequency > 49.0f ? 1.0f : modulatorCoefficient((frequency + 0.1f) * controlPeriod);
}

}  // namespace Zel::H3M
