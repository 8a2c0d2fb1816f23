/*
 * Keeps tempo, meter and position, and derives from tempo and sample rate the beats per sample by
 * which advance moves the position.
 */
#include "engine/core/H3ProcessContext.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

// A host that reports others is wrong, and delays and sweeps that follow the song are not made for them.
constexpr double slowestTempo = 1.0, fastestTempo = 5000.0;  // beats per minute

void H3ProcessContext::setSampleRate(float rate) {
    sampleRate = rate;
    inverseSampleRate = rate != 0.0f ? 1.0f / rate : 0.0f;
    updateBeatRates();
}

bool H3ProcessContext::setTempo(double beatsPerMinute) {
    // Written as a negation so that NaN, for which the comparison is false, is refused too.
    if (!(beatsPerMinute >= 0.0) || !std::isfinite(beatsPerMinute)) return false;
    if (beatsPerMinute != 0.0) beatsPerMinute = std::clamp(beatsPerMinute, slowestTempo, fastestTempo);
    // Compared after clamping: a host that keeps reporting 6000 sets 5000 once and then gets
    // false.
    if (beatsPerMinute == tempo) return false;
    tempo = beatsPerMinute;
    updateBeatRates();
    return true;
}

bool H3ProcessContext::setBeatsPerBar(double beats) {
    if (std::abs(beats - beatsPerBar) <= 0.001 || !(beats > 0.0) || !std::isfinite(beats)) return false;
    beatsPerBar = beats;
    return true;
}

bool H3ProcessContext::setPosition(double beats) {
    if (!std::isfinite(beats)) return false;
    const bool changed = beats != position;
    position = beats;
    positionOrigin = 0.0;
    return changed;
}

void H3ProcessContext::updateBeatRates() {
    // At 48000 Hz and 120 beats per minute this is 120 / 2880000, so 24000 samples per beat; tempo
    // 0 gives 0 for both.
    beatsPerSample = sampleRate != 0.0f ? tempo / (double(sampleRate) * 60.0) : 0.0;
    samplesPerBeat = beatsPerSample != 0.0 ? 1.0 / beatsPerSample : 0.0;
}

}  // namespace Zel::H3M
