/*
 * Runs a stereo feedback delay whose time is either a plain time or a note value at the context's
 * tempo. Changes of Sync, Time or tempo end in updateTimes, which converts the setting to samples
 * and hands it to the core and to the pause length. Derived delays override updateTimes,
 * updateCuts or makeWet to place their own stages in that path. While sync is on, getParameterInfo
 * swaps the description of the Time row.
 */
#include "engine/effects/delay/DelayEffect.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

constinit const kxParameterTypeDelayTime DelayEffect::timeType;

namespace {
int32_t findRow(const kxParameterInfo* table, int32_t count, std::string_view key) {
    // An absent key gives -1, which no row index equals, so the comparisons in setParameter simply
    // don't match.
    const auto* row = std::find_if(table, table + count, [&](const auto& info) { return info.key == key; });
    return row < table + count ? row->index : -1;
}
}  // namespace

// The table is read by position here, so Time must be its second row.
DelayEffect::DelayEffect(kxDSP_Parent* owner, H3ProcessContext* context, const kxParameterInfo* table,
                         int32_t count, bool hasStrongFeedback)
    : DryWetEffect(owner, context),
      syncedTime(variant(table[Time], &noteValueType)),
      strongestFeedback(hasStrongFeedback ? 1.1f : 1.0f),
      pingPong(findRow(table, count, "PingPong")),
      ratio(findRow(table, count, "Ratio")) {
    registerParameters(table, count, count);
}

const kxParameterInfo* DelayEffect::getParameterInfo(int32_t index) const {
    return index == Time && isSynced() ? &syncedTime : DryWetEffect::getParameterInfo(index);
}

// Echoes that never decay must not go on for ever in a patch that is switched off: they get ten seconds.
bool DelayEffect::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != Property::patchDisabled) return DryWetEffect::setProperty(property, data, size);
    const float seconds = delayOf(Time) * inverseSampleRate;
    // An echo may take ten seconds to lose 60 dB: at 0.5 s the limit is 10^-0.15, about 0.71, and
    // 20 passes leave 0.001. A lower feedback setting stays as it is.
    core.setFeedback(std::min(getParameter(Feedback), std::pow(10.0f, -0.3f * seconds)));
    return true;
}

void DelayEffect::notify(uint32_t, double) {
    followTempo();
    if (isSynced()) updateTimes();
}

double DelayEffect::samplesPerBeat() const {
    // Without a tempo, a beat lasts half a second, as at 120 beats per minute.
    return context->samplesPerBeat > 0.0 ? context->samplesPerBeat : 0.5 * sampleRate;
}

void DelayEffect::followTempo() {
    const double longest = StereoDelayCore::longestSeconds * sampleRate / samplesPerBeat();
    if (noteValueType.setLongest(longest) && isSynced()) showTimesAgain();
}

void DelayEffect::showTimesAgain() {
    for (int32_t index = 0; index < getParameterCount(true); ++index)
        if (hasDynamicParameterInfo(index)) notifyObserver(ObserverCode::infoChanged, index);
}

void DelayEffect::setParameter(int32_t index, float value) {
    DryWetEffect::setParameter(index, value);
    switch (index) {
        case Sync:
            // The longest usable note value is settled before the fallthrough computes the times
            // with it.
            followTempo();
            showTimesAgain();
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
    if (index == pingPong) core.setPingPong(value >= 0.5f);
    if (index == ratio) updateTimes();
}

float DelayEffect::delayOf(int32_t index) const {
    if (!isSynced()) return timeType.toPlain(getParameter(index)) * 0.001f * sampleRate;
    return float(double(noteValueType.getBeats(getParameter(index))) * samplesPerBeat());
}

void DelayEffect::updateTimes() {
    const float delay = delayOf(Time);
    setTimes(skewed({delay, delay}));
}

DelayEffect::Frame DelayEffect::skewed(Frame delays) const {
    if (ratio < 0) return delays;
    const float x = getParameter(ratio);  // of SharedTypes::delayRatio
    // At x = 0 the left side is halved and the right is whole; at 0.75 the left is whole and the
    // right has 0.75 of its length. Neither side is ever lengthened.
    return {delays.left * std::min(x + 0.5f, 1.0f), delays.right * std::min(1.5f - x, 1.0f)};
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
        // The echo is read before the input is stored, and the input is stored before its buffer
        // is overwritten below.
        core.write({channels[0][i], channels[1][i]}, echo);
        channels[0][i] = echo.left;
        channels[1][i] = echo.right;
    }
}

}  // namespace Zel::H3M
