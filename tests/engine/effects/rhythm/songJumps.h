#pragma once

#include <algorithm>
#include <cmath>
#include <utility>

#include "tests/support/EffectHarness.h"

// Plays a soft tone while the song jumps, loops and changes its tempo every few thousand samples, and returns
// the steepest step of the output. change(round) may turn knobs in between.
template <class Change>
float steepestStep(EffectOnBench& effect, Change change) {
    using namespace Zel::H3M;
    constexpr size_t length = 3000;
    const Stereo tone = sineWave(200.0, length * 150);  // its own steps are up to 0.007
    float last = 0.0f, steepest = 0.0f;
    for (int round = 0; round < 150; ++round) {
        if (round % 3 == 0) {
            const double position = round % 2 ? double(round / 10) : double(round * 7 % 11) * 1.37 - 4.0;
            effect->notify(Transport::jumped, position - std::exchange(effect.context.position, position));
        }
        if (round % 5 == 0 && effect.context.setTempo(90.0 + round))
            effect->notify(Transport::tempoChanged, 0.0);
        change(round);
        Stereo part(length);
        std::copy_n(tone.left.begin() + round * ptrdiff_t(length), length, part.left.begin());
        part.right = part.left;
        for (const float sample : effect.render(part).left) {
            steepest = std::max(steepest, std::fabs(sample - last));
            last = sample;
        }
    }
    return steepest;
}
