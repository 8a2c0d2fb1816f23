/*
 * Produces a stereo reverb from eight allpass lines that feed each other, with a slow swing added
 * to the delays of some. For each frame, process mixes the previous outputs into new inputs, adds
 * left and right to four lines each, steps the swing and runs the lines. The mode picks the lines
 * that move, and a change of mode is spread over several frames. The outputs stay in last between
 * calls, so the loop goes on across blocks.
 */
#include "engine/blocks/reverb/AnimatedReverbTank.h"

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

namespace {

// For each mode, what modulates the delays of each line: nothing, the swing or its opposite.
constexpr uint8_t movements[9][8] = {
    {1, 0, 0, 0, 0, 0, 0, 0}, {1, 1, 0, 0, 0, 0, 0, 0}, {1, 1, 1, 0, 0, 0, 0, 0},
    {1, 1, 1, 1, 0, 0, 0, 0}, {1, 1, 1, 1, 1, 0, 0, 0}, {1, 1, 1, 1, 1, 1, 0, 0},
    {1, 1, 1, 1, 1, 1, 1, 0}, {1, 1, 1, 1, 1, 1, 1, 1}, {1, 2, 2, 1, 1, 2, 2, 1}};

}  // namespace

// Initialised at compile time, so a tank constructed during the start of the program already finds
// it filled.
constinit const AnimatedReverbTank::Room AnimatedReverbTank::room = {
    {{487.1f, 719.1f, 1069.1f, 1567.1f, 2309.1f, 3407.1f},
     {492.2f, 741.2f, 1098.2f, 1603.2f, 2339.2f, 3529.2f},
     {509.3f, 761.3f, 1123.3f, 1657.3f, 2431.3f, 3607.3f},
     {617.4f, 856.4f, 1227.4f, 1799.4f, 2879.4f, 4123.4f},
     {659.5f, 971.5f, 1433.5f, 2113.5f, 3119.5f, 4329.5f},
     {701.6f, 1023.6f, 1601.6f, 2222.6f, 3337.6f, 4603.6f},
     {739.7f, 1093.7f, 1613.7f, 2381.7f, 3511.7f, 4899.7f},
     {783.8f, 1133.8f, 1699.8f, 2503.8f, 3788.8f, 5179.8f}},
    {0.8f, 0.7f, 0.6f, 0.5f, 0.4f, 0.3f},
    1200};

AnimatedReverbTank::AnimatedReverbTank() : ReverbTail(room) {
    prepare(44100.0f);
}

void AnimatedReverbTank::prepare(float newSampleRate) {
    ReverbTail::prepare(newSampleRate);
    isChangingMode = false;
    swing.prepare(sampleRate, int32_t(room.spare * sampleRate / 48000.0f) - 1);
    // Starts at the target, so the levels don't fade in from old values.
    smoothed = ambience;
    smoothing = onePoleCoefficient(10.0f / sampleRate);
}

void AnimatedReverbTank::clear() {
    ReverbTail::clear();
    swing.restart();
    isChangingMode = false;
    smoothed = ambience;
    last = {};
}

void AnimatedReverbTank::setMode(int32_t newMode) {
    newMode = std::clamp(newMode, 0, 8);
    if (newMode == mode) return;
    // Taken before the mode changes, since currentOffsets depends on it. During an earlier change,
    // offsets already holds where the lines are.
    if (!isChangingMode) offsets = currentOffsets();
    isChangingMode = true;
    mode = newMode;
}

float AnimatedReverbTank::getDetour() const {
    // Lines that move in the opposite direction count too. Mode 3 moves four lines of six stages,
    // so the average over all eight is 4 * 6 / 8 = 3 offsets.
    const auto movingLines = 8 - std::ranges::count(movements[mode], 0);
    return float(movingLines * AllpassStages::stageCount) / 8.0f * swing.getAverageOffset() / sampleRate;
}

AnimatedReverbTank::Offsets AnimatedReverbTank::currentOffsets() const {
    const float movement[] = {0.0f, swing.getOffset(), swing.getOppositeOffset()};
    Offsets current;
    // The table entry is an index into movement: 0 stays at rest, 1 follows the swing and 2 its
    // opposite.
    for (size_t k = 0; k < current.size(); ++k) current[k] = movement[movements[mode][k]];
    return current;
}

// A line that jumped to where a new mode wants it would click.
void AnimatedReverbTank::approach(Offsets& wanted) {
    // At most half a sample per frame: a gap of 100 samples takes 200 frames if the target stands
    // still, while a moving target is chased.
    for (size_t k = 0; k < wanted.size(); ++k) offsets[k] += std::clamp(wanted[k] - offsets[k], -0.5f, 0.5f);
    isChangingMode = offsets != wanted;
    // Hands the limited offsets back to process, which reads the lines with them.
    wanted = offsets;
}

void AnimatedReverbTank::process(float* left, float* right, int32_t count) {
    auto y = last;
    for (int32_t i = 0; i < count; ++i) {
        smoothed.early += (ambience.early - smoothed.early) * smoothing;
        smoothed.late += (ambience.late - smoothed.late) * smoothing;

        // y holds the outputs of the frame before, so the inputs of all lines are known before any
        // line runs.
        auto x = feedback.process({y[0] - y[1], y[2] - y[3], -y[2] - y[3], y[0] + y[1], y[4] - y[1],
                                   y[2] - y[6], y[0] - y[4], 2.0f * y[2]});
        for (int k : {0, 3, 5, 6}) x[k] += left[i];
        for (int k : {1, 2, 4, 7}) x[k] += right[i];

        swing.step();
        Offsets now = currentOffsets();
        if (isChangingMode) approach(now);
        const auto out = ModulatedAllpassDiffuser::processLines(lines.data(), x, now);

        const auto mix = [&](int a, int b, int c, int d) {
            // The taps come from this frame and y from the one before, so this must run after the
            // lines and before y is replaced.
            return 0.71f * (smoothed.early * (lines[a].getTap() + lines[b].getTap() + lines[c].getTap() +
                                              lines[d].getTap()) +
                            smoothed.late * (y[a] + y[b] + y[c] + y[d]));
        };
        left[i] = mix(0, 3, 5, 6);
        right[i] = mix(1, 2, 4, 7);
        y = out;
    }
    last = y;
    feedback.flushFilterStates();
    // The smoothing closes a fraction of the gap each frame and would creep on; a tiny remainder
    // is dropped.
    if (std::abs(ambience.early - smoothed.early) < 1e-6f) smoothed.early = ambience.early;
    if (std::abs(ambience.late - smoothed.late) < 1e-6f) smoothed.late = ambience.late;
}

}  // namespace Zel::H3M
