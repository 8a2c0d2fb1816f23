/*
 * Computes the control signals of the synth: two kinds of envelope, a repeatable drift and the
 * LFOs. A voice ticks its own Envelope, Envelope3 and Lfo objects, while the instrument moves its
 * LfoClocks by whole slices. The two meet in Lfo::start, which copies phase, cycle and drift from
 * a clock; from then on the voice's LFO runs by itself, and followSong realigns it if it is
 * synced. Clock phases span 0 to 2 and LFO phases -1 to 1, so a cycle is 2 long in both.
 */
#include "engine/instruments/classic/analogue_poly/PolyModulators.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/blocks/modulators/ModulatorTiming.h"
#include "engine/blocks/modulators/SongTime.h"
#include "engine/core/Noise.h"
#include "engine/instruments/classic/analogue_poly/PolyParameters.h"
#include "engine/parameters/NoteValues.h"

namespace Zel::H3M::Poly {

namespace {

constexpr int32_t heldValueCount = 512;
// One table for all LFOs: those with the same cycle number hold the same value.
const auto heldValues = [] {
    std::array<float, heldValueCount> values;
    SimpleNoise noise;
    for (float& value : values) value = noise.nextBipolar();
    return values;
}();

float syncedBeats(float rate) {
    constexpr auto beats = beatsOfNotes<countOfNotes(syncedRates), float>(syncedRates);
    // Rounds to the nearest of 20 steps: a rate of 0.5 gives index 10. The limit keeps a rate
    // above 1 inside the table.
    return beats[size_t(std::min(int32_t(19.0f * rate + 0.5f), 19))];
}
float freeHz(float rate) {
    // Squared for finer control of slow rates: 0 gives 0.01 Hz, 0.5 about 5 Hz and 1 gives 20 Hz.
    return 19.99f * rate * rate + 0.01f;
}
// From 0 to 2.
float syncedPhase(double position, float rate) {
    const float beats = syncedBeats(rate);
    return 2.0f * float(positionInCycle(position, beats)) / beats;
}
int32_t driftTicks(float slowness, float sampleRate) {
    // At 44.1 kHz a slowness of 1 gives 520 ticks, 0.5 gives 82 and 0 gives 20. The added 20 also
    // keeps nextDrift from dividing by 0.
    return int32_t(slowness * slowness * slowness * sampleRate * 500.0f / 44100.0f + 20.0f);
}
// Per sample.
double clockIncrement(const LfoSettings& settings, const H3ProcessContext& context) {
    if (settings.isSynced) return context.tempo / 960.0 / syncedBeats(settings.rate) * 0.001;
    return 2.0f * freeHz(settings.rate) * context.inverseSampleRate;
}

}  // namespace

void Envelope::tick(const EnvelopeSettings& settings) {
    switch (stage) {
        case Attack:
            // Aiming at 1.5 makes the curve cross 1 in finite time: from near 0 with a coefficient
            // of 0.1, on the 11th tick.
            value += (1.5f - value) * settings.attack;
            if (value > 1.0f) {
                value = 1.0f;
                stage = Decay;
            }
            return;
        case Decay:
            // Sustain has no stage of its own: the value settles there, and follows at the decay's
            // speed if the knob moves.
            value += (settings.sustain - value) * settings.decay;
            return;
        case Release:
            value -= value * settings.release;
            return;
        case Fade:
            value -= value * fadeCoefficient;
            return;
    }
}

void Envelope3::start(const Envelope3Settings& settings) {
    *this = {};
    target = settings.target;
}

void Envelope3::release() {
    stage = Release;
    // The release slope adds 0 at time 0, so it continues from the present value without a jump,
    // even out of the start stage.
    slopeStart = value;
    time = 0.0f;
}

void Envelope3::tick(const Envelope3Settings& settings) {
    // Without a start stage, Hold begins in this same tick, and the division by startTicks below
    // is never reached.
    if (stage == Start && settings.startTicks == 0.0f) {
        stage = Hold;
        time = 0.0f;
    }
    if (stage == Start) {
        time = std::min(time + 1.0f / settings.startTicks, 1.0f);
        // The two pieces meet at time 0.5, where both are 1/6; the second then reaches 0, which is
        // where the hold slope starts.
        value = settings.startLevel * (time < 0.5f ? 1.0f / (10.0f * time + 1.0f) : (1.0f - time) / 3.0f);
        if (time < 1.0f) return;
        stage = Hold;
        time = 0.0f;
        return;
    }
    const Envelope3Settings::Slope& slope = stage == Hold ? settings.hold : settings.release;
    // A slope that is switched off gives 0 during the hold, but after the key is released it
    // freezes the last value.
    if (slope.perTick == 0.0f) {
        if (stage == Hold) value = 0.0f;
        return;
    }
    value = slopeStart + slope.direction * 0.075f * std::expm1(time);
    // Stopping the time near 20 bounds the exponential, which would otherwise grow until it
    // overflowed.
    if (time < 20.0f) time += slope.perTick;
}

void Drift::beginSegment(int32_t ticks) {
    float place = std::fmod(segment, 400.0f);
    // Runs back down after 400 segments, so the values return in reverse: segment 401 has place
    // 399.
    if (std::fmod(segment, 800.0f) > 400.0f) place = 400.0f - place;
    const float angle = std::fmod(std::sqrt(place) * 1000.0f, 2.0f) - 1.0f;
    ticksLeft = ticks;
    from = to;
    // A parabola folds the angle into 0 to 1. Segment 2: sqrt(2) * 1000 leaves 0.214, the angle is
    // -0.786 and the result 0.164.
    to = ((1.0f - std::abs(angle)) * angle * 4.0f + 1.0f) * 0.5f;
    segment += 1.0f;
}

void LfoClock::advance(const LfoSettings& settings, const H3ProcessContext& context, int32_t frames) {
    if (settings.shape == LfoShape::Drift) {
        const float rate = settings.rate;
        // Two straight pieces that meet at rate 0.6, where both give 0.69; at rate 1 the slowness
        // is 0.
        const float slowness = 1.0f - (rate < 0.6f ? 1.15f * rate : (rate - 0.6f) * 0.775f + 0.69f);
        const int32_t tickSamples = std::max(int32_t(context.sampleRate * 0.001f), 1);
        // Runs one tick per millisecond covered and carries the rest over. With 48 samples a tick,
        // 1 left and 64 frames, it ticks twice and leaves 33.
        for (samplesToTick -= frames; samplesToTick <= 0; samplesToTick += tickSamples)
            if (--drift.ticksLeft <= 0) drift.beginSegment(driftTicks(slowness, context.sampleRate));
    } else if (settings.isSynced) {
        phase = syncedPhase(songPosition(context) + frames * context.beatsPerSample, settings.rate);
    } else {
        phase += float(frames * clockIncrement(settings, context));
        // A long slice may span several cycles: a phase of 4.5 counts 2 of them and leaves 0.5.
        const auto cycles = int32_t(0.5f * phase);
        phase -= 2.0f * float(cycles);
        cycle = (cycle + cycles) % heldValueCount;
    }
}

void LfoClock::locate(const LfoSettings& settings, const H3ProcessContext& context) {
    const double samples = std::abs(context.samplesPerBeat * context.position);
    // The phase as if the LFO had run at this rate since position 0, so the same place in the song
    // gives the same phase.
    phase = float(wrap(clockIncrement(settings, context) * samples, 2.0));
    drift.segment = float(wrap(samples, 2.0));
}

void Lfo::start(const LfoSettings& settings, const LfoClock& clock, const H3ProcessContext& context) {
    // Shape and sync are fixed for the life of the note, while the rate is read from the settings
    // at each tick.
    shape = settings.shape;
    isSynced = settings.isSynced;
    phase = clock.phase - 1.0f;
    cycle = clock.cycle;
    drift = clock.drift;
    fadeStep = settings.fadeStep;
    // A step of 0 means no fade-in, so the LFO has its full depth at once.
    fade = fadeStep > 0.0f ? 0.0f : 1.0f;
    followSong(settings, context);
}

void Lfo::followSong(const LfoSettings& settings, const H3ProcessContext& context) {
    if (isSynced) phase = syncedPhase(songPosition(context), settings.rate) - 1.0f;
}

void Lfo::tick(const LfoSettings& settings, const H3ProcessContext& context, float rateOffset) {
    fade = std::clamp(fade + fadeStep, 0.0f, 1.0f);
    const float rate = std::clamp(settings.rate + rateOffset, 0.0f, 1.0f);
    if (shape == LfoShape::Drift) {
        output = nextDrift(rate, context.sampleRate);
        return;
    }
    // Read before the phase moves, so the first tick gives the value at the starting phase.
    output = shapeAtPhase();
    // A free LFO runs at 0.73 of the rate that is shown.
    phase += isSynced ? float(context.tempo) / 30.0f / syncedBeats(rate) * 0.001f
                      : freeHz(rate) * 64.0f * 2.2675737e-5f;
    if (phase > 1.0f) {
        phase -= 2.0f;
        cycle = (cycle + 1) % heldValueCount;
    }
}

float Lfo::shapeAtPhase() const {
    const float rest = 0.5f - 0.5f * phase;  // of the cycle
    switch (shape) {
        case LfoShape::Square:
            return phase < 0.0f ? -1.0f : 1.0f;
        case LfoShape::SawUp:
            return phase;
        case LfoShape::SawDown:
            return -phase;
        case LfoShape::Pump:
            // Rises steeply from -0.5, is already at 0.375 in mid-cycle and flattens out towards
            // 0.5.
            return 0.5f - rest * rest * rest;
        case LfoShape::SampleAndHold:
            return heldValues[size_t(cycle)];
        default:
            // A sine approximated by parabolas: exactly 1 at phase 0.5, and 0.75 instead of 0.707
            // at 0.25.
            return (1.0f - std::abs(phase)) * 4.0f * phase;
    }
}

float Lfo::nextDrift(float rate, float sampleRate) {
    const int32_t ticks = driftTicks(1.0f - rate, sampleRate);
    if (drift.ticksLeft <= 0) drift.beginSegment(ticks);
    drift.ticksLeft = std::min(drift.ticksLeft, ticks) - 1;  // the rate may have risen
    const float progress = float(ticks - drift.ticksLeft) / float(ticks);
    return 2.0f * std::lerp(drift.from, drift.to, progress) - 1.0f;
}

}  // namespace Zel::H3M::Poly
