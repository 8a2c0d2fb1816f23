/*
 * Mixes the input to mono, diffuses it and lets it circulate through two halves that feed each
 * other, while both outputs are picked up from points inside their delays. The set methods only
 * give targets; process begins the ramps once per run and then works in short pieces. Within a
 * piece, everything that returns from a delay is read before new samples are pushed, so each step
 * can run over a whole piece at once. Prepare must come first, since rings and targets depend on
 * the sample rate.
 */
#include "engine/effects/reverb/PlateTank.h"

#include <cmath>

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

namespace {
// All delays are samples at this rate.
constexpr float designRate = 29761.0f;
constexpr float delays[2][4] = {{672, 4453, 1800, 3720}, {908, 4217, 2656, 3163}};
constexpr AllpassDiffuser::Values inputDelays = {142, 107, 379, 277, 61, 43};
constexpr AllpassDiffuser::Values inputCoefficients = {0.75f, 0.75f, 0.625f, 0.625f, 0.5f, 0.5f};
constexpr float swayingCoefficient = 0.45f, innerCoefficient = 0.3f;  // of the allpasses in the halves
constexpr float longestSway = 0.002f;                                 // seconds
}  // namespace

// Row order matters: setSize numbers the taps by walking through this table, and listen finds them
// again as side * outputTaps + tap. Each position has to stay below the length of the delay it
// listens to.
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
    AllpassDiffuser::Values samples = inputDelays;
    for (int stage = 0; stage < AllpassDiffuser::stageCount; ++stage) {
        samples[stage] *= rate;
        input.setLongestDelay(stage, int32_t(samples[stage]) + 2);
    }
    input.setDelays(samples);
    for (size_t half = 0; half < 2; ++half) {
        // Room for the delay at full size, the longest sway and one more piece. At 44100 Hz the
        // delay of 4453 becomes 6598 samples, and its ring gets 6752.
        for (size_t place = 0; place < placeCount; ++place)
            halves[half].rings[place].prepare(int32_t(delays[half][place] * rate + longestSway * sampleRate) +
                                              2 + longestPiece);
        halves[half].dull = halves[half].out = 0.0f;
    }
    loopTaps.prepare(sampleRate);
    listenerTaps.prepare(sampleRate);
    phase = 0.0;
    shifts[0] = shifts[1] = BlockSmoother();
}

void PlateTank::settle() {
    loopTaps.settle();
    listenerTaps.settle();
    snapSmoothers(decay, highDecay, sway, split);
    input.settle();
}

// Loop taps are numbered half * placeCount + place, which the other methods rely on. The listeners
// shrink by the same scale, so they stay inside their delays: at 44100 Hz and scale 0.5, 4453
// becomes 3299 samples.
void PlateTank::setSize(float scale) {
    const float rate = scale * sampleRate / designRate;
    size_t tap = 0;
    for (const auto& half : delays)
        for (const float samples : half) loopTaps.set(tap++, int32_t(samples * rate));
    tap = 0;
    for (const auto& side : listeners)
        for (const Listener& listener : side) listenerTaps.set(tap++, int32_t(listener.samples * rate));
}

void PlateTank::setDecay(float gain, float highGain) {
    decay.set(gain);
    highDecay.set(highGain);
    // The less of the highs remains, the lower the split: a highGain of 0.25 puts it at 2000 Hz.
    // The floor of 0.15 stops it near 1549 Hz, but leaves highDecay itself alone.
    split.set(onePoleCoefficient(4000.0f * std::sqrt(std::max(highGain, 0.15f)) /
                                 sampleRate));  // in the middle of what is lost
}

void PlateTank::setDiffusion(float x) {
    AllpassDiffuser::Values coefficients = inputCoefficients;
    // Only the strength of the smearing changes, not its delays: x = 0.5 turns 0.75 into 0.375.
    for (float& coefficient : coefficients) coefficient *= x;
    input.setCoefficients(coefficients, int32_t(0.05f * sampleRate));
}

void PlateTank::setSway(float hertz, float milliseconds) {
    phaseStep = 2.0 * M_PI * double(hertz / sampleRate);
    // Limited to what prepare has left free in the rings: 3 ms becomes 2 ms, or about 88 samples
    // at 44100 Hz.
    sway.set(std::min(milliseconds * 0.001f, longestSway) * sampleRate);
}

// The allpass that sways and the delay behind it, in place.
void PlateTank::runSwaying(size_t half, float* samples, int32_t frames) {
    DelayRing* const rings = halves[half].rings;
    Piece shift, late, fed;
    shifts[half].fill(shift, frames);
    loopTaps.readAhead(half * placeCount + Swaying, rings[Swaying], shift, late, frames);
    for (int32_t i = 0; i < frames; ++i) {
        // An allpass: fed goes into the ring, and late becomes the output, which moves on to the
        // next delay.
        fed[i] = samples[i] - swayingCoefficient * late[i];
        late[i] += swayingCoefficient * fed[i];
    }
    rings[Swaying].pushRun(fed, frames);
    loopTaps.readAhead(half * placeCount + First, rings[First], samples, frames);
    rings[First].pushRun(late, frames);
}

