// Parameters that move while a note sounds.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

namespace {

// What is left of the loudest sample above 10 kHz, in dBFS: an eighth-order high-pass.
double clickLevel(const std::vector<float>& sound) {
    constexpr double rate = 48000.0;
    const double tuning = std::tan(std::numbers::pi * 10000.0 / rate);
    double low[4] = {}, band[4] = {};
    double peak = 0.0;
    for (size_t i = 0; i < sound.size(); ++i) {
        double x = sound[i];
        for (int stage = 0; stage < 4; ++stage) {
            const double damping = 2.0 * std::cos(std::numbers::pi * (2.0 * stage + 1.0) / 16.0);
            const double high =
                (x - (tuning + damping) * band[stage] - low[stage]) / (1.0 + tuning * (tuning + damping));
            const double middle = tuning * high + band[stage];
            band[stage] = tuning * high + middle;
            const double newLow = tuning * middle + low[stage];
            low[stage] = tuning * middle + newLow;
            x = high;
        }
        if (i > 480) peak = std::max(peak, std::abs(x));
    }
    return 20.0 * std::log10(std::max(peak, 1e-10));
}

}  // namespace

TEST(FmClicks, NoContinuousParameterClicks) {
    const std::pair<const char*, float> scenes[][20] = {{{"Op2Level", 0.45f}},
                                                        {{"Algorithm", 4.0f / 7.0f},
                                                         {"Op3Level", 0.7f},
                                                         {"Op4Level", 0.2f},
                                                         {"FiltMode", 0.5f},
                                                         {"FiltCutoff", 0.6f},
                                                         {"FiltReso", 0.3f},
                                                         {"FiltEnv", 0.6f},
                                                         {"Mod1Src", 1.0f / 18.0f},
                                                         {"Mod1Dest", 1.0f / 13.0f},
                                                         {"Mod1Depth", 0.8f},
                                                         {"Mod2Src", 2.0f / 18.0f},
                                                         {"Mod2Dest", 7.0f / 13.0f},
                                                         {"Mod2Depth", 0.2f},
                                                         {"Mod3Src", 9.0f / 18.0f},
                                                         {"Mod3Dest", 3.0f / 13.0f},
                                                         {"Mod3Depth", 0.7f},
                                                         {"Mod4Src", 3.0f / 18.0f},
                                                         {"Mod4Dest", 10.0f / 13.0f},
                                                         {"Mod4Depth", 0.1f}}};
    for (const auto& scene : scenes) {
        InstrumentOnBench synth("VO6");
        for (const auto& [key, value] : scene)
            if (key) synth.set(key, value);
        const int32_t last = synth.dsp->findParameter("FxAType", 0);
        for (int32_t index = 0; index < last; ++index) {
            const kxParameterInfo& info = *synth.dsp->getParameterInfo(index);
            if (info.type->getStepCount() != 0 && !std::getenv("ALL")) continue;
            synth.noteOn(36, 127);
            synth.render(24000);
            const double before = clickLevel(synth.render(4800).left);
            const float value = synth.dsp->getParameter(index);
            std::vector<float> sound;
            for (const float to : {0.0f, 1.0f, 0.0f, value}) {
                synth.dsp->setParameter(index, to);
                const Stereo part = synth.render(4800);
                sound.insert(sound.end(), part.left.begin(), part.left.end());
            }
            const double level = clickLevel(sound);
            if (std::getenv("SHOW"))
                std::printf("%-12s %6.1f (%.1f before) peak %.2f\n", info.key, level, before, peakOf(sound));
            EXPECT_LT(level, -60.0) << info.key << " (" << before << " before)";
            synth.control(120, 0);
            synth.render(4800);
        }
    }
}
