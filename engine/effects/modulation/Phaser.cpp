/*
 * Moves notches through the spectrum by adding the output of a chain of allpasses to the dry
 * signal. On each tick render advances the sweep, and aimSide turns its phase into a coefficient
 * that each side reaches in equal steps per sample. processSample passes the input through the
 * optional chain ahead, then through the looped chain, whose output returns one sample later
 * without its lows. render works out stages, hasChainAhead and isGliding once per block from the
 * smoothers, and processChain and setPoles rely on them.
 */
#include "engine/effects/modulation/Phaser.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float twoDecades = 4.605f;  // ln(100)

const kxParameterTypeExp centreType{100, 10000, "Hz"};
const kxParameterTypeString polesType{"2|4|6|8"};
}  // namespace

const kxParameterInfo Phaser::parameters[] = {
    {Sync, "Sync", 0, 0.0f, "Sync", &SharedTypes::onOff},
    {Rate, "Rate", 0, 0.5f, "Rate", &SharedTypes::lfoRate},
    {Depth, "Depth", 0, 0.5f, "Depth", &SharedTypes::percent},
    {Feedback, "Feedback", 0, 0.5f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.0f, "Low Cut", &SharedTypes::lowFrequency,
     "Reduce bass boost caused by feedback"},
    {Centre, "Centre", 0, 0.5f, "Center", &centreType, "Centre frequency for Depth control"},
    {Poles, "Poles", 0, 0.666667f, "Poles", &polesType, "Each pair of poles produces one notch",
     ParameterFlags::character},
    {LfoWave, "LfoWave", 0, 0.0f, "LFO Wave", &SharedTypes::percent,
     "Adjust from Triangle to Sine wave modulation"},
    {Offset, "Offset", 0, 0.5f, "Offset", &SharedTypes::angle,
     "LFO phase offset between left/right channels"},
    {Mix, "Mix", 0, 0.5f, "Mix", &SharedTypes::percent},
};
// Copies an entry of the table above, so it has to stay below it: statics of one file that are
// initialised at run time are built in order of definition.
const kxParameterInfo Phaser::syncedRate = variant(parameters[Rate], &lfoDivisions.type);

Phaser::Phaser(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const kxParameterInfo* Phaser::getParameterInfo(int32_t index) const {
    return index == Rate && isSynced() ? &syncedRate : H3Effect::getParameterInfo(index);
}

bool Phaser::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    // Has to precede reapplyParameters, because updateRate multiplies by the period. The time
    // given comes to 16 samples at 44.1 kHz.
    tick.prepare(sampleRate, 0.00036281178f);
    reapplyParameters();
    sweep.reset();
    snapSmoothers(stereoOffset, wet, dry, feedback, aheadBlend, poles);
    sides[0] = sides[1] = {};
    return true;
}

void Phaser::notify(uint32_t, double) {
    updateRate();
}

void Phaser::setParameter(int32_t index, float value) {
    // The cases below read settings back with getParameter, so the base class has to take the
    // value first.
    H3Effect::setParameter(index, value);
    switch (index) {
        case Sync:
            updateRate();
            // getParameterInfo describes Rate differently once Sync has changed.
            notifyObserver(ObserverCode::infoChanged, Rate);
            return;
        case Rate:
            updateRate();
            return;
        case Depth:
        case Centre:
            // Both settings shape both ends. Depth 0.5 and centre 0.5 sweep from 100 * 100^0.25 =
            // 316 Hz to 3162 Hz, around 1000 Hz; at full depth the centre has no effect and the
            // sweep covers 100 to 10000 Hz. topLog is the point at shape 0, to which rangeLog is
            // added.
            rangeLog = twoDecades * getParameter(Depth);
            topLog = std::log(2.0f * std::numbers::pi_v<float> / sampleRate) + twoDecades +
                     (twoDecades - rangeLog) * getParameter(Centre);
            return;
        case Feedback:
            feedback.set(0.92f * value);
            return;
        case LowCut:  // the limit matters below 44.1 kHz, where the feedback would be unstable
            // The low cut in the loop amplifies the highest frequency by 2 / (2 - coefficient). At
            // 0.15 that is 1.081, and with the largest feedback of 0.92 the loop gain is 0.995,
            // still below 1.
            lowCutCoefficient =
                std::min(onePoleCoefficient(SharedTypes::lowFrequency.toPlain(value) / sampleRate), 0.15f);
            return;
        case Poles:
            // Steps 0 to 3 give 2, 4, 6 and 8. updateMix reads the new target, so it has to come
            // second.
            setPoles(2 * polesType.toStep(value) + 2);
            updateMix();
            return;
        case LfoWave:
            roundness = 2.0f * value;
            return;
        case Offset:
            stereoOffset.set(2.0f * value - 1.0f);
            return;
        case Mix:
            updateMix();
            return;
        default:
            return;
    }
}

void Phaser::setPoles(int32_t count) {
    for (Side& side : sides) {
        // A chain that has not been running holds old values, which would be heard when it is
        // blended in.
        if (!hasChainAhead) side.ahead = {};
        side.ahead.settleAfter(stages);
        side.looped.settleAfter(stages);
    }
    poles.set(float(count));
}

