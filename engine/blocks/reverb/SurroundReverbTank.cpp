#include "engine/blocks/reverb/SurroundReverbTank.h"

namespace Zel::H3M {

constinit const SurroundReverbTank::Room SurroundReverbTank::room = {{{479, 719, 1061, 1567, 2309, 3407},
                                                                      {503, 761, 1123, 1657, 2447, 3607},
                                                                      {659, 971, 1433, 2113, 3119, 4603},
                                                                      {739, 1093, 1613, 2381, 3511, 5179},
                                                                      {751, 1103, 1627, 2399, 3541, 5227}},
                                                                     {0.7f, 0.6f, 0.5f, 0.4f, 0.3f, 0.2f}};

SurroundReverbTank::SurroundReverbTank() : ReverbTail(room) {
    prepare(44100.0f);
}

void SurroundReverbTank::process(const std::array<float*, 5>& channels, int32_t count) {
    auto y = last;
    for (int32_t i = 0; i < count; ++i) {
        auto x = feedback.process({y[0] - y[1], y[2] - y[3], -y[2] - y[3], y[0] + y[1], -y[0] - y[1]});
        for (size_t k = 0; k < x.size(); ++k) x[k] += channels[k][i];
        const auto out = AllpassDiffuser::processLines(lines.data(), x);
        for (size_t k = 0; k < x.size(); ++k) {
            channels[k][i] = ambience.early * lines[k].getTap() + ambience.late * y[k];
        }
        y = out;
    }
    last = y;
    feedback.flushFilterStates();
}

}  // namespace Zel::H3M
