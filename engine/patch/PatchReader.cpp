/*
 * Turns the XML elements of a patch document into part slots, parameter values, control names and
 * assignments. For a part, the slot is created from its type, then gets its mute and solo
 * switches, its values and last its assignments. Elements at the root are tried as system
 * settings, then as control names, then as parameters of the patch. Assignments are collected in a
 * list that the caller hands in, and what is already in it can decide whether a new one is active.
 * An element that can't be used is logged and passed over, and reading goes on.
 */
#include "engine/patch/PatchReader.h"

#include <algorithm>
#include <cstring>

#include "engine/core/Log.h"
#include "engine/instance/H3Instance.h"
#include "engine/util/Numbers.h"
#include "engine/xml/XmlTree.h"

namespace Zel::H3M {

using namespace PatchParameter;
using PatchDocument::findAttribute;
using PatchDocument::textOf;
using PatchDocument::ValueReader;

namespace {

// The control that a text such as "CC7" or "Edit1" names.
H3AssignControl readSource(std::string_view text) {
    // The second letter alone picks the kind: "CC7" has C and gives 0, "Edit1" has d and gives 1.
    // The prefix is then skipped by its length and not compared.
    constexpr std::string_view secondLetters = "Cderu";  // in the order of H3AssignSource
    const size_t kind = text.size() < 2 ? std::string_view::npos : secondLetters.find(text[1]);
    if (kind == std::string_view::npos) return {};
    const auto& [prefix, firstNumber] = PatchDocument::sources[kind];
    // substr throws when it starts past the end, hence the limit for a text shorter than its
    // prefix.
    const std::optional<int32_t> number =
        parseInteger(text.substr(std::min(text.size(), std::strlen(prefix))));
    if (!number || *number < firstNumber) return {};
    const H3AssignControl control{H3AssignSource(kind), *number - firstNumber};
    return control.exists() ? control : H3AssignControl{};
}

H3AssignMode readMode(std::string_view text) {
    // Has to come before the test for a lone T, which would take Trigger for Toggle.
    if (text.starts_with("Tr")) return H3AssignMode::Trigger;
    if (text.starts_with('T')) return H3AssignMode::Toggle;
    // The other modes are told apart by their first letter; a text that matches none of them, or
    // is empty, is Linear.
    for (size_t mode = 1; mode < std::size(PatchDocument::modes); ++mode)
        if (text.starts_with(PatchDocument::modes[mode][0])) return H3AssignMode(mode);
    return H3AssignMode::Linear;
}

std::optional<int32_t> readDestination(const std::string& text, const H3PartSlot& target, bool isPart) {
    // For the patch itself, "Mute" is looked up among its parameters instead. "Solo" works the
    // other way round: a parameter of that name wins over the switch.
    if (isPart && text == "Mute") return PartSwitch::mute;
    const int32_t index = target.dsp->findParameter(text.c_str(), 0);
    if (index >= 0) return index;
    return text == "Solo" ? std::optional(PartSwitch::solo) : std::nullopt;
}

// The control whose name an element such as "KnobName3" is.
H3AssignControl readNamedSource(std::string_view element) {
    constexpr struct {
        std::string_view prefix;
        H3AssignSource kind;
        int32_t firstNumber;
    } names[] = {{"CCName", H3AssignSource::CC, 0},
                 {"KnobName", H3AssignSource::Edit, 1},
                 {"KeyName", H3AssignSource::Keyswitch, 1}};
    for (const auto& [prefix, kind, firstNumber] : names) {
        if (!element.starts_with(prefix)) continue;
        const std::optional<int32_t> number = parseInteger(element.substr(prefix.size()));
        // "KnobName3" gives Edit with index 2. Without a readable number the index is negative,
        // which names no control.
        return {kind, number.value_or(-1) - firstNumber};
    }
    return {};
}

}  // namespace

H3PartTreeEntry PatchReader::readPart(const H3XmlNode& element, H3Assignments& assignments) {
    for (const H3XmlNode& child : element.children) {
        constexpr std::string_view known[] = {"Type", "Name", "Mute", "Solo", "Children"};
        if (child.isAttribute && std::ranges::none_of(known, [&](auto name) { return child.nameIs(name); }))
            h3DebugPrint(LogLevel::patchState, "  ignored attribute: %s = %s", child.name.c_str(),
                         textOf(&child));
    }
    const H3XmlNode* children = findAttribute(element, "Children");
    H3PartTreeEntry entry{createPart(element), children ? children->getInt(0) : 0};
    // The entry goes back without a part but with its child count, so the caller can still tell
    // how many children were declared.
    if (!entry.part) return entry;

    H3PartSlot& slot = *entry.part;
    slot.isPatchListening = true;  // nothing plays yet
    slot.dsp->setProperty(Property::patchSettings, &patch.getSettings(), sizeof(H3PatchSettings));
    for (const auto& [name, index] :
         {std::pair{"Mute", PartSwitch::mute}, std::pair{"Solo", PartSwitch::solo}}) {
        const H3XmlNode* attribute = findAttribute(element, name);
        // A missing attribute leaves the switch as the new slot has it; false is the fallback for
        // one that gives no clear answer.
        if (attribute) slot.set(index, attribute->getBool(false) ? 1.0f : 0.0f);
    }
    ValueReader(slot).readAll(element);
    readAssignments(element, slot, false, assignments);
    h3DebugPrint(LogLevel::patchState, " ");
    return entry;
}

std::shared_ptr<H3PartSlot> PatchReader::createPart(const H3XmlNode& element) {
    const char* type = textOf(findAttribute(element, "Type"));
    const char* name = textOf(findAttribute(element, "Name"));
    std::shared_ptr<H3PartSlot> slot = patch.createPart(type);
    // The slot exists even when its type couldn't be created; only its DSP is then missing.
    if (!slot->dsp) {
        h3DebugPrint(LogLevel::always, "  failed to create %s \"%s\"", type, name);
        h3DebugPrint(LogLevel::always, " ");
        return nullptr;
    }
    h3DebugPrint(LogLevel::patchState, "  created %s \"%s\"", type, name);
    slot->name = name;
    slot->buildSnapshot();
    return slot;
}

void PatchReader::readAssignments(const H3XmlNode& part, H3PartSlot& target, bool deactivate,
                                  H3Assignments& assignments) {
    for (const H3XmlNode& child : part.children)
        if (child.nameIs("H3Assign")) readAssignment(child, target, deactivate, assignments);
}

void PatchReader::readSystemElement(const H3XmlNode& element, ValueReader& values) {
    if (element.nameIs("Debug")) {
        // An element without text sets the mask to 0; 65535 is the fallback for a text that gives
        // no number.
        const int32_t mask = element.text ? element.getInt(65535) : 0;
        h3SetDebugMask(mask);
        h3DebugPrint(LogLevel::always, "  Enabled H3 debug text output (level %d)", mask);
    } else if (element.nameIs("FactoryPatch") && patch.getInstance()) {
        // Patches of the maker have their keyswitches where the player wants them.
        const int32_t kind = element.getInt(0);
        if (kind == 1)
            values.set(KeyswitchStartNote,
                       patch.getInstance()->getGlobalSetting(GlobalSetting::KeyswitchStart));
        if (kind == 2)
            values.set(KeyswitchStartNote,
                       patch.getInstance()->getGlobalSetting(GlobalSetting::KeyswitchDrums));
    }
}

void PatchReader::readRootElement(const H3XmlNode& element, ValueReader& values) {
    if (element.nameIs("H3System")) {
        for (const H3XmlNode& child : element.children) readSystemElement(child, values);
    } else if (const H3AssignControl source = readNamedSource(element.name); source.exists()) {
        // An element without text leaves the control's name as it was.
        if (element.text) patch.setSourceName(source, *element.text);
    } else if (!values.applyParameterElement(element)) {
        h3DebugPrint(LogLevel::patchState, "  ignored: %s = %s", element.name.c_str(), textOf(&element));
    }
}

void PatchReader::readAssignment(const H3XmlNode& element, H3PartSlot& target, bool deactivate,
                                 H3Assignments& assignments) {
    const auto number = [&element](const char* name, float defaultValue) {
        const H3XmlNode* attribute = findAttribute(element, name);
        // Numbers out of range are pulled to the nearest end, so a Min of 1.5 becomes 1.
        return attribute ? std::clamp(attribute->getFloat(defaultValue), 0.0f, 1.0f) : defaultValue;
    };
    const std::string source = textOf(findAttribute(element, "Source"));
    const std::string destination = textOf(findAttribute(element, "Dest"));
    const char* indent = &target == patch.own.get() ? "" : "  ";

    auto assignment = std::make_shared<H3Assignment>();
    assignment->source = readSource(source);
    // A plain pointer, so the slot has to outlive the assignment.
    assignment->target = &target;
    assignment->min = number("Min", 0.0f);
    assignment->max = number("Max", 1.0f);
    assignment->mode = readMode(textOf(findAttribute(element, "Mode")));
    const bool isDrumPad = assignment->source.kind == H3AssignSource::DrumPad;
    // Whatever Mode says is passed over for a pad, and so is Dest, which becomes 0 below.
    if (isDrumPad) assignment->mode = H3AssignMode::DrumPad;
    if (assignment->source.kind != H3AssignSource::AutoLane)
        assignment->sourceValue = number("SourceValue", 0.5f);
    if (const H3XmlNode* active = findAttribute(element, "Active"))
        assignment->active = active->getBool(false);

    const auto index = isDrumPad ? 0 : readDestination(destination, target, &target != patch.own.get());
    const H3XmlNode* name = findAttribute(element, "Name");
    if (assignment->source.exists() && index) {
        // When deactivating, only the first assignment of a CC keeps its Active state: of two for
        // CC7 the second is turned off, and those of other kinds all are. This has to be settled
        // before the new one joins the list, or it would find itself there.
        const auto isSameSource = [&](const auto& other) { return other->source == assignment->source; };
        const bool isFirst = std::ranges::none_of(assignments, isSameSource);
        if (deactivate && !(assignment->source.kind == H3AssignSource::CC && isFirst))
            assignment->active = false;
        assignment->destination = *index;
        PatchDocument::add(assignments, std::move(assignment));
        h3DebugPrint(LogLevel::patchState, "%s  Assign %s to %s%s", indent, source.c_str(),
                     destination.c_str(), "");
    } else if (assignment->source.exists() && assignment->source.canHaveName() && name) {
        // Reached only when no destination was found: the element then names its control and adds
        // no assignment.
        if (name->text) patch.setSourceName(assignment->source, *name->text);
        h3DebugPrint(LogLevel::patchState, "  %s name = %s", source.c_str(), textOf(name));
    } else {
        h3DebugPrint(LogLevel::always, "%s  Assign %s to %s%s", indent, source.c_str(), destination.c_str(),
                     " - failed!");
    }
}

}  // namespace Zel::H3M
