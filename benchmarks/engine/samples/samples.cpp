#include "benchmarks/Row.h"
#include "engine/samples/SampleFile.h"
#include "engine/samples/SamplePlayer.h"
#include "tests/support/FileBytes.h"
#include "tests/support/MemoryFile.h"

using namespace Zel::H3M;

namespace {

const Row loadSample("samples/Load 100 MB of 24-bit stereo", [](Measurement& row) {
    const std::string bytes = wavFile(1, 2, 24, std::string(99'999'996, '\x11'));
    row.call([&] {
        Sample sample("");
        MemoryFile file(bytes);
        SampleFile().load(sample, file);
    });
});

// One voice of a looped stereo sample.
void playSample(Measurement& row, float semitones) {
    std::string data(400'000, 0);
    for (size_t i = 0; i < data.size(); ++i) data[i] = char(i * i >> 8);
    const std::string bytes = wavFile(1, 2, 16, data);
    Sample sample("");
    MemoryFile file(bytes);
    SampleFile().load(sample, file);
    SamplePlayer player;
    player.start(&sample, semitones, 1.0f / Measurement::sampleRate);
    player.setLooping(true);
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            player.advance();
            left[i] += player.left();
            right[i] += player.right();
        }
    });
}
const Row asRecorded("samples/Play", [](Measurement& row) { playSample(row, 0.0f); });
const Row octaveDown("samples/Play, an octave down", [](Measurement& row) { playSample(row, -12.0f); });
const Row fifthUp("samples/Play, a fifth up", [](Measurement& row) { playSample(row, 7.0f); });

}  // namespace
