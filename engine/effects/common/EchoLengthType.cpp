/*
 * Fits the chosen note value to a limit in beats and names the result. setLongest stores the
 * limit, which getBeats and formatUnit then read atomically.
 */
#include "engine/effects/common/EchoLengthType.h"

#include <algorithm>
#include <cmath>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {
// The tolerance keeps rounding from halving a length that just fits. With a limit of 3, 8 beats
// become 2.
float shortened(float beats, double longest) {
    while (double(beats) > 1.000001 * longest) beats *= 0.5f;
    return beats;
}
}  // namespace

bool EchoLengthType::setLongest(double beats) {
    // Halving would never get below a negative limit, and the loop would not end.
    beats = std::max(beats, 0.01);
    const double before = longest.exchange(beats, std::memory_order_relaxed);
    return std::ranges::any_of(echoLengths.beats, [&](float length) {
        return shortened(length, before) != shortened(length, beats);
    });
}

float EchoLengthType::getBeats(float x) const {
    return shortened(echoLengths.at(x), longest.load(std::memory_order_relaxed));
}

ShortText EchoLengthType::formatUnit(float x) const {
    const float beats = getBeats(x);
    if (beats == echoLengths.at(x)) return "";
    const auto name = std::ranges::find(echoLengths.beats, beats);
    if (name != echoLengths.beats.end())
        return ShortText("= ").append(getStrings()[size_t(name - echoLengths.beats.begin())]);
    float count = 4.0f * beats;  // of sixteenths, or of shorter notes: half of "5/8" has no name of its own
    int32_t note = 16;
    // 0.625 beats are 2.5 sixteenths, so "5/32". The bound ends the loop for triplets.
    for (; count != std::floor(count) && note < 256; note *= 2) count *= 2.0f;
    return ShortText("= ").append(formatInteger(int64_t(count))).append("/").append(formatInteger(note));
}

}  // namespace Zel::H3M
