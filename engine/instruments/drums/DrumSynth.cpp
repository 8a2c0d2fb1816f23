// The parameters, properties and kits of the drum synthesizer.
#include "engine/instruments/drums/DrumSynth.h"

#include "engine/patch/H3Patch.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M {

using namespace Drum;
constexpr auto relaxed = std::memory_order_relaxed;

namespace {

constexpr int32_t chunkValue = 1089;  // the whole state is in the parameters
constexpr int32_t kick9Hold = moduleStart[MK9] + Kick9::Hold;

bool isMacro(int32_t index) {
    return index >= Macro1 && index < Macro1 + macroCount;
}

// "440Hz (A)", "435Hz (A-20)"
ShortText describeFrequency(float hz) {
    constexpr const char* notes[] = {"A", "Bb", "B", "C", "Db", "D", "Eb", "E", "F", "Gb", "G", "Ab"};
    const float semitones = std::log(hz / 6.875f) / 0.057762265f;
    const auto nearest = int32_t(semitones + 0.5f);
    const float cents = (semitones - float(nearest)) * 100.0f;
    ShortText text = formatFixed(hz, 0);
    text.append("Hz (").append(notes[nearest % 12]);
    if (std::abs(cents) >= 1.0f) text.append(formatInteger(std::lround(cents), true));
    return text.append(")");
}

}  // namespace

DrumSynth::DrumSynth(kxDSP_Parent* owner, H3ProcessContext* context)
    : DREXVoiceManagedDSP(owner, context), patch(H3Patch::fromOwner(owner)) {
    registerParameters(parameterTable, publicParameterCount, parameterCount);
    if (patch) setPatch(&patch->getVoices());
    setMaxVoices(2);
}

bool DrumSynth::prepare(H3ProcessContext* newContext) {
    releaseVoices();
    Instrument::prepare(newContext);
    cache.prepare(context->sampleRate);
    markSettingsStale();
    return true;
}

void DrumSynth::idle() {
    if (displayChanged.exchange(false, relaxed)) notifyObserver(ObserverCode::instrumentChanged, pitchText);
    loadNoises();
    kits.collect();
    const KitRequest request = wantedKit.load(relaxed);
    if (!std::exchange(isKitDue, false) && request == kits.latest().request) return;
    const std::string_view instrument =
        parameterTable[Drum::Instrument].type->getStrings()[size_t(request.instrument)];
    const std::string_view model = modelInfo(request.instrument).type->getStrings()[size_t(request.model)];
    const std::string path = root + "/" + std::string(instrument) + "/" + std::string(model);
    kits.publish(
        std::make_unique<LoadedKit>(LoadedKit{request, root.empty() ? DrumKit() : DrumKit::load(path)}));
}

// Properties

void DrumSynth::setContentRoot(const void* text, int32_t size) {
    const std::string_view bytes(static_cast<const char*>(text), text ? size_t(std::max(size, 0)) : 0);
    const std::string_view folder = bytes.substr(0, bytes.find('\0'));
    if (folder.empty() || (folder == root && !noiseSets.empty())) return;
    isKitDue |= folder != root;
    root = folder;
    areNoisesDue = true;
}

void DrumSynth::loadNoises() {
    if (!std::exchange(areNoisesDue, false) || !patch || !patch->getContentManager()) return;
    std::unique_ptr<DrumNoises> loaded = DrumNoises::load(*patch->getContentManager(), root + "/Noises/");
    if (!loaded) return;
    noises.store(noiseSets.emplace_back(std::move(loaded)).get(),
                 std::memory_order_release);  // pairs with the acquire in startHit
}

bool DrumSynth::setProperty(uint32_t code, const void* data, int32_t size) {
    switch (code) {
        case contentRoot:
            setContentRoot(data, size);
            loadNoises();
            return false;
        case Property::contentFolder:  // the noises come with the next idle: a copy for reading values needs
                                       // none
            setContentRoot(data, size);
            return true;
        case restoreBegins:
            restoring.store(true, relaxed);
            return false;
        case Property::loadBegins:
            readsDocument = true;
            restoring.store(true, relaxed);
            [[fallthrough]];
        case reloadOnRestore:
            reloadsOnRestore.store(true, relaxed);
            return true;
        case Property::loadEnds:
            endDocument();
            return true;
        default:
            return code == Property::patchState || code == Property::patchStateAlias;
    }
}

// A document that asks for no kit has only moved knobs.
void DrumSynth::endDocument() {
    readsDocument = false;
    if (wantedKit.load(relaxed) != playingKit) return;
    restoring.store(false, relaxed);
    applyMacros();
}

const void* DrumSynth::getProperty(uint32_t code, int32_t* size) {
    const auto text = [size](const ShortText& value) {
        *size = int32_t(value.view().size() + 1);
        return value.c_str();
    };
    if (code >= firstMacroName && code < firstMacroName + macroCount)
        return text(kits.latest().kit.macros[code - firstMacroName].name);
    if (const int32_t index = pitchParameter.load(relaxed); code == pitchText && index > 0)
        return text(shownPitch = describePitch(index));
    if (code == hiddenValuesChanged) {
        *size = 1;
        return &(shownHiddenChanged = hiddenChanged.exchange(false, relaxed));
    }
    const bool isChunk = code == Property::patchState || code == Property::patchStateAlias;
    *size = isChunk ? sizeof chunkValue : 0;
    return isChunk ? &chunkValue : nullptr;
}

