// What the parameters of a patch do.
#include <algorithm>
#include <cmath>

#include "engine/instance/H3StreamManager.h"
#include "engine/patch/AudioCall.h"
#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

using namespace PatchParameter;

namespace {

const kxParameterTypeFloat bipolar{-100.0f, 100.0f, "%+.0f", "%"};
const kxParameterTypeBiSquared semitones{-12.0f, 12.0f, "%+.2f", "semi"};

constexpr int32_t pitch = 2;  // destinations of LFOs
constexpr int32_t cutoff = 3;

float shapeDepth(int32_t destination, float value) {
    const float amount = 2.0f * value - 1.0f;
    if (destination == pitch) return std::abs(value - 0.5f) * (value - 0.5f) * 2.7725887f;
    if (destination == cutoff) return (std::copysign(amount * amount * amount * amount, amount) + amount) * 3.80045f;
    return amount;
}

int32_t stepOf(const kxDSP& dsp, int32_t index) { return table[index].type->toStep(dsp.kxDSP::getParameter(index)); }

}  // namespace

void H3Patch::setParameter(int32_t index, float value) {
    if (MessageWork::isOn(*this)) return postParameter(index, value);
    AudioCall call(*this);
    setOwnParameter(index, value);
}

float H3Patch::getParameter(int32_t index) const {
    const H3PartSlot::Value* value = index < publicCount ? own->find(index) : nullptr;
    return value ? value->base.load(std::memory_order_relaxed) : kxDSP::getParameter(index);
}

void H3Patch::setOwnParameter(int32_t index, float value) {
    if (index < 0 || index >= count) return;
    if (index == KeyLow) value = std::min(value, own->getBase(KeyHigh));
    if (index == KeyHigh) value = std::max(value, own->getBase(KeyLow));
    if (own->takesOffsets(index)) {
        own->find(index)->base.store(value, std::memory_order_relaxed);
        value = withOffsets(*own, index, value);
    }
    kxDSP::setParameter(index, value);
    applyParameter(index, value);
}

void H3Patch::applyParameter(int32_t index, float value) {
    if (index >= Mod1On && index <= Mod1Depth) return applyLfoParameter(0, index - Mod1On, value);
    if (index >= Mod2On && index <= Mod2Depth) return applyLfoParameter(1, index - Mod2On, value);
    if (index >= Pan && index <= Send4Level) return output.setParameter(index - Pan + H3SendAndOutput::Pan, value);
    if (index >= Edit1 && index <= Edit6) return turnKnob(index - Edit1, value);

    const int32_t step = table[index].type ? table[index].type->toStep(value) : 0;
    if (index >= MuteGroup1Poly && index <= MuteGroup8Poly)
        return voices.setMuteGroupPolyphony(index - MuteGroup1Poly + 1, step);

    switch (index) {
        case Solo:
            if (owner) owner->setProperty(Property::updateSolo, nullptr, 0);
            [[fallthrough]];
        case Mute:
        case SoloActive: return updateMute();
        case LevelTrim:
        case Level: return updateLevel();
        case PartSends: settings.partSendsGain = muted ? 0.0f : value; break;
        case PartOutputs: settings.partOutputsGain = muted ? 0.0f : value; break;
        case MidiChannel: midiChannel = step; return;
        case MidiBus: midiBus = step; return;
        case Octave:
        case Transpose:
        case MasterTranspose:
            transpose = 12 * stepOf(*this, Octave) + stepOf(*this, Transpose) + stepOf(*this, MasterTranspose);
            return;
        case LiveTranspose:
        case FineTune:
        case MasterFineTune: return updateTuning();
        case BendRangeUp:
        case BendRangeDown:
            bendRange[index - BendRangeUp] = step;
            bendDue |= bend != 0.0f;
            return;
        case KeyLow: return keyZone.setLow(step);
        case KeyLowFade: return keyZone.setLowFade(step);
        case KeyHigh: return keyZone.setHigh(step);
        case KeyHighFade: return keyZone.setHighFade(step);
        case VelLow: return velocityZone.setLow(step);
        case VelLowFade: return velocityZone.setLowFade(step);
        case VelHigh: return velocityZone.setHigh(step);
        case VelHighFade: return velocityZone.setHighFade(step);
        case MonoMode: settings.monoMode = step; break;
        case GlideMode: settings.glideMode = step; break;
        case GlideTime:
            settings.glideFactor = std::exp((value - 0.5f) * 6.1f) * (value > 0.04f ? 1.0f : 25.0f * value);
            break;
        case MaxPoly: return voices.setMaxPolyphony(step);
        case Priority: return voices.setPriority(step);
        case MasterVolume:
            settings.masterGain = 4.0f * value * value;
            output.setParameter(H3SendAndOutput::MasterGain, settings.masterGain);
            break;
        case SoloSafe:
        case AuxEffectPatch: return updateAuxRole();
        case AuxMasterSend: auxSend.target = 2.0f * value * value; return;
        case Disabled:
            if (step != 0)
                for (const H3PartTreeEntry& entry : playing())
                    entry.part->dsp->setProperty(Property::patchDisabled, nullptr, 0);
            return;
        default: return;
    }
    ++settings.changes;
}

