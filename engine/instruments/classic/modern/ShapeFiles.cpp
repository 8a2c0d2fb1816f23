#include "engine/instruments/classic/modern/ShapeFiles.h"

namespace Zel::H3M::Modern {

namespace {
constexpr int32_t firstUserChoice = 9;
constexpr int32_t userSlots = 8;
}  // namespace

const kxParameterType* ShapeFiles::getPresetType() const {
    return StepModulatorSettings().getParameterType(StepModulatorSettings::Preset,
                                                    hasNamedPresets.load(std::memory_order_relaxed));
}

std::string ShapeFiles::pathOf(const std::string& root, int32_t choice) const {
    return root + "/LFO/" + bank + "/" + std::string(getPresetType()->getStrings()[size_t(choice)]) + ".lfo";
}

void ShapeFiles::setBank(const std::string& root, std::string_view name) {
    if (name.find_first_of("/\\") != name.npos || name.find("..") != name.npos) return;
    bank = name;
    hasNamedPresets.store(bank == "Bank A", std::memory_order_relaxed);
    loadShapeFile(root);
}

void ShapeFiles::idle(const std::string& root) {
    if (isWanted.exchange(false, std::memory_order_acquire)) loadShapeFile(root);
}

void ShapeFiles::loadShapeFile(const std::string& root) {
    const int32_t choice = getPresetType()->toStep(synth.getParameter(presetParameter));
    if (choice == 0 || root.empty()) return;
    if (const auto preset = SequencerPreset::read(pathOf(root, choice)))
        latest.write({choice, false, *preset});
}

void ShapeFiles::store(const std::string& root, int32_t userSlot) {
    if (userSlot < 0 || userSlot >= userSlots || root.empty()) return;
    SequencerPreset preset;
    preset.values.fill(SequencerPreset::missing);
    for (int32_t i = 0; i < valueCount; ++i)
        preset.values[size_t(i)] = synth.getParameter(presetParameter + firstField + i);
    const int32_t choice = firstUserChoice + userSlot;
    if (preset.write(pathOf(root, choice))) latest.write({choice, true});
}

}  // namespace Zel::H3M::Modern
