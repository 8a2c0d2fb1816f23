// What the parameters of a patch do, and how controls move them.
#include <algorithm>
#include <cmath>

#include "engine/modulation/ModulationAmounts.h"
#include "engine/parameters/kxParameterType.h"
#include "engine/patch/H3StreamManager.h"
#include "engine/patch/PatchPlayer.h"

namespace Zel::H3M {

using namespace PatchParameter;

namespace {

float shapeDepth(int32_t destination, float value) {
    if (destination == ModDestination::pitch) return shapePitchAmount(value);
    if (destination == ModDestination::cutoff) return shapeCutoffAmount(value);
    return shapeBipolarAmount(value);
}

}  // namespace

int32_t PatchPlayer::stepOf(int32_t index) const {
    return table[index].type->toStep(kxDSP::getParameter(index));
}

void PatchPlayer::setParameter(int32_t index, float value) {
    AudioCall call(*this);
    setOwnParameter(index, value);
}

float PatchPlayer::getParameter(int32_t index) const {
    const H3PartSlot::Value* value = index < PatchParameter::publicCount ? own->find(index) : nullptr;
    return value ? value->base.load(std::memory_order_relaxed) : kxDSP::getParameter(index);
}

void PatchPlayer::setOwnParameter(int32_t index, float value) {
    if (index < 0 || index >= count) return;
    value = limitValue(value);
    if (index == BendRangeUp || index == BendRangeDown)
        bendRangeChosen.store(true, std::memory_order_relaxed);
    if (index == KeyLow) value = std::min(value, own->getBase(KeyHigh));
    if (index == KeyHigh) value = std::max(value, own->getBase(KeyLow));
    if (own->takesOffsets(index)) {
        own->find(index)->base.store(value, std::memory_order_relaxed);
        value = limitValue(withOffsets(*own, index, value));
    }
    kxDSP::setParameter(index, value);
    applyParameter(index, value);
}

void PatchPlayer::applyParameter(int32_t index, float value) {
    if (index >= Mod1On && index <= Mod1Depth) return applyLfoParameter(0, index - Mod1On, value);
    if (index >= Mod2On && index <= Mod2Depth) return applyLfoParameter(1, index - Mod2On, value);
    if (index >= Send1On && index <= Send4Level) return updateSend((index - Send1On) / 3);
    if (index >= Edit1 && index <= Edit6) return turnKnob(index - Edit1, value);

    const int32_t step = table[index].type ? table[index].type->toStep(value) : 0;
    if (index >= MuteGroup1Poly && index <= MuteGroup8Poly)
        return voices.setMuteGroupPolyphony(index - MuteGroup1Poly + 1, step);

    switch (index) {
        case Solo:
            if (owner) owner->setProperty(Property::updateSolo, nullptr, 0);
            [[fallthrough]];
        case Mute:
        case SoloActive:
            return updateMute();
        case LevelTrim:
        case Level:
            return updateLevel();
        case Pan:
            return output.setPan(value);
        case OutputBus:
            return output.setOutputBus(step);
        case MidiChannel:
            notesEndDue |= step != midiChannel && step != 0;
            midiChannel = step;
            return;
        case MidiBus:
            notesEndDue |= step != midiBus;
            midiBus = step;
            return;
        case Octave:
        case Transpose:
        case MasterTranspose:
            transpose = 12 * stepOf(Octave) + stepOf(Transpose) + stepOf(MasterTranspose);
            return;
        case LiveTranspose:
        case FineTune:
        case MasterFineTune:
            return updateTuning();
        case BendRangeUp:
        case BendRangeDown:
            bendRange[index - BendRangeUp] = step;
            bendDue |= bend != 0.0f;
            return;
        case KeyLow:
            return keyZone.setLow(step);
        case KeyLowFade:
            return keyZone.setLowFade(step);
        case KeyHigh:
            return keyZone.setHigh(step);
        case KeyHighFade:
            return keyZone.setHighFade(step);
        case VelLow:
            return velocityZone.setLow(step);
        case VelLowFade:
            return velocityZone.setLowFade(step);
        case VelHigh:
            return velocityZone.setHigh(step);
        case VelHighFade:
            return velocityZone.setHighFade(step);
        case MonoMode:
            settings.monoMode = step;
            break;
        case GlideMode:
            settings.glideMode = step;
            break;
        case GlideTime:
            settings.glideFactor = std::exp((value - 0.5f) * 6.1f) * (value > 0.04f ? 1.0f : 25.0f * value);
            break;
        case MaxPoly:
            return voices.setMaxPolyphony(step);
        case Priority:
            return voices.setPriority(step);
        case MasterVolume:
            return output.setMasterGain(4.0f * value * value);
        case SoloSafe:
        case AuxEffectPatch:
            return updateAuxRole();
        case AuxMasterSend:
            auxSend.target = 2.0f * value * value;
            return;
        case Disabled:
            if (step != 0)
                for (const H3PartTreeEntry& entry : playing())
                    if (entry.part->isHere())
                        entry.part->dsp->setProperty(Property::patchDisabled, nullptr, 0);
            return;
        default:
            return;
    }
    ++settings.changes;
}

void PatchPlayer::updateMute() {
    const bool silencedBySolo = kxDSP::getParameter(Solo) < 0.5f && kxDSP::getParameter(SoloActive) >= 0.5f;
    muted = kxDSP::getParameter(Mute) >= 0.5f || (silencedBySolo && !soloSafe);
    updateLevel();
}

void PatchPlayer::updateLevel() {
    const float trim = kxDSP::getParameter(LevelTrim);
    // A muted master effect lets the mix pass at its usual level.
    const float level = !muted ? kxDSP::getParameter(Level) : auxRole == Master ? 0.7072f : 0.0f;
    output.setLevel(8.0f * trim * trim * level * level);
}

void PatchPlayer::updateSend(int32_t send) {
    const int32_t on = Send1On + 3 * send, pre = on + 1, level = on + 2;
    output.setSend(send, kxDSP::getParameter(on) >= 0.5f, kxDSP::getParameter(pre) >= 0.5f,
                   kxDSP::getParameter(level));
}

void PatchPlayer::updateTuning() {
    const float tuning = kxDSP::getParameter(FineTune) + kxDSP::getParameter(MasterFineTune);
    const float newPitch = 2.0f * tuning - 2.0f + float(stepOf(LiveTranspose) - 12);
    bendDue |= newPitch != finePitch;  // bends carry it to the instruments
    finePitch = newPitch;
}

// The Master role makes all other patches play into this one instead of the
// main output, from its next block on.
void PatchPlayer::updateAuxRole() {
    const int32_t role = stepOf(AuxEffectPatch);
    soloSafe = stepOf(SoloSafe) != 0 || role != 0;
    if (role != auxRole) {
        auxRole = role;
        output.lockOutput(role == Master);
        if (role != Master) claimMasterAux(false);
    }
    updateMute();
}

void PatchPlayer::claimMasterAux(bool claim) {
    if (!streamManager || (!claim && !holdsMasterAux)) return;
    holdsMasterAux = claim;
    streamManager->setMasterAux(claim);
}

void PatchPlayer::turnKnob(int32_t knob, float value) {
    if (value == settings.knobs[knob]) return;
    settings.knobs[knob] = value;
    ++settings.changes;
    if (runsKnobs) applySource({H3AssignSource::Edit, knob}, value);
}

// parameter: as in ModulatorParams, then Source, Dest and Depth.
void PatchPlayer::applyLfoParameter(int32_t lfo, int32_t parameter, float value) {
    constexpr int32_t source = Mod1Source - Mod1On, destination = Mod1Dest - Mod1On,
                      depth = Mod1Depth - Mod1On;
    // The two modulation sources that the source mix blends.
    constexpr int32_t sources[2][2] = {{ModSource::modWheel, ModSource::lfo1},
                                       {ModSource::aftertouch, ModSource::lfo2}};
    const int32_t first = lfo == 0 ? Mod1On : Mod2On;
    const auto announceAgain = [this](int32_t index) {
        kxDSP::setParameter(index, kxDSP::getParameter(index));
    };

    H3PatchSettings::LfoRouting& routing = settings.lfos[lfo];
    ++settings.changes;
    if (parameter == source) {
        const bool upper = value >= 0.5f;
        routing.source = sources[lfo][upper ? 0 : 1];
        routing.via = sources[lfo][upper ? 1 : 0];
        routing.viaAmount = upper ? 1.5f - value : value + 0.5f;
    } else if (parameter == destination || parameter == depth) {
        const int32_t step = stepOf(first + destination);
        routing.destination = step == 0 ? ModDestination::none : ModDestination::pitch + step - 1;
        routing.depth = shapeDepth(routing.destination, kxDSP::getParameter(first + depth));
        announceAgain(first + depth);
    } else {
        modulators[lfo].setParameter(parameter, value);
        if (parameter == ModulatorParams::Sync) announceAgain(first + ModulatorParams::Rate);
    }
}

void PatchPlayer::set(H3PartSlot& slot, int32_t index, float value) {
    if (&slot == own.get()) return setOwnParameter(index, value);
    value = limitValue(value);
    if (H3PartSlot::Value* known = slot.find(index)) known->base.store(value, std::memory_order_relaxed);
    slot.apply(index, withOffsets(slot, index, value));
}

void PatchPlayer::setPartParameter(H3PartSlot& slot, int32_t index, float value) {
    AudioCall call(*this);
    set(slot, index, value);
}

void PatchPlayer::setPartParameterByIndex(int32_t part, int32_t index, float value) {
    AudioCall call(*this);
    if (part >= 0 && size_t(part) < playing().size()) set(*playing()[size_t(part)].part, index, value);
}

void PatchPlayer::setChildParameter(kxDSP* child, int32_t index, float value) {
    AudioCall call(*this);
    for (const H3PartTreeEntry& entry : playing())
        if (entry.part->dsp.get() == child) return set(*entry.part, index, value);
    child->setParameter(index, value);
}

void PatchPlayer::setBendRange(BendDirection direction, int32_t semitones) {
    if (keepsBendRange) return;
    const int32_t index = direction == BendDirection::Up ? BendRangeUp : BendRangeDown;
    setParameter(index, table[index].type->fromStep(semitones));
}

void PatchPlayer::applySource(H3AssignControl source, float value) {
    AudioCall call(*this);
    // Knobs may be assigned to each other in a cycle.
    const uint32_t bit = source.kind == H3AssignSource::Edit ? 1u << source.number : 0;
    if (runningKnobs & bit) return;
    runningKnobs |= bit;
    for (const std::shared_ptr<H3Assignment>& assignment :
         assignmentsOf(*editions.get().assignments, source)) {
        const float result = assignment->evaluate(value);
        if (assignment->mode == H3AssignMode::Relative)
            applyOffset(*assignment);
        else if (result != H3Assignment::noChange)
            set(*assignment->target, assignment->destination, result);
    }
    runningKnobs &= ~bit;
    if (owner) owner->setChildParameter(this, -1, 0.0f);
}

// Sets the destination again, so that the present offset counts.
void PatchPlayer::applyOffset(const H3Assignment& assignment) {
    H3PartSlot& target = *assignment.target;
    if (assignment.mode == H3AssignMode::Relative && target.takesOffsets(assignment.destination))
        set(target, assignment.destination, target.getBase(assignment.destination));
}

float PatchPlayer::withOffsets(const H3PartSlot& slot, int32_t index, float base) const {
    if (!slot.takesOffsets(index)) return base;
    for (const std::shared_ptr<H3Assignment>& assignment : *editions.get().assignments)
        if (assignment->moves(slot, index)) base += assignment->relativeOffset();
    return base;
}

}  // namespace Zel::H3M
