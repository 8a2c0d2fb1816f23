#include <bit>
#include <cstring>

#include "engine/midiparts/StepSequencerV2.h"
#include "engine/parameters/kxParameterType.h"
#include "engine/patch/H3PartSlot.h"

// Parameters, presets and the instrument that follows the step sequencer.
namespace Zel::H3M {

using S = SequencerSettings;

namespace {

namespace SequencerProperty {
constexpr uint32_t contentRoot = 1000;   // set: path text
constexpr uint32_t storePreset = 1001;   // set: int32, 0 to 7
constexpr uint32_t resetGroup = 1002;    // set: int32, see parameterGroups
constexpr uint32_t presetFolder = 1003;  // set: the folder's name
constexpr uint32_t playedStep = 1101;    // get: int32, -1 for none
}  // namespace SequencerProperty

// What resetGroup resets, by its number. Others reset the whole sequence.
constexpr struct {
    int32_t first;
    int32_t end;
} parameterGroups[] = {
    {S::NumSteps, S::Preset},   {S::StepOn, S::NoteA},      {S::NoteA, S::StepVelo},
    {S::StepJoin, S::Ctrl1},    {S::NoteMode, S::NoteGate}, {S::NoteGate, S::Preset},
    {S::StepVelo, S::StepJoin}, {S::Ctrl1, S::Ctrl2},       {S::Ctrl2, S::NoteMode},
};

constexpr int32_t firstFactoryPreset = 1;  // among the choices of S::Preset
constexpr int32_t firstUserPreset = 9;
constexpr int32_t lastPreset = 16;

}  // namespace

void StepSequencerV2::setParameter(int32_t index, float value) {
    if (index < 0 || index >= S::parameterCount) return;
    const bool wasOn = settings.on;
    const bool playedNotes = settings.notesOn;
    const bool steppedByKey = settings.stepsByKey;
    const int32_t polyMode = settings.polyMode;
    settings.set(index, value);
    const bool startsAfresh =
        settings.on != wasOn || settings.polyMode != polyMode || settings.stepsByKey != steppedByKey;
    if (startsAfresh) reset();
    // Also notes that the player holds, since their note-offs may be routed differently now.
    if (startsAfresh || settings.notesOn != playedNotes) sendAllNotesOff();
    if (index == S::Ctrl1Smooth) report(code("SC1s"), settings.smoothing[0]);
    if (index == S::Ctrl2Smooth) report(code("SC2s"), settings.smoothing[1]);
    H3MidiPart::setParameter(index, value);

    const bool isEdit = !recalling && !loading.load(std::memory_order_relaxed);
    if (index >= S::firstOfSequence && index < S::endOfSequence && isEdit && getParameter(S::Preset) != 0.0f)
        H3MidiPart::setParameter(S::Preset, 0.0f);  // "Custom"
    if (index == S::Preset && value > 0.0f && hasContentRoot.load(std::memory_order_relaxed))
        presetWanted.store(true, std::memory_order_release);
}

bool StepSequencerV2::hasDynamicParameterInfo(int32_t index) const {
    return index >= S::firstOfSequence && index <= S::Preset;
}

bool StepSequencerV2::setProperty(uint32_t property, const void* data, int32_t size) {
    // Other data must not be read: the audio side may be writing it.
    const bool isText =
        property == SequencerProperty::contentRoot || property == SequencerProperty::presetFolder;
    const auto* text = static_cast<const char*>(data);
    const size_t length = isText && data && size > 0 ? strnlen(text, size_t(size)) : 0;
    int32_t number = -1;
    if (data && size == sizeof number) std::memcpy(&number, data, sizeof number);

    switch (property) {
        case Property::partEntry:
            // Parts that it plays no more must not keep a note.
            if (notesSent &&
                static_cast<const H3PartTreeEntry*>(data)->descendantCount < getEntry()->descendantCount)
                sendAllNotesOff();
            H3MidiPart::setProperty(property, data, size);
            findTarget();
            return true;
        case SequencerProperty::contentRoot:
            if (length > 0 && length < 1024) contentRoot.assign(text, length);
            hasContentRoot = !contentRoot.empty();
            return false;
        case SequencerProperty::storePreset:
            storePreset(number);
            return false;
        case SequencerProperty::resetGroup:
            if (size != sizeof number || !data) return false;
            if (number < 1 || number >= int32_t(std::size(parameterGroups))) number = 0;
            resetGroups.fetch_or(1u << number, std::memory_order_relaxed);
            hasRequests.store(true, std::memory_order_release);
            return false;
        case SequencerProperty::presetFolder:
            if (length > 0 && length < 128) presetFolder.assign(text, length);
            loadPreset();
            return false;
        case Property::loadBegins:
        case Property::loadEnds:
            loading.store(property == Property::loadBegins, std::memory_order_relaxed);
            return true;
        default:
            return H3MidiPart::setProperty(property, data, size);
    }
}

const void* StepSequencerV2::getProperty(uint32_t property, int32_t* size) {
    if (property != SequencerProperty::playedStep) return H3MidiPart::getProperty(property, size);
    propertyResult = shownStep.load(std::memory_order_relaxed);
    *size = sizeof propertyResult;
    return &propertyResult;
}

// Presets. The message thread reads and writes their files, the audio side applies the values.

void StepSequencerV2::idle() {
    H3MidiPart::idle();
    if (presetWanted.exchange(false, std::memory_order_acquire)) loadPreset();
}

std::string StepSequencerV2::getPresetPath(int32_t choice) const {
    const auto names = getParameterInfo(S::Preset)->type->getStrings();
    return contentRoot + "/Step Sequencer/" + presetFolder + "/" + std::string(names[size_t(choice)]) +
           ".stsq";
}

void StepSequencerV2::loadPreset() {
    const int32_t choice = getParameterInfo(S::Preset)->type->toStep(getParameter(S::Preset));
    if (choice == 0 || contentRoot.empty()) return;
    const auto preset = SequencerPreset::read(getPresetPath(choice));
    if (!preset) return;
    loadedPreset.write({choice, *preset});
    hasRequests.store(true, std::memory_order_release);
}

// Selects the preset only when all of it is written: selecting one loads it.
void StepSequencerV2::storePreset(int32_t slot) {
    if (slot < 0 || slot > 7 || contentRoot.empty()) return;
    SequencerPreset preset;
    for (int32_t i = 0; i < SequencerPreset::size; ++i)
        preset.values[size_t(i)] = getParameter(S::firstOfSequence + i);

    const int32_t choice = slot + (getParameter(S::Factory) > 0.5f ? firstFactoryPreset : firstUserPreset);
    if (!preset.write(getPresetPath(choice))) return;
    storedChoice.store(choice, std::memory_order_relaxed);
    hasRequests.store(true, std::memory_order_release);
}

void StepSequencerV2::takeRequests() {
    if (!hasRequests.load(std::memory_order_relaxed)) return;
    hasRequests.exchange(false, std::memory_order_acquire);  // pairs with the releases above
    if (const int32_t choice = storedChoice.exchange(0, std::memory_order_relaxed))
        H3MidiPart::setParameter(S::Preset, float(choice) / float(lastPreset));
    for (uint32_t groups = resetGroups.exchange(0, std::memory_order_relaxed); groups != 0;
         groups &= groups - 1) {
        const auto& group = parameterGroups[std::countr_zero(groups)];
        for (int32_t i = group.first; i < group.end; ++i) setParameter(i, infoTable[i].defaultValue);
    }
    if (!loadedPreset.update()) return;
    const auto& [choice, preset] = loadedPreset.get();
    if (choice != infoTable[S::Preset].type->toStep(getParameter(S::Preset)))
        return;  // another was chosen since
    sendAllNotesOff();
    recalling = true;
    for (int32_t i = 0; i < SequencerPreset::size; ++i) {
        const float value = preset.values[size_t(i)];
        if (value != SequencerPreset::missing) setParameter(S::firstOfSequence + i, value);
    }
    recalling = false;
    stepIndex %= settings.stepCount;
}

// The instrument that follows the steps: the part right below, when it asks for it.

void StepSequencerV2::findTarget() {
    const H3PartTreeEntry* entry = getEntry();
    const H3PartSlot* found = nullptr;
    int32_t size = 0;
    if (entry && entry->firstChild() != entry->nextSibling()) found = entry->firstChild()->part.get();
    if (found && !found->dsp->getProperty(code("acct"), &size)) found = nullptr;
    if (found == target && targetLinked) return;
    leaveTarget();
    target = found;
    linkTarget();
}

void StepSequencerV2::linkTarget() {
    if (!target || targetLinked || target->state == H3PartSlot::State::Resetting) return;
    targetLinked = true;
    target->dsp->setProperty(code("pSeq"), this, sizeof(this));
    report(code("SC1s"), settings.smoothing[0]);
    report(code("SC2s"), settings.smoothing[1]);
}

// The target must not keep a pointer to a deleted sequencer, so it is notified even while it is being reset.
void StepSequencerV2::leaveTarget() {
    if (targetLinked) target->dsp->setProperty(code("pSeq"), nullptr, 0);
    targetLinked = false;
}

void StepSequencerV2::report(uint32_t track, float value) {
    if (targetLinked && target->state != H3PartSlot::State::Resetting)
        target->dsp->setProperty(track, &value, sizeof value);
}

void StepSequencerV2::sendLegato(bool on) {
    const auto value = uint8_t(on);
    if (targetLinked && target->state != H3PartSlot::State::Resetting)
        target->dsp->setProperty(code("SqLg"), &value, sizeof value);
}

}  // namespace Zel::H3M
