/*
 * Measures oscillators alone, from a single ring of steps to each shape at several oversampling
 * factors and pitches. Rows for the shapes are generated by a loop during static initialisation
 * and call analogOscillator later with the values they have captured.
 */
#include <memory>
#include <string>

#include "benchmarks/Row.h"
#include "engine/blocks/oscillators/AnalogOscillator.h"

using namespace Zel::H3M;

namespace {

// The left channel gets the oscillator's wave; the noise that comes in is not used.
void analogOscillator(Measurement& row, int32_t shape, int32_t oversampling, float frequency) {
    // Declared before the oscillator that uses it, so that it is destroyed last.
    const auto models = std::make_unique<OscillatorModelBank>();
    AnalogOscillator oscillator(*models);
    oscillator.prepareNote({.sampleRate = 48000.0f, .oversampling = oversampling, .shape = shape});
    oscillator.setParam1(0.5f);
    row.play([&](float* left, float*, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) left[i] = oscillator.render(frequency).main;
    });
}

// Every step moves a waveform up and down again.
const Row blepRing("blocks/BlepRing, a step every 8 samples", [](Measurement& row) {
    BlepRing ring;
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            // The noise, without its sign, sets the first argument, from 0 to 0.5. Steps go up at
            // 0, 16, 32 and down at 8, 24, 40, so both block sizes end with as many of one as of
            // the other.
            if (i % 8 == 0) ring.addStep(std::abs(right[i]), i % 16 == 0 ? 1.0f : -1.0f);
            left[i] = ring.read();
        }
    });
});

const bool registered = [] {
    // The place in this list is the shape's number, so the order must match the shapes of
    // AnalogOscillator.
    constexpr const char* names[AnalogOscillator::shapeCount] = {
        "Saw",      "Square",   "Pulse",      "Saw+Pulse 1", "Saw*Pulse 2", "Saw*Pulse 3", "Saw*Pulse 4",
        "Triangle", "Sine",     "Waveshaper", "3 OP FM",     "Formant",     "Poly-Saw",    "Poly-Square",
        "Physical", "Electric", "Feedback",   "Additive",    "Organ",       "Tuned Noise"};
    for (int32_t shape = 0; shape < AnalogOscillator::shapeCount; ++shape) {
        // Shapes before FirstModel get three factors at two frequencies, six rows; later ones get
        // two rows.
        for (const int32_t oversampling : {1, 2, 4}) {
            if (shape >= AnalogOscillator::FirstModel && oversampling < 4)
                continue;  // models choose their own
            for (const float frequency : {100.0f, 5000.0f}) {
                const std::string name = std::string("blocks/AnalogOscillator, ") + names[shape] + ", " +
                                         std::to_string(oversampling) + "x, " +
                                         std::to_string(int(frequency)) + " Hz";
                // The temporary Row leaves its name and function in Row::all(). Capturing by value
                // is necessary, as the loop variables are gone when the row runs.
                Row(name, [=](Measurement& row) { analogOscillator(row, shape, oversampling, frequency); });
            }
        }
    }
    return true;
}();

}  // namespace
