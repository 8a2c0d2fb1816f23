#include "engine/patch/H3Patch.h"

#include <algorithm>

#include "engine/content/content.h"
#include "engine/core/Log.h"
#include "engine/instance/H3Instance.h"

namespace Zel::H3M {

H3Patch::H3Patch(kxDSP_Parent* owner, H3ProcessContext* context, content* contentManager,
                 H3VoiceManager* voicePool, H3StreamManager* streamManager)
    : kxDSP(owner, context),
      contentManager(contentManager),
      streamManager(streamManager),
      voices(voicePool),
      own(std::make_shared<H3PartSlot>()),
      editions(std::make_unique<PatchEdition>(
          PatchEdition{std::make_shared<H3PartTree>(), std::make_shared<H3Assignments>(), {}})) {
    h3DebugPrint(LogLevel::lifetimes, "patch %p", static_cast<void*>(this));
    registerParameters(PatchParameter::table, PatchParameter::publicCount, PatchParameter::count);
    for (int32_t knob = 0; knob < 6; ++knob) {
        knobInfos[knob] = PatchParameter::table[PatchParameter::Edit1 + knob];
        knobInfos[knob].type = &knobDisplays[knob];
    }
    own->dsp.reset(this);
    own->buildSnapshot();
    for (ModulatorParams& modulator : modulators) modulator.prepare(context->sampleRate / 32.0f, context);
}

H3Patch::~H3Patch() {
    h3DebugPrint(LogLevel::lifetimes, "~patch %p", static_cast<void*>(this));
    claimMasterAux(false);
    static_cast<void>(own->dsp.release());  // it is this patch
}

H3Instance* H3Patch::getInstance() const {
    return dynamic_cast<H3Instance*>(owner);
}

bool H3Patch::prepare(H3ProcessContext* newContext) {
    AudioCall call(*this);
    kxDSP::prepare(newContext);
    releaseKeys();
    for (ModulatorParams& modulator : modulators) modulator.prepare(context->sampleRate / 32.0f, context);

    keepsBendRange = isBendRangeChosen.load(std::memory_order_relaxed);
    runsKnobs = false;
    for (int32_t index = 0; index < PatchParameter::count; ++index)
        setOwnParameter(index, getParameter(index));
    runsKnobs = true;
    isBendRangeChosen.store(keepsBendRange, std::memory_order_relaxed);
    for (const H3PartTreeEntry& entry : playing()) {
        H3PartSlot& slot = *entry.part;
        slot.dsp->prepare(context);
        if (!slot.isHere()) slot.dsp->setProperty(Property::partEntry, &entry, sizeof(entry));
        slot.awaitsReset = false;
        slot.state =
            slot.muted || slot.soloed != anySoloed ? H3PartSlot::State::Ready : H3PartSlot::State::Playing;
        setLateValues(slot);
    }
    keepsBendRange = false;
    bendDue = bend != 0.0f || finePitch != 0.0f;
    partsAway = false;

    // A crossfade takes a 32nd of a second, or one block if that is longer.
    fadeStep = std::min(32.0f / context->sampleRate, 1.0f / float(context->blockSize));
    output.prepare(streamManager, fadeStep);
    auxSend.current = auxSend.target;
    cut = {};
    lastOutput[0] = lastOutput[1] = 0.0f;
    for (std::atomic<float>& peak : peaks) peak = 0.0f;
    return true;
}

void H3Patch::idle() {
    editions.collect();
    const std::shared_ptr<const H3PartTree> parts = editions.latest().parts;
    for (const H3PartTreeEntry& entry : *parts) {
        H3PartSlot& slot = *entry.part;
        if (slot.awaitsReset.load(std::memory_order_acquire)) {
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

void H3Patch::publish(PatchEdition next) {
    const PatchEdition& latest = editions.latest();
    const bool partsChange = next.parts != latest.parts;
    stateChanged |= partsChange || next.assignments != latest.assignments;
    if (const auto unseen = editions.takeBack()) {
        unseen->posted.insert(unseen->posted.end(), next.posted.begin(), next.posted.end());
        next.posted = std::move(unseen->posted);
        const auto isGone = [&](const PostedValue& posted) {
            return posted.slot != own &&
                   std::ranges::find(*next.parts, posted.slot, &H3PartTreeEntry::part) == next.parts->end();
        };
        if (partsChange) std::erase_if(next.posted, isGone);
    }
    editions.publish(std::make_unique<PatchEdition>(std::move(next)));
}

void H3Patch::adoptPendingTree() {
    editions.adopt([this](const PatchEdition& previous) {
        const PatchEdition& next = editions.get();
        if (next.parts != previous.parts) adoptParts(*previous.parts);
        for (const PostedValue& posted : next.posted) set(*posted.slot, posted.index, posted.value);
        if (next.assignments != previous.assignments) {
            for (const auto& assignment : *previous.assignments) applyOffset(*assignment);
            for (const auto& assignment : *next.assignments) applyOffset(*assignment);
        }
    });
    if (partsAway) takeBackParts();
}

void H3Patch::adoptParts(const H3PartTree& previous) {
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
void H3Patch::setLateValues(H3PartSlot& slot) {
    const auto setLate = [&](int32_t index) {
        H3PartSlot::Value* value = slot.find(index);
        if (!value || !value->late) return;
        value->late = false;
        slot.apply(index, withOffsets(slot, index, slot.getBase(index)));
    };
    const bool isDocument = std::exchange(slot.lateLoad, false);
    if (isDocument) slot.apply(H3PartSlot::loading, 1.0f);
    for (int32_t index = 0; index < slot.dsp->getParameterCount(true); ++index) setLate(index);
    if (isDocument) slot.apply(H3PartSlot::loading, 0.0f);
    setLate(PartSwitch::mute);
    setLate(PartSwitch::solo);
}

void H3Patch::takeBackParts() {
    partsAway = false;
    for (const H3PartTreeEntry& entry : playing()) {
        H3PartSlot& slot = *entry.part;
        if (slot.isHere()) continue;
        if (slot.awaitsReset.load(std::memory_order_acquire)) {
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
