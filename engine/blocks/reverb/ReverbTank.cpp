#include "engine/blocks/reverb/ReverbTank.h"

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
    const auto playFrame = [&](int32_t i, const auto& diffuse) {
        // The lines feed each other: y0 - y1, y2 - y3, -y2 - y3, y0 + y1.
        const Float4 mixed = Float4{y[0], y[2], y[2], y[0]} * Float4{1, 1, -1, 1} +
                             Float4{y[1], y[3], y[3], y[1]} * Float4{-1, -1, -1, 1};
        const Float4 in{left[i], right[i], left[i], right[i]};
        const auto [tap, end] = diffuse(filters.processLanes(mixed) + in);
        left[i] = ambience.early * (tap[0] + tap[leftPartner]) + ambience.late * (y[0] + y[leftPartner]);
        right[i] = ambience.early * (tap[1] + tap[rightPartner]) + ambience.late * (y[1] + y[rightPartner]);
        y = end;
    };
    int32_t done = 0;
    for (; done < count && lines[0].isGliding(); ++done)
        playFrame(done, [&](Float4 x) { return diffuseGliding(x); });
    while (done < count) {
        const FourDiffusers diffusers(lines, count - done);
        for (int32_t frame = 0; frame < diffusers.getLength(); ++frame, ++done)
            playFrame(done, [&](Float4 x) { return diffusers.process(frame, x); });
    }
    feedback = filters;
    feedback.flushFilterStates();
    storeFloat4(last.data(), y);
}

FourDiffusers::Outputs ReverbTank::diffuseGliding(Float4 x) {
    const auto end = AllpassDiffuser::processLines<4>(lines.data(), {x[0], x[1], x[2], x[3]});
    const Float4 tap{lines[0].getTap(), lines[1].getTap(), lines[2].getTap(), lines[3].getTap()};
    return {tap, loadFloat4(end.data())};
}

template void ReverbTank::run<2, 3>(float*, float*, int32_t);
template void ReverbTank::run<3, 2>(float*, float*, int32_t);

}  // namespace Zel::H3M
