// The FM instrument plays on one thread while another builds its effects and reads its parameters.
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "engine/instruments/fm/VO6Parameters.h"
#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

TEST(VO6Threads, PlaysWhileItsEffectsAndTheTempoChange) {
    InstrumentOnBench synth("VO6");
    std::atomic<bool> plays = true;
    std::thread audio([&] {
        uint32_t random = 1;
        const auto below = [&](uint32_t limit) {
            return int32_t((random = random * 1664525u + 1013904223u) / 65536 % limit);
        };
        for (int block = 0; block < 3000; ++block) {
            if (block % 50 == 0) synth.noteOn(40 + below(40));
            synth.dsp->getContext()->setTempo(60.0 + below(120));
            synth.dsp->notify(Transport::tempoChanged, 0.0);
            const int32_t slot = VO6::FxA + below(VO6::slotCount) * VO6::slotSize;
            if (block % 40 == 0) synth.dsp->setParameter(slot, float(below(VO6::slotSize)) / 25.0f);
            synth.dsp->setParameter(slot + 1 + below(EffectSlot::valueCount), float(below(100)) / 99.0f);
            EXPECT_TRUE(allFinite(synth.render(64).left));
        }
        plays = false;
    });
    size_t names = 0;
    while (plays) {
        synth.dsp->idle();
        for (int32_t index = VO6::FxA; index < VO6::parameterCount; ++index)
            names += !synth.dsp->isParameterHidden(index) && synth.dsp->getParameterInfo(index)->name;
    }
    audio.join();
    EXPECT_GT(names, 0u);
}