void Phaser::updateMix() {
    const float mix = getParameter(Mix);
    aheadBlend.set(poles.getTarget() < 6.0f ? mix : 0.0f);
    dry.set(dryGain(mix));
    wet.set(wetGain(mix));
}

void Phaser::updateRate() {
    const float rate = getParameter(Rate), period = float(tick.getPeriod());
    cyclesPerBeat = lfoDivisions.at(rate);
    syncOffset = cyclesPerBeat * rate;
    // Twice the cycles per tick, as a cycle of the sweep spans 2.
    increment = 2.0f * period *
                (isSynced() ? cyclesPerBeat * float(context->beatsPerSample)
                            : SharedTypes::lfoRate.toPlain(rate) / sampleRate);
}

// Sends the side's notches towards where the sweep is.
void Phaser::aimSide(Side& side, float phase) const {
    // At a triangle of 0.5 round is 0.75 and its square 0.5625, so a roundness of 1.5 gives
    // 0.65625.
    const float triangle = std::fabs(phase), round = 2.0f * triangle - triangle * triangle;
    const float shape = roundness < 1.0f ? triangle + roundness * (round - triangle)
                                         : round + (roundness - 1.0f) * (round * round - round);
    // The limit matters below 44.1 kHz, where the feedback would be unstable.
    const float target = std::max(1.0f - std::exp(shape * rangeLog + topLog), -0.95f);
    // Measured from where the coefficient is now, so it arrives at the next tick and rounding
    // errors do not add up.
    side.step = (target - side.coefficient) / float(tick.getPeriod());
}

float Phaser::Chain::process(float x, float coefficient, int32_t stages) {
    for (int32_t i = 0; i < stages; ++i) {
        // values[i + 1] still holds this stage's previous output here; the next pass overwrites it
        // as that stage's input. Lows pass a stage unchanged, the highest frequency is inverted.
        const float y = coefficient * (values[i + 1] - x) + values[i];
        values[i] = x;
        x = y;
    }
    return values[stages] = x;
}

// While the number of poles glides, the sound is taken from between two stages.
float Phaser::processChain(Chain& chain, float x, float coefficient) const {
    const float y = chain.process(x, coefficient, stages);
    if (!isGliding) return y;
    // At 5.25 poles this mixes a quarter of stage 6 into stage 5. The limit keeps before + 1
    // within the stages when the glide stands at its upper end.
    const int32_t before = std::min(int32_t(poles.get()), stages - 1);
    return std::lerp(chain.values[before], chain.values[before + 1], poles.get() - float(before));
}

float Phaser::processSample(Side& side, float x, float feedbackGain, float dryGain, float wetGain) {
    side.coefficient += side.step;
    float direct = x + 1e-8f;
    if (hasChainAhead)
        direct += (processChain(side.ahead, direct, side.coefficient) - direct) * aheadBlend.get();
    const float wetSignal =
        processChain(side.looped, direct + feedbackGain * side.feedback, side.coefficient);
    side.feedback = wetSignal - side.feedbackLow;
    side.feedbackLow += lowCutCoefficient * side.feedback;
    return (direct - x) * dryGain + wetSignal * wetGain;
}

void Phaser::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, wet, dry, feedback, aheadBlend, poles);
    // Covers both ends of a glide: from 8 to 4 poles all 8 stages run until the value has come
    // down.
    stages = int32_t(std::ceil(std::max(poles.get(), poles.getTarget())));
    // The chain ahead keeps running until its blend has faded out completely.
    hasChainAhead = poles.getTarget() < 6.0f || aheadBlend.get() != 0.0f;
    isGliding = poles.getStep() != 0.0f;
    const float period = float(tick.getPeriod());
    const float pull = isSynced() ? sweep.pullToSong(*context, cyclesPerBeat, syncOffset) : 0.0f;
    // period / sampleRate is the length of a tick in seconds, which turns the pull into a share
    // per tick.
    const float sweepStep = increment + pull * period / sampleRate;

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (tick.next()) {
            sweep.advance(sweepStep);
            aimSide(sides[0], sweep.get());
            // The offset moves at a pace tied to the sweep, so a slow LFO also shifts the sides
            // slowly.
            aimSide(sides[1], sweep.shifted(stereoOffset.approach(4.0f * increment)));
        }
        aheadBlend.next();
        poles.next();
        const float feedbackNow = feedback.next(), dryNow = dry.next(), wetNow = wet.next();
        const float left = in[0][i], right = in[1][i];
        out[0][i] = left * dryNow + processSample(sides[0], left, feedbackNow, dryNow, wetNow);
        out[1][i] = right * dryNow + processSample(sides[1], right, feedbackNow, dryNow, wetNow);
    }
}

void Phaser::rest(int32_t frames) {
    snapSmoothers(stereoOffset, wet, dry, feedback, aheadBlend, poles);
    if (isSynced())
        sweep.jumpToSong(*context, cyclesPerBeat, syncOffset);
    else
        sweep.skip(double(frames) / tick.getPeriod() * increment);
}

}  // namespace Zel::H3M
