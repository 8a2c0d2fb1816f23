/*
 * Clips samples in place, without state, so interleaved channels stay independent.
 */
#include "fixed_block_fx/common/SoftClip.h"

namespace Zel::FixedBlock {

void asymmetricSoftClip(std::span<float> samples) {
    for (float& sample : samples) sample = asymmetricSoftClip(sample);
}

}  // namespace Zel::FixedBlock
