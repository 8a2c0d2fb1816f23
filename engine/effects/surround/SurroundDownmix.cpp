/*
 * Mixes the centre, LFE and rear channels of a 5.1 sound into left and right, each by its own
 * switch, after levels and pair widths have been applied. setParameter only marks a change; the
 * next render aims the smoothers at new targets through aimGains and then mixes sample by sample.
 * rest does the same without ramps, and prepare uses it to start on the current settings.
 */
#include "engine/effects/surround/SurroundDownmix.h"

#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo SurroundDownmix::parameters[] = {
    {LevelL, "LevelL", 0, 1.0f, "Front Left Level", &SharedTypes::level},
    {LevelR, "LevelR", 0, 1.0f, "Front Right Level", &SharedTypes::level},
    {WidthLR, "WidthLR", 0, 0.5f, "Front Width", &SharedTypes::doublePercent},
    {LevelLs, "LevelLs", 0, 1.0f, "Rear Left Level", &SharedTypes::level},
    {LevelRs, "LevelRs", 0, 1.0f, "Rear Right Level", &SharedTypes::level},
    {WidthLsRs, "WidthLsRs", 0, 0.5f, "Rear Width", &SharedTypes::doublePercent},
    {DownmixLsRs, "DownmixLsRs", 0, 1.0f, "Rear Downmix", &SharedTypes::onOff, "Mix Ls,Rs into L,R"},
    {LevelC, "LevelC", 0, 0.708f, "Center Level", &SharedTypes::level},
    {DownmixC, "DownmixC", 0, 1.0f, "Center Downmix ", &SharedTypes::onOff, "Mix C into L,R"},
    {LevelLFE, "LevelLFE", 0, 0.316f, "LFE Level", &SharedTypes::level},
    {DownmixLFE, "DownmixLFE", 0, 1.0f, "LFE Downmix", &SharedTypes::onOff, "Mix LFE into L,R"},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::outputGain},
};

SurroundDownmix::SurroundDownmix(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool SurroundDownmix::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    rest(0);
    return true;
}

// Several changes before a block cost only one pass through aimGains.
void SurroundDownmix::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    changed = true;
}

void SurroundDownmix::aimGains() {
    // Output runs from 0.1 at 0 through 1 at 0.5 to 10 at 1. It is part of every level below, so
    // it scales all six channels.
    const float output = std::exp((getParameter(Output) - 0.5f) * 4.605f);
    // Levels are squared: the 0.708 of the centre becomes a gain of about 0.5.
    const auto level = [&](int32_t index) { return output * getParameter(index) * getParameter(index); };
    const auto isOn = [&](int32_t index) { return getParameter(index) >= 0.5f ? 1.0f : 0.0f; };
    front.left.set(level(LevelL));
    front.right.set(level(LevelR));
    // Width 0 gives 0.5, which is mono; 0.5 gives 0, which leaves the pair alone; 1 gives -0.5,
    // which makes left 1.5 times itself minus half of right.
    front.narrowing.set(0.5f - getParameter(WidthLR));
    rear.left.set(level(LevelLs));
    rear.right.set(level(LevelRs));
    rear.narrowing.set(0.5f - getParameter(WidthLsRs));
    centre.set(level(LevelC));
    lfe.set(level(LevelLFE));
    rearFolded.set(isOn(DownmixLsRs));
    centreFolded.set(isOn(DownmixC));
    lfeFolded.set(isOn(DownmixLFE));
}

void SurroundDownmix::rest(int32_t) {
    aimGains();
    for (Pair* pair : {&front, &rear}) snapSmoothers(pair->left, pair->right, pair->narrowing);
    snapSmoothers(centre, lfe, rearFolded, centreFolded, lfeFolded);
    changed = false;
}

void SurroundDownmix::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (changed) {
        aimGains();
        // While this returns true, the next block aims and begins again.
        changed = beginChanges(smoothingCoefficient, front.left, front.right, front.narrowing, rear.left,
                               rear.right, rear.narrowing, centre, lfe, rearFolded, centreFolded, lfeFolded);
    }

    for (int32_t i = offset; i < offset + frames; ++i) {
        // All six inputs are read before an output is written, so both may use the same buffers.
        const float left = in[Channel::left][i], right = in[Channel::right][i];
        const float leftSurround = in[Channel::leftSurround][i],
                    rightSurround = in[Channel::rightSurround][i];
        const float middle = in[Channel::centre][i] * centre.next(), low = in[Channel::lfe][i] * lfe.next();
        const float foldedMiddle = middle * centreFolded.next(), foldedLow = low * lfeFolded.next();

        // What is added to left is taken from right, so the sum of the pair stays the same at any
        // width.
        const float swap = (right - left) * front.narrowing.next();
        const float rearSwap = (rightSurround - leftSurround) * rear.narrowing.next();
        const float rearLeft = (leftSurround + rearSwap) * rear.left.next();
        const float rearRight = (rightSurround - rearSwap) * rear.right.next();
        // Each smoother must advance exactly once per sample, which is why values that are used
        // several times are kept in variables.
        const float folded = rearFolded.next(), both = foldedMiddle + foldedLow;

        out[Channel::left][i] = (left + swap) * front.left.next() + both + rearLeft * folded;
        out[Channel::right][i] = (right - swap) * front.right.next() + both + rearRight * folded;
        // The share that isn't folded stays here, so a moving switch crossfades between the two
        // places.
        out[Channel::leftSurround][i] = rearLeft - rearLeft * folded;
        out[Channel::rightSurround][i] = rearRight - rearRight * folded;
        out[Channel::centre][i] = middle - foldedMiddle;
        out[Channel::lfe][i] = low - foldedLow;
    }
    // Channels that have nothing left to play.
    if (rearFolded.get() == 1.0f) *flags &= ~ProcessFlag::rearPair;
    // Exactly 1 means that the crossfade has ended; until then the channel still carries the rest
    // of its sound.
    if (centreFolded.get() == 1.0f) *flags &= ~ProcessFlag::centre;
    if (lfeFolded.get() == 1.0f) *flags &= ~ProcessFlag::lfe;
}

}  // namespace Zel::H3M
