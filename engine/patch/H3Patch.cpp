/*
 * Carries edits from the message thread to the audio side, and tells what the parameters mean at
 * present. Posted values and changed lists go through publish, which hands over a whole edition
 * and takes along values that haven't been picked up yet. idle resets the objects that the audio
 * side has given up. Parameter records come from the fixed table, unless a knob's display, a
 * synced rate or an LFO's destination calls for another one.
 */
#include "engine/patch/H3Patch.h"

#include <algorithm>

#include "engine/content/content.h"
#include "engine/core/Log.h"
#include "engine/instance/H3Instance.h"
#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

using namespace PatchParameter;

namespace {

// Copies the record, so the table itself stays as it is for the other cases.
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

}  // namespace

H3Patch::H3Patch(kxDSP_Parent* owner, H3ProcessContext* context, content* contentManager,
                 H3VoiceManager* voicePool, H3StreamManager* streamManager)
    : PatchPlayer(owner, context, voicePool, streamManager), contentManager(contentManager) {
    h3DebugPrint(LogLevel::lifetimes, "patch %p", static_cast<void*>(this));
    for (int32_t knob = 0; knob < 6; ++knob) {
        // These records point to display types inside this object, so each patch needs its own
        // set, and they are valid only as long as the patch.
        knobInfos[knob] = table[Edit1 + knob];
        knobInfos[knob].type = &knobDisplays[knob];
    }
}

H3Patch::~H3Patch() {
    h3DebugPrint(LogLevel::lifetimes, "~patch %p", static_cast<void*>(this));
}

H3Instance* H3Patch::getInstance() const {
    // Gives null for a missing owner as well as for one of another type.
    return dynamic_cast<H3Instance*>(owner);
}

void H3Patch::idle() {
    editions.collect();
    // Holding the tree keeps its parts alive through the loop, even if something called from it
    // publishes another one.
    const std::shared_ptr<const H3PartTree> parts = editions.latest().parts;
    for (const H3PartTreeEntry& entry : *parts) {
        H3PartSlot& slot = *entry.part;
        if (slot.awaitsReset.load(std::memory_order_acquire)) {
            // While the object is reset, values that it sets must stay with it instead of reaching
            // the patch as edits. Listening has to be on again before the flag is cleared, because
            // the audio side may take the object back right after that.
            slot.isPatchListening = false;
            slot.dsp->prepare(nullptr);
            slot.isPatchListening = true;
            // release: pairs with the acquire in takeBackParts
            slot.awaitsReset.store(false, std::memory_order_release);
        }
        slot.dsp->idle();
    }
    if (contentManager) contentManager->idle();
    kxDSP::idle();
}

// Lists are compared by pointer, so an edit has to bring a new list and must not alter the
// published one. Posted values alone don't count as a change of state.
void H3Patch::publish(PatchEdition next) {
    const PatchEdition& latest = editions.latest();
    const bool partsChange = next.parts != latest.parts;
    stateChanged |= partsChange || next.assignments != latest.assignments;
    // An edition that the audio side hasn't seen is replaced, so its posted values move to the new
    // one. They go first to keep the order: if 0.2 was waiting and 0.7 is posted now, the
    // parameter ends at 0.7.
    if (const auto unseen = editions.takeBack()) {
        unseen->posted.insert(unseen->posted.end(), next.posted.begin(), next.posted.end());
        next.posted = std::move(unseen->posted);
        // Values for parts that have left the tree are dropped. The patch's own slot is never in
        // the tree, so it needs the exception.
        const auto isGone = [&](const PostedValue& posted) {
            return posted.slot != own &&
                   std::ranges::find(*next.parts, posted.slot, &H3PartTreeEntry::part) == next.parts->end();
        };
        if (partsChange) std::erase_if(next.posted, isGone);
    }
    editions.publish(std::make_unique<PatchEdition>(std::move(next)));
}

// Parameters

void H3Patch::postParameter(int32_t index, float value) {
    // Both lists are passed on as the same pointers, which publish recognizes as unchanged.
    publish({editions.latest().parts, editions.latest().assignments, {{own, index, value}}});
}

void H3Patch::postPartParameter(int32_t part, int32_t index, float value) {
    // This also refuses -1, so the patch's own parameters can be posted only through
    // postParameter.
    if (part < 0 || part >= getPartCount()) return;
    publish({editions.latest().parts, editions.latest().assignments, {{getSlot(part), index, value}}});
}

float H3Patch::getPartParameter(int32_t part, int32_t index) const {
    const std::shared_ptr<H3PartSlot> slot = part < 0 ? nullptr : getSlot(part);
    if (!slot) return 0.0f;
    // A switch is read from the slot, without offsets. A parameter is read from the object itself,
    // so it includes the offsets that were applied to it.
    if (isPartSwitch(index)) return slot->getBase(index);
    return slot->dsp->getParameter(index);
}

const kxParameterInfo* H3Patch::getPartParameterInfo(int32_t part, int32_t index) const {
    if (part < 0 || part >= getPartCount()) return nullptr;
    if (index == PartSwitch::mute) return &partMute;
    if (index == PartSwitch::solo) return &partSolo;
    return getPartDsp(part)->getParameterInfo(index);
}

float H3Patch::getLatestParameter(int32_t index) const {
    return getSavedValue(*own, index);
}

// The record depends on other parameters, so callers should ask again after a change of display,
// sync, destination or knob link instead of keeping the pointer.
const kxParameterInfo* H3Patch::getParameterInfo(int32_t index) const {
    if (index < 0 || index >= count) return nullptr;
    if (index >= Edit1 && index <= Edit6) {
        enum { Value, Percent, Bipolar };
        const int32_t knob = index - Edit1;
        // Steps 0, 1 and 2 follow the order of the enum. Percent has no case of its own and ends
        // at the table's record, as does Value for a knob that has no suitable target.
        const int32_t display = stepOf(Edit1Display + knob);
        if (display == Bipolar) return &bipolarKnobs[knob];
        if (display == Value && showsTarget(knob)) return &knobInfos[knob];
    }
    // Relies on the second LFO's parameters being numbered from Mod2On upwards. As an index it
    // selects the first or second record.
    const bool second = index >= Mod2On;
    if (index == Mod1Rate || index == Mod2Rate) {
        if (kxDSP::getParameter(second ? Mod2Sync : Mod1Sync) >= 0.5f) return &syncedRates[second];
    } else if (index == Mod1Depth || index == Mod2Depth) {
        // The steps count from 0 and the destinations from 1, hence the added 1. Depth is shown in
        // semitones only while the LFO moves pitch.
        if (stepOf(second ? Mod2Dest : Mod1Dest) + 1 == ModDestination::pitch) return &pitchDepths[second];
    }
    return &table[index];
}

// Whether a knob is to show the value of its target, which another knob can't give.
bool H3Patch::showsTarget(int32_t knob) const {
    const H3Assignment* assignment = getKnobTarget(knob);
    if (!assignment) return false;
    const int32_t destination = assignment->destination;
    // Among the patch's own parameters only the six knobs are ruled out.
    if (assignment->target == own.get()) return destination < Edit1 || destination > Edit6;
    // Switches are tested first because they have no parameter group to ask for.
    return isPartSwitch(destination) ||
           assignment->target->dsp->getParameterGroup(destination) != code("offs");
}

}  // namespace Zel::H3M
