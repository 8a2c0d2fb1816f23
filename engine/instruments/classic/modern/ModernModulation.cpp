/*
 * Runs the modulation of one voice. start() fills the sources from the note and the controllers,
 * lets macros act on the attack and delay times, and only then starts envelopes and modulators.
 * Each tick() brings all sources up to date, rebuilds the destinations from their unmodulated
 * values, applies the matrices, and hands the resulting rates to the modulators, which use them
 * from the next tick on. Envelope settings and global random modulators are shared by the voices,
 * so what one voice writes there reaches the others.
 */
#include "engine/instruments/classic/modern/ModernModulation.h"

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M::Modern {

namespace D = Destination;
namespace P = Parameter;
namespace S = Source;

// The slope envelope

void SlopeEnvelope::release() {
    // The released curve starts from the present value and at phase 0, where its distance is 0, so
    // the release makes no jump, even during the attack.
    stage = Stage::Released;
    valueAtRelease = value;
    phase = 0.0f;
}

float SlopeEnvelope::curveAway(float knob, float periods) {
    // Grows exponentially from 0: after the given number of periods the distance is 0.075 * (e -
    // 1) = 0.13. Phase stops growing at about 20, which keeps exp() finite however long a note
    // lasts.
    const float distance = 0.075f * std::exp(phase) - 0.075f;
    if (phase < 20.0f) phase += 1.0f / periods;
    return knob < 0.0f ? -distance : distance;
}

float SlopeEnvelope::tick(const Values& values) {
    if (stage == Stage::Attack) {
        phase = std::min(phase + 1.0f / values.plain(P::SlopeAtt), 1.0f);
        value = (1.0f - phase) * values.bipolar(P::SlopeInitLev);
        // Reaches exactly 0 at the end of the attack, where the held curve also starts.
        if (phase >= 1.0f) {
            stage = Stage::Held;
            phase = 0.0f;
        }
        return value;
    }
    // Near the centre of its knob a slope is flat.
    const float knob = values.bipolar(stage == Stage::Held ? P::Slope1 : P::Slope2);
    // Squared, so most of the knob's travel is fast: a held slope at knob 0.5 takes 30000 * 0.25 +
    // 100 = 7600 periods, at knob 1 only 100.
    const float slowness = (1.0f - std::abs(knob)) * (1.0f - std::abs(knob));
    if (stage == Stage::Held) {
        const float periods = 30000.0f * slowness + 100.0f;
        value = periods < 30000.0f ? curveAway(knob, periods) : 0.0f;
    } else if (const float periods = 10000.0f * slowness + 20.0f; periods < 10000.0f) {
        value = valueAtRelease + curveAway(knob, periods);
    }
    return value;
}

// Starting and ending

void Modulation::start(Shared& shared, const Note& note, const SongPlace& song) {
    Settings& settings = shared.settings;
    *this = {};
    // Set after the reset above, which clears everything that an earlier note left in this voice.
    key = note.key;
    noteNumber = note.number;
    smoothing = onePoleCoefficient(10.0f / shared.controlRate());
    const float depth = settings.values[P::VeloToAmp];
    // The factor turns 127 into 0.618, the root for which (root + 1) * root is 1. So full
    // velocity, or a depth of 0, gives a gain of 1, while velocity 64 at full depth gives 0.41.
    const float root = (float(note.velocity) * depth + 127.0f * (1.0f - depth)) * 0.0048664f;
    velocityGain = (root + 1.0f) * root;

    // Starts at the targets, so a new note does not slide in from 0. This has to come before
    // copyControllers() and resetDestinations(), which read these values.
    smoothed = settings.smoothed;
    sources[S::Velocity] = float(note.velocity - 1) / 126.0f;
    // Key 60 is 0 and key 120 is 1; keys below 60 are negative.
    sources[S::Key] = float(note.transposedKey - 60) / 60.0f;
    sources[S::NoteAlternation] = note.number % 2 != 0 ? 1.0f : -1.0f;
    sources[S::PolyPressure] = shared.performance.byNumber[size_t(key)];
    for (size_t n = 0; n < 2; ++n)
        sources[S::SeqControl1 + n] = shared.performance.smoothedSequencerControls[n];
    copyControllers(shared.performance);

    // The order matters: the macros act on fresh destinations, and startEnvelopes() writes the
    // attack and delay times found there to the settings.
    resetDestinations(settings);
    settings.matrix.applyAtStart(sources, destinations);
    startEnvelopes(settings, float(note.transposedKey - 60) * VoiceLaws::semitone);
    startModulators(shared, note, song);
}

void Modulation::startEnvelopes(Settings& settings, float keyPitch) {
    writeEnvelopeStarts(settings);
    for (size_t n = 0; n < 3; ++n)
        sources[S::Env1 + n] = envelopes[n].start(settings.envelopes[n], sources[S::Velocity], keyPitch);
    slope = SlopeEnvelope(settings.values.bipolar(P::SlopeInitLev));
}

void Modulation::writeEnvelopeStarts(Settings& settings) const {
    // Attack, decay and release of each envelope stand together in Destination, hence the step of
    // 3. The second envelope has no delay destination.
    for (size_t n = 0; n < 3; ++n)
        settings.envelopes[n].setParameter(EnvelopeParams::Attack, destinations[D::Env1Attack + 3 * n]);
    settings.envelopes[0].setParameter(EnvelopeParams::Delay, destinations[D::Env1Delay]);
    settings.envelopes[2].setParameter(EnvelopeParams::Delay, destinations[D::Env3Delay]);
}

// The settings are shared, so the newest note decides on the times of all that sound.
void Modulation::writeEnvelopeTimes(Settings& settings) const {
    writeEnvelopeStarts(settings);
    for (size_t n = 0; n < 3; ++n) {
        settings.envelopes[n].setParameter(EnvelopeParams::Decay, destinations[D::Env1Decay + 3 * n]);
        settings.envelopes[n].setParameter(EnvelopeParams::Release, destinations[D::Env1Release + 3 * n]);
    }
}

void Modulation::startModulators(Shared& shared, const Note& note, const SongPlace& song) {
    const Settings& settings = shared.settings;
    const ModulatorStart start{shared.controlRate(), song.tempo, song.position, note.isOnlyNote, false};
    const Modulation* const previous = note.previous;
    // The voices of one unison carry the same note number. Later ones copy the random modulators
    // of the voice before, so that the whole unison starts from the same random state.
    const bool joinsUnison =
        settings.values.isOn(P::Unison) && previous && previous->noteNumber == noteNumber;
    for (int32_t n = 0; n < 2; ++n) {
        const TriggerMode lfoMode = settings.lfos[n].getTriggerMode();
        // Free and beat-synced LFOs take over the state of the shared one. In FirstNote mode a
        // note that joins others continues the LFO of the newest other voice, and without such a
        // voice it starts afresh.
        if (lfoMode == TriggerMode::Free || lfoMode == TriggerMode::BeatSync)
            lfos[n].copyFrom(shared.lfos[n]);
        else if (lfoMode == TriggerMode::FirstNote && !note.isOnlyNote && previous)
            lfos[n].copyFrom(previous->lfos[n]);
        else
            lfos[n].start(settings.lfos[n], start);

        const TriggerMode stepMode = settings.stepModulators[n].getTriggerMode();
        // Unlike the LFOs, a beat-synced step modulator is started here, with the song position in
        // its start data.
        if (stepMode == TriggerMode::Free)
            stepModulators[n].copyFrom(shared.stepModulators[n]);
        else if (stepMode == TriggerMode::FirstNote && !note.isOnlyNote && previous)
            stepModulators[n].copyFrom(previous->stepModulators[n]);
        else
            stepModulators[n].start(settings.stepModulators[n], start);

        // The switch is the last parameter in each random modulator's block.
        const int32_t globalSwitch = P::Rand1 + (n + 1) * randomSize - 1;
        followsGlobalRandom[n] =
            settings.values.isOn(globalSwitch) && !settings.randomModulators[n].isPerNote();
        if (joinsUnison)
            randomModulators[n].copyFrom(previous->randomModulators[n]);
        else
            randomModulators[n].start(settings.randomModulators[n], start);
    }
}

void Modulation::release(bool forced) {
    slope.release();
    // The first envelope never gets a forced release. The second one decides in hasEnded() when
    // the voice is over, so it has to get it.
    envelopes[0].release(false);
    envelopes[1].release(forced);
    envelopes[2].release(forced);
    for (StepModulator& modulator : stepModulators) modulator.release();
}

// Control ticks

void Modulation::tick(Shared& shared, const SongPlace& song, int32_t frame, bool isHeld,
                      const float (&periods)[2]) {
    Settings& settings = shared.settings;
    for (size_t n = 0; n < 3; ++n) {
        envelopes[n].refresh();
        sources[S::Env1 + n] = envelopes[n].tick();
    }
    // Clock 0 counts milliseconds since the start, 1 and 2 the periods of that oscillator. The
    // spike falls in a straight line: with a length of 20, it is at 0.75 after 5.
    const float spikeTime = settings.spikeClock == 0 ? float(ticks) * 1000.0f / shared.controlRate()
                                                     : periods[settings.spikeClock - 1];
    sources[S::Spike] = std::max(1.0f - spikeTime / settings.spikeLength, 0.0f);
    sources[S::Slope] = slope.tick(settings.values);
    sources[S::Gate] = isHeld ? 1.0f : 0.0f;
    // Comes before copyControllers(), which takes the macros from the smoothed values.
    smooth(shared);
    copyControllers(shared.performance);
    tickModulators(shared, song, frame);

    // Built anew on each tick; otherwise the rows would pile up on their own earlier results.
    resetDestinations(settings);
    settings.matrix.apply(sources, destinations);
    applyRates(shared);
    // Once per voice, on its first tick: only now has the whole matrix run, while start() applied
    // just the macros that attack and delay need.
    if (ticks++ == 0) writeEnvelopeTimes(settings);
}

void Modulation::smooth(const Shared& shared) {
    const auto follow = [](float& value, float target, float coefficient) {
        value += (target - value) * coefficient;
    };
    for (size_t i = 0; i < smoothed.size(); ++i) follow(smoothed[i], shared.settings.smoothed[i], smoothing);
    follow(sources[S::PolyPressure], shared.performance.byNumber[size_t(key)], smoothing);
    // These follow the raw controls with their own coefficients, having started from the shared
    // smoothed values.
    for (size_t n = 0; n < 2; ++n)
        follow(sources[S::SeqControl1 + n], shared.performance.sequencerControls[n],
               shared.sequencerSmoothing[n]);
}

void Modulation::copyControllers(const Performance& performance) {
    const auto& followed = performance.followed.values;
    for (size_t i = 0; i < 4; ++i) sources[S::Macro1 + i] = smoothed[Smoothed::Macros + i];
    sources[S::Wheel] = followed[Performance::Wheel];
    sources[S::Pressure] = followed[Performance::Pressure];
    sources[S::Expression] = followed[Performance::Expression];
    sources[S::SoftPedal] = followed[Performance::SoftPedal];
    sources[S::Bend] = followed[Performance::Bend];
    sources[S::BendSize] = std::abs(followed[Performance::Bend]);
    sources[S::Controller65] = performance.controller65;
    sources[S::SeqNote] = performance.sequencerNote;
    sources[S::SeqVelocity] = performance.sequencerVelocity;
    sources[S::SeqGate] = performance.sequencerGate;
}

void Modulation::tickModulators(const Shared& shared, const SongPlace& song, int32_t frame) {
    for (size_t n = 0; n < 2; ++n) {
        sources[S::Mod1 + n] = stepModulators[n].tick(song.tempo);
        sources[S::Lfo1 + n] = lfos[n].tick(song.tempo);
        // With the global switch on, all voices read the same precomputed value for this frame,
        // and the voice's own modulator stands still.
        sources[S::Random1 + n] = followsGlobalRandom[n]
                                      ? shared.randomValues[n][frame]
                                      : randomModulators[n].tick(song.at(frame), song.tempo);
    }
}

void Modulation::resetDestinations(const Settings& settings) {
    destinations = settings.unmodulated;
    // Velocity is the base of Amp, so matrix rows act on top of it.
    destinations[D::Amp] = velocityGain;
    // The three copies rely on Smoothed and Destination listing these entries in the same order.
    // The filter pans need a copy of their own, because other destinations stand between them and
    // the oscillator pans.
    std::copy_n(&smoothed[Smoothed::Reso1], Smoothed::Pans, &destinations[D::Reso1]);
    std::copy_n(&smoothed[Smoothed::Pans], Level::Filter1, &destinations[D::Osc1Pan]);
    std::copy_n(&smoothed[Smoothed::Pans + size_t(Level::Filter1)], 2, &destinations[D::Filter1Pan]);
}

void Modulation::applyRates(Shared& shared) {
    for (size_t n = 0; n < 2; ++n) {
        lfos[n].setRateModulation(destinations[D::Lfo1Rate + n]);
        stepModulators[n].setRateModulation(destinations[D::Mod1Rate + n]);
        // A voice that follows the global random modulator sets the rate of the shared one, and so
        // for every voice that follows it.
        RandomModulator& random = followsGlobalRandom[n] ? shared.randomModulators[n] : randomModulators[n];
        random.setRateModulation(destinations[D::Random1Rate + n]);
    }
}

}  // namespace Zel::H3M::Modern
