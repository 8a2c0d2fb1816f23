#include "engine/instruments/fm/EffectSlot.h"

#include <algorithm>

namespace Zel::H3M {

namespace {

// Some values of an effect change what others mean: the instrument's observer is notified of it for the slot.
struct DisplayRelay final : kxObserver {
    DisplayRelay(kxDSP& instrument, int32_t firstValue) : instrument(instrument), firstValue(firstValue) {}

    int32_t notify(kxDSP*, int32_t code, int32_t index, float, void*, int32_t) override {
        kxObserver* const observer = instrument.getObserver();
        if (code != ObserverCode::infoChanged || !observer) return 0;
        return observer->notify(&instrument, code, index < 0 ? index : firstValue + index, 0.0f, nullptr, 0);
    }

    kxDSP& instrument;
    const int32_t firstValue;
};

}  // namespace

// Message thread

std::unique_ptr<EffectSlot::Effect> EffectSlot::build(int32_t type) const {
    auto effect = std::make_unique<Effect>();
    effect->type = type;
    const DspFactory create = SlotEffects::types[type].create;
    if (!create) return effect;
    effect->changes = changes.load(std::memory_order_acquire);  // pairs with the release in valueChanged
    effect->dsp.reset(create(&instrument, instrument.getContext()));
    effect->dsp->prepare(instrument.getContext());
    sendValues(*effect);
    effect->dsp->prepare(nullptr);  // so that nothing has to ramp to its value
    effect->dsp->setObserver(std::make_unique<DisplayRelay>(instrument, choice + 1));
    return effect;
}

void EffectSlot::sendValues(const Effect& effect) const {
    if (!effect.dsp) return;
    const int32_t count = std::min(effect.dsp->getParameterCount(false), valueCount);
    for (int32_t value = 0; value < count; ++value)
        effect.dsp->setParameter(value, instrument.getLatestParameter(choice + 1 + value));
}

void EffectSlot::prepare(H3ProcessContext* context) {
    const auto adopt = [this] { effects.adopt([](const Effect&) {}); };
    adopt();
    if (effects.get().type != getType()) {
        effects.publish(build(getType()));
        adopt();
    } else if (effects.get().dsp) {
        sendValues(effects.get());  // it may have been built while they changed
        effects.get().dsp->prepare(context);
    }
    effects.collect();
    wet = 1.0f;
    sounded = false;
}

void EffectSlot::idle() {
    effects.collect();
    const int32_t type = SlotEffects::choices.toStep(instrument.getLatestParameter(choice));
    if (effects.latest().type != type) effects.publish(build(type));
    if (effects.latest().dsp) effects.latest().dsp->idle();
}

const kxParameterInfo* EffectSlot::getInfo(int32_t value) const {
    const int32_t type = getType();
    const SlotEffects::Parameters& known = SlotEffects::describe()[size_t(type)];
    kxParameterInfo& info = infos[value] = records[1 + value];
    if (size_t(value) >= known.size()) return &info;

    const kxParameterInfo& effects =
        known[size_t(value)].isDynamic ? getDynamicInfo(type, value) : known[size_t(value)];
    info.defaultValue = effects.defaultValue;
    info.name = effects.name;
    info.type = effects.type;
    info.description = effects.description;
    return &info;
}

const kxParameterInfo& EffectSlot::getDynamicInfo(int32_t type, int32_t value) const {
    if (model.type != type) {
        model.type = type;
        model.dsp.reset(SlotEffects::types[type].create(&instrument, instrument.getContext()));
    }
    sendValues(model);
    return *model.dsp->getParameterInfo(value);
}

bool EffectSlot::isHidden(int32_t value) const {
    return size_t(value) >= SlotEffects::describe()[size_t(getType())].size();
}

// Audio

float EffectSlot::getDefault(int32_t type, int32_t value) {
    const SlotEffects::Parameters& known = SlotEffects::describe()[size_t(type)];
    return size_t(value) < known.size() ? known[size_t(value)].defaultValue : 0.0f;
}

void EffectSlot::valueChanged(int32_t value) {
    changes.fetch_add(1, std::memory_order_release);  // pairs with the acquire in build
    const Effect& live = effects.get();
    if (live.type != getType() || !live.dsp || value >= live.dsp->getParameterCount(false)) return;
    live.dsp->setParameter(value, instrument.getParameter(choice + 1 + value));
}

void EffectSlot::notify(uint32_t flags, double value) {
    if (effects.get().dsp) effects.get().dsp->notify(flags, value);
}

// Once the former effect is out.
void EffectSlot::adoptEffect() {
    if (!effects.isWaiting() || (effects.get().dsp && wet > 0.0f && sounded)) return;
    effects.adopt([](const Effect&) {});
    wet = sounded ? 0.0f : 1.0f;  // after silence, the next note has all of it
    const Effect& live = effects.get();
    if (!live.dsp) return;
    if (live.changes != changes.load(std::memory_order_relaxed))  // since it was built
        for (int32_t value = 0; value < valueCount; ++value) valueChanged(value);
    live.dsp->notify(Transport::tempoChanged | Transport::meterChanged | Transport::jumped |
                         (instrument.getContext()->playing ? Transport::started : 0),
                     0.0);
}

bool EffectSlot::process(float** buffers, float* const* spare, int32_t frames, bool sounds) {
    adoptEffect();
    const Effect& live = effects.get();
    if (!live.dsp) {
        sounded = sounds;
        return sounds;
    }

    constexpr float fadeSeconds = 0.01f;
    const bool leaves = effects.isWaiting();
    const bool fades = leaves || wet < 1.0f;
    const float step = (leaves ? -0.5f : 0.5f) * instrument.getContext()->inverseSampleRate / fadeSeconds;
    const auto wetAt = [&](int32_t frame) { return std::clamp(wet + step * float(frame), 0.0f, 1.0f); };
    if (fades)
        for (int channel = 0; channel < 2; ++channel) {
            std::copy_n(buffers[channel], frames, spare[channel]);
            for (int32_t i = 0; i < frames; ++i) buffers[channel][i] *= std::min(2.0f * wetAt(i), 1.0f);
        }

    int32_t flags = sounds ? 0 : ProcessFlag::inputSilent | ProcessFlag::outputSilent;
    float* inPlace[8] = {buffers[0], buffers[1]};
    live.dsp->process(inPlace, inPlace, frames, &flags, 0);
    const bool hasOutput = !(flags & ProcessFlag::outputSilent);
    sounded = sounds || hasOutput;
    if (!fades) return hasOutput;

    for (int channel = 0; channel < 2; ++channel) {
        float* output = buffers[channel];
        const float* dry = spare[channel];
        for (int32_t i = 0; i < frames; ++i)
            output[i] = dry[i] + (output[i] - dry[i]) * std::max(2.0f * wetAt(i) - 1.0f, 0.0f);
    }
    wet = std::clamp(wet + step * float(frames), 0.0f, 1.0f);
    return sounded;
}

}  // namespace Zel::H3M
