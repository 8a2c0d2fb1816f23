/*
 * Runs voice and carrier through equal banks of paired band filters, four bands at a time, and
 * scales each carrier band by the envelope of its voice band. arrange turns a layout into filter
 * cutoffs and adapts the sound still held in the filters and envelopes, so that it can be called
 * while the bank plays. After clear there are no bands, and process returns silence until arrange
 * is called.
 */
#include "engine/effects/spectral/VocoderBands.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

namespace {
// Solves c * c + 2 * q * c = 2 * rest for the positive c. Without damping that is 2 * sin(angle /
// 2); more damping lowers it.
float cutoffAt(float angle, float damping) {
    const float rest = 1.0f - std::cos(angle);
    const float q = 0.5f * damping * rest;
    return std::sqrt(q * q + 2.0f * rest) - q;
}
}  // namespace

void VocoderBands::clear() {
    for (Group& group : groups) group = {};
    count = 0;
    lastVoice = lastCarrier = 0.0f;
}

void VocoderBands::arrange(const Layout& layout) {
    // Lanes past the count may still hold sound from when there were more bands. Band 6 is lane 2
    // of group 1.
    for (int32_t band = count; band < layout.count; ++band) {
        Group& group = groups[band / 4];
        const int32_t lane = band % 4;
        for (TwoPole<Float4>* filters : {group.carrier, group.voice})
            for (int32_t i = 0; i < 2; ++i) filters[i].low[lane] = filters[i].band[lane] = 0.0f;
        group.envelope[lane] = 0.0f;
    }
    // This and the next step compare with the old values, so they come before the members are
    // overwritten. Going from a damping of 0.1 to 0.4 scales what rings by 0.25.
    if (layout.damping > damping) soften(damping / layout.damping);
    if (layout.count < count)  // fewer bands are louder ones
        for (Group& group : groups) group.envelope *= float(layout.count) / float(count);
    count = layout.count;
    damping = layout.damping;
    attack = layout.attack;
    release = layout.release;
    for (int32_t band = 0; band < count; ++band) {
        // Runs from 0 to 1 and needs at least two bands. Between 0.1 and 0.4 the middle one of
        // three lies at 0.2 by ratio and at 0.25 by distance.
        const float place = float(band) / float(count - 1);
        const float byRatio = layout.lowest * std::pow(layout.highest / layout.lowest, place);
        const float byDistance = layout.lowest + (layout.highest - layout.lowest) * place;
        const float angle = byRatio + (byDistance - byRatio) * layout.linearity;
        groups[band / 4].carrierCutoff[band % 4] = cutoffAt(angle, damping);
        groups[band / 4].voiceCutoff[band % 4] = cutoffAt(std::min(angle * layout.voiceRatio, 6.0f), damping);
    }
}

// The less a band resonates, the quieter it is. What still rings would be heard as a burst.
void VocoderBands::soften(float gain) {
    for (Group& group : groups) {
        for (TwoPole<Float4>* filters : {group.carrier, group.voice}) {
            for (int32_t i = 0; i < 2; ++i) {
                filters[i].low *= gain;
                filters[i].band *= gain;
            }
        }
        group.envelope *= gain;
    }
}

Float4 VocoderBands::passBand(TwoPole<Float4> (&filters)[2], float x, Float4 cutoff, Float4 damping) {
    filters[0].process(broadcast(x), cutoff, damping);
    // The second filter sits slightly lower, which broadens the band. Only the signal between the
    // two is scaled by the damping.
    filters[1].process(damping * filters[0].band, 0.95f * cutoff, damping);
    return filters[1].band;
}

float VocoderBands::process(float voice, float carrier) {
    // Adding the previous sample cancels a signal that alternates at half the sample rate and
    // doubles a constant one.
    const float voiceSum = voice + lastVoice, carrierSum = carrier + lastCarrier;
    lastVoice = voice;
    lastCarrier = carrier;
    const Float4 dampings = broadcast(damping);
    float sum = 0.0f;
    for (int32_t first = 0; first < count; first += 4) {
        Group& group = groups[first / 4];
        // Read before the voice filters run, so the envelope follows their output of the step
        // before.
        const Float4 level = group.voice[1].band < 0.0f ? -group.voice[1].band : group.voice[1].band;
        group.envelope +=
            (level - group.envelope) * (level > group.envelope ? broadcast(attack) : broadcast(release));
        passBand(group.voice, voiceSum, group.voiceCutoff, dampings);
        const Float4 sound =
            passBand(group.carrier, carrierSum, group.carrierCutoff, dampings) * group.envelope;
        const int32_t lanes = std::min(count - first, 4);
        // Gives neighbours opposite signs: a, b, c add up to c - b + a. Unused lanes of the last
        // group are filtered but left out.
        for (int32_t lane = 0; lane < lanes; ++lane) sum = sound[lane] - sum;  // neighbours add up in phase
    }
    return sum;
}

}  // namespace Zel::H3M
