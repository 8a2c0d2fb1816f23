/*
 * Builds a reverb from early reflections and a recirculating tail. Each run first renders the
 * reflections into a buffer of their own, then plays the tail sample by sample through two pairs
 * of allpass chains, each followed by a vibrato, with feedback that crosses sides. The compressor
 * works on the tail alone; the reflections join after it, and the equaliser shapes the sum.
 * Parameter changes either set targets that makeWet() glides to or go through forward() to the
 * effects inside.
 */
#include "engine/effects/reverb/AlgorithmicReverb.h"

#include "engine/effects/reverb/TankTuning.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
// By pair, then side. All four differ, so that the echoes of the chains do not fall together.
constexpr float chainSeconds[2][2] = {{0.143f, 0.157f}, {0.181f, 0.169f}};
// The mean of the four times above, 0.65 s / 4. updateRoom() takes it as the time one pass through
// a pair lasts, so it has to follow when they change.
constexpr float pairSeconds = 0.1625f;  // on average

// The chains can only dull the tail, so that the highs last as long as the rest at most.
const kxParameterTypeExp highTimeType{20, 100, "%", "%.0f"};
const kxParameterTypeSec longTimeType{0.8f, 30.0f};
const kxParameterTypeExp rateType{0.2f, 20, "Hz", "%.2f"};
const kxParameterTypeCutBoost gainType{15.0f};  // of the equaliser

// What the reverb's own rows from LowGain on set.
constexpr FourBandEQ::Parameter forwarded[] = {FourBandEQ::LowGain, FourBandEQ::MidGain,
                                               FourBandEQ::MidFreq, FourBandEQ::HighGain,
                                               FourBandEQ::LowCut,  FourBandEQ::HighCut};
}  // namespace

const kxParameterInfo AlgorithmicReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.3f, "Pre-Delay", &preDelayType},
    {RTimeMain, "RTimeMain", 0, 0.5f, "Time", &longTimeType},
    {RoomSize, "RoomSize", 0, 0.6f, "Size", &SharedTypes::percent, "Large spaces open slowly"},
    {RTimeHigh, "RTimeHigh", 0, 0.8f, "High Time", &highTimeType, "How long the highs last"},
    {Mix, "Mix", 0, 0.4f, "Mix", &SharedTypes::percent},
    {Room, "Room", 0, 13 / 15.0f, "Room", &SharedTypes::room, "Pattern of the first reflections",
     ParameterFlags::character},
    {Early, "Early", 0, 0.4f, "Reflections", &SharedTypes::percent, "Level of the first reflections"},
    {Diffusion, "Diffusion", 0, 0.7f, "Diffusion", &SharedTypes::percent,
     "From single echoes to a smooth tail"},
    {ModRate, "ModRate", 0, 0.01f, "Mod Rate", &rateType},
    {ModDepth, "ModDepth", 0, 0.2f, "Mod Depth", &SharedTypes::percent,
     "How much the pitch of the tail sways"},
    {Squash, "Squash", 0, 0.0f, "Squash", &SharedTypes::percent, "How tightly the tail is held"},
    {LowGain, "LowGain", 0, 0.5f, "Low Gain", &gainType},
    {MidGain, "MidGain", 0, 0.5f, "Mid Gain", &gainType},
    {MidFreq, "MidFreq", 0, 0.5f, "Mid Freq", &SharedTypes::midFrequency},
    {HighGain, "HighGain", 0, 0.5f, "High Gain", &gainType},
    {LowCut, "LowCut", 0, 0.4f, "Low Cut", &SharedTypes::lowCut},
    {HighCut, "HighCut", 0, 0.9f, "High Cut", &SharedTypes::highCut},
};

AlgorithmicReverb::AlgorithmicReverb(kxDSP_Parent* owner, H3ProcessContext* context)
    : ReverbEffect(owner, context, parameters, parameterCount, parameterCount),
      vibratos{{this, context}, {this, context}},
      equaliser(this, context),
      compressor(this, context) {
    for (DoubleVibrato& vibrato : vibratos) vibrato.setProperty(code("exfr"), nullptr, 0);
}

