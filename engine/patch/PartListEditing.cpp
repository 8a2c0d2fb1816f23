// How the parts of a patch are listed, added and taken out while it plays.
#include <algorithm>

#include "engine/patch/H3Patch.h"
#include "engine/patch/PatchReader.h"
#include "engine/xml/XmlTree.h"

namespace Zel::H3M {

using PatchDocument::findAttribute;
using PatchDocument::share;
using PatchDocument::textOf;
using PatchDocument::ValueReader;

namespace {

std::optional<H3XmlNode> parsePart(std::string_view text) {
    std::optional<H3XmlNode> root = parseXml(text);
    if (root && (!root->nameIs("H3Part") || !findAttribute(*root, "Type"))) root.reset();
    return root;
}

// MIDI parts play all parts after them, as far as they are inside the same group.
void recountDescendants(H3PartTree& parts) {
    // With five parts, a MIDI part at index 1 first gets 3, all that follow it; fitDescendants()
    // then cuts this down to the group around it. Counts of other kinds are kept as far as they
    // fit.
    for (H3PartTreeEntry& entry : parts)
        if (entry.part->kind == DspKind::MidiPart) entry.descendantCount = int32_t(&parts.back() - &entry);
    PatchDocument::fitDescendants(parts);
}

}  // namespace

std::shared_ptr<H3PartSlot> H3Patch::getSlot(int32_t part) const {
    // -1 stands for the patch itself, which has a slot like its parts. Other numbers out of range
    // give null.
    if (part == -1) return own;
    return part >= 0 && part < getPartCount() ? getParts()[size_t(part)].part : nullptr;
}

const char* H3Patch::getPartType(int32_t part) const {
    return part >= 0 && part < getPartCount() ? getParts()[size_t(part)].part->typeName : nullptr;
}

// Null stands for an unnamed part as well as for a wrong number. The pointer leads into the slot's
// own string, so renamePart() can invalidate it.
const char* H3Patch::getPartName(int32_t part) const {
    if (part < 0 || part >= getPartCount()) return nullptr;
    const std::string& name = getParts()[size_t(part)].part->name;
    return name.empty() ? nullptr : name.c_str();
}

void H3Patch::renamePart(int32_t part, const char* name) {
    if (!name || part < 0 || part >= getPartCount()) return;
    // Changes the slot in place, without publishing an edition. An empty name makes the part
    // unnamed again.
    getParts()[size_t(part)].part->name = name;
    notifyObserver(ObserverCode::partRenamed, part);
}

int32_t H3Patch::getDescendantCount(int32_t part) const {
    return part >= 0 && part < getPartCount() ? getParts()[size_t(part)].descendantCount : 0;
}

void H3Patch::setDescendantCount(int32_t part, int32_t count) {
    // With five parts, part 2 can have at most two descendants. A count that passes may still
    // shrink in fitDescendants() if a group around the part ends earlier.
    if (part < 0 || count < 0 || count >= getPartCount() - part) return;
    H3PartTree parts = getParts();
    parts[size_t(part)].descendantCount = count;
    PatchDocument::fitDescendants(parts);
    publish({share(std::move(parts)), editions.latest().assignments, {}});
}

kxDSP* H3Patch::getPartDsp(int32_t part) const {
    return part >= 0 && part < getPartCount() ? getParts()[size_t(part)].part->dsp.get() : nullptr;
}

int32_t H3Patch::findPart(const kxDSP* dsp) const {
    const H3PartTree& parts = getParts();
    const auto found =
        std::ranges::find(parts, dsp, [](const H3PartTreeEntry& entry) { return entry.part->dsp.get(); });
    // Check for -1 before passing the result on: getSlot() would take it for the patch itself.
    return found == parts.end() ? -1 : int32_t(found - parts.begin());
}

bool H3Patch::insertPart(int32_t part, std::string_view text, bool keepActive) {
    if (part < 0 || part > getPartCount()) return false;
    H3Assignments assignments = getAssignments();
    // Works on a copy of the assignments and comes before the list is touched, so a text that
    // can't be read publishes nothing.
    const std::shared_ptr<H3PartSlot> slot = buildPart(text, keepActive, assignments);
    if (!slot) return false;

    H3PartTree parts = getParts();
    // Groups that contain the place grow by one. A group at 1 with two descendants covers 2 and 3:
    // inserting at 3 makes it three, since 1 + 2 >= 3, but a part inserted at 4 stays outside. The
    // indices are those before the insertion.
    for (int32_t before = 0; before < part; ++before)
        if (before + parts[size_t(before)].descendantCount >= part) ++parts[size_t(before)].descendantCount;
    parts.insert(parts.begin() + part, {slot, 0});
    recountDescendants(parts);
    publishNewPart(part, std::move(parts), std::move(assignments));
    return true;
}

bool H3Patch::replacePart(int32_t part, std::string_view text, bool keepActive) {
    if (part < 0 || part >= getPartCount()) return false;
    removePartAssignments(part);
    H3Assignments assignments = getAssignments();
    const std::shared_ptr<H3PartSlot> slot = buildPart(text, keepActive, assignments);
    if (!slot) return false;

    H3PartTree parts = getParts();
    H3PartTreeEntry& entry = parts[size_t(part)];
    // Between two MIDI parts, or two parts of other kinds, the group stays as it was, including
    // one set by setDescendantCount().
    const bool changesRange = (entry.part->kind == DspKind::MidiPart) != (slot->kind == DspKind::MidiPart);
    entry.part = slot;
    if (changesRange) {
        entry.descendantCount = 0;  // only MIDI parts play what is below them
        recountDescendants(parts);
    }
    publishNewPart(part, std::move(parts), std::move(assignments));
    return true;
}

void H3Patch::publishNewPart(int32_t part, H3PartTree parts, H3Assignments assignments) {
    H3PartSlot& slot = *parts[size_t(part)].part;
    std::vector<PostedValue> posted;  // the patch adopts the bend ranges of a new instrument
    // A negative range means that the part brings none. Indexing bendRanges this way relies on
    // BendRangeDown following BendRangeUp directly. The values go out in the same edition as the
    // part, addressed to the patch's own slot.
    for (const int32_t index : {PatchParameter::BendRangeUp, PatchParameter::BendRangeDown})
        if (const int32_t range = slot.bendRanges[index - PatchParameter::BendRangeUp]; range >= 0)
            posted.push_back({own, index, PatchParameter::table[index].type->fromStep(range)});
    slot.isPatchListening = true;
    publish({share(std::move(parts)), share(std::move(assignments)), std::move(posted)});
    // Comes after publishing, because the number counts in the new list.
    if (!slot.name.empty()) notifyObserver(ObserverCode::partRenamed, part);
}

bool H3Patch::removePart(int32_t part) {
    if (part < 0 || part >= getPartCount()) return false;
    removePartAssignments(part);
    H3PartTree parts = getParts();
    // Shrinks the groups around the part before recountDescendants() gives MIDI parts their full
    // range again.
    PatchDocument::removeEntry(parts, size_t(part));
    recountDescendants(parts);
    publish({share(std::move(parts)), editions.latest().assignments, {}});
    return true;
}

// A part that is ready to play.
std::shared_ptr<H3PartSlot> H3Patch::buildPart(std::string_view text, bool keepActive,
                                               H3Assignments& assignments) {
    const std::optional<H3XmlNode> root = parsePart(text);
    if (!root) return nullptr;
    std::shared_ptr<H3PartSlot> slot = PatchReader(*this).createPart(*root);
    if (!slot) return nullptr;
    // Without a second slot the reader writes straight into the new one, which is possible because
    // it isn't in a published list yet.
    ValueReader(*slot).readAll(*root);
    PatchReader(*this).readAssignments(*root, *slot, !keepActive, assignments);
    slot->dsp->prepare(context);
    // Hands over an address, not a copy, so the settings must stay in place for as long as the
    // part uses them.
    slot->dsp->setProperty(Property::patchSettings, &getSettings(), sizeof(H3PatchSettings));
    return slot;
}

bool H3Patch::setPartState(int32_t part, std::string_view text, bool takeName, bool withAssignments) {
    return readIntoPart(part, text, true, takeName, withAssignments);
}

// Changes only what the text names, its name included, and leaves the assignments alone.
bool H3Patch::setPartValues(int32_t part, std::string_view text) {
    return readIntoPart(part, text, false, true, false);
}

// fromDefaults: parameters that the document doesn't name go back to their defaults.
bool H3Patch::readIntoPart(int32_t part, std::string_view text, bool fromDefaults, bool takeName,
                           bool withAssignments) {
    const std::optional<H3XmlNode> root = parsePart(text);
    if (!root || part < 0 || part >= getPartCount()) return false;
    const std::shared_ptr<H3PartSlot> slot = getSlot(part);
    // Values only make sense for their own type, so the state of another one is refused before
    // anything changes.
    if (std::string_view(textOf(findAttribute(*root, "Type"))) != slot->typeName) return false;
    if (takeName && findAttribute(*root, "Name")) renamePart(part, textOf(findAttribute(*root, "Name")));

    // What a value means can depend on others, so the text is worked out on a copy. The reader
    // writes each value there and also lists it for the playing slot, which receives them through
    // the edition.
    const std::shared_ptr<H3PartSlot> copy =
        fromDefaults ? createPart(slot->typeName) : copyWithPostedValues(*slot);
    ValueReader values(*copy, slot);
    if (fromDefaults)
        values.readAllOverDefaults(*root);
    else
        values.readAll(*root);

    PatchEdition next{editions.latest().parts, editions.latest().assignments, std::move(values.posted)};
    if (withAssignments) {
        H3Assignments assignments = getAssignments();
        // The part's former assignments go first, or those in the text would be added to them.
        // Assignments to other targets stay.
        std::erase_if(assignments, [&](const auto& assignment) { return assignment->target == slot.get(); });
        PatchReader(*this).readAssignments(*root, *slot, false, assignments);
        next.assignments = share(std::move(assignments));
    }
    publish(std::move(next));
    stateChanged = true;
    return true;
}

}  // namespace Zel::H3M
