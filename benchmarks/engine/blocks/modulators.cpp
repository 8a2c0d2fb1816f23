/*
 * Measures three modulators through one template, writing their values to the left channel in
 * place of the noise. Modulator and settings are made anew for each row, so no state passes from
 * one row to another.
 */
#include "benchmarks/Row.h"
#include "engine/blocks/modulators/Lfo.h"
#include "engine/blocks/modulators/RandomModulator.h"
#include "engine/blocks/modulators/StepModulator.h"

using namespace Zel::H3M;

namespace {

// A tick for every frame; voices take one every 32 frames.
template <class Modulator, class Settings>
void tick(Measurement& row) {
    Settings settings;
    Modulator modulator;
    modulator.start(settings, {});
    double position = 0.0;
    row.play([&](float* left, float*, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            position += 0.001;
            // RandomModulator also takes a position. if constexpr leaves the call that does not
            // fit uncompiled.
            if constexpr (std::is_same_v<Modulator, RandomModulator>)
                left[i] = modulator.tick(position, 120.0);
            else
                left[i] = modulator.tick(120.0);
        }
    });
}
const Row lfo("blocks/Lfo", tick<Lfo, LfoSettings>);
const Row stepModulator("blocks/StepModulator", tick<StepModulator, StepModulatorSettings>);
const Row randomModulator("blocks/RandomModulator", tick<RandomModulator, RandomModulatorSettings>);

}  // namespace
