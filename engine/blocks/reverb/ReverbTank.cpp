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
    auto y = last;
    for (int32_t i = 0; i < count; ++i) {
        auto x = feedback.process({y[0] - y[1], y[2] - y[3], -y[2] - y[3], y[0] + y[1]});
        x[0] += left[i];
        x[1] += right[i];
        x[2] += left[i];
        x[3] += right[i];
        const auto out = AllpassDiffuser::processLines(lines.data(), x, changes.nextGain());
        left[i] = ambience.early * (lines[0].getTap() + lines[leftPartner].getTap()) +
                  ambience.late * (y[0] + y[leftPartner]);
        right[i] = ambience.early * (lines[1].getTap() + lines[rightPartner].getTap()) +
                   ambience.late * (y[1] + y[rightPartner]);
        y = out;
    }
    last = y;
    endBlock();
}

template void ReverbTank::run<2, 3>(float*, float*, int32_t);
template void ReverbTank::run<3, 2>(float*, float*, int32_t);

}  // namespace Zel::H3M
