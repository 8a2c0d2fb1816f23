/*
 * Supplies the default behaviour of an audio object: a table of parameter descriptions, an array
 * of their current values and one owned observer. registerParameters fills the array from the
 * table's defaults, so it has to come before values are read or set. After that setParameter
 * stores a value and then tells the observer, while other threads may read it through
 * getParameter.
 */
#include "engine/core/kxDSP.h"

#include <algorithm>
#include <atomic>
#include <cstring>

namespace Zel::H3M {

kxDSP::~kxDSP() {
    setObserver(nullptr);
}

// Takes ownership of the new observer and deletes the previous one; the destructor passes null to
// delete the last.
void kxDSP::setObserver(std::unique_ptr<kxObserver> newObserver) {
    // release: pairs with the acquire in getObserver
    delete observer.exchange(newObserver.release(), std::memory_order_acq_rel);
}

void kxDSP::release() {
    // Sent while the object is still whole; by the time of the base destructor its derived parts
    // are gone.
    notifyObserver(ObserverCode::released, -1);
    delete this;
}

bool kxDSP::prepare(H3ProcessContext* newContext) {
    if (newContext) context = newContext;
    return true;
}

void kxDSP::process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) {
    // Without this flag the buffers may hold signal from others, to which a silent object adds
    // nothing.
    if (!(*flags & ProcessFlag::outputsInvalid)) return;
    *flags &= ~ProcessFlag::outputsInvalid;
    const int32_t channels = std::min(context->outputChannels, 6);
    for (int32_t channel = 0; channel < channels; ++channel)
        std::fill_n(outputs[channel] + offset, frames, 0.0f);
}

void kxDSP::idle() {
    if (kxObserver* listening = getObserver()) listening->idle();
}

int32_t kxDSP::findParameter(const char* key, int32_t hint) const {
    if (!key) return -1;
    const int32_t count = getParameterCount(true);
    const int32_t start = hint >= 0 && hint < count ? hint : 0;
    for (int32_t step = 0; step < count; ++step) {
        // Wraps around at the end: with 5 parameters and hint 3 the order is 3, 4, 0, 1, 2.
        const int32_t index = start + step < count ? start + step : start + step - count;
        const kxParameterInfo* info = getParameterInfo(index);
        if (info && info->key && std::strcmp(info->key, key) == 0) return index;
    }
    return -1;
}

void kxDSP::setParameter(int32_t index, float value) {
    if (index < 0 || index >= totalCount) return;
    storeParameter(index, value);
    notifyObserver(ObserverCode::parameterChanged, index, value);
}

// Values are read by other threads while the audio side sets them: each is atomic by itself, so relaxed order
// is enough.
void kxDSP::storeParameter(int32_t index, float value) {
    std::atomic_ref(values[index]).store(value, std::memory_order_relaxed);
}

float kxDSP::getParameter(int32_t index) const {
    return std::atomic_ref(values[index]).load(std::memory_order_relaxed);
}

float kxDSP::getLatestParameter(int32_t index) const {
    const kxObserver* const observer = getObserver();
    // A value posted through the observer wins over the stored one.
    const std::optional<float> posted = observer ? observer->getPostedValue(index) : std::nullopt;
    return posted ? *posted : getParameter(index);
}

void kxDSP::resetParametersToDefaults() {
    for (int32_t index = 0; index < totalCount; ++index) storeParameter(index, infoTable[index].defaultValue);
}

uint32_t kxDSP::getParameterGroup(int32_t index) const {
    const kxParameterInfo* info = getParameterInfo(index);
    return info ? info->group : 0;
}

const kxParameterInfo* kxDSP::getParameterInfo(int32_t index) const {
    return infoTable ? infoTable + index : nullptr;
}

void kxDSP::registerParameters(const kxParameterInfo* table, int32_t newPublicCount, int32_t newTotalCount) {
    infoTable = table;
    publicCount = newPublicCount;
    totalCount = newTotalCount;
    if (!values) values = std::make_unique<float[]>(totalCount);
    // Asks the virtual getParameterInfo; where that returns null, a newly allocated value stays 0.
    for (int32_t index = 0; index < totalCount; ++index)
        if (const kxParameterInfo* info = getParameterInfo(index)) storeParameter(index, info->defaultValue);
}

}  // namespace Zel::H3M
