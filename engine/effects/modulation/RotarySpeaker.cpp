/*
 * Imitates a cabinet with a turning horn for the highs and a turning drum for the lows. The input
 * is summed to mono, overdriven and split at the crossover. The horn's sound goes into a delay
 * ring that two ears read with a delay and gain following its angle, while the lows only get a
 * gain that follows the drum. beginBlock starts the smoothers and handles starting and stopping;
 * moveRotors, on every tick, turns both rotors and sets the ramps that render then plays sample by
 * sample.
 */
#include "engine/effects/modulation/RotarySpeaker.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/blocks/shapers/CubicClip.h"
#include "engine/effects/modulation/LatticeShape.h"
#include "engine/parameters/DisplayTypes.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

namespace {

// In samples. rest has the same length written out as 0.0625, so the two have to change together.
constexpr int32_t controlPeriod = 16;

const kxParameterTypeString speedType{"Slow|Stop|Fast"};
const kxParameterTypeFloat slowType{0.5f, 1.5f, "%.1f", "Hz"};
const kxParameterTypeFloat fastType{3, 9, "%.1f", "Hz"};
const kxParameterTypeExp crossoverType{400, 1600, "Hz"};
const kxParameterTypeModSourceMix balanceType;  // "30:70", low to high
const kxParameterTypeString modelType{"A|B"};

// How loud the horn is at 16 angles of a turn, and at the first one again.
constexpr float hornLevels[] = {0.31f, 0.28f, 0.32f, 0.13f, 0.05f, 0.24f, 0.5f,  0.77f, 0.97f,
                                0.67f, 0.33f, 0.28f, 0.21f, 0.28f, 0.16f, 0.38f, 0.31f};
// In the units of each phase: sixteenths of a turn for the horn, whole turns for the drum.
constexpr float hornRest = 2.2f, drumRest = 0.33f;  // where they stand still

constexpr LatticeShape cabinetAt44100Hz = {
    0.3556f, {-0.4864f, 0.4188f, 0.1909f, 0.2956f, 0.0144f,  0.2321f, 0.2685f, 0.1561f, 0.2757f,  0.2127f,
              0.1090f,  0.0265f, 0.2367f, 0.2323f, -0.0814f, 0.1792f, 0.0700f, 0.2585f, -0.0780f, 0.2365f}};
constexpr LatticeShape cabinetAt48000Hz = {
    0.4028f, {-0.4705f, 0.2737f, 0.2704f,  0.2104f, 0.1496f, 0.0470f, 0.2728f,  0.2130f, 0.1080f, 0.3143f,
              0.1277f,  0.1536f, -0.0430f, 0.2091f, 0.2165f, 0.0046f, -0.0308f, 0.1500f, 0.0394f, 0.1525f}};

}  // namespace

const kxParameterInfo RotarySpeaker::parameters[] = {
    {Speed, "Speed", 0, 1.0f, "Speed", &speedType},
    {Slow, "Slow", 0, 0.5f, "Slow Speed", &slowType},
    {Fast, "Fast", 0, 0.5f, "Fast Speed", &fastType},
    {Xover, "Xover", 0, 0.5f, "Crossover", &crossoverType},
    {Balance, "Balance", 0, 0.5f, "Lo/Hi Balance", &balanceType},
    {Drive, "Drive", 0, 0.2f, "Overdrive", &SharedTypes::percent},
    {Width, "Width", 0, 1.0f, "Width", &SharedTypes::percent},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
    {Model, "Model", 0, 0.0f, "Model", &modelType},
    {Chorus, "Chorus", 0, 0.5f, "Chorus", &SharedTypes::percent},
    {FlaDepth, "FlaDepth", 0, 0.45f, "Fla Mix", &SharedTypes::percent},
    {ChoDepth, "ChoDepth", 0, 0.5f, "Cho Mix", &SharedTypes::percent},
};

RotarySpeaker::RotarySpeaker(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, Chorus, parameterCount);
}

