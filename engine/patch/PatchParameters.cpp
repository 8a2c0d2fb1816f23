// What the parameters of a patch do.
#include <algorithm>
#include <cmath>

#include "engine/modulation/ModulationAmounts.h"
#include "engine/parameters/ContinuousTypes.h"
#include "engine/patch/H3Patch.h"
#include "engine/patch/H3StreamManager.h"

namespace Zel::H3M {

using namespace PatchParameter;

namespace {

kxParameterInfo withType(int32_t index, const kxParameterType* type) {
    kxParameterInfo info = table[index];
    info.type = type;
    return info;
}

// Records that stand in for those of the table.
const kxParameterTypeFloat bipolar{-100.0f, 100.0f, "%+.0f", "%"};
const kxParameterTypeBiSquared semitones{-12.0f, 12.0f, "%+.2f", "semi"};
const kxParameterInfo bipolarKnobs[] = {withType(Edit1, &bipolar), withType(Edit2, &bipolar),
                                        withType(Edit3, &bipolar), withType(Edit4, &bipolar),
                                        withType(Edit5, &bipolar), withType(Edit6, &bipolar)};
const kxParameterInfo syncedRates[] = {withType(Mod1Rate, ModulatorParams::getRateType(true)),
                                       withType(Mod2Rate, ModulatorParams::getRateType(true))};
const kxParameterInfo pitchDepths[] = {withType(Mod1Depth, &semitones), withType(Mod2Depth, &semitones)};

float shapeDepth(int32_t destination, float value) {
    if (destination == ModDestination::pitch) return shapePitchAmount(value);
    if (destination == ModDestination::cutoff) return shapeCutoffAmount(value);
    return shapeBipolarAmount(value);
}

int32_t stepOf(const kxDSP& dsp, int32_t index) {
    return table[index].type->toStep(dsp.kxDSP::getParameter(index));
}

}  // namespace

void H3Patch::setParameter(int32_t index, float value) {
    AudioCall call(*this);
    setOwnParameter(index, value);
}

float H3Patch::getParameter(int32_t index) const {
    const H3PartSlot::Value* value = index < PatchParameter::publicCount ? own->find(index) : nullptr;
    return value ? value->base.load(std::memory_order_relaxed) : kxDSP::getParameter(index);
}

float H3Patch::getLatestParameter(int32_t index) const {
    return getSavedValue(*own, index);
}

void H3Patch::setOwnParameter(int32_t index, float value) {
    if (index < 0 || index >= count) return;
    value = limitValue(value);
    if (index == BendRangeUp || index == BendRangeDown)
        isBendRangeChosen.store(true, std::memory_order_relaxed);
    if (index == KeyLow) value = std::min(value, own->getBase(KeyHigh));
    if (index == KeyHigh) value = std::max(value, own->getBase(KeyLow));
    if (own->takesOffsets(index)) {
        own->find(index)->base.store(value, std::memory_order_relaxed);
        value = limitValue(withOffsets(*own, index, value));
    }
    kxDSP::setParameter(index, value);
    applyParameter(index, value);
}

void H3Patch::applyParameter(int32_t index, float value) {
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
            transpose =
                12 * stepOf(*this, Octave) + stepOf(*this, Transpose) + stepOf(*this, MasterTranspose);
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

void H3Patch::updateMute() {
    const bool silencedBySolo = kxDSP::getParameter(Solo) < 0.5f && kxDSP::getParameter(SoloActive) >= 0.5f;
    muted = kxDSP::getParameter(Mute) >= 0.5f || (silencedBySolo && !soloSafe);
    updateLevel();
}

void H3Patch::updateLevel() {
    const float trim = kxDSP::getParameter(LevelTrim);
    // A muted master effect lets the mix pass at its usual level.
    const float level = !muted ? kxDSP::getParameter(Level) : auxRole == Master ? 0.7072f : 0.0f;
    output.setLevel(8.0f * trim * trim * level * level);
}

void H3Patch::updateSend(int32_t send) {
    const int32_t on = Send1On + 3 * send, pre = on + 1, level = on + 2;
    output.setSend(send, kxDSP::getParameter(on) >= 0.5f, kxDSP::getParameter(pre) >= 0.5f,
                   kxDSP::getParameter(level));
}

void H3Patch::updateTuning() {
    const float tuning = kxDSP::getParameter(FineTune) + kxDSP::getParameter(MasterFineTune);
    const float newPitch = 2.0f * tuning - 2.0f + float(stepOf(*this, LiveTranspose) - 12);
    bendDue |= newPitch != finePitch;  // bends carry it to the instruments
    finePitch = newPitch;
}

// The Master role makes all other patches play into this one instead of the
// main output, from its next block on.
void H3Patch::updateAuxRole() {
    const int32_t role = stepOf(*this, AuxEffectPatch);
    soloSafe = stepOf(*this, SoloSafe) != 0 || role != 0;
    if (role != auxRole) {
        auxRole = role;
        output.lockOutput(role == Master);
        if (role != Master) claimMasterAux(false);
    }
    updateMute();
}

void H3Patch::claimMasterAux(bool claim) {
    if (!streamManager || (!claim && !holdsMasterAux)) return;
    holdsMasterAux = claim;
    streamManager->setMasterAux(claim);
}

void H3Patch::turnKnob(int32_t knob, float value) {
    if (value == settings.knobs[knob]) return;
    settings.knobs[knob] = value;
    ++settings.changes;
    if (runsKnobs) applySource({H3AssignSource::Edit, knob}, value);
}

// parameter: as in ModulatorParams, then Source, Dest and Depth.
void H3Patch::applyLfoParameter(int32_t lfo, int32_t parameter, float value) {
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
        const int32_t step = stepOf(*this, first + destination);
        routing.destination = step == 0 ? ModDestination::none : ModDestination::pitch + step - 1;
        routing.depth = shapeDepth(routing.destination, kxDSP::getParameter(first + depth));
        announceAgain(first + depth);
    } else {
        modulators[lfo].setParameter(parameter, value);
        if (parameter == ModulatorParams::Sync) announceAgain(first + ModulatorParams::Rate);
    }
}

const kxParameterInfo* H3Patch::getParameterInfo(int32_t index) const {
    if (index < 0 || index >= count) return nullptr;
    if (index >= Edit1 && index <= Edit6) {
        enum { Value, Percent, Bipolar };
        const int32_t knob = index - Edit1;
        const int32_t display = stepOf(*this, Edit1Display + knob);
        if (display == Bipolar) return &bipolarKnobs[knob];
        if (display == Value && showsTarget(knob)) return &knobInfos[knob];
    }
    const bool second = index >= Mod2On;
    if (index == Mod1Rate || index == Mod2Rate) {
        if (kxDSP::getParameter(second ? Mod2Sync : Mod1Sync) >= 0.5f) return &syncedRates[second];
    } else if (index == Mod1Depth || index == Mod2Depth) {
        if (stepOf(*this, second ? Mod2Dest : Mod1Dest) + 1 == ModDestination::pitch)
            return &pitchDepths[second];
    }
    return &table[index];
}

// Whether a knob is to show the value of its target, which another knob can't give.
bool H3Patch::showsTarget(int32_t knob) const {
    const H3Assignment* assignment = getKnobTarget(knob);
    if (!assignment) return false;
    const int32_t destination = assignment->destination;
    if (assignment->target == own.get()) return destination < Edit1 || destination > Edit6;
    return isPartSwitch(destination) ||
           assignment->target->dsp->getParameterGroup(destination) != code("offs");
}

void H3Patch::set(H3PartSlot& slot, int32_t index, float value) {
    if (&slot == own.get()) return setOwnParameter(index, value);
    value = limitValue(value);
    if (H3PartSlot::Value* known = slot.find(index)) known->base.store(value, std::memory_order_relaxed);
    slot.apply(index, withOffsets(slot, index, value));
}

void H3Patch::setPartParameter(H3PartSlot& slot, int32_t index, float value) {
    AudioCall call(*this);
    set(slot, index, value);
}

void H3Patch::setPartParameterByIndex(int32_t part, int32_t index, float value) {
    AudioCall call(*this);
    if (part >= 0 && size_t(part) < playing().size()) set(*playing()[size_t(part)].part, index, value);
}

void H3Patch::setChildParameter(kxDSP* child, int32_t index, float value) {
    AudioCall call(*this);
    for (const H3PartTreeEntry& entry : playing())
        if (entry.part->dsp.get() == child) return set(*entry.part, index, value);
    child->setParameter(index, value);
}

void H3Patch::setBendRange(BendDirection direction, int32_t semitones) {
    if (keepsBendRange) return;
    const int32_t index = direction == BendDirection::Up ? BendRangeUp : BendRangeDown;
    setParameter(index, table[index].type->fromStep(semitones));
}

void H3Patch::postParameter(int32_t index, float value) {
    publish({editions.latest().parts, editions.latest().assignments, {{own, index, value}}});
}

void H3Patch::postPartParameter(int32_t part, int32_t index, float value) {
    if (part < 0 || part >= getPartCount()) return;
    publish({editions.latest().parts, editions.latest().assignments, {{getSlot(part), index, value}}});
}

float H3Patch::getPartParameter(int32_t part, int32_t index) const {
    const std::shared_ptr<H3PartSlot> slot = part < 0 ? nullptr : getSlot(part);
    if (!slot) return 0.0f;
    if (isPartSwitch(index)) return slot->getBase(index);
    return slot->dsp->getParameter(index);
}

const kxParameterInfo* H3Patch::getPartParameterInfo(int32_t part, int32_t index) const {
    if (part < 0 || part >= getPartCount()) return nullptr;
    if (index == PartSwitch::mute) return &partMute;
    if (index == PartSwitch::solo) return &partSolo;
    return getPartDsp(part)->getParameterInfo(index);
}

}  // namespace Zel::H3M
