#include "engine/instruments/fm/FmSettings.h"

#include <algorithm>
#include <cmath>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {

constexpr float ratioChoices[] = {0.25f, 0.5f,  0.75f, 1.0f,  1.41f, 1.5f,  2.0f,  2.5f,
                                  2.82f, 3.0f,  3.5f,  4.0f,  5.0f,  6.0f,  7.0f,  8.0f,
                                  9.0f,  10.0f, 11.0f, 12.0f, 13.0f, 14.0f, 15.0f, 16.0f};

}  // namespace

const kxParameterTypeString FmTypes::algorithm{"1|2|3|4|5|6|7|8"};
const NumberListType FmTypes::ratio{
    "0.25|0.5|0.75|1|1.41|1.5|2|2.5|2.82|3|3.5|4|5|6|7|8|9|10|11|12|13|14|15|16",
    [](std::string_view text) { return double(parseFloat(text).value_or(NAN)); }};

FmEnvelope::FmEnvelope() {
    // Times depend neither on the key nor on the velocity, and there is neither hold, fade nor delay.
    constexpr struct {
        int32_t parameter;
        float value;
    } fixed[] = {
        {InitLevel, 0.0f},
        {AttackVel, 0.5f},
        {AttackCurve, 0.5f},  // straight
        {AttackLevel, 1.0f},
        {Parameter::Hold, 0.0f},
        {HoldVel, 0.5f},
        {HoldCurve, 0.0f},
        {HoldLevel, 1.0f},
        {DecayVel, 0.5f},
        {DecayCurve, 0.25f},  // exponential, as strings and
                              // bells fade
        {SustainVel, 0.5f},
        {ReleaseVel, 0.5f},
        {ReleaseCurve, 0.25f},
        {ReleaseKey, 0.5f},
        {EnvKeytrack, 0.5f},
        {VelSens, 0.0f},
        {VelCurve, 0.2f},
        {Sync, 0.0f},
        {Overlap, 0.17f},  // 30 ms, most of it in the first 5
        {Fade, 0.5f},
        {FadeCurve, 0.5f},
        {Delay, 0.0f},
    };
    for (const auto& [parameter, value] : fixed) EnvelopeParams::setParameter(parameter, value);
}

void FmEnvelope::setStage(int32_t stage, float value) {
    constexpr float shortestRelease = 0.055f;  // 12 ms: a low note that ends at once would click
    switch (stage) {
        case Attack:
            return setParameter(Parameter::Attack, value);
        case Decay:
            return setParameter(Parameter::Decay, value);
        case Sustain:
            return setParameter(Parameter::Sustain, value);
        case Release:
            return setParameter(Parameter::Release, std::max(value, shortestRelease));
    }
}

void FmSettings::setTickRate(float ticksPerSecond) {
    for (FmEnvelope& envelope : envelopes) envelope.setSampleRate(ticksPerSecond);
}

void FmSettings::setOperatorParameter(int32_t index, int32_t parameter, float value) {
    switch (parameter) {
        case Ratio:
            ratios[index] = ratioChoices[FmTypes::ratio.toStep(value)];
            break;
        case Fine: {
            // Finer in the middle, a semitone at the ends.
            const float x = 2.0f * value - 1.0f;
            fines[index] = std::exp2(std::fabs(x) * x / 12.0f);
            break;
        }
        case Level:
            levels[index] = value;
            break;
        case Velocity:
            velocities[index] = value;
            break;
        case KeyScale:
            keyScales[index] = (2.0f * value - 1.0f) / 6.0f;  // 12 dB for each octave at the ends
            break;
        default:
            envelopes[index].setStage(parameter - FirstStage, value);
    }
}

}  // namespace Zel::H3M
