#include "engine/instance/H3Instance.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <mutex>

#include "engine/core/Log.h"
#include "engine/core/PropertyListChain.h"
#include "engine/parameters/SteppedTypes.h"
#include "engine/util/FlushToZero.h"
#include "engine/util/Numbers.h"
#include "engine/xml/XmlTree.h"

namespace Zel::H3M {

namespace {

// Settings that are parameters of every patch.
struct PatchSetting {
    int32_t setting;
    int32_t parameter;
};
constexpr PatchSetting patchSettings[] = {
    {GlobalSetting::MasterVolume, PatchParameter::MasterVolume},
    {GlobalSetting::MasterFineTune, PatchParameter::MasterFineTune},
    {GlobalSetting::MasterTranspose, PatchParameter::MasterTranspose},
    {GlobalSetting::BypassAllFX, PatchParameter::BypassAllFX},
};

// What a patch inherits from the one that it replaces.
constexpr int32_t keptParameters[] = {
    PatchParameter::Mute,      PatchParameter::Solo,
    PatchParameter::Level,     PatchParameter::Pan,
    PatchParameter::OutputBus, PatchParameter::MidiChannel,
    PatchParameter::MidiBus,   PatchParameter::AutomationChannel,
    PatchParameter::UiGroup,
};

}  // namespace

H3Instance::H3Instance(H3ProcessContext* context, content* sharedContent, int32_t voiceCount)
    : kxDSP(nullptr, context),
      ownContent(sharedContent ? nullptr : std::make_unique<content>()),
      contentManager(sharedContent ? sharedContent : ownContent.get()),
      voices(voiceCount) {
    h3DebugPrint(LogLevel::lifetimes, "instance %p", static_cast<void*>(this));
    for (int32_t index = 0; index < GlobalSetting::MaxCPUUsage; ++index)
        setGlobalSetting(index, GlobalSetting::table[index].defaultValue);
}

H3Instance::~H3Instance() {
    h3DebugPrint(LogLevel::lifetimes, "~instance %p", static_cast<void*>(this));
}

bool H3Instance::prepare(H3ProcessContext* newContext) {
    kxDSP::prepare(newContext);
    actAsAudioSide();  // from here on there are only patches that stay
    streams.prepare(context->blockSize, context->inputChannels, context->outputChannels);
    patches.forEach([&](H3Patch& patch) { patch.prepare(context); });
    quietIdles.store(0, std::memory_order_relaxed);
    return true;
}

// Audio

void H3Instance::process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) {
    const std::lock_guard lock(audioSide);
    const FlushToZero flushToZero;
    patches.adopt(*context);
    streams.inputStage(inputs, outputs, frames, offset);
    *flags &= ~ProcessFlag::outputsInvalid;
    patches.process(streams.getWorkBus(0), frames, flags, offset, *context);
    streams.outputStage();
    context->advance(frames);
    quietIdles.store(0, std::memory_order_relaxed);
}

bool H3Instance::handleEventForBus(const MidiRecord& record, int32_t bus) {
    const std::lock_guard lock(audioSide);
    patches.adopt(*context);
    patches.handleEvent(record, bus);
    return true;
}

void H3Instance::notify(uint32_t flags, double value) {
    const std::lock_guard lock(audioSide);
    patches.adopt(*context);
    patches.notify(flags, value);
}

// Patches

void H3Instance::idle() {
    // Hosts may stop their audio for as long as they like. Changes reach the patches all the same.
    if (quietIdles.fetch_add(1, std::memory_order_relaxed) >= 50) actAsAudioSide();
    patches.idle();
    patches.forEach([](H3Patch& patch) { patch.idle(); });
    contentManager->idle();
    kxDSP::idle();
}

// Does nothing when the audio side turns out to be there.
void H3Instance::actAsAudioSide() {
    const std::unique_lock lock(audioSide, std::try_to_lock);
    if (!lock) return;
    quietIdles.store(0, std::memory_order_relaxed);
    patches.adopt(*context);
    patches.skipFades();
    int32_t flags = 0;
    patches.process(streams.getWorkBus(0), 0, &flags, 0, *context);
}

PatchRef H3Instance::loadPatchFromMemory(std::string_view state) {
    if (state.empty()) return nullptr;  // a size of 0 would mean a zero-terminated text
    PatchRef patch(new H3Patch(this, context, contentManager, &voices, &streams));
    if (!patch->setProperty(Property::patchState, state.data(), int32_t(state.size()))) return nullptr;
    sendSettings(*patch);
    return patch;
}

PatchRef H3Instance::loadPatchFromFile(std::string_view path) {
    const ContentRef item = contentManager->load(path, false);
    return item ? loadPatchFromMemory(item->getText()) : nullptr;
}

// For a patch that doesn't play yet.
void H3Instance::sendSettings(H3Patch& patch) const {
    for (const PatchSetting& entry : patchSettings)
        patch.setParameter(entry.parameter, settings[entry.setting]);
    patch.setParameter(PatchParameter::SoloActive, patches.isAnySoloed() ? 1.0f : 0.0f);
}

H3Patch* H3Instance::addPatch(PatchRef patch) {
    if (!patch) return nullptr;
    sendSettings(*patch);
    patch->prepare(nullptr);
    return patches.add(std::move(patch));
}

bool H3Instance::removePatch(H3Patch* patch, bool now) {
    std::replace(slots.begin(), slots.end(), patch, static_cast<H3Patch*>(nullptr));
    return patches.remove(patch, now);
}

