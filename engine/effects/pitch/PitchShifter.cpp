/*
 * Shifts pitch by reading a pair of delay rings with a tap whose delay shrinks for higher notes
 * and grows for lower ones. Before the tap runs out of ring it is spliced to another place, whole
 * periods away where there is room, with the period taken from the detector. The audio thread does
 * all this in render; for a change of mode it fades out, hands the rings to idle on the message
 * thread to be cleared, and fades in again with the new settings. idleCalls says who owns the
 * rings: 0 means the audio thread.
 */
#include "engine/effects/pitch/PitchShifter.h"

#include <cmath>

#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat shiftType{-24, 24, "%.1f"};
const kxParameterTypeString modeType{"Vocal|Bass|Beats|Chords|Textures"};

// Indexed by mode, so the rows have to keep the order of the names above. The last has no name and
// is reached through setProperty. No delay may exceed longestSeconds, from which the rings get
// their length.
constexpr struct {
    float longestDelay;  // seconds
    float crossfade;     // seconds
    float detectorBand;  // per second
    bool splicesFar;
} modes[] = {
    {0.04f, 0.01525f, 665.0f, false}, {0.04f, 0.00575f, 175.0f, false}, {0.01f, 0.0048f, 787.5f, false},
    {0.08f, 0.02f, 787.5f, true},     {0.12f, 0.02f, 787.5f, true},     {0.12f, 0.02f, 175.0f, false},
};
constexpr int32_t reverbMode = 5;
}  // namespace

const kxParameterInfo PitchShifter::parameters[] = {
    {Shift, "Shift", 0, 0.5f, "Shift", &shiftType},
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
};

PitchShifter::PitchShifter(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool PitchShifter::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != code("revb") && property != code("nrvb")) return false;
    isForReverb = property == code("revb");
    if (isForReverb) mode = reverbMode;
    return true;
}

bool PitchShifter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    // Sets mode and the targets, which setupMode then takes over without a glide.
    reapplyParameters();
    for (DelayRing* ring : {&left, &right}) ring->prepare(int32_t(longestSeconds * sampleRate) + 1);
    setupMode();
    fadeGain = 1.0f;
    fadeStep = 0.0f;
    idleCalls = 0;
    seam.prepare(sampleRate);
    return true;
}

void PitchShifter::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Shift:
            // The ratio less 1: 12 semitones up give 1, 12 down give -0.5, and none gives 0.
            driftTarget = std::exp2(shiftType.toPlain(value) / 12.0f) - 1.0f;
            break;
        case Mode:
            // Only a wish: followMode or rest notices that it differs from soundingMode and makes
            // the change.
            if (!isForReverb) mode = modeType.toStep(value);
            break;
        case Mix:
            dry.set(dryGain(value));
            wet.set(0.5f * wetGain(value));  // the taps have a gain of 2
            break;
        default:
            break;
    }
}

// Starts in the mode that is set, on clear rings.
void PitchShifter::setupMode() {
    soundingMode = mode;
    const auto& character = modes[mode];
    tailLength = int32_t(character.longestDelay * sampleRate);
    // At 48 kHz, 0.04 seconds make a tail of 1920 samples and a longest delay of 1919.
    longestDelay = float(tailLength - 1);
    crossfade = character.crossfade * sampleRate;
    splicesFar = character.splicesFar;
    detector.reset(sampleRate, character.detectorBand);
    tap.reset();
    snapSmoothers(dry, wet);
    drift = tapDrift = driftTarget;
    isUp = drift >= 0.0f;
    turn = turnStep = 0.0f;
}

// Another mode needs other taps, so the sound fades out and in again within 10 ms each.
void PitchShifter::followMode() {
    const float step = 100.0f * inverseSampleRate;
    // Silent and not fading, with the rings back from idle: this is the moment to switch. A mode
    // chosen during a fade waits until the fade is over.
    if (fadeGain == 0.0f && fadeStep == 0.0f) {
        setupMode();
        fadeStep = step;
    } else if (fadeStep == 0.0f && mode != soundingMode) {
        fadeStep = -step;
    }
}

void PitchShifter::leaveRingsToIdle() {
    fadeGain = fadeStep = 0.0f;
    // From here on the audio thread leaves the rings alone until it reads 0. It writes the counter
    // only at 0 and idle only above 0, so the two do not overwrite each other.
    idleCalls.store(3, std::memory_order_release);  // pairs with the acquire in idle
}

void PitchShifter::idle() {
    H3Effect::idle();
    const int32_t calls = idleCalls.load(std::memory_order_acquire);
    if (calls == 0) return;
    // Cleared before the counter reaches 0, so that the audio thread finds clear rings when it
    // sees that value.
    if (calls == 1)
        for (DelayRing* ring : {&left, &right}) ring->prepare(ring->getLength());
    idleCalls.store(calls - 1, std::memory_order_release);  // pairs with the acquire in process
}

void PitchShifter::beginBlock(int32_t frames) {
    beginSmoothers(smoothingCoefficient, dry, wet);
    // From a standstill there is nothing to glide from, so it starts at the target.
    if (drift == 0.0f) drift = driftTarget;
    drift += (driftTarget - drift) * std::min(float(frames) / longestDelay, 1.0f);
    // While the direction turns, the taps keep their drift; turnRound replaces it when they cannot
    // be heard.
    if (turnStep != 0.0f) return;
    if (isUp == (drift >= 0.0f)) {
        tapDrift = drift;
    } else {
        turnStep = 40.0f * inverseSampleRate;  // 25 ms
    }
}

