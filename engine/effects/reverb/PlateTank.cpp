#include "engine/effects/reverb/PlateTank.h"

#include <cmath>

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

namespace {
// All delays are samples at this rate.
constexpr float designRate = 29761.0f;
constexpr float delays[2][4] = {{672, 4453, 1800, 3720}, {908, 4217, 2656, 3163}};
constexpr float inputDelays[] = {142, 107, 379, 277, 61, 43};
constexpr float inputCoefficients[] = {0.75f, 0.75f, 0.625f, 0.625f, 0.5f, 0.5f};
constexpr float swayingCoefficient = 0.45f, innerCoefficient = 0.3f;  // of the allpasses in the halves
constexpr float longestSway = 0.002f;                                 // seconds
}  // namespace

constinit const PlateTank::Listener PlateTank::listeners[2][outputTaps] = {
    {{1, First, 266, 1},
     {1, First, 2974, 1},
     {1, Inner, 1913, -1},
     {1, Last, 1996, 1},
     {0, First, 1990, -1},
     {0, Inner, 187, -1},
     {0, Last, 1066, -1}},
    {{0, First, 353, 1},
     {0, First, 3627, 1},
     {0, Inner, 1228, -1},
     {0, Last, 2673, 1},
     {1, First, 2111, -1},
     {1, Inner, 335, -1},
     {1, Last, 121, -1}},
};

void PlateTank::prepare(float newSampleRate) {
    sampleRate = newSampleRate;
    const float rate = sampleRate / designRate;
    for (int stage = 0; stage < AllpassDiffuser::stageCount; ++stage) {
        input.setLongestDelay(stage, int32_t(inputDelays[stage] * rate) + 2);
        input.setDelay(stage, inputDelays[stage] * rate);
    }
    for (size_t half = 0; half < 2; ++half) {
        for (size_t place = 0; place < placeCount; ++place)
            halves[half].rings[place].prepare(int32_t(delays[half][place] * rate + longestSway * sampleRate) +
                                              2);
        halves[half].dull = halves[half].out = 0.0f;
    }
    taps.prepare(sampleRate);
    split = onePoleCoefficient(3000.0f / sampleRate);
    phase = 0.0;
    shifts[0] = shifts[1] = BlockSmoother();
}

void PlateTank::settle() {
    taps.settle();
    snapSmoothers(decay, highDecay, sway, diffusion);
    applyDiffusion();
}

void PlateTank::setSize(float scale) {
    const float rate = scale * sampleRate / designRate;
    size_t tap = 0;
    for (const auto& half : delays)
        for (const float samples : half) taps.set(tap++, int32_t(samples * rate));
    for (const auto& side : listeners)
        for (const Listener& listener : side) taps.set(tap++, int32_t(listener.samples * rate));
}

void PlateTank::setDecay(float gain, float highGain) {
    decay.set(gain);
    highDecay.set(highGain);
}

void PlateTank::applyDiffusion() {
    for (int stage = 0; stage < AllpassDiffuser::stageCount; ++stage)
        input.setCoefficient(stage, diffusion.get() * inputCoefficients[stage]);
}

void PlateTank::setSway(float hertz, float milliseconds) {
    phaseStep = 2.0 * M_PI * double(hertz / sampleRate);
    sway.set(std::min(milliseconds * 0.001f, longestSway) * sampleRate);
}

void PlateTank::run(size_t index, float in, float shift, float gain, float highGain) {
    Half& half = halves[index];
    const size_t firstTap = index * placeCount;

    float late = taps.read(firstTap + Swaying, half.rings[Swaying], shift);
    float fed = in - swayingCoefficient * late;
    half.rings[Swaying].push(fed);

    const float delayed = taps.read(firstTap + First, half.rings[First]);
    half.rings[First].push(late + swayingCoefficient * fed);
    half.dull += (delayed - half.dull) * split;

    late = taps.read(firstTap + Inner, half.rings[Inner]);
    fed = gain * (half.dull + highGain * (delayed - half.dull)) + innerCoefficient * late;
    half.rings[Inner].push(fed);

    half.out = gain * taps.read(firstTap + Last, half.rings[Last]);
    half.rings[Last].push(late - innerCoefficient * fed);
}

float PlateTank::listen(size_t side) const {
    float sum = 0.0f;
    for (size_t i = 0; i < outputTaps; ++i) {
        const Listener& listener = listeners[side][i];
        sum += listener.sign *
               taps.read(2 * placeCount + side * outputTaps + i, halves[listener.half].rings[listener.place]);
    }
    return sum;
}

// The sway moves in straight lines from run to run.
void PlateTank::beginRun(int32_t frames, float glideSpeed) {
    beginSmoothers(glideSpeed, decay, highDecay, sway);
    if (diffusion.begin(glideSpeed)) {
        diffusion.advance(frames);
        applyDiffusion();
    }
    phase = std::fmod(phase + phaseStep * frames, 2.0 * M_PI);
    sway.advance(frames);
    shifts[0].set(sway.get() * float(0.5 + 0.5 * std::sin(phase)));
    shifts[1].set(sway.get() * float(0.5 + 0.5 * std::cos(phase)));
    for (BlockSmoother& shift : shifts) shift.begin(1.0f / float(frames));
}

void PlateTank::process(float* left, float* right, int32_t frames, float glideSpeed) {
    beginRun(frames, glideSpeed);
    for (int32_t i = 0; i < frames; ++i) {
        const float in = input.process(0.5f * (left[i] + right[i]));
        const float gain = decay.next(), highGain = highDecay.next();
        const float fromFirst = halves[0].out;
        run(0, in + halves[1].out, shifts[0].next(), gain, highGain);
        run(1, in + fromFirst, shifts[1].next(), gain, highGain);
        taps.next();
        left[i] = listen(0);
        right[i] = listen(1);
    }
}

}  // namespace Zel::H3M
