// The parameters of the FM instrument, and what the message thread does for it.
#include "engine/instruments/fm/VO6.h"

#include <algorithm>

#include "engine/parameters/SharedTypes.h"
#include "engine/patch/H3Patch.h"

namespace Zel::H3M::VO6 {

namespace {

constexpr kxParameterInfo withType(kxParameterInfo info, const kxParameterType* type) {
    info.type = type;
    return info;
}

}  // namespace

static_assert(parameterCount <= FmInstrument::mostParameters);

VO6::VO6(kxDSP_Parent* owner, H3ProcessContext* context)
    : FmInstrument(owner, context, parameterCount),
      samples(patch ? patch->getContentManager() : nullptr),
      slots{{*this, parameterTable + FxA},
            {*this, parameterTable + FxA + slotSize},
            {*this, parameterTable + FxA + 2 * slotSize},
            {*this, parameterTable + FxA + 3 * slotSize},
            {*this, parameterTable + FxA + 4 * slotSize}} {
    SlotEffects::describe();  // here, so that the audio thread finds it
    registerParameters(parameterTable, parameterCount, parameterCount);
    applyParameters();
}

bool VO6::prepare(H3ProcessContext* newContext) {
    FmInstrument::prepare(newContext);
    filterEnvelope.setSampleRate(ticksPerSecond());
    for (H3AudioBuffer& buffer : buffers) buffer.setSize(context->blockSize, 0, true);
    lfoFollow = perTick(0.0013f);
    quickFade = 1.0f - perTick(0.003f);
    loopFade = 1.0f - perTick(0.033f);
    for (EffectSlot& slot : slots) slot.prepare(newContext);
    for (int32_t lfo = 0; lfo < lfoCount; ++lfo)
        freeLfos[lfo].start(lfoSettings[lfo], {.controlRate = ticksPerSecond(), .tempo = lfoTempo()});
    samples.load(getParameter(SampleChoice));
    level = levelTarget;
    return true;
}

void VO6::idle() {
    for (EffectSlot& slot : slots) slot.idle();
    samples.load(getLatestParameter(SampleChoice));
    kxDSP::idle();
}

bool VO6::setProperty(uint32_t code, const void* data, int32_t size) {
    if (code != Property::contentFolder) return FmInstrument::setProperty(code, data, size);
    const std::string_view text(static_cast<const char*>(data), data ? size_t(std::max(size, 0)) : 0);
    samples.setFolder(text.substr(0, text.find('\0')));
    return true;
}

// Parameters

bool VO6::hasDynamicParameterInfo(int32_t index) const {
    const bool isLfoRate =
        index >= Lfo1 && index < SampleChoice && (index - Lfo1) % lfoSize == LfoSettings::Rate;
    const bool isSlotValue = isInSlot(index) && slotPlaceOf(index).value >= 0;
    return isLfoRate || isSlotValue || index == SampleChoice;
}

const kxParameterInfo* VO6::getParameterInfo(int32_t index) const {
    static const kxParameterInfo syncedRates[lfoCount] = {
        withType(parameterTable[lfoParameter(0, LfoSettings::Rate)], &SharedTypes::noteValueLongFirst),
        withType(parameterTable[lfoParameter(1, LfoSettings::Rate)], &SharedTypes::noteValueLongFirst)};
    if (index < 0 || index >= parameterCount) return nullptr;
    if (!hasDynamicParameterInfo(index)) return parameterTable + index;
    if (const auto [slot, value] = slotPlaceOf(index); index >= FxA) return slots[slot].getInfo(value);
    if (index == SampleChoice) return &(sampleInfo = withType(parameterTable[index], &samples.getType()));
    const int32_t lfo = (index - Lfo1) / lfoSize;
    const bool isSynced = getParameter(lfoParameter(lfo, LfoSettings::Sync)) > 0.5f;
    return isSynced ? &syncedRates[lfo] : parameterTable + index;
}

bool VO6::isParameterHidden(int32_t index) const {
    const auto [slot, value] = slotPlaceOf(index);
    return isInSlot(index) && value >= 0 && slots[slot].isHidden(value);
}

void VO6::setParameter(int32_t index, float value) {
    if (isInSlot(index)) return setSlotParameter(index, value);
    FmInstrument::setParameter(index, value);
    for (int32_t lfo = 0; lfo < lfoCount; ++lfo)
        if (index == lfoParameter(lfo, LfoSettings::Sync))
            notifyObserver(ObserverCode::infoChanged, lfoParameter(lfo, LfoSettings::Rate));
}

void VO6::setSlotParameter(int32_t index, float value) {
    const SlotPlace place = slotPlaceOf(index);
    if (place.value < 0) return chooseEffect(index, value);
    kxDSP::setParameter(index, isParameterHidden(index) ? 0.0f : value);
    slots[place.slot].valueChanged(place.value);
}

// Each choice of another effect starts from that effect's defaults.
void VO6::chooseEffect(int32_t index, float value) {
    const int32_t former = SlotEffects::choices.toStep(getParameter(index));
    int32_t type = SlotEffects::choices.toStep(value);
    if (!SlotEffects::types[type].create) type = 0;
    kxDSP::setParameter(index, SlotEffects::choices.fromStep(type));
    if (type == former) return;
    for (int32_t i = 0; i < EffectSlot::valueCount; ++i)
        setOwnParameter(index + 1 + i, EffectSlot::getDefault(type, i));
    notifyObserver(ObserverCode::infoChanged, -1);
}

void VO6::applyParameter(int32_t index, float value) {
    if (index < Algorithm) {
        macros[index - Macro1] = value;
    } else if (index >= Op1 && index < FiltMode) {
        const int32_t op = (index - Op1) / operatorSize, parameter = (index - Op1) % operatorSize;
        if (parameter == Pan)
            operatorPans[op] = value;
        else if (parameter == Bus)
            operatorBuses[op] = Types::bus.toStep(value);
        else
            settings.setOperatorParameter(op, parameter, value);
    } else if (index >= FiltAttack && index < Lfo1) {
        filterEnvelope.setStage(index - FiltAttack, value);
    } else if (index >= Lfo1 && index < SampleChoice) {
        const int32_t lfo = (index - Lfo1) / lfoSize;
        lfoSettings[lfo].setParameter((index - Lfo1) % lfoSize, value);
        freeLfos[lfo].followSync();
    } else if (index >= Mod1 && index < FxA) {
        applyModulation(index - Mod1, value);
    } else {
        applySingle(index, value);
    }
}

void VO6::applySingle(int32_t index, float value) {
    switch (index) {
        case Algorithm:
            settings.algorithm = &fmAlgorithms[FmTypes::algorithm.toStep(value)];
            break;
        case Feedback:
            settings.feedback = value;
            break;
        case PlayingMode:
            playMode = Types::playingMode.toStep(value);
            break;
        case GlideTime:
            glideSeconds = Types::glideTime.toPlain(value);
            break;
        case Polyphony:
            polyphony = Types::polyphony.toStep(value);
            break;
        case Level:
            levelTarget = value * value * 1.9952623f;  // 6 dB at most
            break;
        case FiltMode:
            filterMode = VoiceFilter::Mode(Types::filterMode.toStep(value));
            forEachVoice<Voice>([](Voice& voice) {
                for (VoiceFilter::Memory& memory : voice.memories) memory = {};
            });
            break;
        case FiltCutoff:
            cutoff = value;
            break;
        case FiltReso:
            resonance = value;
            break;
        case FiltKey:
            filterKey = value;
            break;
        case FiltEnv:
            filterAmount = 2.0f * value - 1.0f;
            break;
        case SampleLevel:
            sampleLevel = value;
            break;
        case SampleTune:
            sampleTune = Types::sampleTune.toStep(value);
            break;
        case SampleKey:
            sampleKey = value > 0.5f;
            break;
        case SampleVel:
            sampleVelocity = value;
            break;
        case SampleBus:
            sampleBus = Types::bus.toStep(value);
            break;
    }
}

}  // namespace Zel::H3M::VO6