H3Patch* H3Instance::setPatch(int32_t slot, PatchRef patch, bool keepSettings, bool removeNow) {
    if (slot < 0) return nullptr;
    if (size_t(slot) >= slots.size()) slots.resize(slot + 1);
    H3Patch* old = slots[slot];
    if (old && patch && keepSettings)
        for (const int32_t index : keptParameters) patch->setParameter(index, old->getLatestParameter(index));
    H3Patch* added = addPatch(std::move(patch));
    if (old) removePatch(old, removeNow);
    return slots[slot] = added;
}

void H3Instance::setChildParameter(kxDSP* child, int32_t index, float value) {
    if (index >= 0) child->setParameter(index, value);
}

// Settings

const kxParameterInfo* H3Instance::getGlobalSettingInfo(int32_t index) {
    return index >= 0 && index < GlobalSetting::count ? &GlobalSetting::table[index] : nullptr;
}

void H3Instance::setGlobalSetting(int32_t index, float value) {
    if (index < 0 || index >= GlobalSetting::MaxCPUUsage || !std::isfinite(value)) return;
    value = std::clamp(value, 0.0f, 1.0f);
    settings[index] = value;
    for (const PatchSetting& entry : patchSettings)
        if (entry.setting == index)
            patches.forEach([&](H3Patch& patch) { patch.postParameter(entry.parameter, value); });

    const int32_t step = GlobalSetting::table[index].type->toStep(value);
    if (index == GlobalSetting::MaxPolyphony) voices.setMaxVoices(step);
    if (index == GlobalSetting::OctaveDisplay)
        kxParameterTypeNote::setOctaveOfMiddleC(step == 0 ? 0 : step + 2);
}

float H3Instance::getGlobalSetting(int32_t index) const {
    if (index < 0 || index >= GlobalSetting::MaxCPUUsage) return 0.0f;
    const kxParameterType& type = *GlobalSetting::table[index].type;
    if (index == GlobalSetting::MaxPolyphony) return type.fromStep(voices.getMaxVoices());
    return index <= GlobalSetting::BypassAllFX ? settings[index]
                                               : type.fromStep(type.toStep(settings[index]));
}

std::string H3Instance::writeSettings() const {
    using namespace GlobalSetting;
    H3XmlNode root{"H3Instance"};
    for (const int32_t index : {MasterVolume, MasterFineTune, MasterTranspose, MaxPolyphony, MaxCPUUsage})
        root.add(table[index].key, formatFixed(getGlobalSetting(index), 4).string());
    for (int32_t group = 0; group < viewGroupCount; ++group)
        if (!viewGroupNames[group].empty())
            root.add(table[ViewGroupName1 + group].key, viewGroupNames[group]);
    return root.writeDocument("");
}

void H3Instance::readSettings(std::string_view text) {
    const std::optional<H3XmlNode> root = parseXml(text);
    if (!root || !root->nameIs("H3Instance")) return;
    for (const H3XmlNode& child : root->children)
        for (const kxParameterInfo& info : GlobalSetting::table) {
            if (!child.nameIs(info.key)) continue;
            if (info.type)
                setGlobalSetting(info.index, child.getFloat(info.defaultValue));
            else
                viewGroupNames[info.index - GlobalSetting::ViewGroupName1] = child.text.value_or("");
        }
}

// Properties

bool H3Instance::setProperty(uint32_t code, const void* data, int32_t size) {
    const std::string_view text(static_cast<const char*>(data), data ? size : 0);
    if (code >= GlobalSetting::ViewGroupName1 && code <= GlobalSetting::ViewGroupName8) {
        viewGroupNames[code - GlobalSetting::ViewGroupName1] = text.substr(0, text.find('\0'));
        return true;
    }
    bool used = false;
    switch (code) {
        case Property::instanceSettings:
            readSettings(text);
            return true;
        case Property::updateSolo:
            patches.updateSolo();
            return true;
        case Property::auxFold:
            if (text.size() == 1) streams.setAuxFold(text[0] != 0);
            return true;
        case Property::auxOutput: {
            int32_t channelAndSwitch[2];
            if (text.size() != sizeof(channelAndSwitch)) return false;
            std::memcpy(channelAndSwitch, data, sizeof(channelAndSwitch));
            streams.setOutputBusActive(channelAndSwitch[0], channelAndSwitch[1] != 0);
            return true;
        }
        case Property::contentFolder:
            contentFolder = text.substr(0, text.find('\0'));
            break;
        case Property::sendData:
        case Property::renameContent:
            break;
        default:
            return false;
    }
    patches.forEach([&](H3Patch& patch) { used |= patch.setProperty(code, data, size); });
    return used;
}

const void* H3Instance::getProperty(uint32_t code, int32_t* size) {
    if (code == Property::partListA || code == Property::partListB) {
        PropertyListChain chain(code);
        for (H3Patch* patch : slots)
            if (patch) chain.add(*patch);
        return chain.get(size);
    }
    const std::string* text = nullptr;
    if (code >= GlobalSetting::ViewGroupName1 && code <= GlobalSetting::ViewGroupName8)
        text = &viewGroupNames[code - GlobalSetting::ViewGroupName1];
    if (code == Property::contentFolder) text = &contentFolder;
    if (code == Property::instanceSettings) text = &(settingsText = writeSettings());
    if (!text) return kxDSP::getProperty(code, size);
    *size = int32_t(text->size()) + (text == &settingsText ? 0 : 1);
    return text->c_str();
}

}  // namespace Zel::H3M