ShortText DrumSynth::describePitch(int32_t index) const {
    const kxParameterType& type = *getParameterInfo(index)->type;
    const bool isFrequency = std::ranges::count(frequencyParameters, index) > 0;
    return isFrequency ? describeFrequency(type.toPlain(getParameter(index)))
                       : type.formatText(getParameter(index));
}

// Parameters

bool DrumSynth::hasDynamicParameterInfo(int32_t index) const {
    return index == Model || (index >= Velo && index <= Velo2Target) || isMacro(index);
}

const kxParameterInfo* DrumSynth::getParameterInfo(int32_t index) const {
    if (index < 0 || index >= parameterCount) return nullptr;
    if (index == Model) return &modelInfo(getStep(Drum::Instrument));
    if (isMacro(index) && !(macrosWithTargets.load(relaxed) >> (index - Macro1) & 1))
        return &blankMacroInfo(index - Macro1);
    for (const Module module : {MKt, MKt2})
        if (index == moduleStart[module] + Modal::Freq)
            return &modalFrequencyInfo(module, isOn(moduleStart[module] + Modal::FreqX10));
    return parameterTable + index;
}

void DrumSynth::setParameter(int32_t index, float value) {
    if (index < 0 || index >= parameterCount) return;
    if (index < publicParameterCount)
        kxDSP::setParameter(index, value);
    else
        storeParameter(index, value);
    cache.setDirty(true);
    markSettingsStale();

    if (index == Model) {
        const bool mayReload = reloadsOnRestore.load(relaxed) || !restoring.load(relaxed);
        if (mayReload && getStep(Model) != wantedKit.load(relaxed).model) requestKit();
    } else if (index == Drum::Instrument) {
        switchInstrument();
    } else if (index == Velo2Target) {
        // The macro that velocity has moved returns to its knob.
        if (std::exchange(velo2Target, getStep(index)) != getStep(index)) applyMacros();
    } else if (isMacro(index)) {
        applyMacro(index - Macro1, value);
    } else if (index == kick9Hold) {
        isHoldEndless = value > 0.99f;
    }
    if (index != 0 && index == pitchParameter.load(relaxed)) displayChanged.store(true, relaxed);
}

void DrumSynth::applyMacro(int32_t macro, float knob) {
    hiddenChanged.store(true, relaxed);
    if (readsDocument) return;  // the targets may be those of another kit
    for (const DrumMacro::Target& target : macros[size_t(macro)].getTargets()) {
        setOwnParameter(target.parameter, target.valueAt(knob));
        if (target.parameter == kick9Hold) isHoldEndless = knob > 0.995f;
    }
}

void DrumSynth::applyMacros() {
    for (int32_t macro = 0; macro < macroCount; ++macro) applyMacro(macro, getParameter(Macro1 + macro));
}

// Kits

void DrumSynth::switchInstrument() {
    hiddenChanged.store(true, relaxed);
    if (!restoring.load(relaxed)) {
        if (getStep(Drum::Instrument) == wantedKit.load(relaxed).instrument) return;
        setOwnParameter(Model, 0.0f);
    }
    requestKit();
}

void DrumSynth::requestKit() {
    wantedKit.store(
        {wantedKit.load(relaxed).serial + 1, int16_t(getStep(Drum::Instrument)), int16_t(getStep(Model))},
        relaxed);
    notifyObserver(ObserverCode::infoChanged, -1);
}

// A kit that is no longer the chosen one is dropped.
void DrumSynth::adoptKit() {
    if (!kits.isWaiting()) return;
    kits.adopt([](const LoadedKit&) {});
    const auto& [request, kit] = kits.get();
    if (request != wantedKit.load(relaxed)) return;
    const bool isSameChoice = std::exchange(playingKit, request) == request;  // from another folder
    const bool keepsKnobs = restoring.exchange(false, relaxed) || (isSameChoice && hasOwnKnobs);
    hasOwnKnobs = keepsKnobs || kit.hasSound;
    loadKit(kit, keepsKnobs);
}

void DrumSynth::loadKit(const DrumKit& kit, bool keepsKnobs) {
    macros = {};
    if (kit.hasSound) {
        if (!keepsKnobs)
            for (const int32_t index : {Velo, Velo2, Velo2Target})
                setOwnParameter(index, parameterTable[index].defaultValue);
        for (int32_t index = firstModuleParameter; index < parameterCount; ++index)
            if (const std::optional<float> value = kit.values[size_t(index)]) setOwnParameter(index, *value);
        pitchParameter.store(kit.pitchParameter, relaxed);
    }

    macros = kit.macros;
    uint32_t withTargets = 0;
    for (int32_t number = 0; number < macroCount; ++number) {
        const DrumMacro& macro = macros[size_t(number)];
        if (macro.targetCount == 0) continue;
        withTargets |= 1u << number;
        if (!keepsKnobs) setOwnParameter(Macro1 + number, macro.defaultValue);
    }
    applyMacros();
    macrosWithTargets.store(withTargets, relaxed);
    displayChanged.store(true, relaxed);
    notifyObserver(ObserverCode::infoChanged, -1);
}

}  // namespace Zel::H3M
