/*
 * Turns the echoes and the reverb feed of a run into the finished stereo sound. The reverb is made
 * for the whole run first; then each frame is mixed, equalised, placed, blended with the dry sound
 * and compressed, before or after the blend as the routing says. Setters mostly give targets to
 * smoothers: cheap ones move per frame, costly ones once per run in smoothSettings. settle must
 * follow the setters after prepare, since it puts the targets into the filters and the tank
 * directly. limitPeaks is a separate step, so that the caller can process the result in between.
 */
#include "engine/effects/chains/SynthMultiOutput.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/smoothing/EnvelopeSpeed.h"

namespace Zel::H3M {

namespace {

constexpr struct {
    // Rows are picked by the mode given to setSpace, which doesn't check it: it must be from 0 to
    // 7. decayScale is used by updateDecay, the others go straight to the tank or its smoothers.
    float density, size, ambience, lowDecay, decayScale;
} spaces[] = {
    {1.0f, 0.9f, 1.0f, 0.5f, 0.2f},     // Dense
    {0.6f, 0.8f, 1.0f, 0.5f, 0.2f},     // Gritty
    {0.3f, 0.7f, 1.0f, 0.5f, 0.2f},     // Loose
    {0.7f, 0.42f, 0.45f, 0.5f, 0.4f},   // Roomy
    {0.5f, 0.25f, 0.5f, 0.47f, 0.7f},   // Boxy
    {0.65f, 0.2f, 0.35f, 0.5f, 0.7f},   // Cramped
    {1.0f, 0.08f, 0.0f, 0.54f, 0.85f},  // Tiny
    {0.1f, 0.05f, 0.0f, 0.54f, 0.85f},  // Nano
};

constexpr float highestCeiling = 4.0f;  // from which the limiter comes down

}  // namespace

void SynthMultiOutput::prepare(H3ProcessContext* context, float newSampleRate) {
    sampleRate = newSampleRate;
    tank.prepare(sampleRate);
    tank.setDeferred(false);
    preDelay.prepare(sampleRate);
    highPass.prepare(sampleRate);
    compressor.prepare(context);
    compressor.setParameter(Compressor::Ratio, 1.0f);
    compressor.setParameter(Compressor::Output, 0.5f);
    compressor.setParameter(Compressor::Threshold, 1.0f);
    compressor.setParameter(Compressor::Knee, 0.2f);
    duckedRise = envelopeSpeed(5.0f, sampleRate);
    duckedFall = envelopeSpeed(4.2f, sampleRate);
    mixSpeed = onePoleCoefficient(50.0f / sampleRate);
    // This is 1 - exp(-10 / sampleRate), a time constant of 0.1 s; expm1 keeps the precision that
    // the subtraction would lose so close to 1.
    limiterRelease = -std::expm1(-10.0f / sampleRate);
}

void SynthMultiOutput::settle() {
    tank.setDeferred(false);
    // Snapped values no longer move, and smoothSettings applies only those that do. So each must
    // be handed on here, or the tank and the filters would keep their old settings until the next
    // change.
    snapSmoothers(echoGain, reverbGain, decay, lowDecay, highDecay, ambience);
    tank.setDecay(decay.get());
    tank.setLowDecay(lowDecay.get());
    tank.setHighDecay(highDecay.get());
    tank.setAmbience(ambience.get());

    snapSmoothers(equalised, lowShelfGain, highShelfGain, lowPassHz, balanceLeft, balanceRight, width);
    lowShelf.setLowShelf(800.0f, lowShelfGain.get(), 0.25f, 1.0f, sampleRate, true);
    highShelf.setHighShelf(5000.0f, highShelfGain.get(), 0.25f, 1.0f, sampleRate, true);
    lowPass.setOnePoleLowpass(lowPassHz.get(), sampleRate, true);
    highPass.settle();
    preDelay.settle();

    routing = wantedRouting;
    presence = 1.0f;
    // The order matters: updateThreshold needs the new routing and the snapped depth, and sets the
    // targets that are snapped after it.
    thresholdDb.snap();
    updateThreshold();
    snapSmoothers(threshold, makeUp, trim, outputGain, outputWidth, ceiling);
    dryGain = hasEchoes ? firstGain(mix) : 1.0f;
    wetGain = hasEchoes ? secondGain(mix) : 0.0f;
    duckedLevel = excess = 0.0f;
}

void SynthMultiOutput::setSpace(int32_t mode) {
    space = mode;
    tank.setDensity(spaces[space].density);
    tank.setRoomSize(spaces[space].size);
    ambience.set(spaces[space].ambience);
    lowDecay.set(spaces[space].lowDecay);
    tank.setHighCrossover(0.4f);
    tank.setLowCrossover(0.75f);
    updateDecay();
}

void SynthMultiOutput::updateDecay() {
    const float t = reverbTime;
    // Lifts short times and still reaches 0 and 1 at the ends: with a decayScale of 0.2, a time of
    // 0.25 gives 0.2 * 0.75 + 0.25 = 0.4.
    decay.set(std::min(4.0f * t, 1.0f) * spaces[space].decayScale * (1.0f - t) + t);
}

void SynthMultiOutput::setBalance(float x) {
    // In the centre the bulge is 0.207 and both gains are 0.354. place works with an unhalved sum
    // and difference, which doubles that to 0.707; at either end one side gets 1 and the other 0.
    const float bulge = (x - x * x) * 0.82843f;  // keeps the power
    balanceLeft.set(0.5f * (1.0f - x + bulge));
    balanceRight.set(0.5f * (x + bulge));
}

void SynthMultiOutput::setCompressor(Routing newRouting, float depth, float makeUpGain) {
    // Only a wish: moveRouting makes the change once the sound has faded out.
    wantedRouting = newRouting;
    thresholdDb.set(-60.0f * depth);
    trim.set(makeUpGain);
}

// A lower threshold gets most of the loudness back.
void SynthMultiOutput::updateThreshold() {
    threshold.set(decibelsToGain(thresholdDb.get()));
    // Capped at 0 dB, so lost stays from 0 to below 1 and the division is sound. A threshold of
    // -20 dB outside Sidechain counts as -12 dB, a gain of 0.251; lost is 0.749 and the make-up
    // about 2.28. In Sidechain a threshold of -60 dB would ask for about 126, hence the bound of
    // 12.
    const float decibels = std::min(thresholdDb.get() + (routing == Sidechain ? 12.0f : 8.0f), 0.0f);
    const float lost = 1.0f - decibelsToGain(decibels);
    const float regained = 1.0f / (1.0f - lost * lost);
    makeUp.set(routing == Sidechain ? std::min(regained, 12.0f) : regained);
}

// A short gap hides that the compressor gets another input from then on.
inline float SynthMultiOutput::moveRouting() {
    if (routing == wantedRouting && presence == 1.0f) return 1.0f;
    const float step = 200.0f / sampleRate;
    // Falls to 0 in 5 ms, changes over there and rises again in another 5 ms. If the old routing
    // is wanted again during the fall, it just rises back.
    presence = std::clamp(presence + (routing == wantedRouting ? step : -step), 0.0f, 1.0f);
    if (presence == 0.0f) routing = wantedRouting;
    return presence;
}

void SynthMultiOutput::setLimiter(bool on, float decibels) {
    isLimited = on;
    ceiling.set(on ? decibelsToGain(decibels - 0.05f) : highestCeiling);
}

void SynthMultiOutput::process(SynthMultiRun& run, float* left, float* right) {
    float* const reverb[] = {run.reverb[0], run.reverb[1]};
    tank.setDeferred(true);
    tank.processCrossPaired(reverb[0], reverb[1], run.frames);
    preDelay.process(reverb, run.frames);

    const float speed = 32.0f / sampleRate;
    smoothSettings(run.frames);
    beginSmoothers(speed, echoGain, reverbGain, equalised, balanceLeft, balanceRight, width);
    beginSmoothers(speed, trim, outputGain, outputWidth);
    // updateThreshold gives these two new targets in every run, so their speed goes by the run's
    // length, which must not be 0.
    beginSmoothers(1.0f / float(run.frames), threshold, makeUp);
    for (int32_t i = 0; i < run.frames; ++i) {
        const Frame dry = {run.dry[0][i], run.dry[1][i]};
        const float echoes = echoGain.next(), tail = reverbGain.next();
        Frame wet = {run.echoes[0][i] * echoes + reverb[0][i] * tail,
                     run.echoes[1][i] * echoes + reverb[1][i] * tail};
        if (routing != Everything) compress(wet, dry);
        Frame mixed = blend(dry, place(equalise(wet)), run.envelope[i]);
        if (routing == Everything) compress(mixed, dry);

        // moveRouting has to come after both tests of the routing. A change between them would
        // compress the frame twice or not at all, and put the smoothers in compress out of step.
        const float gain = outputGain.next() * moveRouting();
        const float middle = mixed.left + mixed.right;
        const float side = (mixed.left - mixed.right) * outputWidth.next();
        // The sum and difference aren't halved, so at a width of 1 a gain of 0.5 keeps the level:
        // 0.6 and 0.2 give 0.8 and 0.4, and the left side is 1.2 * 0.5 = 0.6.
        left[i] = (middle + side) * gain;
        right[i] = (middle - side) * gain;
    }
}

// Settings that are costly to apply are updated once per run.
void SynthMultiOutput::smoothSettings(int32_t frames) {
    const auto smoothValue = [&](BlockSmoother& value) {
        const bool moves = value.beginChange(32.0f / sampleRate);
        value.advance(frames);
        return moves;
    };
    if (smoothValue(lowShelfGain))
        lowShelf.setLowShelf(800.0f, lowShelfGain.get(), 0.25f, 1.0f, sampleRate, false);
    if (smoothValue(highShelfGain))
        highShelf.setHighShelf(5000.0f, highShelfGain.get(), 0.25f, 1.0f, sampleRate, false);
    if (smoothValue(lowPassHz)) lowPass.setOnePoleLowpass(lowPassHz.get(), sampleRate, false);
    if (smoothValue(decay)) tank.setDecay(decay.get());
    if (smoothValue(lowDecay)) tank.setLowDecay(lowDecay.get());
    if (smoothValue(highDecay)) tank.setHighDecay(highDecay.get());
    if (smoothValue(ambience)) tank.setAmbience(ambience.get());
    smoothValue(thresholdDb);
    // Needed even while the depth rests, because the make-up depends on the routing too.
    updateThreshold();
}

inline SynthMultiOutput::Frame SynthMultiOutput::equalise(Frame x) {
    Frame y;
    highShelf.processStereoSmoothed(x.left, x.right, y.left, y.right);
    lowShelf.processStereoSmoothed(y.left, y.right, y.left, y.right);
    highPass.process(y.left, y.right);
    lowPass.processOnePoleStereoSmoothed(y.left, y.right, y.left, y.right);
    // The filters run even at an amount of 0, so their state is current when the equaliser is
    // switched on.
    const float amount = equalised.next();
    return {x.left + amount * (y.left - x.left), x.right + amount * (y.right - x.right)};
}

inline SynthMultiOutput::Frame SynthMultiOutput::place(Frame x) {
    const float middle = x.left + x.right, side = (x.left - x.right) * width.next();
    return {(middle + side) * balanceLeft.next(), (middle - side) * balanceRight.next()};
}

inline SynthMultiOutput::Frame SynthMultiOutput::blend(Frame dry, Frame wet, float envelope) {
    // The envelope can exceed 1, hence the clamp. A mix of 0.3 with an envelope of 0.5 and an
    // envelopeMix of 0.4 gives 0.5.
    const float amount = hasEchoes ? std::clamp(envelope * envelopeMix + mix, 0.0f, 1.0f) : 0.0f;
    dryGain += (firstGain(amount) - dryGain) * mixSpeed;
    wetGain += (secondGain(amount) - wetGain) * mixSpeed;
    return {dryGain * dry.left + wetGain * wet.left, dryGain * dry.right + wetGain * wet.right};
}

// The compressor's own threshold is fixed, so the signal is scaled to it.
inline void SynthMultiOutput::compress(Frame& x, Frame key) {
    // Taken before the branch, so that the smoothers advance once per frame in either routing.
    const float top = threshold.next(), gain = makeUp.next(), userGain = trim.next();
    if (routing == Sidechain) {
        // Here the key is scaled to the threshold and the signal is not, so there is no top to
        // multiply back.
        compressor.processStereoSampleKeyed(x.left, x.right, key.left / top, key.right / top);
        x = {x.left * gain * userGain, x.right * gain * userGain};
        holdDucked(x);
        return;
    }
    Frame y = {x.left / top, x.right / top};
    compressor.processStereoSample(y.left, y.right);
    // A sound that begins finds the compressor open, and would come up to 45 dB too loud.
    const float most = std::max({std::fabs(x.left), std::fabs(x.right), 1.0f});
    // Measured without the user's gain, which may still go beyond the bound. For an input peak of
    // 0.5 the bound is 1, so a level of 4 is scaled by 0.25.
    const float level = std::max(std::fabs(y.left), std::fabs(y.right)) * gain * top;
    const float total = gain * top * userGain * (level > most ? most / level : 1.0f);
    x = {y.left * total, y.right * total};
}

inline void SynthMultiOutput::holdDucked(Frame& x) {
    const float level = std::max(std::fabs(x.left), std::fabs(x.right));
    duckedLevel += (level - duckedLevel) * (level > duckedLevel ? duckedRise : duckedFall);
    // A steady level of 2 is brought down to 0.5. The follower needs time to rise, so a sudden
    // peak still passes.
    if (duckedLevel > 0.5f) x = {x.left * 0.5f / duckedLevel, x.right * 0.5f / duckedLevel};
}

void SynthMultiOutput::limitPeaks(float* left, float* right, int32_t frames) {
    // After the limiter is switched off it works on until excess has sunk to 1, so the level
    // doesn't jump.
    if (!isLimited && excess <= 1.0f) {
        ceiling.snap();
        return;
    }
    ceiling.begin(32.0f / sampleRate);
    for (int32_t i = 0; i < frames; ++i) {
        const float peak = std::max(std::fabs(right[i]), std::fabs(left[i]) + 0.01f) / ceiling.next();
        // Rises at once and falls slowly. It falls towards 0.99, not 1, because it would only
        // creep towards 1 and the early exit above might never be reached. With a ceiling of 1,
        // samples of 0.5 on the left and 2 on the right give an excess of 2 and leave as 0.25 and
        // 1; one divisor for both sides keeps the stereo image.
        excess = std::max(isLimited ? peak : 0.0f, excess + (0.99f - excess) * limiterRelease);
        if (excess <= 1.0f) continue;
        left[i] /= excess;
        right[i] /= excess;
    }
}

}  // namespace Zel::H3M
