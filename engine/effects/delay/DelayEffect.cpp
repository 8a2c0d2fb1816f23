#include "engine/effects/delay/DelayEffect.h"

#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

constinit const kxParameterTypeOnOff DelayEffect::onOffType;
constinit const kxParameterTypeDelayTime DelayEffect::timeType;

DelayEffect::DelayEffect(kxDSP_Parent* owner, H3ProcessContext* context, const kxParameterInfo* table,
                         int32_t count, bool hasStrongFeedback)
    : DryWetEffect(owner, context),
      syncedTime(variant(table[Time], &echoLengths.type)),
      strongestFeedback(hasStrongFeedback ? 1.1f : 1.0f) {
    registerParameters(table, count, count);
}

const kxParameterInfo* DelayEffect::getParameterInfo(int32_t index) const {
    return index == Time && isSynced() ? &syncedTime : DryWetEffect::getParameterInfo(index);
}

// Echoes that never decay must not go on for ever in a patch that is switched off: they get ten seconds.
bool DelayEffect::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != Property::patchDisabled) return DryWetEffect::setProperty(property, data, size);
    const float seconds = delayOf(Time) * inverseSampleRate;
    core.setFeedback(std::min(getParameter(Feedback), std::pow(10.0f, -0.3f * seconds)));
    return true;
}

void DelayEffect::notify(uint32_t, double) {
    if (isSynced()) updateTimes();
}

void DelayEffect::setParameter(int32_t index, float value) {
    DryWetEffect::setParameter(index, value);
    switch (index) {
        case Sync:
            notifyObserver(ObserverCode::infoChanged, Time);
            [[fallthrough]];
        case Time:
            updateTimes();
            break;
        case Feedback:
            core.setFeedback(value * strongestFeedback);
            break;
        case LowCut:
        case HighCut:
            updateCuts();
            break;
        case Mix:
            setMix(value);
            break;
    }
}

float DelayEffect::delayOf(int32_t index) const {
    if (!isSynced()) return timeType.toPlain(getParameter(index)) * 0.001f * sampleRate;
    const double beat = context->samplesPerBeat > 0.0 ? context->samplesPerBeat : 0.5 * sampleRate;
    double samples = echoLengths.at(getParameter(index)) * beat;
    while (samples > StereoDelayCore::longestSeconds * sampleRate) samples *= 0.5;
    return float(samples);
}

void DelayEffect::updateTimes() {
    const float delay = delayOf(Time);
    setTimes({delay, delay});
}

void DelayEffect::setTimes(Frame delays) {
    core.setTimes(delays.left, delays.right);
    setLongestPause(std::max(delays.left, delays.right) * inverseSampleRate);
}

void DelayEffect::updateCuts() {
    core.setCuts(SharedTypes::lowFrequencyTable.toPlain(getParameter(LowCut)),
                 SharedTypes::highFrequencyTable.toPlain(getParameter(HighCut)));
}

void DelayEffect::build() {
    core.prepare(sampleRate);
}

void DelayEffect::settle() {
    core.settle();
}

void DelayEffect::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    for (int32_t i = 0; i < frames; ++i) {
        const Frame echo = core.read();
        core.write({channels[0][i], channels[1][i]}, echo);
        channels[0][i] = echo.left;
        channels[1][i] = echo.right;
    }
}

}  // namespace Zel::H3M
