// How controls are assigned to the parameters of a patch and its parts.
#include <algorithm>

#include "engine/patch/H3Patch.h"
#include "engine/patch/PatchDocument.h"

namespace Zel::H3M {

using PatchDocument::share;

namespace {

// The observer gets the address of a local byte, so it has to read the byte during the call. The
// kind is added to the code, so each kind of control has a code of its own.
void notifyOfAssignment(kxObserver* observer, kxDSP* sender, const H3Assignment& assignment, uint8_t added) {
    if (!observer) return;
    const int32_t code = ObserverCode::assignmentChanged + int32_t(assignment.source.kind);
    observer->notify(sender, code, assignment.destination, 0.0f, &added, sizeof(added));
}

}  // namespace

// Checks everything first, so a control, part or destination that doesn't exist changes nothing
// and notifies nobody. The new link is filled in completely before it is published, because the
// audio side may read it from then on.
void H3Patch::addAssignment(H3AssignControl source, int32_t part, int32_t destination, H3AssignMode mode,
                            const H3Assignment* replaced, float min, float max) {
    const std::shared_ptr<H3PartSlot> target = getSlot(part);
    if (!source.exists() || !target) return;
    kxDSP& dsp = *target->dsp;
    // Counting with true admits parameters that aren't public. PartSwitch numbers are let through
    // first, since they aren't parameter indices.
    if (!isPartSwitch(destination) && (destination < 0 || destination >= dsp.getParameterCount(true))) return;

    auto assignment = std::make_shared<H3Assignment>();
    assignment->source = source;
    assignment->target = target.get();
    assignment->destination = destination;
    assignment->mode = mode;
    assignment->min = min;
    assignment->max = max;
    const kxParameterInfo* info = isPartSwitch(destination) ? nullptr : dsp.getParameterInfo(destination);
    // The old range has to be read before the removal, which may free the old link. The removal
    // publishes an edition of its own, so the list copied further down no longer holds the old
    // link.
    if (replaced) {
        assignment->min = replaced->min;
        assignment->max = replaced->max;
        assignment->active = replaced->active;
        removeAssignment(replaced);
    } else if (source.kind == H3AssignSource::Keyswitch) {
        // Keys switch what has two states, and recall the present value of all else.
        const bool hasTwoStates =
            isPartSwitch(destination) || (info && info->type && info->type->getStepCount() == 1);
        // A parameter that stands at 0.3 gets min and max 0.3, so each press in Trigger mode
        // returns 0.3. A two-state one gets 0 to 1, and Current returns 1 on a press and leaves it
        // alone on a release.
        const float present = hasTwoStates ? 0.0f : getSavedValue(*target, destination);
        assignment->min = present;
        assignment->max = hasTwoStates ? 1.0f : present;
        assignment->mode = hasTwoStates ? H3AssignMode::Current : H3AssignMode::Trigger;
    }

    // This has to run before the new link is in the list: an empty range means that it will be the
    // control's first. A name that is already there is kept. Without a parameter record, as for a
    // part switch, the part's name is taken.
    const bool isNamedByUse = source.kind == H3AssignSource::CC || source.kind == H3AssignSource::Edit;
    if (isNamedByUse && assignmentsOf(getAssignments(), source).empty() && getSourceName(source).empty())
        setSourceName(source, !info ? target->name.c_str() : info->name ? info->name : "");

    // The edit is made on a copy, since the audio side may be reading the published list.
    H3Assignments assignments = getAssignments();
    PatchDocument::add(assignments, assignment);
    publish({editions.latest().parts, share(std::move(assignments)), {}});
    notifyOfAssignment(getObserver(), &dsp, *assignment, 1);
    if (target != own) notifyOfAssignment(dsp.getObserver(), &dsp, *assignment, 1);
}

// The link is found by its address, so a pointer that isn't in the present list does nothing.
void H3Patch::removeAssignment(const H3Assignment* assignment) {
    H3Assignments assignments = getAssignments();
    const auto found =
        std::ranges::find(assignments, assignment, [](const auto& known) { return known.get(); });
    if (found == assignments.end()) return;
    // This reference keeps the link alive. The list and the edition may drop theirs below, while
    // its source, target and destination are still needed.
    const std::shared_ptr<H3Assignment> removed = *found;
    assignments.erase(found);
    publish({editions.latest().parts, share(std::move(assignments)), {}});

    // The checks look at the list that was just published, so an empty range means that the last
    // link of this control is gone. A keyswitch keeps its name even then; a controller or knob
    // loses it.
    const H3AssignControl source = removed->source;
    if (source.kind == H3AssignSource::Keyswitch)
        leaveEmptyKeyswitch();
    else if (source.canHaveName() && assignmentsOf(getAssignments(), source).empty())
        setSourceName(source, "");
    // The link holds its target as a plain pointer, so the part must still exist when its links
    // are removed one by one.
    kxDSP* dsp = removed->target->dsp.get();
    if (removed->target != own.get()) notifyOfAssignment(dsp->getObserver(), dsp, *removed, 0);
    notifyOfAssignment(getObserver(), this, *removed, 0);
}

// Takes all links to a part out in one edition. Unlike removeAssignment it notifies no observer
// and leaves the names of the controls. Part -1, the patch itself, is refused.
void H3Patch::removePartAssignments(int32_t part) {
    const std::shared_ptr<H3PartSlot> slot = getSlot(part);
    if (!slot || slot == own) return;
    H3Assignments assignments = getAssignments();
    std::erase_if(assignments, [&](const auto& assignment) { return assignment->target == slot.get(); });
    // Without this, a part that has no links would still cause a new list, and the patch would
    // count as changed.
    if (assignments.size() == getAssignments().size()) return;
    publish({editions.latest().parts, share(std::move(assignments)), {}});
    leaveEmptyKeyswitch();
}

// A keyswitch that is neither named nor assigned can't stay the current one.
void H3Patch::leaveEmptyKeyswitch() {
    const float value = getSavedValue(*own, PatchParameter::CurrentKeyswitch);
    const int32_t current = PatchParameter::table[PatchParameter::CurrentKeyswitch].type->toStep(value);
    // A step outside 0 to 31 makes a control that doesn't exist, and the parameter then stays as
    // it is.
    const H3AssignControl source{H3AssignSource::Keyswitch, current};
    if (source.exists() && getSourceName(source).empty() && assignmentsOf(getAssignments(), source).empty())
        postParameter(PatchParameter::CurrentKeyswitch, 0.0f);
}

// An empty name is stored like any other. getSourceName returns an empty text for it and for a
// control without an entry, so callers can't tell them apart.
void H3Patch::setSourceName(H3AssignControl source, std::string_view name) {
    if (source.exists() && source.canHaveName()) sourceNames.insert_or_assign(source, std::string(name));
}

// The view points into the stored name, so it mustn't be kept across a change of that name.
std::string_view H3Patch::getSourceName(H3AssignControl source) const {
    const auto found = sourceNames.find(source);
    return found == sourceNames.end() ? std::string_view() : found->second;
}

// With several links the oldest one counts, since links of one control stay in the order of
// creation. A knob number outside 0 to 5 finds none.
const H3Assignment* H3Patch::getKnobTarget(int32_t knob) const {
    const auto assignments = assignmentsOf(getAssignments(), {H3AssignSource::Edit, knob});
    return assignments.empty() ? nullptr : assignments.front().get();
}

}  // namespace Zel::H3M
