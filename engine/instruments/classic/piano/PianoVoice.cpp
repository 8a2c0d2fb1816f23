/*
 * Synthesises one electric piano note. Starting a note turns the parameters into coefficients for
 * hammer, pickups, bell and noise. Each render call then works in short runs: move computes the
 * swing of the tine, the hammer level and the bell for the whole run, and pickUp bends that motion
 * through the pickups and adds noise. The tine's amplitude scales bell and noise too, so it alone
 * decides when the voice is over. Phases run from -1 to 1, so a cycle spans 2 and increments are
 * twice the frequency over the sample rate.
 */
#include "engine/instruments/classic/piano/PianoVoice.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/PolynomialSine.h"
#include "engine/core/Noise.h"
#include "engine/instruments/classic/piano/PianoParameters.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/common/VelocityCurve.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M::Piano {

namespace {

constexpr float silence = 1e-6f;

constexpr float squared(float x) {
    return x * x;
}

// Into -1 to 1, also from several cycles beyond.
inline float wrapped(float phase) {
    if (phase <= 1.0f) return phase;
    // 3.5 gives int(2.25) = 2 and returns -0.5. There is no check for a phase below -1, since the
    // phases here only move upwards.
    return phase - 2.0f * float(int32_t(0.5f * (phase + 1.0f)));
}

// slope: -1 to 1; above 0 the bell gets quieter towards the high keys, below 0 towards the low ones.
float bellLevelOfKey(int32_t key, float slope) {
    // The line pivots at key 24 or 70. On the quieter side it falls four times as steeply as it
    // rises on the other: slope 0.5 at key 50 gives 1 - 26/103 = 0.75, then squared to 0.56.
    // Boosts above 1 stay unsquared, and levels below 0 are cut to 0 first, since squaring would
    // make them loud again.
    const float level = slope >= 0.0f ? 1.0f - (key < 25 ? 0.5f : 2.0f) * slope * float(key - 24) / 103.0f
                                      : 1.0f + (key > 69 ? 0.5f : 2.0f) * slope * float(70 - key) / 70.0f;
    return level < 1.0f ? squared(std::max(level, 0.0f)) : level;
}

}  // namespace

float Controls::decayFactor(float logOfRate) const {
    // Dividing by the sample rate keeps the fade equally long at every rate: a logarithm of 0
    // means a rate of 1, which leaves 37 % after one second.
    return std::exp(-std::exp(logOfRate) / sampleRate);
}

void Voice::Hammer::start(float velocity, const Controls& controls) {
    const float hardness = (1.0f - controls[Attack]) * velocityFactor(velocity, controls[AttackVelo]);
    isHard = hardness >= 0.5f;
    // The ramp lasts (1 - 2 * hardness)^4 * 0.2 seconds: 200 ms at hardness 0 and 12.5 ms at 0.25.
    // The added 1 keeps the divisor above zero, so near 0.5 the ramp is done in a single step.
    rampStep = 1.0f / (squared(squared(1.0f - 2.0f * hardness)) * 0.2f * controls.sampleRate + 1.0f);
    // A hard strike starts between 1 and 5: hardness 0.5 gives no peak, 0.75 gives 3 and 1 gives
    // 5.
    level = isHard ? 8.0f * (hardness - 0.5f) + 1.0f : rampStep;
    peakFactor = controls.decayFactor(std::log(44.0f) + 2.3f - 2.3f * controls[AttackMode]);
}

inline float Voice::Hammer::next() {
    // The last step lands at or slightly below 1, where the level then stays for the rest of the
    // note.
    if (isHard && level > 1.0f) level *= peakFactor;
    if (!isHard && level < 1.0f) level = std::min(level + rampStep, 1.0f);
    return level;
}

void Voice::Pickups::start(int32_t key, const Controls& controls) {
    const float nearest = 0.1f * squared(controls[PickupDistance]) * controls[PickupDistance] + 0.002f;
    height = 0.07f * squared(controls[PickupHeight]);
    // Key 48 keeps the set distance. With full keytrack, key 60 is exp(1.8) = 6 times as far away,
    // which lessens the distortion of high notes.
    distance = std::exp(controls[PickupKeytrack] * 0.15f * float(key - 48)) * nearest;
    // The weights grow with the distance to make up for the weaker signal that a distant pickup
    // reads.
    staticWeight = (distance + 0.01f) * 0.2f * (1.0f - controls[PickupType]);
    magneticWeight = distance * 0.35f * std::max(distance / 0.08f, 1.0f) * controls[PickupType];
    // This is the magnetic formula at zero displacement. Starting there keeps the constant part of
    // the reading from thumping at the note's start.
    magneticDc = -1.0f / (squared(height) + distance);
    clipGain = 20.0f * controls[PickupClip] + 0.1f;
    // Up to a gain of 4 the makeup cancels the drive for quiet signals. Beyond that it stays at
    // 0.25, so more clip also means more level.
    clipMakeup = std::max(1.0f / clipGain, 0.25f);
}

