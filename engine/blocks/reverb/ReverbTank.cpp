#include "engine/blocks/reverb/ReverbTank.h"

#include "engine/blocks/reverb/FourDiffusers.h"

namespace Zel::H3M {

constinit const ReverbTank::Room ReverbTank::room = {{{487, 719, 1069, 1567, 2309, 3407},
                                                      {509, 761, 1123, 1657, 2447, 3607},
                                                      {659, 971, 1433, 2113, 3119, 4603},
                                                      {739, 1093, 1613, 2381, 3511, 5179}},
                                                     {0.7f, 0.6f, 0.5f, 0.4f, 0.3f, 0.2f}};

ReverbTank::ReverbTank() : ReverbTail(room) {
    prepare(44100.0f);
}

template <int leftPartner, int rightPartner>
void ReverbTank::run(float* left, float* right, int32_t count) {
    Float4 y = loadFloat4(last.data());
    TankFeedback<4> filters = feedback;  // a copy stays in registers
    for (int32_t done = 0; done < count;) {
        const FourDiffusers diffusers(lines, count - done);
        for (int32_t frame = 0; frame < diffusers.getLength(); ++frame, ++done) {
            // The lines feed each other: y0 - y1, y2 - y3, -y2 - y3, y0 + y1.
            const Float4 mixed = Float4{y[0], y[2], y[2], y[0]} * Float4{1, 1, -1, 1} +
                                 Float4{y[1], y[3], y[3], y[1]} * Float4{-1, -1, -1, 1};
            const Float4 in{left[done], right[done], left[done], right[done]};
            const auto [tap, end] =
                diffusers.process(frame, filters.processLanes(mixed) + in, changes.nextGain());
            left[done] =
                ambience.early * (tap[0] + tap[leftPartner]) + ambience.late * (y[0] + y[leftPartner]);
            right[done] =
                ambience.early * (tap[1] + tap[rightPartner]) + ambience.late * (y[1] + y[rightPartner]);
            y = end;
        }
    }
    feedback = filters;
    storeFloat4(last.data(), y);
    endBlock();
}

template void ReverbTank::run<2, 3>(float*, float*, int32_t);
template void ReverbTank::run<3, 2>(float*, float*, int32_t);

}  // namespace Zel::H3M
