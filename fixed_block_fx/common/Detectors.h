#pragma once

#include "fixed_block_fx/common/Block.h"
#include "fixed_block_fx/common/Numeric.h"
#include "fixed_block_fx/filters/FilterState.h"

namespace Zel::FixedBlock {

// One step of an envelope follower. Returns the new envelope.
inline float followLevel(float envelope, float level, float attackPole, float releasePole) {
    return smoothTowards(envelope, level, envelope > level ? releasePole : attackPole);
}

// Turns blocks of rectified samples into an envelope, in place.
struct CompressorDetector {
    void follow(MonoBlock& levels, float attackPole, float releasePole);

    // Like an optical cell: a large jump attacks more slowly, and a deep drop releases faster.
    void followOpto(MonoBlock& levels, float attackPole, float releasePole);

    // Replaces each level by the height of the latest local maximum.
    void pickPeaks(MonoBlock& levels);

    float envelope = 0.01f;
    float prevLevel = 0.0f;
    float risingPeak = 0.0f;  // the largest value of the current rise
    float heldPeak = 0.0f;
    bool falling = false;
};

// The envelope of the local peaks, as "Compressor Opto" and the transient detector see it.
class OptoDetector {
public:
    void reset();
    void follow(MonoBlock& levels, float attackPole, float releasePole);

private:
    CompressorDetector detector;
    FilterState envelopeLowpass;
};

// How far the envelope lies above a fast average of itself, and how far below a slow one. At a steady level
// they are 0.04 and 0.28 times that level.
struct Transients {
    MonoBlock attack, decay;
};

class TransientDetector {
public:
    void reset();
    Transients detectTransients(MonoBlock levels);

private:
    OptoDetector detector;
    FilterState fastEnvelopeLowpass, slowEnvelopeLowpass;
};

}  // namespace Zel::FixedBlock
