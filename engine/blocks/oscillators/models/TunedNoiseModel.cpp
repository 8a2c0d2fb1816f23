/*
 * Draws three noise values per sample and makes hiss, sparse impulses and bursts from them, in two
 * mixes of different levels. One mix goes through a low-pass, the other through a pair of
 * resonators, and `update` sets the balance between the two paths. `tune` refreshes the
 * resonators' coefficients every eighth sample from the current frequency. `start` has to run
 * before `update`, which scales its times by the sample rate.
 */
#include "engine/blocks/oscillators/models/TunedNoiseModel.h"

#include <algorithm>

#include "engine/core/Noise.h"

namespace Zel::H3M {

void TunedNoiseModel::start(float newSampleRate, float) {
    sampleRate = newSampleRate;
    left = right = Resonator();
    burstLengthScale = 6.0f * 0.33f * sampleRate / 48000.0f;
    clock.restart();
}

void TunedNoiseModel::update(const ModelSettings& settings) {
    const float tuning = settings.p1;  // 0 plain, 1 ringing
    // Stays at 1.5 up to a tuning of 0.9, then falls to 1 as the ringing grows strongest.
    const float loudness = std::min(1.5f, 1.5f - 5.0f * (tuning - 0.9f));
    plain.noise = 0.3f * settings.p2;
    resonant.noise = 0.5f * loudness * settings.p2;

    const float burstLevel = 60.0f * settings.p4 * (1.25f - 0.5f * settings.p6);
    plain.burst = burstLevel;
    resonant.burst = 0.11f * loudness * burstLevel;
    const float density = 1.0f - (1.0f - settings.p6) * (1.0f - settings.p6);
    // The longest gap between bursts, from about 0.83 s at p6 0 down to 0.05 s at 1.
    burstIntervalScale = sampleRate * std::exp(1.69f - 4.69f * (0.4f + 0.6f * density));

    const float impulseLevel = 0.14f * settings.p3 * (1.5f - settings.p5);
    plain.impulse = 1.0f;
    resonant.impulse = impulseLevel > 0.0f ? 1.6f * loudness : 0.0f;
    impulseProbability = (0.52f * settings.p5 * settings.p5 + 0.075f) * 0.04f;
    // An impulse's random value lies below the probability, so dividing by it makes the peak 40
    // times `impulseLevel`, however often impulses come.
    impulseScale = 40.0f * impulseLevel / impulseProbability;

    const float ringing = std::max(tuning - 0.8f, 0.0f) * 5.0f;
    const float damped = 1.0f - ringing;
    resonance = 0.8f + 0.2f * (1.0f - damped * damped * damped);
    // From a tuning of about 0.91 the share is 1 and the plain path is silent.
    const float resonantShare = std::min(1.1f * tuning, 1.0f);
    resonantGain = 2.5f * resonantShare;
    plainGain = (1.0f - resonantShare) * (1.0f - resonantShare);
    const float brightness = std::min(1.0f, 1.0f - (tuning - 0.25f) / 0.75f);
    lowPass.setOnePoleLowpass(exponentialValue(brightness, 1000.0f, 16000.0f), sampleRate,
                              settings.noteStart);
    if (settings.noteStart) {
        burstCountdown = burstLeft = 0;
        burst = 0.0f;
    }
}

void TunedNoiseModel::tune(float frequency) {
    const float pitch = std::min(2.0f * frequency / sampleRate, 1.0f);  // of Nyquist
    stageCoefficient = std::sin(pitch * 1.5707963f);
    const float bounded = std::min(pitch, 0.5f);
    const float distance = (bounded - 0.366f) * (bounded - 0.366f);
    // From half of Nyquist up, this formula stands still. There, at full resonance, it gives about
    // 1.38, and the bound below brings it to about 1.37.
    feedback = resonance * 1.0494f * (1.0f - bounded) * ((20.0f * distance + 7.0f) * distance + 2.5f);
    if (pitch > 0.44f) {  // the resonators would be unstable here
        const float square = (1.0f - pitch) * (1.0f - pitch);
        feedback = std::min(feedback, 0.995f * (1.0f + square * (1.235f + 1.02f * square)));
    }
}

float TunedNoiseModel::nextBurst(float random) {
    if (--burstCountdown < 0) {
        // Loudness is the cube of the random value, gap and length follow its fourth power: 0.5
        // gives a burst of 0.125 and a sixteenth of the longest gap. Quiet bursts thus come in
        // quick succession, loud ones leave a pause.
        burst = random * random * random;
        burstCountdown = int32_t(burst * random * burstIntervalScale);
        // Counts the samples after the first, which sounds in any case. At 48 kHz the scale is
        // 1.98, so one more at most.
        burstLeft = int32_t(burst * random * burstLengthScale);
        return burst;
    }
    if (burstLeft <= 0) return 0.0f;
    --burstLeft;
    return burst;
}

float TunedNoiseModel::Resonator::tick(float x, float coefficient, float feedback) {
    // A steady note stays within 50; a strongly modulated one would blow up.
    float input = std::clamp(x - feedback * stages[3], -60.0f, 60.0f);
    float inputBefore = previous;
    previous = input;
    for (float& stage : stages) {
        const float before = stage;
        // Each stage averages its last two inputs, so the next one needs this stage's value from
        // before and after the step.
        stage += (inputBefore + input - 2.0f * stage) * coefficient;
        inputBefore = before;
        input = stage;
    }
    // A constant input settles to the same value in all stages, so the difference removes it.
    return stages[3] - stages[1];
}

float TunedNoiseModel::tick(float frequency, float& outLeft, float& outRight) {
    if (clock.next()) tune(frequency);
    const float noiseLeft = whiteNoise(), noiseRight = whiteNoise(), noiseCentre = whiteNoise();
    const float pan = (noiseLeft + 1.0f) * 0.5f;
    const float random = (noiseCentre + 1.0f) * 0.5f;
    // The same random value decides whether an impulse comes and how strong it is.
    const float impulse = impulseProbability > random ? random * impulseScale : 0.0f;
    const float burstNow = nextBurst(random);

    const auto mixLeft = [&](const Levels& levels) {
        return levels.impulse * impulse * pan + levels.burst * burstNow + levels.noise * noiseLeft;
    };
    const auto mixRight = [&](const Levels& levels) {
        // On the right a burst is multiplied by noise, on the left it keeps its level, so the
        // sides differ.
        return levels.impulse * impulse * (1.0f - pan) + levels.burst * burstNow * 2.0f * noiseCentre +
               levels.noise * noiseRight;
    };
    float plainLeft, plainRight;
    lowPass.processOnePoleStereoSmoothed(mixLeft(plain), mixRight(plain), plainLeft, plainRight);
    outLeft = plainGain * plainLeft + resonantGain * left.tick(mixLeft(resonant), stageCoefficient, feedback);
    outRight =
        plainGain * plainRight + resonantGain * right.tick(mixRight(resonant), stageCoefficient, feedback);
    return 0.58f * outLeft;
}

}  // namespace Zel::H3M
