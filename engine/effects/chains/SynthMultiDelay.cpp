/*
 * Keeps two delay lines and, for each frame, reads the taps, follows the input level, and writes
 * input plus feedback back into the lines. The reads come before the write, so a frame never hears
 * itself. The results go into the run: echoes and a reverb feed for the output, and the envelope,
 * which also steers the mix there. Clearing is spread over several frames through presence, while
 * settle does it at once and so needs silence.
 */
#include "engine/effects/chains/SynthMultiDelay.h"

#include <cmath>

#include "engine/blocks/smoothing/EnvelopeSpeed.h"

namespace Zel::H3M {

void SynthMultiDelay::prepare(H3ProcessContext* context, float newSampleRate) {
    sampleRate = newSampleRate;
    // The extra sample lets a tap reach the full time: at 48 kHz this asks for 194401 samples, and
    // setTimes clamps to the length less one.
    for (DelayRing& line : lines) line.prepare(int32_t(longestSeconds * sampleRate) + 1);
    taps.prepare(sampleRate);
    attack = onePoleCoefficient(30.0f / sampleRate);
    release = onePoleCoefficient(0.8f / sampleRate);
    roomSpeed = onePoleCoefficient(200.0f / sampleRate);
    tick.prepare(sampleRate, 0.0007f);
    onset.prepare(sampleRate);
    limiter.prepare(context);
    limiter.setParameter(Compressor::Threshold, 1.0f);
    limiter.setParameter(Compressor::Attack, 0.0f);
    limiter.setParameter(Compressor::Release, 0.4f);
    limiter.setParameter(Compressor::Ratio, 0.7f);
    presence = hold = envelope = 0.0f;
    sweep = 0.0f;
    sweepDirection = 1.0f;
    autoClearReads.store(0, std::memory_order_relaxed);
}

void SynthMultiDelay::settle() {
    snapSmoothers(rightOnLeft, leftOnRight, ownRight, narrowing, through, wet, pitched);
    snapSmoothers(feedback, highCut, highCutBlend, ceiling, limit);
    // The three go together: wantedRoom returns to 1 only when roomSamples counts down to 0, so
    // dropping the count alone would leave the feedback stopped.
    room = wantedRoom = 1.0f;
    roomSamples = 0;
    forget();
}

void SynthMultiDelay::forget() {
    taps.settle();
    taps.forget();
    highCutState = {};
    highPass.prepare(sampleRate);
    designResonance(true);
    isClearing = false;
}

void SynthMultiDelay::setTimes(float round, float left, float right) {
    const float times[] = {round, left, right};
    for (size_t tap = 0; tap < tapCount; ++tap)
        taps.set(tap, int32_t(std::clamp(times[tap], 0.0f, float(lines[0].getLength() - 1))));
}

void SynthMultiDelay::setTapMode(TapMode mode, float width) {
    // Outside Cross both taps read both lines: a width of 1 keeps them apart, and 0 puts the same
    // gains on both sides. In Cross the left tap serves both sides, each from its own line, and
    // width acts through narrowing instead.
    isCross = mode == Cross;
    rightOnLeft.set(isCross ? 0.0f : 1.0f - width);
    leftOnRight.set(isCross ? 1.0f : 1.0f - width);
    ownRight.set(isCross ? 0.0f : 1.0f);
    narrowing.set(isCross ? 1.0f - width : 0.0f);
}

// Only frequencies below 6 kHz cut in full; at 20 kHz nothing is cut.
void SynthMultiDelay::setHighCut(float hz) {
    highCut.set(onePoleCoefficient(hz / sampleRate));
    // The two slopes meet at 0.5 for 12 kHz; 9 kHz gives 0.75. Above 20 kHz the blend would turn
    // negative, so hz must stay within that.
    highCutBlend.set(hz <= 6000.0f    ? 1.0f
                     : hz <= 12000.0f ? 1.0f - (hz - 6000.0f) / 12000.0f
                                      : 0.5f - (hz - 12000.0f) / 16000.0f);
}

const float* SynthMultiDelay::readAutoClear(int32_t* size) {
    int32_t reads = autoClearReads.load(std::memory_order_relaxed);
    // The audio thread may store a new 5 at any moment. A failed exchange reloads reads and tries
    // again, so that 5 isn't overwritten by an old count, and the count can't fall below 0. On
    // success reads still holds the value from before, so a count of 1 also gives a result of 1.
    while (reads > 0 && !autoClearReads.compare_exchange_weak(reads, reads - 1, std::memory_order_relaxed)) {
    }
    autoClearResult = reads > 0 ? 1.0f : 0.0f;
    *size = sizeof autoClearResult;
    return &autoClearResult;
}

void SynthMultiDelay::process(SynthMultiRun& run) {
    const float speed = 32.0f / sampleRate;
    // Each smoother begun here is stepped exactly once per frame, some of them in readEchoes and
    // write. Skipping or repeating such a call would put its glides out of step with the run.
    beginSmoothers(speed, rightOnLeft, leftOnRight, ownRight, narrowing, through, wet, pitched);
    beginSmoothers(speed, feedback, highCut, highCutBlend, ceiling, limit);
    for (int32_t i = 0; i < run.frames; ++i) {
        if (tick.next()) sweepResonance();
        if (isClearing || presence < 1.0f) movePresence();
        const Frame back = {taps.read(Round, lines[0]), taps.read(Round, lines[1])};
        const Frame echoes = readEchoes();

        const float share = pitched.next();
        const Frame dry = {run.dry[0][i], run.dry[1][i]}, shifted = {run.pitched[0][i], run.pitched[1][i]};
        const Frame input = {dry.left + share * (shifted.left - dry.left),
                             dry.right + share * (shifted.right - dry.right)};
        follow(input);
        run.envelope[i] = envelope;
        makeRoom(input);
        write(input, back);

        const float throughNow = through.next(), wetNow = wet.next() * presence;
        run.echoes[0][i] = wetNow * echoes.left;
        run.echoes[1][i] = wetNow * echoes.right;
        run.reverb[0][i] = run.echoes[0][i] + throughNow * shifted.left;
        run.reverb[1][i] = run.echoes[1][i] + throughNow * shifted.right;
    }
    shownEnvelope.set(envelope);
}

// What is in the lines fades out before it is cleared, and what comes next fades in.
void SynthMultiDelay::movePresence() {
    const float step = 200.0f / sampleRate;
    // At 48 kHz a step is 1/240, so a full fade takes 240 frames. The clamp makes presence land
    // exactly on 0 and 1, which the comparisons need. forget ends the clearing, and from the next
    // frame on presence rises again.
    presence = std::clamp(presence + (isClearing ? -step : step), 0.0f, 1.0f);
    if (isClearing && presence == 0.0f) forget();
}

inline SynthMultiDelay::Frame SynthMultiDelay::readEchoes() {
    const float left = taps.read(Left, lines[0]) + rightOnLeft.next() * taps.read(Right, lines[0]);
    const float right =
        leftOnRight.next() * taps.read(Left, lines[1]) + ownRight.next() * taps.read(Right, lines[1]);
    const float exchange = 0.5f * narrowing.next() * (right - left);
    return {left + exchange, right - exchange};
}

inline void SynthMultiDelay::follow(Frame input) {
    const float level = 3.0f * std::max(std::fabs(input.left), std::fabs(input.right));
    // hold jumps up to each peak and sinks slowly, which bridges the dips between the peaks of a
    // wave; the envelope then glides after it. An input of 0.2 aims at 0.6 and full scale at 3, so
    // users of the envelope must clamp.
    hold = std::max(level, hold + (level - hold) * release);
    envelope += (hold - envelope) * (hold > envelope ? attack : release);
}

void SynthMultiDelay::Onset::prepare(float sampleRate) {
    lowCut.setFrequency(800.0f / sampleRate);
    lowCut.clear();
    fastSpeed = envelopeSpeed(6.0f, sampleRate);
    slowSpeed = envelopeSpeed(4.56f, sampleRate);
    peakFall = envelopeSpeed(2.4f, sampleRate);
    peak = 1.0f;
    fast = slow = 0.0f;
}

bool SynthMultiDelay::Onset::next(float x) {
    x = lowCut.process(x);
    peak = std::max(x, peak + (x - peak) * peakFall);
    fast += (peak - fast) * fastSpeed;
    slow += (peak - slow) * slowSpeed;
    // With a ratio of 2 and slow at 0.1, fast has to pass 0.2. The lower bound keeps near silence
    // from counting as a phrase. Raising slow to fast afterwards means that the level must grow by
    // the ratio again before the next onset.
    if (slow <= 0.0001f || fast <= ratio * slow) return false;
    slow = fast;
    return true;
}

// Stops the feedback for one pass when a new phrase begins; in Cross mode a pass takes both lines.
inline void SynthMultiDelay::makeRoom(Frame input) {
    if (hasAutoClear && onset.next(0.5f * (input.left + input.right))) {
        autoClearReads.store(5, std::memory_order_relaxed);
        // With a loop of 24000 samples the feedback stays away for 24000 frames, or 48000 in
        // Cross.
        roomSamples = taps.getTarget(Round) * (isCross ? 2 : 1);
        wantedRoom = 0.0f;
    }
    room += (wantedRoom - room) * roomSpeed;
    if (roomSamples > 0 && --roomSamples == 0) wantedRoom = 1.0f;
}

inline float SynthMultiDelay::saturate(float x, float top) const {
    // The curve is flat where the clamp sets in, so there is no corner: for a top of 1, inputs of
    // 1, 2 and 3 give 0.75, 1 and 1. Quiet sound passes almost unchanged.
    const float q = std::clamp(x / top, -2.0f, 2.0f);
    return top * (q - 0.25f * q * std::fabs(q));
}

inline void SynthMultiDelay::write(Frame input, Frame back) {
    // The amount may reach 1.5, where the loop would grow without end; saturate bounds it.
    const float amount =
        std::clamp((envelopeFeedback * envelope + feedback.next()) * room, 0.0f, 1.499f) + 0.001f;
    // In Cross only the left input enters, and the right line repeats the left one at full level.
    // The amount therefore applies once per two passes: at 0.5 an echo of 1 comes back as 1 on the
    // right, then as 0.5 on the left.
    Frame x = isCross ? Frame{amount * back.right + input.left, back.left}
                      : Frame{amount * back.left + input.left, amount * back.right + input.right};

    const float coefficient = highCut.next(), blend = highCutBlend.next();
    highCutState.left += (x.left - highCutState.left) * coefficient;
    highCutState.right += (x.right - highCutState.right) * coefficient;
    x = {x.left + blend * (highCutState.left - x.left), x.right + blend * (highCutState.right - x.right)};
    resonance.processStereoSmoothed(x.left, x.right, x.left, x.right);
    highPass.processOnePoleStereoSmoothed(x.left, x.right, x.left, x.right);

    const float top = ceiling.next(), level = limit.next();
    // The limiter's threshold is fixed, so the signal is divided by the wanted level before it and
    // multiplied by it again after.
    x = {saturate(x.left, top) / level, saturate(x.right, top) / level};
    limiter.processStereoSample(x.left, x.right);
    lines[0].push(x.left * level * presence);
    lines[1].push(x.right * level * presence);
    taps.next();
}

// A triangle that reverses at both ends.
void SynthMultiDelay::sweepResonance() {
    sweep += sweepDirection * sweepRate * 2.0f * float(tick.getPeriod()) / sampleRate;
    if (std::fabs(sweep) > 1.0f) {
        sweepDirection = sweep > 0.0f ? -1.0f : 1.0f;
        sweep = -sweepDirection;
    }
    designResonance(false);
}

void SynthMultiDelay::designResonance(bool reset) {
    const float place = std::clamp(sweep * sweepDepth + resonancePlace, 0.0f, 1.0f);
    // A reset has to reach the filter even if the design is unchanged; otherwise an unchanged
    // design is skipped. Places 0, 0.5 and 1 give 100, 1000 and 10000 Hz.
    if (!reset && place == designedPlace && resonanceGain == designedGain) return;
    designedPlace = place;
    designedGain = resonanceGain;
    const float hz = 100.0f * std::pow(100.0f, place);
    resonance.setPeak(hz, std::sqrt(resonanceGain), 0.8f, 1.0f, sampleRate, reset);
}

}  // namespace Zel::H3M
