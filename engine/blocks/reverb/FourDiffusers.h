#pragma once

#include <algorithm>

#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/reverb/AllpassDiffuser.h"

namespace Zel::H3M {

// Runs four diffusers that don't glide side by side, one in each SIMD lane, for a stretch of frames in which
// none of their buffers wraps. The result is that of AllpassDiffuser::processLines. Audio thread.
class FourDiffusers {
public:
    // Takes up to `frames` frames off the lines. The caller processes each of them, from 0 to getLength().
    FourDiffusers(std::array<AllpassDiffuser, 4>& lines, int32_t frames) : length(frames) {
        for (size_t k = 0; k < 4; ++k) {
            AllpassDiffuser& line = lines[k];
            for (int stage = 0; stage < AllpassStages::stageCount; ++stage) {
                const uint32_t to = line.position & line.masks[stage];
                const uint32_t from = (to + uint32_t(line.reads[stage])) & line.masks[stage];
                stages[stage].to[k] = line.buffers[stage].get() + to;
                stages[stage].from[k] = line.buffers[stage].get() + from;
                stages[stage].coefficients[k] = line.coefficients[stage];
                length = std::min(length, int32_t(std::min(to, from)) + 1);
            }
        }
        for (AllpassDiffuser& line : lines) line.position -= uint32_t(length);
    }
    int32_t getLength() const { return length; }

    struct Outputs {
        Float4 tap, end;
    };
    Outputs process(ptrdiff_t frame, Float4 x) const {
        x += AllpassStages::denormalGuard;
        Float4 tap{};
        for (int stage = 0; stage < AllpassStages::stageCount; ++stage) {
            const auto& [from, to, coefficients] = stages[stage];
            const Float4 delayed{from[0][-frame], from[1][-frame], from[2][-frame], from[3][-frame]};
            const Float4 out = delayed - coefficients * x;
            const Float4 written = coefficients * out + x;
            for (size_t k = 0; k < 4; ++k) to[k][-frame] = written[k];
            x = out;
            if (stage == AllpassStages::tappedStage) tap = out;
        }
        return {tap, x};
    }

private:
    struct Stage {
        const float* from[4];  // at the first frame; later ones lie before it
        float* to[4];
        Float4 coefficients;
    };

    Stage stages[AllpassStages::stageCount];
    int32_t length;
};

}  // namespace Zel::H3M
