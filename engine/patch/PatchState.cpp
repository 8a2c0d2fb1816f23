// Loading and saving a patch, and the values that are saved.
#include <algorithm>

#include "engine/core/Log.h"
#include "engine/patch/H3Patch.h"
#include "engine/patch/PatchReader.h"
#include "engine/patch/PatchWriter.h"
#include "engine/xml/XmlTree.h"

namespace Zel::H3M {

using namespace PatchParameter;
using PatchDocument::share;
using PatchDocument::ValueReader;

bool H3Patch::setState(std::string_view text) {
    h3DebugPrint(LogLevel::patchState, "patch setState:");
    if (getPartCount() > 0) {
        h3DebugPrint(LogLevel::always, "H3Patch::setState should not be called if parts already exist!");
        return false;
    }
    const std::optional<H3XmlNode> root = parseXml(text);
    if (!root || !root->nameIs("H3Patch")) return false;

    H3PartTree parts;
    H3Assignments assignments;
    PatchReader reader(*this);
    ValueReader values(*own);
    for (const H3XmlNode& child : root->children) {
        if (child.nameIs("H3Part"))
            parts.push_back(reader.readPart(child, assignments));
        else if (child.nameIs("H3Assign"))
            reader.readAssignment(child, *own, false, assignments);
        else
            reader.readRootElement(child, values);
    }
    PatchDocument::fitDescendants(parts);
    for (size_t index = parts.size(); index-- > 0;)
        if (!parts[index].part) PatchDocument::removeEntry(parts, index);

    publish({share(std::move(parts)), share(std::move(assignments)), {}});
    adoptNow();
    return true;
}

bool H3Patch::setStateKeepingParts(std::string_view text) {
    h3DebugPrint(LogLevel::patchState, "patch setState:");
    const std::optional<H3XmlNode> root = parseXml(text);
    if (!root || !root->nameIs("H3Patch")) return false;

    H3ProcessContext silence;
    H3Patch standIn(nullptr, &silence, nullptr, nullptr, nullptr);
    PatchReader reader(*this);
    ValueReader values(*standIn.own, own);
    values.postDefaults(Mute, SoloSafe);
    for (const H3XmlNode& child : root->children)
        if (!child.nameIs("H3Part") && !child.nameIs("H3Assign")) reader.readRootElement(child, values);

    constexpr int32_t kept[] = {Mute, Solo, Level, Pan, OutputBus, MidiChannel, MidiBus, AutomationChannel};
    std::erase_if(values.posted, [&](const PostedValue& posted) {
        return std::ranges::find(kept, posted.index) != std::end(kept);
    });
    publish({editions.latest().parts, editions.latest().assignments, std::move(values.posted)});
    stateChanged = true;
    return true;
}

std::string H3Patch::getState() {
    return PatchWriter(*this).writePatch();
}

std::string H3Patch::getPartState(int32_t part, bool writeAll) {
    const std::shared_ptr<H3PartSlot> slot = part < 0 ? nullptr : getSlot(part);
    return slot ? PatchWriter(*this).writePart(*slot, writeAll) : std::string();
}

bool H3Patch::isMoved(const H3PartSlot& slot, int32_t index) const {
    return slot.takesOffsets(index) && std::ranges::any_of(getAssignments(), [&](const auto& assignment) {
               return assignment->moves(slot, index);
           });
}

// The value without offsets. What the audio side has yet to set counts as set.
float H3Patch::getSavedValue(const H3PartSlot& slot, int32_t index) const {
    if (editions.isPending()) {
        const std::vector<PostedValue>& posted = editions.latest().posted;
        const auto last = std::find_if(posted.rbegin(), posted.rend(), [&](const PostedValue& candidate) {
            return candidate.slot.get() == &slot && candidate.index == index;
        });
        if (last != posted.rend()) return last->value;
    }
    return getPresentValue(slot, index);
}

float H3Patch::getPresentValue(const H3PartSlot& slot, int32_t index) const {
    const H3PartSlot::Value* value = slot.find(index);
    const bool isBaseNewer = isPartSwitch(index) || isMoved(slot, index) || (value && value->late);
    return isBaseNewer ? slot.getBase(index) : slot.dsp->getParameter(index);
}

std::shared_ptr<H3PartSlot> H3Patch::createPart(std::string_view type) {
    auto slot = std::make_shared<H3PartSlot>(this);
    createDspByName(*slot, type, slot.get(), context);
    return slot;
}

std::shared_ptr<H3PartSlot> H3Patch::copyWithPostedValues(const H3PartSlot& slot) {
    std::shared_ptr<H3PartSlot> copy = createPart(slot.typeName);
    copy->set(H3PartSlot::loading, 1.0f);
    for (int32_t index = 0; index < slot.dsp->getParameterCount(true); ++index)
        if (slot.dsp->getParameterGroup(index) != ParameterGroup::button)
            copy->set(index, getPresentValue(slot, index));
    copy->set(H3PartSlot::loading, 0.0f);
    if (editions.isPending())
        for (const PostedValue& posted : editions.latest().posted)
            if (posted.slot.get() == &slot) copy->set(posted.index, posted.value);
    return copy;
}

}  // namespace Zel::H3M