bool RotarySpeaker::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    tick.start(controlPeriod);
    for (Rotor* rotor : {&horn, &drum}) rotor->phase = rotor->speed = 0.0f;
    // The speeds are per tick and already carry 1 / sampleRate, and the number of ticks in a
    // second grows with the rate. The second division makes the run-up last equally long at any
    // rate.
    horn.acceleration = 22000.0f / (sampleRate * sampleRate);
    drum.acceleration = 300.0f / (sampleRate * sampleRate);
    startingBlocks = 2;

    // Far more than the taps reach: at 48 kHz the ring has 2400 samples, while the longest delay
    // is about 63 for the full Doppler depth plus 25.
    ring.prepare(int32_t(0.05f * sampleRate));
    ears[0] = ears[1] = {};
    shortest = 0.0004f * sampleRate + 1.0f;
    const LatticeSpacing spacing(sampleRate);
    const LatticeShape& shape = spacing.isFor48kHz ? cabinetAt48000Hz : cabinetAt44100Hz;
    cabinet.setup(shape.reflections, 20, &shape.gain, spacing.samples);
    cabinet.clear();
    for (TwoPole<>* filter : {&boxFilter, &crossover, &hornFilter}) filter->clear();
    boxLow = hornLow = driveLow = 0.0f;
    snapSmoothers(driveGain, driveAmount, balance, narrowing, mix);
    return true;
}

void RotarySpeaker::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Speed:
        case Slow:
        case Fast:
            updateSpeeds();
            return;
        case Xover:  // the limit matters below 22 kHz, where the horn would be unstable
            // 1.386 is ln 4, so the setting spans two octaves, as 400 to 1600 Hz does. The
            // numerator runs from about 6000 to 24000.
            crossoverCoefficient = std::min(std::exp(1.386f * value + 8.7f) / sampleRate, 1.1f);
            return;
        case Balance:
            // Keeps the smoothed balance from decaying towards zero through denormal numbers.
            balance.set(value + 1e-8f);
            return;
        case Drive:
            driveGain.set(8.0f * value);
            driveAmount.set(value - 0.5f * value * value);
            driveCoefficient = (5000.0f * value * value + 3160.0f) / sampleRate;
            return;
        case Width:
            // Below zero it widens: at full width the factor is -0.15, and the difference between
            // the sides grows 1.3 times. At zero width both sides get the average.
            narrowing.set(0.5f - 0.65f * value);
            return;
        case Mix:
            mix.set(value);
            return;
        case Model:
            isSecondModel = value >= 0.5f;
            return;
        case Chorus:
            dopplerDepth = 0.00136f * sampleRate * value;
            return;
        case FlaDepth:
            // Less damping makes the band of the first model more resonant. render reads the same
            // setting again as the crossing gain.
            hornDamping = 0.6f - 0.35f * value;
            return;
        // ChoDepth ends up here, as render reads it afresh in each block.
        default:
            return;
    }
}

void RotarySpeaker::updateSpeeds() {
    switch (speedType.toStep(getParameter(Speed))) {
        case 0: {
            // A horn turn is 16 units and a tick 16 samples, so 256 / sampleRate would be one turn
            // a second. At a setting of 1 Hz the horn makes 217.6 / 256 = 0.85 turns a second. The
            // drum counts whole turns, so there 16 / sampleRate is the unit.
            const float turn = (getParameter(Slow) + 0.5f) / sampleRate;
            horn.targetSpeed = 217.6f * turn;
            drum.targetSpeed = 22.72f * turn;
            return;
        }
        case 1:
            horn.targetSpeed = drum.targetSpeed = 0.0f;
            return;
        default: {
            const float turn = (getParameter(Fast) + 0.5f) / sampleRate;
            horn.targetSpeed = 1669.12f * turn;
            drum.targetSpeed = 92.32f * turn;
        }
    }
}

void RotarySpeaker::beginBlock(int32_t frames) {
    // balance is left out, as it moves with the ticks in moveRotors.
    beginSmoothers(smoothingCoefficient, mix, driveGain, driveAmount, narrowing);
    const bool isStopping = horn.targetSpeed == 0.0f;
    if (startingBlocks > 0) {  // it has been running before anyone listened
        --startingBlocks;
        horn.speed = horn.targetSpeed;
        drum.speed = drum.targetSpeed;
        if (isStopping) {
            horn.phase = hornRest;
            drum.phase = drumRest;
        }
    }
    if (isStopping) {  // the horn turns on to its place
        const float pull = std::min(0.1f, float(frames) / sampleRate);
        // Beyond 2.3 it aims past the end of the turn, so that it goes forward through 16 and
        // comes to its place from below. A target of exactly 16 would be approached but not
        // crossed. In a block of 480 frames at 48 kHz it covers 1% of the way.
        horn.phase += ((horn.phase > hornRest + 0.1f ? 16.1f : hornRest) - horn.phase) * pull;
        drum.phase += (drumRest - drum.phase) * pull;
    }
}

