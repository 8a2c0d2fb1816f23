/*
 * Hands events and rendering on to the child entries of its own tree entry, with the help of the
 * patch. Until setProperty has stored that entry, events are refused and nothing is rendered.
 */
#include "engine/midiparts/H3MidiPart.h"

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

H3MidiPart::H3MidiPart(kxDSP_Parent* owner, H3ProcessContext* context)
    : kxDSP(owner, context), patch(H3Patch::fromOwner(owner)) {}

bool H3MidiPart::setProperty(uint32_t code, const void* data, int32_t size) {
    if (code != Property::partEntry) return false;
    // Only the pointer is kept, so the entry must outlive its use here.
    entry = static_cast<const H3PartTreeEntry*>(data);
    return true;
}

bool H3MidiPart::handleEvent(const H3Event& event) {
    if (!entry || !patch) return false;
    entry->sendEventToChildren(event, patch->isAnySoloed());
    return true;
}

void H3MidiPart::process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) {
    if (!entry || !patch) return;
    // The walk ends at the part's own next sibling, not at null.
    for (auto* child = entry->firstChild(); child != entry->nextSibling(); child = child->nextSibling())
        patch->processPart(outputs, frames, flags, offset, *child);
}

}  // namespace Zel::H3M
