/*
 * Adds eight sines at fixed ratios to the note, with levels made from a fundamental, three groups,
 * a moving window over the partials and a decaying percussion. update() sets the targets; on a
 * tick of the control clock updatePartials() smooths them into the amplitudes that tick() uses for
 * each sample. A note start restarts the phases and the percussion, and makes window and
 * amplitudes jump to their targets.
 */
#include "engine/blocks/oscillators/models/DrawbarOrganModel.h"

#include <iterator>

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {
constexpr float ratios[] = {1.0f, 1.5f, 2.0f, 3.0f, 4.0f, 5.0f, 6.0f, 8.0f};
constexpr int groups[] = {0, 1, 0, 1, 0, 2, 1, 0};  // of partials 1 to 7
}  // namespace

void DrawbarOrganModel::start(float newSampleRate, float) {
    sampleRate = newSampleRate;
    const float controlRate = sampleRate / 8.0f;
    smoothing = onePoleCoefficient(10.0f / controlRate);
    // The envelope falls at a rate of e^3, about 20 per second, so it is down to 37 % after some
    // 50 ms.
    percussionDecay = std::exp(-std::exp(3.0f) / controlRate);
    clock.restart();
    first = true;
}

void DrawbarOrganModel::update(const ModelSettings& settings) {
    fundamentalLevel = settings.p1 * settings.p1;
    groupLevels[0] = settings.p2;
    groupLevels[1] = settings.p3;
    groupLevels[2] = settings.p4;
    // At p5 = 0.5 both limits are 7.5 and the whole range sounds; turning it down removes partials
    // from the top, turning it up from the bottom.
    highest.set(7.5f * std::min(2.0f * settings.p5, 1.0f));
    lowest.set(7.5f * std::min(2.0f * (1.0f - settings.p5), 1.0f));
    percussion = std::abs(2.0f * settings.p6 - 1.0f);
    percussionPartial = settings.p6 >= 0.5f ? 3 : 2;
    if (settings.noteStart) {
        std::fill(std::begin(phases), std::end(phases), 0.0f);
        highest.snap();
        lowest.snap();
        percussionEnvelope = 1.0f;
        first = true;
    }
}

void DrawbarOrganModel::updatePartials(float noteIncrement) {
    highest.approach(smoothing);
    lowest.approach(smoothing);
    const float compensation = 1.0f - 0.4f * percussion;
    for (int k = 0; k < partialCount; ++k) {
        increments[k] = ratios[k] * noteIncrement;
        float target = fundamentalLevel * compensation;
        if (k > 0) {
            const float low = std::clamp(lowest.get() - float(7 - k) + 1.0f, 0.0f, 1.0f);
            // With `highest` at 3.75, partials 1 to 3 are full, partial 4 gets 0.75, squared to
            // 0.56, and partial 5 gets 0.
            const float high = std::clamp(highest.get() - float(k) + 1.0f, 0.0f, 1.0f);
            const float organ = low * low * high * high * groupLevels[groups[k]];
            // As percussion rises, this partial loses its organ level and gets the envelope
            // instead, while the others drop to 60 % to make room.
            target = k == percussionPartial
                         ? percussion * 1.5f * percussionEnvelope + (1.0f - percussion) * organ
                         : organ * compensation;
        }
        amplitudes[k] = first ? target : amplitudes[k] + (target - amplitudes[k]) * smoothing;
    }
    percussionEnvelope *= percussionDecay;
    first = false;
}

float DrawbarOrganModel::tick(float frequency, float&, float&) {
    if (clock.next()) updatePartials(frequency / sampleRate);
    float sum = 0.0f;
    for (int k = 0; k < partialCount; ++k) {
        phases[k] = wrapPhase(phases[k] + increments[k]);
        sum += polySineAt(phases[k]) * amplitudes[k];
    }
    return 0.2f * sum;
}

}  // namespace Zel::H3M
