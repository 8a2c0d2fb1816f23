/*
 * Stands between a part's object and its patch. Calls from the object go to the patch while that
 * listens, and otherwise stay with the part. In the other direction, values and events reach the
 * object only while the audio side may use it; meanwhile the slot notes which values came too
 * late. Tree entries decide which parts get an event, and createDspByName fills a fresh slot.
 */
#include "engine/patch/H3PartSlot.h"

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

bool H3PartSlot::setProperty(uint32_t code, const void* data, int32_t size) {
    return patch && patch->setProperty(code, data, size);
}

const void* H3PartSlot::getProperty(uint32_t code, int32_t* size) {
    return patch ? patch->getProperty(code, size) : kxDSP_Parent::getProperty(code, size);
}

// With the patch not listening, the object simply gets its own value back, so trying out a copy
// doesn't change the patch.
void H3PartSlot::setChildParameter(kxDSP* child, int32_t index, float value) {
    if (isPatchListening)
        patch->setChildParameter(child, index, value);
    else
        child->setParameter(index, value);
}

void H3PartSlot::postChildParameter(kxDSP* child, int32_t index, float value) {
    // findPart gives -1 for an object outside the tree, such as a copy, and postPartParameter
    // drops what is posted for it.
    if (patch) patch->postPartParameter(patch->findPart(child), index, value);
}

void H3PartSlot::setBendRange(BendDirection direction, int32_t semitones) {
    if (isPatchListening)
        patch->setBendRange(direction, semitones);
    else
        bendRanges[int(direction)] = semitones;
}

// The switches lie behind the parameters: with 10 parameters there are 12 values, mute at 10 and
// solo at 11. Indices that aren't public are included.
void H3PartSlot::buildSnapshot() {
    const int32_t count = dsp->getParameterCount(true);
    auto built = std::make_unique<Value[]>(count + 2);
    for (int32_t index = 0; index < count; ++index) built[index].base = dsp->getParameter(index);
    built[count].base = muted ? 1.0f : 0.0f;
    built[count + 1].base = soloed ? 1.0f : 0.0f;
    values = std::move(built);
    publicCount = dsp->getParameterCount(false);
    totalCount = count;
}

H3PartSlot::Value* H3PartSlot::find(int32_t index) const {
    // Before buildSnapshot there are no values, so lookups find nothing and getBase returns 0.
    if (!values) return nullptr;
    if (index == PartSwitch::mute) return &values[totalCount];
    if (index == PartSwitch::solo) return &values[totalCount + 1];
    return index >= 0 && index < totalCount ? &values[index] : nullptr;
}

float H3PartSlot::getBase(int32_t index) const {
    const Value* value = find(index);
    return value ? value->base.load(std::memory_order_relaxed) : 0.0f;
}

bool H3PartSlot::takesOffsets(int32_t index) const {
    return isPartSwitch(index) || (index >= 0 && index < publicCount);
}

void H3PartSlot::apply(int32_t index, float value) {
    // The switches are kept even while the object is away, because sending events depends on them.
    if (index == PartSwitch::mute) muted = value >= 0.5f;
    if (index == PartSwitch::solo) soloed = value >= 0.5f;
    if (!isHere()) {
        // The object belongs to the message thread now and mustn't be touched, so the value is
        // only marked as late. apply leaves base alone; set has stored it before.
        if (Value* known = find(index)) known->late = true;
        lateLoad |= index == loading;
        return;
    }
    if (index == loading) {
        dsp->setProperty(value >= 0.5f ? Property::loadBegins : Property::loadEnds, nullptr, 0);
        return;
    }
    // An offset can lead out of the range: 0.9 plus 0.5 arrives as 1.4 and is set as 1.
    if (!isPartSwitch(index)) return dsp->setParameter(index, limitValue(value));
    // Solo has no call to the object, since it acts through the event filter. Neither switch is a
    // parameter of the object, so its observer is told here.
    if (index == PartSwitch::mute) dsp->setMute(muted);
    if (kxObserver* observer = dsp->getObserver())
        observer->notify(dsp.get(), ObserverCode::parameterChanged, index, value, nullptr, 0);
}

void H3PartSlot::set(int32_t index, float value) {
    if (Value* known = find(index)) known->base = value;
    apply(index, value);
}

void H3PartSlot::sendEvent(H3Event event) {
    if (state == State::Ready && kind != DspKind::MidiPart) event.offset = 0;
    dsp->handleEvent(event);
}

void H3PartTreeEntry::sendEvent(const H3Event& event, bool anySoloed) const {
    if (!part->receivesEvents) return;
    const bool here = part->isHere();
    // A MIDI part that is muted or being reset is skipped over, and the parts below it get the
    // event directly. Solo isn't looked at here but at each sounding part.
    if (part->kind == DspKind::MidiPart) {
        if (here && !part->muted)
            part->sendEvent(event);
        else
            sendEventToChildren(event, anySoloed);
        return;
    }
    // When a silenced part comes back, wheels, pedals and keys are where the player has them.
    const bool isSilenced = part->muted || (anySoloed && !part->soloed);
    // Only the start of a note is held back. Its end still arrives, so a note that began before
    // the part was silenced can finish.
    if (here && !(event.startsNote() && isSilenced)) part->sendEvent(event);
}

void H3PartTreeEntry::sendEventToChildren(const H3Event& event, bool anySoloed) const {
    // Visits direct children only, as each passes the event on itself. With 3 descendants, the
    // first child having one of its own, it visits entries 1 and 3 and stops at 4. The entry must
    // therefore lie in its tree's array.
    for (auto* child = firstChild(); child != nextSibling(); child = child->nextSibling())
        child->sendEvent(event, anySoloed);
}

void createDspByName(H3PartSlot& slot, std::string_view name, kxDSP_Parent* owner,
                     H3ProcessContext* context) {
    const DspTypeEntry* type = findDspType(name);
    // The slot is left as it was, and callers recognize the unknown type by its null object.
    if (!type) return;
    slot.typeName = type->name;
    slot.dsp.reset(type->factory(owner, context));
    // Before its values, which may name files of that folder.
    int32_t size = 0;
    if (const void* const folder = owner ? owner->getProperty(Property::contentFolder, &size) : nullptr)
        slot.dsp->setProperty(Property::contentFolder, folder, size);
    slot.kind = type->kind;
    slot.receivesEvents = type->kind != DspKind::Effect;
    slot.passesEvents = type->kind == DspKind::MidiPart;
}

}  // namespace Zel::H3M