// The filters of both halves, in place. They share a loop, since each has to wait for its own last output.
void PlateTank::damp(Piece (&samples)[2], const float* gains, int32_t frames) {
    Piece highGains;
    highDecay.fill(highGains, frames);
    // One value for the whole run, as beginRun has already moved it on.
    const float coefficient = split.get();
    float dull[] = {halves[0].dull, halves[1].dull};
    for (int32_t i = 0; i < frames; ++i) {
        for (size_t half = 0; half < 2; ++half) {
            float& x = samples[half][i];
            dull[half] += (x - dull[half]) * coefficient;
            // Lows get the gain alone, highs also their own: with 0.5 for both, lows keep 0.5 and
            // highs 0.25.
            x = gains[i] * (dull[half] + highGains[i] * (x - dull[half]));
        }
    }
    for (size_t half = 0; half < 2; ++half) halves[half].dull = dull[half];
}

// The inner allpass, into the last delay. Uses up the samples.
void PlateTank::runInner(size_t half, float* samples, int32_t frames) {
    DelayRing* const rings = halves[half].rings;
    Piece late;
    loopTaps.readAhead(half * placeCount + Inner, rings[Inner], late, frames);
    for (int32_t i = 0; i < frames; ++i) {
        // The signs are the reverse of those in runSwaying: here the sum goes into the ring and
        // the difference comes out.
        samples[i] += innerCoefficient * late[i];
        late[i] -= innerCoefficient * samples[i];
    }
    rings[Inner].pushRun(samples, frames);
    rings[Last].pushRun(late, frames);
}

void PlateTank::listen(size_t side, float* sum, int32_t frames) const {
    std::fill_n(sum, frames, 0.0f);
    for (size_t tap = 0; tap < outputTaps; ++tap) {
        const Listener& listener = listeners[side][tap];
        Piece heard;
        // Counts back from samples already pushed, so listen has to follow runSwaying and
        // runInner.
        listenerTaps.readBehind(side * outputTaps + tap, halves[listener.half].rings[listener.place], heard,
                                frames);
        for (int32_t i = 0; i < frames; ++i) sum[i] += listener.sign * heard[i];
    }
}

void PlateTank::processPiece(float* left, float* right, int32_t frames) {
    Piece in, gains, samples[2];
    for (int32_t i = 0; i < frames; ++i) in[i] = 0.5f * (left[i] + right[i]);
    input.processRun(in, frames);
    decay.fill(gains, frames);
    for (size_t half = 0; half < 2; ++half) {  // each feeds the other, a frame later
        Piece last;
        loopTaps.readAhead(half * placeCount + Last, halves[half].rings[Last], last, frames);
        float* const other = samples[1 - half];
        // The first frame needs the final sample of the previous piece, which out has kept with
        // its gain. So the feedback is one frame late however the run is cut up, and out may only
        // be replaced after this.
        other[0] = in[0] + halves[half].out;
        for (int32_t i = 1; i < frames; ++i) other[i] = in[i] + gains[i - 1] * last[i - 1];
        halves[half].out = gains[frames - 1] * last[frames - 1];
    }
    for (size_t half = 0; half < 2; ++half) runSwaying(half, samples[half], frames);
    damp(samples, gains, frames);
    for (size_t half = 0; half < 2; ++half) runInner(half, samples[half], frames);
    listen(0, left, frames);
    listen(1, right, frames);
    // Moved on only now, so that both halves and both outputs have used the same stretch of each
    // glide.
    loopTaps.advance(frames);
    listenerTaps.advance(frames);
}

// The modulation is interpolated linearly from run to run.
void PlateTank::beginRun(int32_t frames, float smoothingSpeed) {
    beginSmoothers(smoothingSpeed, decay, highDecay, sway, split);
    split.advance(frames);
    phase = std::fmod(phase + phaseStep * frames, 2.0 * M_PI);
    sway.advance(frames);
    // Runs between 0 and sway, so the delay only ever gets longer. The halves are a quarter turn
    // apart: at phase 0 the first is shifted by half the sway, the second by all of it.
    shifts[0].set(sway.get() * float(0.5 + 0.5 * std::sin(phase)));
    shifts[1].set(sway.get() * float(0.5 + 0.5 * std::cos(phase)));
    // This speed makes the ramp last exactly one run.
    for (BlockSmoother& shift : shifts) shift.begin(1.0f / float(frames));
}

void PlateTank::process(float* left, float* right, int32_t frames, float smoothingSpeed) {
    beginRun(frames, smoothingSpeed);
    for (int32_t done = 0; done < frames;) {
        // A piece must fit its buffers and may not outrun the shortest delay, or it would need
        // samples not yet pushed. If only the buffers limit it, 150 frames become 64, 64 and 22.
        const int32_t count = std::min({frames - done, loopTaps.getLongestRun(), longestPiece});
        processPiece(left + done, right + done, count);
        done += count;
    }
}

}  // namespace Zel::H3M
