#include "plugin/processor/HostParameters.h"

#include <algorithm>

#include "engine/instruments/fm/VO6Parameters.h"
#include "engine/parameters/kxParameterType.h"
#include "plugin/facade/OutsideText.h"

namespace Zel {

using namespace H3M;

// Observes the engine, mostly on the audio side. It also lets instruments start their voices.
class HostParameters::Observer final : public kxObserver {
public:
    // first: the index of the part's first parameter in the flat list.
    Observer(HostParameters& parameters, int32_t first, int32_t count)
        : parameters(parameters), first(first), count(count) {}

    int32_t notify(kxDSP*, int32_t code, int32_t index, float, void* data, int32_t) override {
        if (code == ObserverCode::mayVoiceStart) *static_cast<int32_t*>(data) = 1;
        if (code == ObserverCode::infoChanged)
            parameters.didInfoChange.store(true, std::memory_order_relaxed);
        if (code == ObserverCode::parameterChanged && index >= 0 && index < count)
            parameters.mailbox.engineSet(first + index);
        return 0;
    }

    std::optional<float> getPostedValue(int32_t index) const override {
        return index < count ? parameters.mailbox.getPosted(first + index) : std::nullopt;
    }

private:
    HostParameters& parameters;
    const int32_t first;
    const int32_t count;
};

// What hosts know of one parameter. They read its steps once, and some its name too: so one whose type can
// change is continuous, and its name is at first one that never changes.
class HostParameters::Adapter final : public juce::AudioProcessorParameterWithID,
                                      private juce::AudioProcessorParameter::Listener {
public:
    Adapter(HostParameters& parameters, int32_t index, const char* name)
        : AudioProcessorParameterWithID(juce::ParameterID(juce::String(parameters.getKey(index)), 1), name),
          parameters(parameters),
          index(index),
          steps(parameters.canChangeType(index) ? juce::AudioProcessor::getDefaultNumParameterSteps()
                                                : parameters.getNumSteps(index)) {
        addListener(this);
    }

    float getValue() const override { return parameters.get(index); }
    void setValue(float value) override { parameters.set(index, value); }
    float getDefaultValue() const override { return parameters.getDefault(index); }

    juce::String getName(int maximumLength) const override {
        if (parameters.host.isBeingRead()) return name.substring(0, maximumLength);
        const std::lock_guard lock(parameters.messageSide);
        const char* const present = parameters.getInfo(index).name;
        const juce::String presentName = decodeText(present ? present : "");
        return (presentName == name ? name : name + ": " + presentName).substring(0, maximumLength);
    }
    int getNumSteps() const override { return steps; }
    bool isDiscrete() const override {
        return getNumSteps() != juce::AudioProcessor::getDefaultNumParameterSteps();
    }
    juce::String getText(float value, int maximumLength) const override {
        const juce::String text = parameters.getText(index, value);
        return maximumLength > 0 ? text.substring(0, maximumLength) : text;
    }
    float getValueForText(const juce::String& text) const override {
        return parameters.parseText(index, text);
    }

private:
    void parameterValueChanged(int, float) override {}
    void parameterGestureChanged(int, bool begins) override {
        if (begins) parameters.host.gestureBegins(index);
    }

    HostParameters& parameters;
    const int32_t index;
    const int steps;
};

std::vector<HostParameters::Place> HostParameters::findPlaces(const H3Patch& patch) {
    std::vector<Place> places;
    for (int32_t part = 0; part < patch.getPartCount(); ++part) {
        const kxDSP& dsp = *patch.getPartDsp(part);
        // A second part's keys get its number, so that each is unique.
        const std::string prefix = part == 0 ? "" : std::to_string(part + 1) + ".";
        for (int32_t index = 0; index < dsp.getParameterCount(false); ++index) {
            const kxParameterInfo& info = *dsp.getParameterInfo(index);
            places.push_back({part, index, prefix + info.key, info.defaultValue});
        }
    }
    return places;
}

HostParameters::HostParameters(juce::AudioPluginInstance& processor, H3Patch& patch,
                               std::recursive_mutex& messageSide, HostLink& host)
    : patch(patch),
      messageSide(messageSide),
      host(host),
      places(findPlaces(patch)),
      mailbox(int32_t(places.size())),
      editMarks(new std::atomic<uint32_t>[places.size()]()) {
    for (int32_t index = 0; index < size(); ++index) {
        const Place& place = places[size_t(index)];
        mailbox.initialise(index, patch.getPartParameter(place.part, place.index));
        processor.addHostedParameter(std::make_unique<Adapter>(*this, index, getInfo(index).name));
        if (canChangeType(index)) changingTypes.emplace_back(index, getInfo(index).type);
    }
    int32_t first = 0;
    for (int32_t part = 0; part < patch.getPartCount(); ++part) {
        const int32_t count = patch.getPartDsp(part)->getParameterCount(false);
        patch.getPartDsp(part)->setObserver(std::make_unique<Observer>(*this, first, count));
        first += count;
    }
}

HostParameters::~HostParameters() {
    for (int32_t part = 0; part < patch.getPartCount(); ++part) patch.getPartDsp(part)->setObserver(nullptr);
}

int32_t HostParameters::count(const H3Patch& patch) {
    int32_t sum = 0;
    for (int32_t part = 0; part < patch.getPartCount(); ++part)
        sum += patch.getPartDsp(part)->getParameterCount(false);
    return sum;
}

int32_t HostParameters::find(std::string_view key) const {
    const auto place =
        std::find_if(places.begin(), places.end(), [key](const Place& place) { return place.key == key; });
    return place == places.end() ? -1 : int32_t(place - places.begin());
}

const kxParameterInfo& HostParameters::getInfo(int32_t index) const {
    const Place& place = places[size_t(index)];
    return *patch.getPartParameterInfo(place.part, place.index);
}

bool HostParameters::isHidden(int32_t index) const {
    const Place& place = places[size_t(index)];
    return patch.getPartDsp(place.part)->isParameterHidden(place.index);
}

int HostParameters::getNumSteps(int32_t index) const {
    const kxParameterType* const type = getInfo(index).type;
    const int32_t steps = type ? type->getStepCount() : 0;
    return steps > 0 ? steps + 1 : juce::AudioProcessor::getDefaultNumParameterSteps();
}

// The list of samples is read once, before the host asks.
bool HostParameters::canChangeType(int32_t index) const {
    const Place& place = places[size_t(index)];
    return patch.getPartDsp(place.part)->hasDynamicParameterInfo(place.index) && index != VO6::SampleChoice;
}

void HostParameters::set(int32_t index, float value) {
    if (host.isEcho(index, value)) return;
    value = value >= 0.0f ? std::min(value, 1.0f) : 0.0f;  // nor NaN
    const float former = get(index);
    // First the mark: a state that is being loaded looks for it when it finds the value.
    editMarks[size_t(index)].store(editMark.load(std::memory_order_relaxed), std::memory_order_relaxed);
    mailbox.post(index, value);
    if (VO6::isInSlot(index) && VO6::slotPlaceOf(index).value < 0) postEffectDefaults(index, former, value);
    lastChange.store(Change::Edit, std::memory_order_relaxed);
}

// A chosen effect starts from its defaults. The engine sees to that with the next block, but a song that is
// saved before needs them, and the wrapper drops what the host sets if it equals the present value.
void HostParameters::postEffectDefaults(int32_t choice, float former, float present) {
    const int32_t type = SlotEffects::choices.toStep(present);
    if (type == SlotEffects::choices.toStep(former)) return;
    for (int32_t value = 0; value < int32_t(SlotEffects::describe()[size_t(type)].size()); ++value) {
        const int32_t index = choice + 1 + value;
        if (mailbox.postDefault(index, EffectSlot::getDefault(type, value))) host.valueChanged(index);
    }
}

void HostParameters::setAll(std::vector<float> values, bool notifyHost, MarkedEdits edits) {
    const uint32_t mark = editMark.load(std::memory_order_relaxed);
    host.stateIsLoading();
    mailbox.postState(std::move(values), [&](int32_t index, float value) {
        if (edits == MarkedEdits::Follow && editMarks[size_t(index)].load(std::memory_order_relaxed) == mark)
            return true;
        if (notifyHost && value != get(index)) host.valueChanged(index);
        return false;
    });
    host.stateIsLoading();  // again: the host may have been notified meanwhile
    lastChange.store(Change::Load, std::memory_order_relaxed);
}

void HostParameters::followEngine() {
    mailbox.fetchChanges(
        [this](int32_t index) {
            if (isHidden(index)) return get(index);  // the engine has no use for it, but a session keeps it
            return patch.getPartParameter(places[size_t(index)].part, places[size_t(index)].index);
        },
        [this](int32_t index) {
            host.valueChanged(index);
            engineChanges.push_back(index);
        });
    // A new type is noticed here even if its effect has not reported it, as one that is not yet built cannot.
    for (auto& [index, lastType] : changingTypes) {
        const kxParameterType* const type = getInfo(index).type;
        if (std::exchange(lastType, type) != type) didInfoChange.store(true, std::memory_order_relaxed);
    }
}

// The list that a value of a state is from; null for none. Types that other values decide on, such as those
// of rates in time with the song, aren't lists that grow.
const kxParameterType* HostParameters::getList(int32_t index, std::span<const float> state) const {
    const Place& place = places[size_t(index)];
    const kxParameterType* type = getInfo(index).type;
    if (const auto [slot, value] = VO6::slotPlaceOf(index); VO6::isInSlot(index) && value >= 0) {
        const float effect = state[size_t(index - 1 - value)];
        const auto& values = SlotEffects::describe()[size_t(SlotEffects::choices.toStep(effect))];
        const bool isKnown = size_t(value) < values.size() && !values[size_t(value)].isDynamic;
        type = isKnown ? values[size_t(value)].type : nullptr;
    } else if (index != VO6::SampleChoice &&
               patch.getPartDsp(place.part)->hasDynamicParameterInfo(place.index)) {
        type = nullptr;
    }
    return type && !type->getStrings().empty() ? type : nullptr;
}

std::string_view HostParameters::getChoice(int32_t index, std::span<const float> state) const {
    const kxParameterType* const type = getList(index, state);
    // Without its content the list of samples is empty, and what was chosen from it has no name.
    if (!type || type->getStepCount() == 0) return {};
    return type->getStrings()[size_t(type->toStep(state[size_t(index)]))];
}

float HostParameters::findChoice(int32_t index, std::string_view name, std::span<const float> state) const {
    const float saved = state[size_t(index)];
    const kxParameterType* const type = getList(index, state);
    if (!type) return saved;
    const auto names = type->getStrings();
    const auto place = std::find(names.begin(), names.end(), name);
    const int32_t step = int32_t(place - names.begin());
    return place == names.end() || type->toStep(saved) == step ? saved : type->fromStep(step);
}

juce::String HostParameters::getText(int32_t index, float value) const {
    const std::lock_guard lock(messageSide);
    const kxParameterType* const type = getInfo(index).type;
    return type ? decodeText(type->formatText(value)) : juce::String();
}

float HostParameters::parseText(int32_t index, const juce::String& text) const {
    const std::lock_guard lock(messageSide);
    const kxParameterType* const type = getInfo(index).type;
    const float present = get(index);
    return type ? std::clamp(type->parseText(text.toStdString(), present), 0.0f, 1.0f) : present;
}

}  // namespace Zel
