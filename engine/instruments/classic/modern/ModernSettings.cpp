/*
 * Keeps the stored parameter values and derives from them what the sound is computed with: levels,
 * smoothed controls, tunings and the starting values of modulation destinations. set stores a
 * value first and then picks by index what to bring up to date, because the update functions read
 * their input back from values. A change to an oscillator, mixer, filter, slope or spike parameter
 * renews the whole derived set, while a modulator is handed just the one field.
 */
#include "engine/instruments/classic/modern/ModernSettings.h"

#include <cmath>

namespace Zel::H3M::Modern {

namespace {

namespace D = Destination;
namespace P = Parameter;

// In the order of Level.
constexpr struct {
    // updateLevels and updateSmoothed walk this array with a running index, so moving a row also
    // moves its level and its pan.
    int32_t level, on, pan;
} channels[] = {
    {P::Level1, P::Osc1On, P::Pan1},
    {P::Sub1, P::Sub1On, P::SubPan1},
    {P::RingMod, P::RingOn, P::RingPan},
    {P::Noise, P::NoiseOn, P::NoisePan},
    {P::Level2, P::Osc2On, P::Pan2},
    {P::Sub2, P::Sub2On, P::SubPan2},
    {P::FiltFdbk, P::FiltFdbkOn, P::FiltFdbkPan},
    {P::Filter1Post, P::Filt1On, P::Filter1Pan},
    {P::Filter2Post, P::Filt2On, P::Filter2Pan},
};

// Destinations that start from the value of a parameter, beside the shape parameters and envelope stages.
constexpr struct {
    // P::Env1 and P::Env3 stand for the Delay of those envelopes, which is field 0 of the group.
    size_t destination;
    int32_t parameter;
} destinationParameters[] = {
    {D::UnisonDetune, P::UnisonDetune},
    {D::UnisonSpread, P::UnisonSpread},
    {D::UnisonDelay, P::UnisonDelay},
    {D::Filter1Env, P::Filter1Env},
    {D::Filter2Env, P::Filter2Env},
    {D::Click, P::Filter1InitClick},
    {D::Fm, P::FM2},
    {D::FeedbackHighpass, P::FiltFdbkHP},
    {D::Env1Delay, P::Env1},
    {D::Env3Delay, P::Env3},
};

constexpr float squared(float x) {
    return x * x;
}

}  // namespace

Settings::Settings() {
    for (EnvelopeParams& envelope : envelopes) envelope.setParameter(EnvelopeParams::VelSens, 0.0f);
    // These destinations are factors, so 1 leaves the sound as it is. updateUnmodulated doesn't
    // write them, so they keep what is set here.
    for (const size_t factor :
         {D::Pitch, D::Osc1Pitch, D::Osc2Pitch, D::Filter1Mix, D::Filter2Mix, D::PostMix})
        unmodulated[factor] = 1.0f;
    for (size_t mix = D::Osc1Mix; mix <= D::FeedbackMix; ++mix) unmodulated[mix] = 1.0f;
    unmodulated[D::Pan] = 0.5f;
}

void Settings::set(int32_t index, float value) {
    values.values[size_t(index)] = value;
    // The quotient picks the modulator and the remainder its field: index 252 is 7 places after
    // Lfo1, so with five per LFO it is field 2 of the second one.
    const auto setInGroup = [&](auto& groups, int32_t first, int32_t size) {
        groups[(index - first) / size].setParameter((index - first) % size, value);
    };
    // The tests run from the highest group down, so a lower bound is enough for most. The
    // envelopes need an upper one as well, because slope and spike lie between them and Mod1 and
    // belong to the last branch.
    if (index >= P::PolyMode) {
        updateUnmodulated();
    } else if (index >= P::Matrix1) {
        matrix.updateActiveRows(values);
    } else if (index >= P::Lfo1) {
        setInGroup(lfos, P::Lfo1, lfoSize);
    } else if (index >= P::Rand1) {
        setInGroup(randomModulators, P::Rand1, randomSize);
    } else if (index >= P::Mod1) {
        setInGroup(stepModulators, P::Mod1, stepModulatorSize);
    } else if (index >= P::Env1 && index < P::SlopeInitLev) {
        setEnvelope((index - P::Env1) / EnvelopeField::count, (index - P::Env1) % EnvelopeField::count,
                    value);
    } else {
        updateSound();
        if (index == P::Shape1 || index == P::Shape2) matrix.updateActiveRows(values);
    }
}

void Settings::setEnvelope(int32_t number, int32_t field, float value) {
    using E = EnvelopeParams;
    E& envelope = envelopes[number];
    // clang-format off
    switch (field) {
        case EnvelopeField::Hold: return envelope.setParameter(E::Hold, value);
        case EnvelopeField::Sustain: return envelope.setParameter(E::Sustain, value);
        case EnvelopeField::Fade: return envelope.setParameter(E::Fade, value);
        // Stored percentages use only the upper part of the envelope's own range: keytracking runs
        // from 0.5 to 1, and attack velocity from 0.5 to 0.75.
        case EnvelopeField::Keytrack: return envelope.setParameter(E::EnvKeytrack, 0.5f * value + 0.5f);
        case EnvelopeField::AttackVel: return envelope.setParameter(E::AttackVel, 0.25f * value + 0.5f);
        // clang-format on
        case EnvelopeField::Curve:
            // One control bends all the curves, the fade in the opposite direction: the default of
            // 0.35 gives 0.325 for these three and 0.675 for the fade.
            for (const int32_t curve : {E::HoldCurve, E::DecayCurve, E::ReleaseCurve})
                envelope.setParameter(curve, 0.5f - 0.5f * value);
            return envelope.setParameter(E::FadeCurve, 0.5f + 0.5f * value);
        default:  // the times that can be modulated, which the amplifier's delay can't
            if (field == EnvelopeField::Delay && number == 1) envelope.setParameter(E::Delay, value);
            updateUnmodulated();
    }
}

void Settings::updateSound() {
    for (size_t n = 0; n < 2; ++n) {
        const OscillatorParameters& oscillator = oscillatorParameters[n];
        // Adds the cents as hundredths of a semitone and makes a frequency factor: 12 semitones
        // give 2, and -12 give 0.5.
        tuning[n] =
            std::exp2((values.plain(oscillator.tune) + 0.01f * values.plain(oscillator.fine)) / 12.0f);
    }
    spikeClock = values.step(P::SpikeEnvMode);
    // plain converts with the table's usual type, which counts periods, so the time mode has to
    // name the milliseconds type itself.
    spikeLength =
        spikeClock == 0 ? spikeMilliseconds.toPlain(values[P::SpikeEnvTime]) : values.plain(P::SpikeEnvTime);
    constexpr float knees[] = {0.8f, 0.4f, 0.01f};
    sallenKnee = knees[values.step(P::Filter2DistMode)];
    updateLevels();
    updateSmoothed();
    updateUnmodulated();
}

void Settings::updateLevels() {
    for (size_t i = 0; const auto& channel : channels) {
        const float x = values[channel.on] != 0.0f ? values[channel.level] : 0.0f;
        // Feedback is linear and reaches 16. The others are squared, with filters reaching 2 and
        // sources 1, so 0.7 becomes 0.98 for a filter but 0.49 for an oscillator.
        levels[i] = i == Level::Feedback ? 16.0f * x : i >= Level::Filter1 ? 2.0f * x * x : x * x;
        ++i;
    }
    levels[Level::Post] = values[P::PostOn] != 0.0f ? squared(values[P::PostLevel]) : 0.0f;
    levels[Level::Filter1Out] = squared(values[P::FilterOut1]);
    levels[Level::Filter2Out] = squared(values[P::FilterOut2]);
    levels[Level::Master] = 1.5f * squared(values[P::MasterVol]);
}

void Settings::updateSmoothed() {
    using namespace Smoothed;
    smoothed[Reso1] = values[P::Filter1Reso];
    smoothed[Reso2] = values[P::Filter2Reso];
    smoothed[SvfMode] = values[P::Filter1SVFMode];
    smoothed[SvfBand] = values[P::Filter1SVFBPX];
    for (size_t i = Pans; const auto& channel : channels) smoothed[i++] = values[channel.pan];
    smoothed[SubLowpass1] = values.plain(P::SubLP1);
    smoothed[SubLowpass2] = values.plain(P::SubLP2);
    smoothed[RingLowpass] = values.plain(P::RingModLP);
    const float drive = values[P::MixerDrive];
    smoothed[Drive] = 4.0f * drive * drive;
    // The bias sets in above half drive and ends at 0.4, while the wet part is already full at a
    // drive of 0.05, so the effect fades in over the first twentieth.
    smoothed[DriveBias] = std::max(drive - 0.5f, 0.0f) * 0.8f;
    smoothed[DriveWet] = std::min(20.0f * drive, 1.0f);
    for (int32_t i = 0; i < 4; ++i) smoothed[Macros + size_t(i)] = values.bipolar(P::Macro1 + i);
}

void Settings::updateUnmodulated() {
    for (const auto& [destination, parameter] : destinationParameters)
        unmodulated[destination] = values[parameter];
    for (int32_t i = 0; i < 6; ++i) {
        unmodulated[size_t(D::Osc1P1 + i)] = values[P::O1_P1 + i];
        unmodulated[size_t(D::Osc2P1 + i)] = values[P::O2_P1 + i];
    }
    // Only time++ links these nine values to their destinations, which therefore have to follow
    // one another as attack, decay and release of each envelope. They stay stored values and are
    // not converted to seconds here.
    size_t time = D::Env1Attack;
    for (const int32_t envelope : {P::Env1, P::Env2, P::Env3})
        for (const int32_t field : {EnvelopeField::Attack, EnvelopeField::Decay, EnvelopeField::Release})
            unmodulated[time++] = values[envelope + field];
}

}  // namespace Zel::H3M::Modern
