// The voices of the FM instruments; the column "voice" is the time for each voice and frame.
#include "benchmarks/Measure.h"
#include "engine/instruments/fm/OperatorBank.h"

using namespace Zel::H3M;

namespace {

// Four voices of the algorithm in which each operator bends the next.
void playOperators(benchmark::State& state, float feedback) {
    OperatorBank voices[4];
    OperatorBank* banks[4];
    for (int32_t voice = 0; voice < 4; ++voice) {
        banks[voice] = &voices[voice];
        for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
            voices[voice].setFrequency(index, 0.005f * float(voice + 1) * float(index + 1));
            voices[voice].setGain(index, 0.25f, 0);
        }
        voices[voice].setFeedback(feedback, 0);
    }
    measureFrames(state, [&](float* left, float*, int32_t frames) {
        OperatorBank::Sound sounds[4];
        for (int32_t start = 0; start < frames; start += OperatorBank::longestChunk) {
            OperatorBank::render(banks, fmAlgorithms[0], OperatorBank::longestChunk, sounds);
            for (int32_t i = 0; i < OperatorBank::longestChunk; ++i)
                left[start + i] = sounds[0][0][i] + sounds[1][0][i] + sounds[2][0][i] + sounds[3][0][i];
        }
    });
    state.counters["voice"] = benchmark::Counter(
        4 * 512, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

BENCHMARK_CAPTURE(playOperators, without_feedback, 0.0f)->Name("FmOperators");
BENCHMARK_CAPTURE(playOperators, with_feedback, 0.5f)->Name("FmOperators/feedback");

}  // namespace
