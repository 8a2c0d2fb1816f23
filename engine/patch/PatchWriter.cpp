#include "engine/patch/PatchWriter.h"

#include <algorithm>

#include "engine/patch/PatchDocument.h"
#include "engine/util/Hex.h"
#include "engine/util/Numbers.h"
#include "engine/xml/XmlTree.h"

namespace Zel::H3M {

namespace {

std::string formatDecimal(float value) {
    return trimTrailingZeros(formatFixed(value, 8)).string();
}

void writeValue(H3XmlNode& parent, const kxParameterInfo& info, float value) {
    const kxParameterType& type = *info.type;
    const int32_t step = type.toStep(value);
    if (type.getStepCount() == 0) {
        parent.add(info.key, formatDecimal(value));
    } else if (type.getStrings().empty()) {
        parent.add(info.key, formatInteger(step).string());
    } else {
        const std::string text = type.formatValue(value).string();
        H3XmlNode& element = parent.add(info.key, text);
        // Some lists have the same text twice.
        if (type.toStep(type.parseText(text, info.defaultValue)) != step)
            element.addAttribute("Step", formatInteger(step).string());
    }
}

void writeData(H3XmlNode& parent, const kxParameterInfo& info, kxDSP& dsp, bool writeAll) {
    int32_t size = 0;
    const void* data = dsp.getProperty(uint32_t(info.index), &size);
    if (!data || size <= 0) {
        if (writeAll) parent.add(info.key);
    } else if (info.group == ParameterGroup::text) {
        const auto* text = static_cast<const char*>(data);
        parent.add(info.key, std::string(text, std::find(text, text + size, '\0')));
    } else {
        parent.add(info.key, hexEncode({static_cast<const uint8_t*>(data), size_t(size)}));
    }
}

std::string describe(H3AssignControl control) {
    const PatchDocument::Source& source = PatchDocument::sources[size_t(control.kind)];
    return source.prefix + formatInteger(control.number + source.firstNumber).string();
}

const char* describeDestination(const kxDSP& dsp, int32_t index) {
    if (isPartSwitch(index)) return index == PartSwitch::mute ? "Mute" : "Solo";
    const kxParameterInfo* info = dsp.getParameterInfo(index);
    return info && info->key ? info->key : "";
}

}  // namespace

std::string PatchWriter::writePatch() const {
    H3XmlNode root{"H3Patch"};
    root.addAttribute("Version", "1.0");
    for (const H3PartTreeEntry& entry : patch.getParts()) {
        const H3PartSlot& slot = *entry.part;
        H3XmlNode& part = root.add("H3Part");
        part.addAttribute("Type", slot.typeName);
        if (!slot.name.empty()) part.addAttribute("Name", slot.name);
        if (patch.getSavedValue(slot, PartSwitch::mute) >= 0.5f) part.addAttribute("Mute", "On");
        if (patch.getSavedValue(slot, PartSwitch::solo) >= 0.5f) part.addAttribute("Solo", "On");
        if (entry.descendantCount != 0)
            part.addAttribute("Children", formatInteger(entry.descendantCount).string());
        writePartParameters(part, slot, false);
    }
    writePartParameters(root, *patch.own, false);
    for (const auto& [control, name] : patch.sourceNames) {
        H3XmlNode& element = root.add("H3Assign");
        element.addAttribute("Source", describe(control));
        element.addAttribute("Name", name);
    }
    return root.writeDocument();
}

std::string PatchWriter::writePart(const H3PartSlot& slot, bool writeAll) const {
    H3XmlNode root{"H3Part"};
    root.addAttribute("Version", "1.0");
    root.addAttribute("Type", slot.typeName);
    if (!slot.name.empty()) root.addAttribute("Name", slot.name);
    writePartParameters(root, slot, writeAll);
    return root.writeDocument();
}

void PatchWriter::writePartParameters(H3XmlNode& parent, const H3PartSlot& slot, bool writeAll) const {
    const auto isForSlot = [&](const PostedValue& posted) { return posted.slot.get() == &slot; };
    const auto& editions = patch.editions;
    const bool changes = editions.isPending() && std::ranges::any_of(editions.latest().posted, isForSlot);
    const std::shared_ptr<H3PartSlot> future =
        changes && &slot != patch.own.get() ? patch.copyWithPostedValues(slot) : nullptr;
    const kxDSP& dsp = *(future ? *future : slot).dsp;

    const int32_t publicCount = dsp.getParameterCount(false);
    for (int32_t index = 0; index < dsp.getParameterCount(true); ++index) {
        const kxParameterInfo* info = dsp.getParameterInfo(index);
        if (!info || !info->key) continue;
        if (!info->type) {
            writeData(parent, *info, *slot.dsp, writeAll);
            continue;
        }
        const float value = future ? dsp.getParameter(index) : patch.getSavedValue(slot, index);
        // Without a range of its own, a patch takes that of its instrument.
        const bool isRange = &slot == patch.own.get() &&
                             (index == PatchParameter::BendRangeUp || index == PatchParameter::BendRangeDown);
        if (writeAll || index >= publicCount || patch.isMoved(slot, index) || value != info->defaultValue ||
            (isRange && patch.isBendRangeChosen()))
            writeValue(parent, *info, value);
    }
    writeAssignments(parent, slot);
}

void PatchWriter::writeAssignments(H3XmlNode& parent, const H3PartSlot& slot) const {
    for (const std::shared_ptr<H3Assignment>& assignment : patch.getAssignments()) {
        if (assignment->target != &slot) continue;
        H3XmlNode& element = parent.add("H3Assign");
        element.addAttribute("Source", describe(assignment->source));
        if (assignment->source.kind != H3AssignSource::DrumPad)
            element.addAttribute("Dest", describeDestination(*slot.dsp, assignment->destination));
        if (assignment->min != 0.0f) element.addAttribute("Min", formatDecimal(assignment->min));
        if (assignment->max != 1.0f) element.addAttribute("Max", formatDecimal(assignment->max));
        if (!assignment->active) element.addAttribute("Active", "0");
        const H3AssignMode mode = assignment->mode;
        if (mode != H3AssignMode::Linear) element.addAttribute("Mode", PatchDocument::modes[size_t(mode)]);
        if (mode == H3AssignMode::Relative || mode >= H3AssignMode::Current)
            element.addAttribute("SourceValue", formatDecimal(assignment->sourceValue));
    }
}

}  // namespace Zel::H3M
