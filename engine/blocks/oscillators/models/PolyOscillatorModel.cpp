/*
 * Sums two to six detuned voices into left and right, each voice with its own random drift.
 * `update` with `noteStart` picks the voices and must follow `start`, whose sample rate it needs;
 * later calls only change their tuning and drift settings. In `tick` a control clock runs
 * `updateVoice` every fourth sample, which smooths pitch and level towards the drift, while the
 * waves themselves run at every sample.
 */
#include "engine/blocks/oscillators/models/PolyOscillatorModel.h"

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"
#include "engine/core/Noise.h"

namespace Zel::H3M {

namespace {
constexpr int octaveRank[] = {0, 1, 5, 6, 4, 7};  // the highest are the first to move up
constexpr float chordDetune[] = {0.9715319f, 1.0293022f, 0.9788547f, 1.0216020f, 0.9862327f, 1.0139595f};
// For each count from 2 to 6 the two sides differ by one voice at most.
constexpr bool onLeft[] = {true, false, false, true, true, false};
}  // namespace

void PolyOscillatorModel::start(float newSampleRate, float) {
    sampleRate = newSampleRate;
    outputCoefficient = onePoleCoefficient(10.0f / sampleRate);
    // Pitch and level move only on control ticks, every fourth sample, so their coefficients use a
    // quarter of the sample rate.
    levelCoefficient = onePoleCoefficient(10.0f / (sampleRate / 4.0f));
    incrementCoefficient = onePoleCoefficient(100.0f / (sampleRate / 4.0f));
    outputLevel.startFrom(1.0f);
    clock.restart();
    first = true;
}

void PolyOscillatorModel::startVoices(float parameter) {
    const float most = square ? 4.0f : 6.0f;
    // At full p1 this gives 6 saws (4.9 cut to 4, plus 2) or 4 squares (2.9 cut to 2, plus 2), and
    // at 0 two of either.
    voiceCount = int((most - 1.1f) * parameter) + 2;
    for (int i = 0; i < voiceCount; ++i) {
        voices[i] = Voice();
        voices[i].position = float(i - 3) / 3.0f;
        // A square starts with `high` set, so its phase has to lie in the first half of the cycle.
        voices[i].phase = whiteNoiseUnipolar() * (square ? 0.49f : 1.0f);
    }
    normalisation = 0.5f * std::pow(0.8f, float(voiceCount / 2));
}

void PolyOscillatorModel::update(const ModelSettings& settings) {
    if (settings.noteStart) startVoices(settings.p1);
    driftIncrement = 4.0f * 0.375f * semitoneRatio(90.0f * settings.p4) / sampleRate;
    detuneDepth = settings.p5 * settings.p5 * settings.p5;
    spreadControl = 0.25f * semitoneRatio(50.0f * settings.p6);
    outputLevel.set(std::max(2.0f * settings.p6, 1.0f) * normalisation);
    if (settings.noteStart) outputLevel.snap();

    // Voices whose rank reaches a threshold move up. At p3 0 both are 8 and none does; at 0.5 they
    // are 7 and 6, so rank 7 goes up two octaves and rank 6 one; at 1 they are 6 and 3, and only
    // ranks 0 and 1 stay.
    const int fromFourfold = 8 - int(2.1f * settings.p3);
    const int fromDouble = 8 - int(5.1f * settings.p3);
    for (int i = 0; i < voiceCount; ++i) {
        Voice& voice = voices[i];
        const float octave = octaveRank[i] >= fromFourfold ? 4.0f : octaveRank[i] >= fromDouble ? 2.0f : 1.0f;
        voice.ratio = ((1.0f - settings.p2) + (2.0f * chordDetune[i] - 1.0f) * settings.p2) * octave;
        // Nearly the square of the position, so both ends of the stack go sharp; the 0.01 keeps
        // mirrored voices from matching exactly. The voice at position 0 is neither detuned nor
        // bent.
        voice.detuning = (voice.position + 0.01f) * voice.position * detuneDepth * 0.25f + 1.0f;
    }
}

void PolyOscillatorModel::drift(Voice& voice, float spread) {
    bool newSegment = first;
    if (first) {
        voice.driftPhase = 0.5f;
    } else {
        voice.driftPhase += driftIncrement * voice.driftRate;
        newSegment = voice.driftPhase >= 1.0f;
        voice.driftPhase = wrapPhase(voice.driftPhase);
    }
    if (newSegment) {
        // A segment starts where the last one was heading, so the continuous drift has no jumps.
        voice.driftStart += voice.driftStep;
        voice.driftStep = whiteNoiseUnipolar() - voice.driftStart;
        voice.driftRate = 1.5f * whiteNoiseUnipolar() + 0.5f;
    }

    const bool stepped = spread >= 1.0f;
    const float fromMiddle = std::clamp((voice.driftPhase - 0.5f) * spread, -1.0f, 1.0f);
    // A stepped drift jumps at the segment's ends, and the voice is faded there. At a spread of 2
    // it just reaches silence at the jump; at 4 it is silent for the outer quarters of the
    // segment.
    const float fade = stepped ? (sineAt(fromMiddle * 0.5f + 1.25f) + 1.0f) * 0.5f : 1.0f;
    if (stepped != (voice.lastSpread >= 1.0f)) voice.fadeDelay = 0.5f;
    voice.lastSpread = spread;
    voice.fadeDelay *= 0.8145062f;
    voice.fade += (fade - voice.fade) * (0.5f - voice.fadeDelay);
}

void PolyOscillatorModel::updateVoice(Voice& voice, float spread, float noteIncrement) {
    drift(voice, spread);
    // The continuous drift swings from -1 to 1, the stepped one holds a value from 0 to 1 for the
    // whole segment.
    const float drifted = spread < 1.0f
                              ? 2.0f * (voice.driftStart + voice.driftStep * voice.driftPhase) - 1.0f
                              : voice.driftStart;
    const float bend = semitoneRatio(48.0f * drifted * detuneDepth * voice.position);
    // The cap leaves at least two samples for half a cycle, so a square never has two steps within
    // one sample.
    const float increment = std::min(noteIncrement * bend * voice.detuning * voice.ratio, 0.25f);
    voice.increment += (increment - voice.increment) * (first ? 1.0f : incrementCoefficient);
    voice.level += (voice.fade - voice.level) * (first ? 1.0f : levelCoefficient);
}

// Both waves band-limit their steps over two samples (polyBLEP), with one sample of latency.
float PolyOscillatorModel::nextSaw(Voice& voice) {
    float now = voice.pending;
    voice.phase += voice.increment;
    voice.pending = voice.phase;
    if (voice.phase >= 1.0f) {
        voice.phase -= 1.0f;
        // The part of a sample since the wrap. At 0.2 the sample before the step loses 0.02 and
        // the one after gains 0.32.
        const float since = voice.phase / voice.increment;
        now -= 0.5f * since * since;
        voice.pending = voice.phase + 0.5f * (1.0f - since) * (1.0f - since);
    }
    return 2.0f * now - 1.0f;
}

float PolyOscillatorModel::nextSquare(Voice& voice) {
    float now = voice.pending;
    voice.phase += voice.increment;
    if (voice.phase >= (voice.high ? 0.5f : 1.0f)) {
        const float sign = voice.high ? -1.0f : 1.0f;  // where the step leads
        if (!voice.high) voice.phase -= 1.0f;
        const float since = (voice.high ? voice.phase - 0.5f : voice.phase) / voice.increment;
        // This step is 2 high, twice the saw's, so the halves drop out: at 0.2 a rising step gives
        // -0.96, then 0.36.
        now += sign * since * since;
        voice.pending = sign * (1.0f - (1.0f - since) * (1.0f - since));
        voice.high = !voice.high;
    } else {
        voice.pending = voice.high ? 1.0f : -1.0f;
    }
    return now;
}

float PolyOscillatorModel::tick(float frequency, float& left, float& right) {
    outputLevel.approach(outputCoefficient);
    if (clock.next()) {
        float spread = spreadControl;
        for (int i = 0; i < voiceCount; ++i) {
            updateVoice(voices[i], spread, frequency / sampleRate);
            // Later saws drift with less spread, so near 1 some step while others glide: from 1.05
            // the first two are stepped, the third at 0.988 is not.
            if (!square) spread *= 0.97f;
        }
        first = false;
    }
    left = right = 0.0f;
    for (int i = 0; i < voiceCount; ++i) {
        Voice& voice = voices[i];
        const float wave = square ? nextSquare(voice) : nextSaw(voice);
        (onLeft[i] ? left : right) += 1.7f * wave * voice.level * outputLevel.get();
    }
    return 0.58f * (left + right);
}

}  // namespace Zel::H3M