inline float Voice::Pickups::read(float displacement, float quadrature) {
    const float electrostatic =
        displacement / (squared(quadrature + 0.7f * height) + 0.25f * distance) - staticDc;
    const float magnetic = -1.0f / (squared(displacement + height) + distance) - magneticDc;
    // Each tracker follows its reading by 1 % a frame and is subtracted in the next one, which
    // removes the offset that the lopsided curves produce.
    staticDc += 0.01f * electrostatic;
    magneticDc += 0.01f * magnetic;
    return magneticWeight * magnetic + staticWeight * electrostatic;
}

inline float Voice::Pickups::clip(float x) const {
    // The parabola peaks at a drive of 2 with the value 1 and would fall again beyond it. Clamping
    // there joins the flat top without a corner.
    const float driven = std::clamp(x * clipGain, -2.0f, 2.0f);
    return driven * (1.0f - 0.25f * std::abs(driven)) * clipMakeup;
}

void Voice::Bell::start(int32_t key, const Controls& controls) {
    const float tune = parameters[BellTune].type->toPlain(controls[BellTune]);
    const float volume = controls[BellOn] > 0.5f ? squared(controls[BellMix]) : 0.0f;
    const float level = volume * bellLevelOfKey(key, 2.0f * controls[BellKeytrack] - 1.0f);
    keytrack = controls[BellKey2Tune];
    // 880 is twice 440 Hz, as a cycle spans 2. Key 69 with a tune of 12 semitones rings at 880 Hz.
    increment = ratioOfSemitones(float(key - 69) * keytrack + tune) * 880.0f / controls.sampleRate;
    // Both paths are at full level when the mix is at 0.5, and each side of it fades one of them
    // out: 0.25 gives dry 1 and pickup 0.5.
    dryLevel = 2.5f * level * std::min(2.0f - 2.0f * controls[BellPUMix], 1.0f);
    pickupLevel = level * std::min(2.0f * controls[BellPUMix], 1.0f);
    decayFactor = controls.decayFactor(std::log(0.75f) + 6.0f - 6.0f * controls[BellDecay]);
    isActive = dryLevel > 0.01f || pickupLevel > 0.01f;
}

inline float Voice::Bell::next(float bend) {
    phase = wrapped(phase + incrementAt(bend));
    const float sample = polynomialSine(phase) * amplitude;
    amplitude *= decayFactor;
    return sample;
}

void Voice::Noise::start(int32_t key, const Controls& controls) {
    level = controls[NoiseOn] > 0.5f ? 3.0f * squared(controls[NoiseMix]) : 0.0f;
    isActive = level > 0.01f;
    // The remaining fields can keep their initial values, because pickUp skips inactive noise.
    if (!isActive) return;
    const float ratio = ratioOfSemitones(controls[NoiseFreqKeytrack] * float(key - 69));
    // At a coefficient of 1 the filter passes the noise unchanged; above that it would overshoot.
    coefficient = std::min(ratio * std::exp(3.3f * controls[NoiseFreq]) * 880.0f / controls.sampleRate, 1.0f);
    attack = attackStep =
        1.0f / (squared(squared(controls[NoiseAttack])) * 0.1f * controls.sampleRate + 1.0f);
    decayFactor = controls.decayFactor(5.0f - 5.0f * controls[NoiseDecay]);
    randomness = controls[NoiseRand];
    randomStep = 20.0f / controls.sampleRate;
    drawLevel();
}

void Voice::Noise::drawLevel() {
    // With a randomness of 0 the level is exactly 1.
    randomLevel = randomness * whiteNoiseUnipolar() + 1.0f - randomness;
}

inline float Voice::Noise::advance() {
    randomPhase += randomStep;
    if (randomPhase > 1.0f) {
        randomPhase -= 1.0f;
        drawLevel();
    }
    left += (whiteNoise() - left) * coefficient;
    right += (whiteNoise() - right) * coefficient;
    const float gain = envelope * attack * level * randomLevel;
    envelope *= decayFactor;
    // The filter closes along with the envelope, so one factor sets both fades.
    coefficient *= decayFactor;
    attack = std::min(attack + attackStep, 1.0f);
    return gain;
}

// Expects a newly constructed voice: the phases, the bell's amplitude and the noise envelope are
// not set here and count on their initial values.
void Voice::start(const H3Event& note, const Controls& controls) {
    key = note.key;
    const float velocity = velocityCurve(note.velocity);
    hammer.start(velocity, controls);
    pickups.start(key, controls);
    bell.start(key, controls);
    noise.start(key, controls);

    // The level makes up for the part of the swing that is meant for the tone.
    const float swing = std::lerp(0.5f, velocity, controls[VeloToCharacter]);
    amplitude = squared(swing);
    velocityGain = velocityFactor(velocity, controls[VeloToLevel]) / swing;
    // Gain and bend start at their targets, so that the smoothing in move doesn't glide into the
    // note.
    gain = 0.5f * controls.volume * velocityGain;
    increment = 2.0f * hzOfKey(float(key)) / controls.sampleRate;
    bend = controls.bendRatio;
}