void AlgorithmicReverb::build() {
    // Relies on the order of the enum: from ModRate on, the rows belong to the effects inside,
    // while those before it set smoothers or the reflections.
    for (int32_t index = ModRate; index < parameterCount; ++index) forward(index);  // they start settled
    reflections.prepare(sampleRate, EarlyReflections::longLines);
    reflections.setDeferred(false);
    for (int pair = 0; pair < 2; ++pair) {
        for (int side = 0; side < 2; ++side) {
            AllpassChain& chain = chains[pair][side];
            chain.prepare(sampleRate);
            chain.setHighpassFrequency(40.0f);
            chain.setDelayTimes(chainSeconds[pair][side], 0.01f);
        }
        vibratos[pair].prepare(context);
    }
    backLeft = backRight = 0.0f;
    equaliser.prepare(context);
    compressor.prepare(context);
    compressor.setOutputGain(1.0f);
    setLongestPause(0.6f);
}

void AlgorithmicReverb::settle() {
    reflections.setDeferred(false);
    snapSmoothers(feedback, place, diffusion, dulling, early);
    // makeWet() passes these settings to the chains only while they change, so the snapped values
    // have to be handed over here. With 0 frames the smoothers do not move.
    smoothSettings(0);
}

void AlgorithmicReverb::setParameter(int32_t index, float value) {
    // The base goes first because forward() reads the value back with getParameter().
    ReverbEffect::setParameter(index, value);
    switch (index) {
        case RoomSize:
            place.set(8.0f * value);
            reflections.setSpread(value);
            break;
        case Room:
            reflections.setType(SharedTypes::room.toStep(value));
            break;
        case Early:
            early.set(value);
            break;
        case Diffusion:
            diffusion.set(0.75f * value);
            break;
        default:
            // Common rows such as Mix and PreDelay end up here too; forward() ignores every index
            // below ModRate.
            forward(index);
            break;
    }
}

void AlgorithmicReverb::forward(int32_t index) {
    const float value = getParameter(index);
    // The root undoes the vibrato's quadratic scale: 5 Hz gives sqrt(4.8 / 20), about 0.49. As
    // rateType starts at 0.2 Hz, the root never gets a negative number.
    if (index == ModRate)
        for (DoubleVibrato& vibrato : vibratos)  // whose own scale is quadratic
            vibrato.setParameter(DoubleVibrato::VibFlutterRate,
                                 std::sqrt((rateType.toPlain(value) - 0.2f) / 20.0f));
    if (index == ModDepth)
        for (DoubleVibrato& vibrato : vibratos) vibrato.setParameter(DoubleVibrato::VibDepth, 0.5f * value);
    // Turned round, so that more squash means a lower threshold: 0 leaves it at 1, full squash
    // brings it down to 0.2.
    if (index == Squash) compressor.setParameter(Compressor::Threshold, 1.0f - 0.8f * value);
    // The table must list the equaliser's parameters in the order of this enum from LowGain on:
    // MidFreq is LowGain + 2 and so picks the third entry.
    if (index >= LowGain && index < parameterCount) equaliser.setParameter(forwarded[index - LowGain], value);
}

void AlgorithmicReverb::updatePreDelay() {
    // Squared for finer steps at the short end: a knob at 0.3 sends 0.09, and 1 stays 1.
    reflections.setPreDelay(getParameter(PreDelay) * getParameter(PreDelay));
}

