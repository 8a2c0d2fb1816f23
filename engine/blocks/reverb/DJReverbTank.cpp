/*
 * Makes a reverb from up to four allpass lines in a feedback loop, with cheaper variants that run
 * one or two of them. prepare allocates for the largest room, and smaller rooms then shorten the
 * delays within those buffers. The three process functions share the lines, the feedback filters
 * and last, so the sound carries over when the caller switches between them. Lines that a variant
 * leaves out keep their contents.
 */
#include "engine/blocks/reverb/DJReverbTank.h"

#include <algorithm>

namespace Zel::H3M {

namespace {

// Samples at 48 kHz in a full-sized room, before the factor of their stage.
constexpr float lengths[4][AllpassStages::stageCount] = {{487, 719, 1069, 1567, 2309, 3407},
                                                         {509, 761, 1123, 1657, 2447, 3607},
                                                         {659, 971, 1433, 2113, 3119, 4603},
                                                         {739, 1093, 1613, 2381, 3511, 5179}};
constexpr float factors[] = {0.5f, 0.6f, 0.7f, 0.8f, 1.0f, 1.0f};
// The same for all lines, as four lines processed together take their coefficients from the first.
constexpr AllpassDiffuser::Values coefficients = {0.7f, 0.6f, 0.5f, 0.4f, 0.3f, 0.2f};

constexpr int32_t glideFrames = 8000;

}  // namespace

void DJReverbTank::prepare(float newSampleRate) {
    // Below 32000 Hz the delays keep the sample counts they have at 32000 Hz.
    sampleRate = std::max(newSampleRate, 32000.0f);
    size = 1.0f;
    for (size_t k = 0; k < lines.size(); ++k) {
        const auto delays = delaysOf(k);
        for (int stage = 0; stage < AllpassStages::stageCount; ++stage) {
            // Comes before setDelays, which limits its targets to this length. At 48 kHz the first
            // stage of the first line wants 243.5 samples: 245 are allowed and 244 used.
            lines[k].setLongestDelay(stage, 2 + int32_t(delays[stage]));
        }
        lines[k].setDelays(delays);
    }
    setDensity(1.0f);
    feedback = {};
    ambience = {};
    last = {};
    untilFlush = 1;
    glide = glideFrames;
}

void DJReverbTank::clear() {
    for (auto& line : lines) line.clear();
    feedback.clear();
    last = {};
    // Clearing the buffers doesn't stop a glide; this puts the delays at their targets.
    jumpToRoomSize(size);
}

AllpassDiffuser::Values DJReverbTank::delaysOf(size_t line) const {
    // Size 0 still leaves one hundredth of the full lengths, and 0.5 gives 0.505 of them.
    const float scale = (size * 0.99f + 0.01f) * sampleRate / 48000.0f;
    AllpassDiffuser::Values delays;
    for (size_t stage = 0; stage < delays.size(); ++stage)
        delays[stage] = factors[stage] * lengths[line][stage] * scale;
    return delays;
}

void DJReverbTank::setDeferred(bool on) {
    glide = on ? glideFrames : 0;
    if (on) return;
    // Glides already under way would otherwise run on, as the new value counts for later calls.
    for (auto& line : lines) line.settle();
}

void DJReverbTank::setRoomSize(float x) {
    size = x;
    for (size_t k = 0; k < lines.size(); ++k) lines[k].setDelays(delaysOf(k), glide);
}

void DJReverbTank::jumpToRoomSize(float x) {
    size = x;
    for (size_t k = 0; k < lines.size(); ++k) lines[k].setDelays(delaysOf(k));
}

void DJReverbTank::setDensity(float x) {
    AllpassDiffuser::Values scaled = coefficients;
    // With x at 0.5 the coefficients run from 0.35 down to 0.1; at 0 each stage is a plain delay.
    for (float& coefficient : scaled) coefficient *= x;
    for (auto& line : lines) line.setCoefficients(scaled);
}

void DJReverbTank::flush() {
    if (--untilFlush > 0) return;
    // Counts frames, whichever process function they come from.
    untilFlush = 32;
    feedback.flushFilterStates();
}

void DJReverbTank::processStereo(float& left, float& right) {
    const auto y = last;
    // These sums and differences double the total energy, a gain of about 1.41; the variants with
    // fewer lines apply that factor directly.
    auto x = feedback.process({y[0] - y[1], y[2] - y[3], -y[2] - y[3], y[0] + y[1]});
    x[0] += left;
    x[1] += right;
    x[2] += left;
    x[3] += right;
    last = AllpassDiffuser::processLines(lines.data(), x);
    left = ambience.early * (lines[0].getTap() + lines[3].getTap()) + ambience.late * (y[0] + y[3]);
    right = ambience.early * (lines[1].getTap() + lines[2].getTap()) + ambience.late * (y[1] + y[2]);
    flush();
}

void DJReverbTank::processMono(float& left, float& right) {
    const float y = last[1];
    const float x = feedback.process(1, 1.41f * y) + (left + right) * 0.5f;
    last[1] = AllpassDiffuser::processLines<1>(&lines[1], {x})[0];
    left = right = 3.2f * (ambience.early * lines[1].getTap() + ambience.late * y);
    flush();
}

void DJReverbTank::processTwoLines(float* left, float* right, int32_t frames, float width) {
    // At width 1 both outputs equal 3.2 * (early2 + late * y2), the same formula as in
    // processMono. At 0 the two lines feed each other crosswise, and each side takes its late part
    // from the other line.
    const float rest = 1.0f - width;
    float y2 = last[1], y3 = last[2];  // in registers, since each frame waits for them
    for (int32_t i = 0; i < frames; ++i) {
        const float x2 = feedback.process(1, 1.41f * (width * y2 + rest * y3)) + left[i];
        // The minus sign makes the crossed loop a rotation at width 0, like the sums and
        // differences of the four lines.
        const float x3 = feedback.process(2, -1.41f * y2) + right[i];
        const auto out = AllpassDiffuser::processLines<2>(&lines[1], {x2, x3});
        const float early2 = ambience.early * lines[1].getTap(), early3 = ambience.early * lines[2].getTap();
        const float middle =
            2.0f * width * (early2 + ambience.late * y2) + rest * (early2 + ambience.late * y3);
        left[i] = 1.6f * middle;
        right[i] = 1.6f * (rest * (early3 + ambience.late * y2) + width * middle);
        y2 = out[0];
        y3 = out[1];
        flush();
    }
    // Written back for the next block or another process function.
    last[1] = y2;
    last[2] = y3;
}

}  // namespace Zel::H3M
