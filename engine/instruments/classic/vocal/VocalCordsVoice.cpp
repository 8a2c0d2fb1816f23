/*
 * Synthesises one sung note: a pulse train is integrated and low-passed into the voiced sound,
 * then mixed with breath noise and shaped by the nose and body filters. render() cuts the block at
 * the ticks; followPitch() moves pitch and brightness once per tick, and renderRun() makes the
 * samples between. Frequencies are in cycles per sample. noteFrequency is the goal, and frequency
 * is where the pitch has got to.
 */
#include "engine/instruments/classic/vocal/VocalCordsVoice.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/filters/OnePole.h"
#include "engine/core/Noise.h"
#include "engine/instruments/common/Pitch.h"

namespace Zel::H3M {

void VocalCordsVoice::start(const H3Event& note, const VocalCordsSettings& settings, float attackRate) {
    retune(note, settings);
    frequency = settings.scoop * settings.scoop * noteFrequency;
    // Between -3 and 3, almost the whole cycle from -pi to pi, so that the voices of a choir don't
    // waver together.
    vibratoPhase = 6.0f * whiteNoiseUnipolar() - 3.0f;
    gainRate = attackRate * settings.inverseSampleRate;
}

// Serves new and sounding voices alike: it leaves frequency and gain where they are, and they move
// to the new targets from there.
void VocalCordsVoice::retune(const H3Event& note, const VocalCordsSettings& settings) {
    key = note.key;
    state = VoiceState::playing;
    semitones = float(key - 60 + 12 * settings.octave);
    velocitySquared = float(note.velocity * note.velocity) / (127.0f * 127.0f);
    noteFrequency = ratioOfSemitones(semitones) * 261.62558f * settings.inverseSampleRate;
    const float sensitivity = settings.velocityToLevel;
    // At a sensitivity of 1 the level is half the squared velocity, about 0.127 for a velocity of
    // 64; at 0 it is 0.3 for every velocity.
    gainTarget = ((velocitySquared - 1.0f) * sensitivity + 1.0f) * (sensitivity * 0.2f + 0.3f);
    // The complement can't equal the current count, so the next render() works out the brightness
    // for the new pitch.
    seenChanges = ~settings.changes;
}

void VocalCordsVoice::release(const VocalCordsSettings& settings) {
    // A second pass would lower the pitch once more.
    if (state == VoiceState::releasing) return;
    state = VoiceState::releasing;
    noteFrequency *= settings.scoop;
    gainTarget = 0.0f;
}

void VocalCordsVoice::releaseQuickly(const VocalCordsSettings& settings) {
    release(settings);
    // Applies to a voice that is already fading too: 1 percent of the rest per sample, whatever
    // rate the note began with.
    gainRate = 0.01f;
}

void VocalCordsVoice::updateBrightness(const VocalCordsSettings& settings) {
    seenChanges = settings.changes;
    const float ratio = std::exp(settings.bright + settings.keyToBright * semitones +
                                 (velocitySquared - 1.0f) * settings.velocityToBright);
    const float cutoff = std::max(ratio, 0.5f) * noteFrequency;
    brightnessTarget = cutoff < 0.5f ? onePoleCoefficient(cutoff) : 0.929f;
    // A new voice takes the target at once, instead of opening up from 0.
    if (brightness == 0.0f) brightness = brightnessTarget;
}

// The spring resonates at the rate of the vibrato.
void VocalCordsVoice::followPitch(const VocalCordsSettings& settings) {
    constexpr float pi = std::numbers::pi_v<float>;
    const float step = settings.vibratoStep;
    vibratoPhase += step;
    if (vibratoPhase > pi) vibratoPhase -= 2.0f * pi;
    // A cubic in place of a sine. The factor is 1/pi squared, so the curve is 0 at both ends and
    // the wrap makes no jump; it peaks near 1.21.
    const float vibrato = vibratoPhase - 0.101324f * vibratoPhase * vibratoPhase * vibratoPhase;
    const float depth = std::lerp(settings.vibratoDepth, settings.pressureVibratoDepth, settings.pressure);
    const float jitter = settings.jitter * (whiteNoiseUnipolar() - 0.5f);
    const float target = settings.bendRatio * noteFrequency * (1.0f + depth * vibrato + jitter);
    // The damping of 0.7 is well below the 2 that would stop all swinging, so the pitch overshoots
    // before it settles.
    pitchVelocity += step * (target - 0.7f * pitchVelocity - frequency);
    brightness += (brightnessTarget - brightness) * step;
    // Above half the sample rate the glottal integrator would be unstable.
    frequency = std::clamp(frequency + pitchVelocity * step, 0.0f, 0.5f);
}

// Up to the next tick. It works on a copy of the throat, which the compiler can keep in registers.
void VocalCordsVoice::renderRun(const VocalCordsSettings& settings, float* __restrict left,
                                float* __restrict right, int32_t frames) {
    const float noiseCoefficient = onePoleCoefficient(2800.0f * settings.inverseSampleRate);
    const float noseCoefficient = std::min(12000.0f * settings.inverseSampleRate, 1.0f);
    // A run must therefore not be longer than a tick.
    float white[VocalCordsSettings::tickSamples];
    for (int32_t i = 0; i < frames; ++i) white[i] = whiteNoiseUnipolar();

    auto [pulsePhase, glottis, voiced, noiseLow, noseLow, noseBand, body, gain] = throat;
    float output = 0.0f;
    for (int32_t i = 0; i < frames; ++i) {
        pulsePhase -= frequency;
        if (pulsePhase < 0.0f) {
            // The first argument is how long ago the phase crossed 0, in samples: from 0.002 at a
            // frequency of 0.01 it falls to -0.008, so the crossing was 0.8 samples ago.
            pulses.addStep(-pulsePhase / frequency, 1.0f);
            pulsePhase += 1.0f;
        }
        // Taking off the frequency at each sample balances the step of 1 per cycle: at 0.01, 100
        // samples take away 1.
        glottis += pulses.read() - frequency - frequency * glottis;
        const float previousVoiced = voiced;
        voiced += brightness * (glottis - voiced);

        // The phase falls from 1 to 0, so the buzz sounds in the last quarter before each pulse.
        const float noise = white[i] * (settings.breath + (pulsePhase < 0.25f ? settings.buzz : 0.0f));
        // This follows the noise minus the voice, so that noise - noiseLow below holds the highs
        // of the noise and the lows of the voice.
        noiseLow += noiseCoefficient * (noise - noiseLow - voiced);
        noseLow += noseCoefficient * noseBand;
        noseBand += noseCoefficient * (voiced + previousVoiced - noseLow - noseBand);
        const float sound = settings.nose * noseBand - body + (noise - noiseLow);
        body += settings.bodyCoefficient * sound;

        output = sound * gain;
        left[i] += output;
        right[i] += output;
        gain += (gainTarget - gain) * gainRate;
    }
    throat = {pulsePhase, glottis, voiced, noiseLow, noseLow, noseBand, body, gain};
    lastLeft = lastRight = output;
}

bool VocalCordsVoice::render(const VocalCordsSettings& settings, float* left, float* right, int32_t frames) {
    if (seenChanges != settings.changes) updateBrightness(settings);
    for (int32_t done = 0; done < frames;) {
        if (tick.next()) followPitch(settings);
        // next() has used up one sample, so skip() is offered one less than what remains, and the
        // run has at least one frame.
        const int32_t run = 1 + tick.skip(frames - done - 1);
        renderRun(settings, left + done, right + done, run);
        done += run;
    }
    level = std::max(throat.gain, gainTarget);  // a note that swells isn't stolen for the next
    return throat.gain + gainTarget > 1e-6f;
}

}  // namespace Zel::H3M
