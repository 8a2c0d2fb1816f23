// How the parameters of a SynthMulti reach what it is made of.
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/effects/chains/FeedbackSetups.h"
#include "engine/effects/chains/SynthMultiCore.h"

namespace Zel::H3M {

using enum SynthMultiParameters::Id;

namespace {

bool isManualBand(SynthMultiParameters::Id id) {
    return id >= EQLowGain && id <= EQHighCut;
}

// From -2 to 2, finer around 0.
float bipolarSquare(float x) {
    const float v = 2.0f * x - 1.0f;
    return 2.0f * v * std::fabs(v);
}

}  // namespace

// Those that a version doesn't have stay at 0.5.
float SynthMultiCore::get(Id id) const {
    const int32_t index = list.getIndex(id);
    return index < 0 ? 0.5f : getParameter(index);
}

// Whether a parameter means nothing in the modes that are set.
bool SynthMultiCore::isIdle(Id id) const {
    switch (id) {
        case Mod1Drift:
        case Mod1Stereo:
            return getStep(Mod1Mode) >= 2;
        case Mod2Fdbk:
            return getStep(Mod2Mode) == 1;
        case Time2:
            return getStep(TapMode) == SynthMultiDelay::Cross;
        default:
            return isManualBand(id) && getStep(EQMode) > 0;
    }
}

bool SynthMultiCore::hasDynamicParameterInfo(int32_t index) const {
    const Id id = list.getId(index);
    return id == Mod1Rate || id == Mod1Drift || id == Mod1Stereo || id == Mod2Fdbk || id == Time ||
           id == Time2 || isManualBand(id);
}

const kxParameterInfo* SynthMultiCore::getParameterInfo(int32_t index) const {
    const Id id = list.getId(index);
    if (isIdle(id)) return list.getIdleInfo(index);
    if (id == Mod1Rate && getStep(Mod1Mode) == 1) return &SynthMultiParameters::wowRate;
    if (id == Mod1Rate && getStep(Mod1Mode) > 1) return &SynthMultiParameters::tremoloRate;
    if (id == Time2 && getStep(TapMode) == SynthMultiDelay::Single) return &SynthMultiParameters::spread;
    if (id == Time && isOn(Sync)) return &syncedTime;
    if (id == Time2 && isOn(Sync)) return &syncedTime2;
    return H3Effect::getParameterInfo(index);
}

// For parameters whose meaning may have changed.
void SynthMultiCore::showAgain(std::initializer_list<Id> ids) {
    for (const Id id : ids) {
        const int32_t index = list.getIndex(id);
        if (index < 0) continue;
        notifyObserver(ObserverCode::infoChanged, index);
        notifyObserver(ObserverCode::parameterChanged, index, getParameter(index));
    }
}

void SynthMultiCore::setParameter(int32_t index, float value) {
    if (index < 0 || index >= list.getCount()) return;
    H3Effect::setParameter(index, value);
    apply(list.getId(index), value);
}

// Parameters that an effect inside takes as they are.
void SynthMultiCore::forward(Id id, float value) {
    const struct {
        Id id;
        kxDSP& effect;
        int32_t index;
    } targets[] = {
        {DistModel, distortion, ProfiledDistortion::DistModel},
        {DistMasterDrive, distortion, ProfiledDistortion::DistMasterDrive},
        {DistMix, distortion, ProfiledDistortion::DistMix},
        {DistSplitHP, distortion, ProfiledDistortion::DistSplitHP},
        {DistSplitLP, distortion, ProfiledDistortion::DistSplitLP},
        {DistSmooth, distortion, ProfiledDistortion::DistSmooth},
        {Mod1Rate, vibrato, DoubleVibrato::VibFlutterRate},
        {Mod1Rate, vibrato, DoubleVibrato::VibWowRate},
        {Mod1Rate, tremolo, VintageTremolo::Rate},
        {Mod1Drift, vibrato, DoubleVibrato::VibDrift},
        {Mod1Stereo, vibrato, DoubleVibrato::VibStereo},
        {Mod1Depth, vibrato, DoubleVibrato::VibDepth},
        {Mod1Depth, tremolo, VintageTremolo::Depth},
        {Mod2Rate, chorus, Chorus::Rate},
        {Mod2Rate, multiChorus, MultiChorus::Rate},
        {Mod2Rate, phaser, Phaser::Rate},
        {Mod2Rate, flanger, Flanger::Rate},
        {Mod2Mix, chorus, Chorus::Mix},
        {Mod2Mix, multiChorus, MultiChorus::Mix},
        {Mod2Mix, phaser, Phaser::Mix},
        {Mod2Mix, flanger, Flanger::Mix},
        {Mod2Stereo, multiChorus, MultiChorus::Width},
        {Mod2Fdbk, chorus, Chorus::Feedback},
        {Mod2Fdbk, phaser, Phaser::Feedback},
        {Mod2Depth, chorus, Chorus::Depth},
        {Mod2Depth, multiChorus, MultiChorus::Depth},
        {Mod2Depth, phaser, Phaser::Depth},
        {Mod2Depth, flanger, Flanger::Depth},
        {PitchMode, shifter, PitchShifter::Mode},
        {EQMode, profile, ProfiledEQ::EQProfile},
        {EQDepth, profile, ProfiledEQ::EQDepth},
    };
    for (const auto& target : targets)
        if (target.id == id) target.effect.setParameter(target.index, value);
}

void SynthMultiCore::apply(Id id, float value) {
    forward(id, value);
    const float upperHalf = 0.5f + 0.5f * value;
    switch (id) {
        case DriveOn:
            front[DriveStage].setOn(isOn(DriveOn));
            return;
        case Mod1On:
        case Mod1Mode:
            updateFirstModulation();
            return;
        case Mod2On:
        case Mod2Mode:
            updateSecondModulation();
            return;
        case Mod2Stereo:
            chorus.setParameter(Chorus::LfoPhase, upperHalf);
            phaser.setParameter(Phaser::Offset, upperHalf);
            flanger.setParameter(Flanger::LfoPhase, upperHalf);
            return;
        case Mod2Fdbk:
            flanger.setParameter(Flanger::Feedback, upperHalf);
            return;
        case PitchInterval: {
            constexpr float semitones[] = {12, -12, 3, -9, 4, -8, 7, -5};
            shifter.setParameter(PitchShifter::Shift, semitones[getStep(PitchInterval)] / 48.0f + 0.5f);
            return;
        }
        case PitchOn:
        case PitchDepth:
            pitchAmount.set(isOn(PitchOn) ? get(PitchDepth) : 0.0f);
            return;
        case EQMode:
            for (int32_t band = EQLowGain; band <= EQHighCut; ++band) showAgain({Id(band)});
            [[fallthrough]];
        case EQOn:
        case EQDepth:
            updateEqualiser();
            return;
        default:
            if (isManualBand(id)) {
                setBand(id);
            } else {
                applyToDelay(id, value);
            }
            return;
    }
}

void SynthMultiCore::applyToDelay(Id id, float value) {
    switch (id) {
        case DelOn:
        case DelOutMix: {
            const float mix = isOn(DelOn) ? get(DelOutMix) : 0.0f;
            delay.setLevels(firstGain(mix), secondGain(mix));
            output.setHasEchoes(isOn(DelOn) || isOn(RevOn));
            return;
        }
        case PitchPosition:
            delay.setPitched(isOn(PitchPosition));
            return;
        case TapMode:
            delay.clear();
            [[fallthrough]];
        case Sync:
            showAgain({Time, Time2});
            [[fallthrough]];
        case Time:
        case Time2:
        case TapWidth:
            hasNewTimes = true;
            return;
        case FdbkSetup:
            applyFeedbackSetup();
            [[fallthrough]];
        case Feedback:
            delay.setFeedback(1.5f * get(Feedback) * feedbackSetups[size_t(getStep(FdbkSetup))].gain);
            return;
        case EnvFdbkOn:
        case EnvFdbk:
            delay.setEnvelopeFeedback(isOn(EnvFdbkOn) ? bipolarSquare(get(EnvFdbk)) : 0.0f);
            return;
        case FdbkResetOn:
        case FdbkResetThresh:
            delay.setAutoClear(isOn(FdbkResetOn), 4.0f * get(FdbkResetThresh) * get(FdbkResetThresh) + 1.0f);
            return;
        case FdbkHP:
            delay.setLowCut(getPlain(id));
            return;
        case FdbkLP:
            delay.setHighCut(getPlain(id));
            return;
        case FdbkFilterReso:
            delay.setResonance(value);
            return;
        case FdbkResoFreq:
            delay.setResonancePlace(value);
            return;
        case FdbkLFO:
            delay.setSweepDepth(value);
            return;
        case FdbkLFORate:
            delay.setSweepRate(getPlain(id) * 0.001f);
            return;
        case FdbkDist:
            delay.setDrive(value);
            return;
        case FdbkComp:
            delay.setLimit(value);
            return;
        default:
            applyToOutput(id, value);
            return;
    }
}

void SynthMultiCore::applyToOutput(Id id, float value) {
    switch (id) {
        case RevOn:
        case RevOutMix:
            output.setReverbMix(isOn(RevOn) ? get(RevOutMix) : 0.0f);
            output.setHasEchoes(isOn(DelOn) || isOn(RevOn));
            return;
        case SpaceMode:
            output.setSpace(getStep(id));
            return;
        case SpaceTime:
            output.setReverbTime(value);
            return;
        case SpaceDamp:
            output.setDamping(value);
            return;
        case SpacePreDel:
            output.setPreDelay(getPlain(id));
            return;
        case EnvMixOn:
        case EnvMix:
            output.setEnvelopeMix(isOn(EnvMixOn) ? bipolarSquare(get(EnvMix)) : 0.0f);
            return;
        case WetEQOn:
            output.setEqualiser(isOn(id));
            return;
        case Low:
            output.setLowShelf(decibelsToGain(getPlain(id)));
            return;
        case High:
            output.setHighShelf(decibelsToGain(getPlain(id)));
            return;
        case HP:
            output.setLowCut(getPlain(id));
            return;
        case LP:
            output.setHighCut(getPlain(id));
            return;
        case Balance:
            output.setBalance(value);
            return;
        case Width:
            output.setWidth(value);
            return;
        case CompOn:
        case CompDepth:
        case CompMakeUp:
        case CompRouting:
            output.setCompressor(SynthMultiOutput::Routing(getStep(CompRouting)),
                                 isOn(CompOn) ? get(CompDepth) : 0.0f,
                                 isOn(CompOn) ? decibelsToGain(getPlain(CompMakeUp)) : 1.0f);
            return;
        case CompAttack:
            output.setAttack(value);
            return;
        case CompRelease:
            output.setRelease(value);
            return;
        case CombinedMix:
            output.setMix(value);
            return;
        case OutWidth:
        case OutGain:
            output.setOutput(get(OutGain) * get(OutGain), get(OutWidth));
            return;
        case OutLimit:
            output.setLimiter(value < 0.99f, getPlain(id));
            return;
        default:  // without effect
            return;
    }
}

void SynthMultiCore::updateFirstModulation() {
    enum { Flutter, Wow, Tremolo, AutoPan };
    const int32_t mode = getStep(Mod1Mode);
    front[VibratoStage].setOn(isOn(Mod1On) && mode <= Wow);
    front[TremoloStage].setOn(isOn(Mod1On) && mode >= Tremolo);
    vibrato.setParameter(DoubleVibrato::VibWowFluttBal, mode == Wow ? 1.0f : 0.0f);
    tremolo.setParameter(VintageTremolo::Mode, mode == AutoPan ? 1.0f : 0.0f);
    showAgain({Mod1Rate, Mod1Drift, Mod1Stereo});
}

void SynthMultiCore::updateSecondModulation() {
    for (int32_t mode = 0; mode < 4; ++mode)
        front[ChorusStage + mode].setOn(isOn(Mod2On) && getStep(Mod2Mode) == mode);
    showAgain({Mod2Fdbk});
}

void SynthMultiCore::updateEqualiser() {
    const bool isManual = getStep(EQMode) == 0;
    profileStage.setOn(isOn(EQOn) && !isManual);
    equaliserStage.setOn(isOn(EQOn) && isManual);
    for (int32_t id = EQLowGain; id <= EQHighCut; ++id) setBand(Id(id));
}

void SynthMultiCore::setBand(Id id) {
    const int32_t index = list.getIndex(id);
    if (index < 0) return;
    const bool isGain = id == EQLowGain || id == EQMidGain || id == EQHiMidGain || id == EQHighGain;
    const float value = isGain ? 0.5f + (get(id) - 0.5f) * get(EQDepth) : get(id);
    equaliser->setParameter(index - list.getIndex(EQLowGain), value);
}

void SynthMultiCore::applyFeedbackSetup() {
    const FeedbackSetup& setup = feedbackSetups[size_t(getStep(FdbkSetup))];
    for (int32_t i = 0; i < 8; ++i) setParameter(list.getIndex(FdbkHP) + i, setup.shape[i]);
}

void SynthMultiCore::updateTimes() {
    hasNewTimes = false;
    const auto mode = SynthMultiDelay::TapMode(getStep(TapMode));
    const float reserve = mode == SynthMultiDelay::Single ? 0.05f : 0.0f;  // seconds, for the spread
    const double longest = (SynthMultiDelay::longestSeconds - reserve) * sampleRate / samplesPerBeat();
    if (noteValueType.setLongest(longest) && isOn(Sync)) showAgain({Time, Time2});
    delay.setTapMode(mode, get(TapWidth));
    if (mode == SynthMultiDelay::Single) {
        const float round = delayOf(Time);
        const float spread = get(Time2) * 0.025f * float(samplesPerBeat());
        delay.setTimes(round, round - spread, round + spread);
    } else {
        const float left = delayOf(Time), right = mode == SynthMultiDelay::Dual ? delayOf(Time2) : left;
        delay.setTimes(left, left, right);
    }
}

float SynthMultiCore::delayOf(Id id) const {
    if (!isOn(Sync)) return getPlain(id) * 0.001f * sampleRate;
    return float(double(noteValueType.getBeats(get(id))) * samplesPerBeat());
}

double SynthMultiCore::samplesPerBeat() const {
    return context->samplesPerBeat > 0.0 ? context->samplesPerBeat : 0.5 * sampleRate;
}

}  // namespace Zel::H3M