void AlgorithmicReverb::updateRoom() {
    // The tail is to fall by 60 dB, a factor of 10^-3, in the set time, and playTail() applies
    // this gain once per pair. For 3.25 s a pair takes a twentieth of that, so the gain is
    // 10^-0.15, about 0.71.
    const float gain = std::pow(10.0f, -3.0f * pairSeconds / plain(RTimeMain));
    feedback.set(gain);
    setLevel(0.85f * TankTuning::level(gain));

    // A first-order filter takes away as much at 6 kHz as shortens the highs.
    const float ratio = plain(RTimeHigh) * 0.01f;
    // Highs that last only ratio times as long need a gain of gain^(1 / ratio) per pair. What the
    // filter must add to that, squared and inverted, is 1 + (6000 / cutoff)^2, and loss is the
    // part after the 1. With a gain of 0.71 and a ratio of 0.5 it is about 1, which puts the
    // cutoff near 6 kHz.
    const float loss = std::pow(gain, 2.0f - 2.0f / ratio) - 1.0f;
    // At a ratio of 100 % loss is 0 and would divide by zero. The limit of 0.04 is where the
    // formula itself reaches 30 kHz, so the cutoff does not jump there.
    dulling.set(loss > 0.04f ? 6000.0f / std::sqrt(loss) : 30000.0f);
}

void AlgorithmicReverb::smoothSettings(int32_t frames) {
    place.advance(frames);
    diffusion.advance(frames);
    dulling.advance(frames);
    for (auto& pair : chains) {
        for (AllpassChain& chain : pair) {
            chain.setTapPosition(place.get());
            chain.setLowpassFrequency(dulling.get());
            // With the knob at full the two ends of the range are 0.75 and 0.525. An allpass is
            // only stable with coefficients below 1.
            chain.setCoefficientRange(diffusion.get(), 0.7f * diffusion.get());
        }
    }
}

// Takes the input in left and right and returns the tail in them. backLeft and backRight hold the
// end of the second pair from the sample before; each enters the opposite side, so sound changes
// sides on every trip round the loop. The ends of the chains feed the loop, while the output comes
// from their taps, again with the sides of the second pair crossed.
void AlgorithmicReverb::playTail(float& left, float& right) {
    const float gain = feedback.next();
    const auto firstLeft = chains[0][0].process(left + gain * backRight);
    const auto firstRight = chains[0][1].process(right + gain * backLeft);
    float onLeft = firstLeft.end, onRight = firstRight.end;
    vibratos[0].processStereoSampleOneLfo(onLeft, onRight);

    const auto secondLeft = chains[1][0].process(gain * onLeft);
    const auto secondRight = chains[1][1].process(gain * onRight);
    backLeft = secondLeft.end;
    backRight = secondRight.end;
    vibratos[1].processStereoSampleOneLfo(backLeft, backRight);

    left = firstLeft.tap + secondRight.tap;
    right = firstRight.tap + secondLeft.tap;
}

void AlgorithmicReverb::makeWet(float* const* channels, int32_t frames) {
    // On for every run; build() and settle() turn it off so that what is set before the next run
    // does not wait.
    reflections.setDeferred(true);
    beginSmoothers(smoothingSpeed(), feedback, early);
    const bool isSmoothing = beginChanges(smoothingSpeed(), place, diffusion, dulling);

    // Kept apart because playTail() still needs the plain input in the channels, and the
    // compressor must not hear the reflections. A run may not be longer than longestRun.
    float first[2][longestRun] = {};
    reflections.process({channels[0], channels[1]}, {first[0], first[1]}, frames);
    for (int32_t i = 0; i < frames; ++i) {
        // Moves the chain settings every 8 samples instead of each one. The last step is shorter
        // if need be, so the smoothers advance by exactly the run: 20 frames make 8, 8 and 4.
        if (isSmoothing && i % 8 == 0) smoothSettings(std::min(frames - i, 8));
        float &left = channels[0][i], &right = channels[1][i];
        playTail(left, right);
        compressor.processStereoSample(left, right);
        const float earlyNow = early.next();
        left += earlyNow * first[0][i];
        right += earlyNow * first[1][i];
    }
    float* buffers[] = {channels[0], channels[1]};
    int32_t flags = 0;
    equaliser.process(buffers, buffers, frames, &flags, 0);
}

}  // namespace Zel::H3M
