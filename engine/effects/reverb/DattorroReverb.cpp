/*
 * Sends the input through a pre-delay and then a plate tank. Time and size are fitted together
 * into a scale and a decay for the tank, from which the damping of the highs and the output level
 * follow. The variant that cannot sway shares all of this.
 */
#include "engine/effects/reverb/DattorroReverb.h"

#include "engine/effects/reverb/TankTuning.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp rateType{0.1f, 5, "Hz", "%.2f"};
constexpr TankTuning tuning{0.75f * PlateTank::secondsRound, 0.0f, 1.0f};
}  // namespace

const kxParameterInfo DattorroReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.0f, "Pre-Delay", &preDelayType},
    {RTimeMain, "RTimeMain", 0, 0.5f, "Time", &timeType},
    {RoomSize, "RoomSize", 0, 0.8f, "Size", &SharedTypes::percent},
    {RTimeHigh, "RTimeHigh", 0, 0.35f, "High Time", &bandTimeType, "How long the highs last"},
    {Mix, "Mix", 0, 0.3f, "Mix", &SharedTypes::percent},
    {Diffusion, "Diffusion", 0, 1.0f, "Diffusion", &SharedTypes::percent,
     "From single echoes to a smooth tail"},
    {ModRate, "ModRate", 0, 0.6f, "Mod Rate", &rateType},
    {ModDepth, "ModDepth", 0, 0.4f, "Mod Depth", &SharedTypes::percent, "How much the plate sways"},
};

void DattorroReverb::build() {
    preDelay.prepare(sampleRate);
    tank.prepare(sampleRate);
    setLongestPause(0.5f);
}

void DattorroReverb::settle() {
    preDelay.settle();
    tank.settle();
}

void DattorroReverb::setParameter(int32_t index, float value) {
    // Goes first because the code below reads the knobs back, of which only one has just changed.
    ReverbEffect::setParameter(index, value);
    if (index == Diffusion) tank.setDiffusion(value);
    if (index == ModRate || index == ModDepth) {
        // Without sway the depth is 0 whatever the row holds. Otherwise it is squared: the default
        // of 0.4 gives 1.5 * 0.16 = 0.24.
        const float depth = canSway ? getParameter(ModDepth) : 0.0f;
        tank.setSway(plain(ModRate), 1.5f * depth * depth);
    }
}

void DattorroReverb::updatePreDelay() {
    preDelay.set(plain(PreDelay));
}

void DattorroReverb::updateRoom() {
    const TankTuning::Room room = tuning.fit(plain(RTimeMain), getParameter(RoomSize));
    const float highRatio = plain(RTimeHigh) * 0.01f;
    tank.setSize(room.scale);
    // The second value is the extra loss of the highs. At a ratio of 1 the exponent is 0 and the
    // factor 1, so they last as long as the rest; at 0.5 the exponent is 2, and a decay of 0.7
    // gives 0.49.
    tank.setDecay(room.decay, std::pow(room.decay, 2.0f * (1.0f / highRatio - 1.0f)));
    setLevel(0.7f * TankTuning::level(room.decay));
}

void DattorroReverb::makeWet(float* const* channels, int32_t frames) {
    preDelay.process(channels, frames);
    tank.process(channels[0], channels[1], frames, smoothingSpeed());
}

}  // namespace Zel::H3M
