#include "engine/registry/DspRegistry.h"

#include "engine/core/H3Part.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

namespace {

std::deque<DspTypeEntry>& types() {
    static std::deque<DspTypeEntry> list;
    return list;
}

void registerDspTypes() {
    addDspType("H3Part", create<H3Part>, DspKind::Effect);
    registerMidiParts();
    registerInstruments();
    registerDynamicsEffects();
    registerEqEffects();
    registerMixingEffects();
    registerSurroundEffects();
    registerToolEffects();
    registerModulationEffects();
    registerRhythmEffects();
    registerPitchEffects();
    registerSpectralEffects();
    registerDistortionEffects();
    registerCharacterEffects();
    registerChainEffects();
    registerDelayEffects();
    registerReverbEffects();
}

}  // namespace

const DspTypeEntry* addDspType(const char* name, DspFactory factory, DspKind kind) {
    for (const DspTypeEntry& entry : types())
        if (std::string_view(entry.name) == name) return &entry;
    return &types().emplace_back(DspTypeEntry{name, factory, kind});
}

const std::deque<DspTypeEntry>& dspTypeList() {
    [[maybe_unused]] static const bool isRegistered = (registerDspTypes(), true);
    return types();
}

const DspTypeEntry* findDspType(std::string_view name) {
    for (const DspTypeEntry& entry : dspTypeList())
        if (name == entry.name) return &entry;
    return nullptr;
}

}  // namespace Zel::H3M