void H3Patch::updateMute() {
    const bool silencedBySolo = kxDSP::getParameter(Solo) < 0.5f && kxDSP::getParameter(SoloActive) >= 0.5f;
    muted = kxDSP::getParameter(Mute) >= 0.5f || (silencedBySolo && !soloSafe);
    setOwnParameter(PartSends, own->getBase(PartSends));
    setOwnParameter(PartOutputs, own->getBase(PartOutputs));
    updateLevel();
}

void H3Patch::updateLevel() {
    const float trim = kxDSP::getParameter(LevelTrim);
    // A muted master effect lets the mix pass at its usual level.
    const float level = !muted ? kxDSP::getParameter(Level) : auxRole == AuxRole::master ? 0.7072f : 0.0f;
    settings.levelGain = 8.0f * trim * trim * level * level;
    output.setParameter(H3SendAndOutput::Level, settings.levelGain);
    ++settings.changes;
}

void H3Patch::updateTuning() {
    const float tuning = kxDSP::getParameter(FineTune) + kxDSP::getParameter(MasterFineTune);
    const float newPitch = 2.0f * tuning - 2.0f + float(stepOf(*this, LiveTranspose) - 12);
    bendDue |= newPitch != finePitch;  // bends carry it to the instruments
    finePitch = newPitch;
}

// The Master role makes all other patches play into this one instead of the main output.
void H3Patch::updateAuxRole() {
    const int32_t role = stepOf(*this, AuxEffectPatch);
    soloSafe = stepOf(*this, SoloSafe) != 0 || role != 0;
    if (role != auxRole) {
        auxRole = role;
        output.lockOutput(role == AuxRole::master);
        claimMasterAux(role == AuxRole::master);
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
    ++settings.knobChanges;
    ++settings.changes;
    if (runsKnobs) applySource({H3AssignSource::Edit, knob}, value);
}

// parameter: as in ModulatorParams, then Source, Dest and Depth.
void H3Patch::applyLfoParameter(int32_t lfo, int32_t parameter, float value) {
    constexpr int32_t source = Mod1Source - Mod1On, destination = Mod1Dest - Mod1On, depth = Mod1Depth - Mod1On;
    // Codes of the two modulation sources that the source mix goes between.
    constexpr int32_t sources[2][2] = {{10, 1}, {8, 2}};
    const int32_t first = lfo == 0 ? Mod1On : Mod2On;
    const auto announceAgain = [&](int32_t index) { kxDSP::setParameter(index, kxDSP::getParameter(index)); };

    H3PatchSettings::LfoRouting& routing = settings.lfos[lfo];
    ++settings.changes;
    if (parameter == source) {
        const bool upper = value >= 0.5f;
        routing.source = sources[lfo][upper ? 0 : 1];
        routing.via = sources[lfo][upper ? 1 : 0];
        routing.viaAmount = upper ? 1.5f - value : value + 0.5f;
    } else if (parameter == destination || parameter == depth) {
        const int32_t step = stepOf(*this, first + destination);
        routing.destination = step == 0 ? 0 : step + 1;
        routing.depth = shapeDepth(routing.destination, kxDSP::getParameter(first + depth));
        announceAgain(first + depth);
    } else {
        modulators[lfo].setParameter(parameter, value);
        if (parameter == ModulatorParams::Sync) announceAgain(first + ModulatorParams::Rate);
    }
}

const kxParameterInfo* H3Patch::getParameterInfo(int32_t index) const {
    const auto withType = [index](const kxParameterType& type) {};
    return &table[index];
}

}  // namespace Zel::H3M
