/*
 * Keeps the audio side of a patch in step with what the message thread publishes. The outermost
 * audio call adopts the newest edition: parts first, then the values posted with it, then the
 * offsets of old and new assignments. Parts that the message thread is resetting are left alone
 * until it is done; they are then taken back, along with the values set meanwhile. Preparing takes
 * back all parts at once, without waiting.
 */
#include "engine/patch/PatchPlayer.h"

#include <algorithm>

namespace Zel::H3M {

PatchPlayer::PatchPlayer(kxDSP_Parent* owner, H3ProcessContext* context, H3VoiceManager* voicePool,
                         H3StreamManager* streamManager)
    : kxDSP(owner, context),
      streamManager(streamManager),
      voices(voicePool),
      own(std::make_shared<H3PartSlot>()),
      editions(std::make_unique<PatchEdition>(
          PatchEdition{std::make_shared<H3PartTree>(), std::make_shared<H3Assignments>(), {}})) {
    registerParameters(PatchParameter::table, PatchParameter::publicCount, PatchParameter::count);
    // The slot's owning pointer is set to the patch itself, so the destructor has to release it
    // before the slot goes, or the patch would be deleted twice.
    own->dsp.reset(this);
    own->buildSnapshot();
    for (ModulatorParams& modulator : modulators) modulator.prepare(context->sampleRate / 32.0f, context);
}

PatchPlayer::~PatchPlayer() {
    claimMasterAux(false);
    static_cast<void>(own->dsp.release());  // it is this patch
}

bool PatchPlayer::prepare(H3ProcessContext* newContext) {
    // Adopts the latest edition first, so that the loop over the parts below prepares the new ones
    // too.
    AudioCall call(*this);
    kxDSP::prepare(newContext);
    releaseKeys();
    for (ModulatorParams& modulator : modulators) modulator.prepare(context->sampleRate / 32.0f, context);

    keepsBendRange = isBendRangeChosen();
    runsKnobs = false;
    for (int32_t index = 0; index < PatchParameter::count; ++index)
        setOwnParameter(index, getParameter(index));
    runsKnobs = true;
    bendRangeChosen.store(keepsBendRange, std::memory_order_relaxed);
    for (const H3PartTreeEntry& entry : playing()) {
        H3PartSlot& slot = *entry.part;
        slot.dsp->prepare(context);
        // A part that is here got its entry when the tree was adopted; one that was away missed
        // it.
        if (!slot.isHere()) slot.dsp->setProperty(Property::partEntry, &entry, sizeof(entry));
        slot.awaitsReset = false;
        // With nothing soloed, an unmuted part has false on both sides and plays; once one is
        // soloed, only soloed parts match.
        slot.state =
            slot.muted || slot.soloed != anySoloed ? H3PartSlot::State::Ready : H3PartSlot::State::Playing;
        setLateValues(slot);
    }
    keepsBendRange = false;
    bendDue = bend != 0.0f || finePitch != 0.0f;
    partsAway = false;

    // A crossfade takes a 32nd of a second, or one block if that is longer.
    fadeStep = std::min(32.0f / context->sampleRate, 1.0f / float(context->blockSize));
    // At 48000 Hz, blocks of 512 give a step of 1/1500, and blocks of 2048 one of 1/2048.
    output.prepare(streamManager, fadeStep);
    auxSend.current = auxSend.target;
    cut = {};
    lastOutput[0] = lastOutput[1] = 0.0f;
    for (std::atomic<float>& peak : peaks) peak = 0.0f;
    return true;
}

void PatchPlayer::adoptPendingTree() {
    editions.adopt([this](const PatchEdition& previous) {
        const PatchEdition& next = editions.get();
        if (next.parts != previous.parts) adoptParts(*previous.parts);
        for (const PostedValue& posted : next.posted) set(*posted.slot, posted.index, posted.value);
        if (next.assignments != previous.assignments) {
            // Those of the old list are applied again too, so that a target whose assignment is
            // gone doesn't keep its offset.
            for (const auto& assignment : *previous.assignments) applyOffset(*assignment);
            for (const auto& assignment : *next.assignments) applyOffset(*assignment);
        }
    });
    if (partsAway) takeBackParts();
}

void PatchPlayer::adoptParts(const H3PartTree& previous) {
    // Each part in the new tree gets this number, so a part of the previous tree that still has an
    // older one has been dropped. Zero marks a part that no tree has had yet.
    ++treeNumber;
    for (const H3PartTreeEntry& entry : playing()) {
        H3PartSlot& slot = *entry.part;
        if (slot.lastTree == 0) {
            slot.joins = transportKnown;
            bendDue |= bend != 0.0f || finePitch != 0.0f;
        }
        partsJoin |= slot.joins;
        slot.lastTree = treeNumber;
        if (slot.isHere()) slot.dsp->setProperty(Property::partEntry, &entry, sizeof(entry));
    }
    for (const H3PartTreeEntry& entry : previous) {
        const H3PartSlot& slot = *entry.part;
        if (slot.lastTree == treeNumber || !slot.isHere()) continue;
        slot.dsp->releaseVoices();
        cutDue |= slot.state != H3PartSlot::State::Ready;
    }
}

// What was set while the message thread had the part.
void PatchPlayer::setLateValues(H3PartSlot& slot) {
    const auto setLate = [&](int32_t index) {
        H3PartSlot::Value* value = slot.find(index);
        if (!value || !value->late) return;
        value->late = false;
        slot.apply(index, withOffsets(slot, index, slot.getBase(index)));
    };
    const bool isDocument = std::exchange(slot.lateLoad, false);
    // The loading switch encloses the parameters only. Mute and solo follow on their own, since
    // the loop over the parameter count doesn't reach them.
    if (isDocument) slot.apply(H3PartSlot::loading, 1.0f);
    for (int32_t index = 0; index < slot.dsp->getParameterCount(true); ++index) setLate(index);
    if (isDocument) slot.apply(H3PartSlot::loading, 0.0f);
    setLate(PartSwitch::mute);
    setLate(PartSwitch::solo);
}

void PatchPlayer::takeBackParts() {
    partsAway = false;
    for (const H3PartTreeEntry& entry : playing()) {
        H3PartSlot& slot = *entry.part;
        if (slot.isHere()) continue;
        if (slot.awaitsReset.load(std::memory_order_acquire)) {
            // Cleared above and set again here, so it stays true as long as one part is still
            // being reset.
            partsAway = true;
            continue;
        }
        slot.state = H3PartSlot::State::Ready;
        slot.joins = transportKnown;
        partsJoin |= slot.joins;
        bendDue = true;
        slot.dsp->setProperty(Property::partEntry, &entry, sizeof(entry));
        setLateValues(slot);
    }
}

}  // namespace Zel::H3M