void Voice::release(const Controls& controls) {
    // From this state on, render stops replacing the decay factor and leaves the one set here in
    // force.
    state = VoiceState::releasing;
    decayFactor = controls.decayFactor(6.0f - 6.0f * controls[Release]);
}

float Voice::heldDecayFactor(const Controls& controls) const {
    const float middleC = 1.0f - controls.decayFactor(std::log(0.3f) + 5.5f - 5.5f * controls[Decay]);
    // Scales the loss per frame rather than the factor itself: with full keytrack, key 84 loses
    // exp(1.2) = 3.3 times as much as key 60.
    return 1.0f - std::exp(controls[DecayKeytrack] * 0.05f * float(key - 60)) * middleC;
}

// What tine, hammer and bell do in a short run, frame by frame.
struct Voice::Motion {
    static constexpr int32_t longest = 64;

    float displacement[longest], quadrature[longest];  // as the pickups see the tine and the bell
    float swing[longest + 1];                          // of the tine, and after the last frame
    float attack[longest], ring[longest], gain[longest];
};

// Holds everything that carries over from frame to frame in its first loop, which leaves the sines
// to a second loop. The smoothing has a time constant of 5 ms.
inline void Voice::move(const Controls& controls, Motion& motion, int32_t frames) {
    const float smoothing = 1.0f / (0.005f * controls.sampleRate);
    const float bendTarget = controls.bendRatio, gainTarget = 0.5f * controls.volume * velocityGain;
    float phases[Motion::longest];
    motion.swing[0] = amplitude;
    for (int32_t i = 0; i < frames; ++i) {
        bend += (bendTarget - bend) * smoothing;
        motion.gain[i] = gain += (gainTarget - gain) * smoothing;
        phases[i] = phase = wrapped(phase + bend * increment);
        motion.attack[i] = hammer.next();
        motion.ring[i] = bell.isActive ? bell.next(bend) * amplitude : 0.0f;
        motion.swing[i + 1] = amplitude *= decayFactor;
    }
    // Nothing here depends on the frame before, so this loop is vectorised.
    for (int32_t i = 0; i < frames; ++i) {
        const float ring = bell.pickupLevel * motion.ring[i];
        // Half a unit of phase is a quarter cycle, so displacement runs that far ahead of
        // quadrature. The sum goes up to 1.5 and has to be wrapped again.
        motion.displacement[i] = motion.swing[i + 1] * polynomialSine(wrapped(phases[i] + 0.5f)) + ring;
        motion.quadrature[i] = motion.swing[i] * polynomialSine(phases[i]) + ring;
    }
}

inline void Voice::pickUp(const Motion& motion, float* __restrict left, float* __restrict right,
                          int32_t frames) {
    // Runs frame by frame, as the offset trackers and the noise filters depend on the frame
    // before.
    for (int32_t i = 0; i < frames; ++i) {
        const float picked = pickups.read(motion.displacement[i], motion.quadrature[i]);
        const float attack = motion.attack[i];
        lastLeft = lastRight =
            (pickups.clip(picked * attack) + bell.dryLevel * attack * motion.ring[i]) * motion.gain[i];
        if (noise.isActive) {
            const float noiseGain =
                noise.advance() * motion.swing[i] * (hammer.isHard ? 1.0f : attack) * motion.gain[i];
            lastLeft += (0.8f * noise.left + 0.2f * noise.right) * noiseGain;
            lastRight += (0.2f * noise.left + 0.8f * noise.right) * noiseGain;
        }
        left[i] += lastLeft;
        right[i] += lastRight;
    }
}

bool Voice::render(const Controls& controls, float* left, float* right, int32_t frames) {
    // Worked out anew for each block, so that turning Decay also affects held notes.
    if (state > VoiceState::releasing) decayFactor = heldDecayFactor(controls);
    if (bell.incrementAt(controls.bendRatio) > 1.0f) bell.isActive = false;  // above half the sample rate
    for (int32_t done = 0; done < frames; done += Motion::longest) {
        // 150 frames run as 64, 64 and 22, because the arrays in Motion hold 64.
        const int32_t run = std::min(frames - done, Motion::longest);
        Motion motion;
        move(controls, motion, run);
        pickUp(motion, left + done, right + done, run);
    }

    level = loudness = state < VoiceState::sustained ? 0.5f * amplitude : amplitude;
    // Saves the work for parts that have faded out; within render nothing switches them on again.
    if (noise.envelope < silence) noise.isActive = false;
    if (bell.amplitude < silence) bell.isActive = false;
    return amplitude > silence;
}

}  // namespace Zel::H3M::Piano