void RotarySpeaker::moveRotors() {
    horn.turn(16.0f);
    drum.turn(1.0f);
    const float level = balance.approach(0.01f);
    hornGain = 0.333f * level;
    const auto angle = int32_t(horn.phase);
    const float fraction = horn.phase - float(angle);
    for (int side = 0; side < 2; ++side) {
        Ear& ear = ears[side];
        // The second ear is 5/16 of a turn further on. Index 15 still has a right neighbour,
        // because the table repeats its first level. At phase 2.2 the first ear gets 0.32 - 0.2 *
        // 0.19 = 0.282, the second 0.77 + 0.2 * 0.2 = 0.81.
        const float* from = hornLevels + (angle + 5 * side) % 16;
        const float facing = from[0] + (from[1] - from[0]) * fraction;
        // Arrives at the new gain after one period, when the next tick measures the distance
        // again.
        ear.gainStep = ((1.5f * facing + 0.2f) * hornGain - ear.gain) / controlPeriod;
        ear.tap.aim(ring, dopplerDepth * facing + (side == 0 ? 1.0f : 1.25f) * shortest, controlPeriod);
        const auto drumPhase = float(wrap(drum.phase + (side == 0 ? 0.25f : 0.0f)));
        // Rises and falls once per turn, with the ears a quarter turn apart. The 0.05 remains even
        // when the balance is fully on the horn.
        ear.drumGainTarget = 0.7f * std::min(drumPhase, 1.0f - drumPhase) * (1.0f - level) + 0.05f;
    }
}

float RotarySpeaker::overdrive(float x) {
    // Low-passes only the difference between the clipped and the clean sound. Without drive the
    // amount is 0 and x passes unchanged; at full drive half of the difference is added.
    driveLow += driveCoefficient * (clipCubic(driveGain.next() * x) - x - driveLow + 1e-8f);
    return x + driveAmount.next() * driveLow;
}

float RotarySpeaker::hornBand(float x) {
    if (!isSecondModel) {
        hornFilter.process(-x - 1e-8f, crossoverCoefficient, hornDamping);
        return hornFilter.band;
    }
    const float before = hornLow;
    hornLow += crossoverCoefficient * (x + 1e-8f - hornLow);
    // Adding two neighbouring outputs cancels the highest frequency entirely.
    float sound = before + hornLow;
    cabinet.process(&sound, 1, 1);
    return sound;
}

void RotarySpeaker::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginBlock(frames);
    const float crossing = getParameter(FlaDepth), direct = getParameter(ChoDepth);
    const float boxCoefficient = std::min(20000.0f / sampleRate, 1.1f);  // beyond, the filter is unstable

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (tick.next()) moveRotors();
        const float left = in[0][i], right = in[1][i];
        float sound = overdrive(2.0f * (left + right));
        if (!isSecondModel) {
            boxFilter.process(sound + 1e-8f, boxCoefficient, 1.0f);
            boxLow += (boxFilter.low - boxLow) * 1200.0f / sampleRate;
            // Adds the lows below about 190 Hz a second time, up to double, and inverts the sound;
            // hornBand inverts the highs back.
            sound = -boxLow - boxFilter.low;
        }
        const float high = crossover.process(sound, 0.33f * crossoverCoefficient, 1.0f);
        const float hornSound = hornBand(high);
        ring.push(hornSound);

        // Each tap may advance only once per sample, and both ears need both values: their own,
        // and the other one for the crossing.
        const float delayed[] = {0.5f * ears[0].tap.next(ring, 0.0f), 0.5f * ears[1].tap.next(ring, 0.0f)};
        float wet[2];
        for (int side = 0; side < 2; ++side) {
            Ear& ear = ears[side];
            ear.drumGain += (ear.drumGainTarget - ear.drumGain) * 0.002f;
            wet[side] = ear.gain * (delayed[side] + hornGain * direct * hornSound) +
                        ear.drumGain * crossover.low + hornGain * crossing * delayed[1 - side];
            ear.gain += ear.gainStep;
        }
        const float towardsMiddle = (wet[1] - wet[0]) * narrowing.next(), mixNow = mix.next();
        out[0][i] = left + (wet[0] + towardsMiddle - left) * mixNow;
        out[1][i] = right + (wet[1] - towardsMiddle - right) * mixNow;
    }
}

void RotarySpeaker::rest(int32_t frames) {
    // Catches up with the target by a share that grows with the length of the pause, at most a
    // tenth per call.
    horn.speed += std::min(0.1f, float(frames) / sampleRate) * (horn.targetSpeed - horn.speed);
    horn.phase = float(wrap(horn.phase + frames * 0.0625 * horn.speed, 16.0));
    snapSmoothers(mix, driveGain, driveAmount, balance, narrowing);
}

}  // namespace Zel::H3M