void PitchShifter::rest(int32_t) {
    if (idleCalls.load(std::memory_order_acquire) != 0) return;
    // Does at once what render would spread over a fade or a turn: with cleared rings or another
    // direction it simply starts anew. After that the mode matches, so the next line hands over
    // the rings only if a change is still due.
    if (fadeGain == 0.0f || isUp != (driftTarget >= 0.0f)) setupMode();
    if (fadeStep < 0.0f || mode != soundingMode) return leaveRingsToIdle();
    snapSmoothers(dry, wet);
    drift = tapDrift = driftTarget;
    fadeGain = 1.0f;
    fadeStep = 0.0f;
}

void PitchShifter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    // Read once, so that the whole block holds to one answer even if idle finishes meanwhile.
    const bool ringsAreClear = idleCalls.load(std::memory_order_acquire) == 0;
    if (ringsAreClear) followMode();
    if (!ringsAreClear) {
        for (int channel = 0; channel < 2; ++channel) std::fill_n(out[channel] + offset, frames, 0.0f);
        return;
    }
    beginBlock(frames);
    for (int32_t i = offset; i < offset + frames; ++i) {
        // Both channels are read before either is written, so in and out may be the same buffers.
        const StereoSample input{in[0][i], in[1][i]};
        if (fadeStep != 0.0f) {
            fadeGain = std::clamp(fadeGain + fadeStep, 0.0f, 1.0f);
            if (fadeGain == 1.0f) fadeStep = 0.0f;
        }
        detector.process(0.5f * (input[0] + input[1]));
        // The fade also goes into the rings, so what the taps play later carries it too.
        left.push(input[0] * fadeGain);
        right.push(input[1] * fadeGain);
        StereoSample shifted = playTaps();
        if (turnStep != 0.0f) shifted = turnRound(shifted, input);
        const StereoSample output = (input * dry.next() + shifted * wet.next()) * fadeGain;
        out[0][i] = output[0];
        out[1][i] = output[1];
    }
    // A fade that ends within the block stays at 0 for the rest of it, and the rings are handed
    // over here, when no sample needs them any more.
    if (fadeStep < 0.0f && fadeGain == 0.0f) leaveRingsToIdle();
}

PitchShifter::StereoSample PitchShifter::playTaps() {
    tap.move(tapDrift);
    // Going up, the tap would overtake the input; going down, it would leave the ring. Either ends
    // a splice early.
    const bool ringIsOver = isUp ? tap.delay < 0.0f : tap.delay > longestDelay;
    if (tap.isSplicing() && (tap.fade >= 1.0f || ringIsOver)) {
        if (tap.fadeStep == 1.0f) seam.cut();
        tap.finishSplice(tapDrift);
        // The glide ends with the splice; the taps take the new drift from the next block on.
        drift = driftTarget;
    }
    if (!tap.isSplicing()) isUp ? spliceUp() : spliceDown();
    const StereoSample sound = tap.play(tapDrift, [&](float delay) {
        const float width = 0.5f * (1.0f + tapDrift);
        return StereoSample{readInterpolatedTap(left, delay, width),
                            readInterpolatedTap(right, delay, width)};
    });
    float wetLeft = sound[0], wetRight = sound[1];
    seam.apply(wetLeft, wetRight);
    return StereoSample{wetLeft, wetRight};
}

// Before the tap catches up with the input: a second one starts some periods behind it.
void PitchShifter::spliceUp() {
    // In each sample the tap comes tapDrift closer, so a crossfade uses up tapDrift * crossfade:
    // with a drift of 1 and 732 samples, the splice starts below a delay of about 739.
    if (tapDrift <= 0.0f || tap.delay >= (tapDrift + 0.01f) * crossfade) return;
    const float period = detector.getPeriod();
    float delay = tap.delay + period + tapDrift;
    if (splicesFar)
        while (delay < 0.75f * (longestDelay + 1.0f)) delay += period;
    float length = crossfade;
    // With less room than that, the crossfade shrinks to use nine tenths of what is left.
    if (length * tapDrift > tap.delay) length = 0.9f * tap.delay / tapDrift;
    while (delay < 2.0f * length * tapDrift) delay += period;
    tap.splice(std::min(delay, longestDelay), length);
}

// Before the tap falls behind the end of the ring: a second one starts within a period of the input.
void PitchShifter::spliceDown() {
    if (tap.delay < longestDelay - crossfade) return;
    const float window = longestDelay + 1.0f;
    const float period = detector.getPeriod();
    // A short ring limits the crossfade: with 480 samples, one of 230 becomes 192.
    float length = std::min(0.4f * window, crossfade);
    if (tapDrift < 0.0f && tap.delay > longestDelay + tapDrift * crossfade)
        length = 0.9f * (tap.delay - longestDelay) / tapDrift;
    float delay = tap.delay + tapDrift;
    while (delay > period) delay -= period;
    delay = std::min(delay, window - 2.1f * length);
    tap.splice(delay > 0.0f ? delay : detector.getShortest(), length);
}

// From up to down or back: the taps change sides while the input covers them.
PitchShifter::StereoSample PitchShifter::turnRound(StereoSample shifted, StereoSample input) {
    turn += turnStep;
    const StereoSample sound = shifted + (input - shifted) * turn;
    // Only the input is heard at this point, so the taps can jump, take the new drift and change
    // direction unnoticed. The step then turns negative and brings them back. Until the next
    // crossing the detector reports half the ring as the period.
    if (turnStep > 0.0f && turn >= 1.0f) {
        turn = 1.0f;
        turnStep = -turnStep;
        tapDrift = drift;
        isUp = drift >= 0.0f;
        tap.reset(0.8f * (longestDelay + 1.0f));
        detector.assume(0.5f * (longestDelay + 1.0f));
    } else if (turnStep < 0.0f && turn <= 0.0f) {
        turn = turnStep = 0.0f;
    }
    return sound;
}

}  // namespace Zel::H3M
