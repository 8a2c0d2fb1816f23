/*
 * Loads the same bytes twice with different last arguments to load(), requires both results to
 * agree, then converts the sample to float and plays 100 steps of it.
 */
#include <cmath>
#include <cstdlib>

#include "engine/samples/SampleFile.h"
#include "engine/samples/SamplePlayer.h"
#include "tests/support/MemoryFile.h"

using namespace Zel::H3M;

// Any bytes are read without harm and alike whether the file is short or
// long, and what was read can be played.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    Sample samples[2] = {Sample(""), Sample("")};
    std::string messages[2];
    bool loaded[2];
    for (int streamed = 0; streamed < 2; ++streamed) {
        MemoryFile file(bytes);
        SampleFile reader;
        loaded[streamed] = reader.load(samples[streamed], file, streamed ? 0 : 5);
        messages[streamed] = reader.getMessage();
    }
    Sample& sample = samples[0];
    // Failed loads have to agree in message and size as well. Empty samples skip memcmp, which
    // needs valid pointers even for a length of 0.
    if (loaded[0] != loaded[1] || messages[0] != messages[1] || sample.getSize() != samples[1].getSize() ||
        (sample.getSize() && std::memcmp(sample.getData(), samples[1].getData(), sample.getSize()) != 0))
        std::abort();
    if (!loaded[0]) return 0;

    sample.convertToFloat();
    SamplePlayer player;
    if (!player.start(&sample, 60.0f - float(sample.rootKey) + sample.tune, 1.0f / 44100.0f)) std::abort();
    for (int i = 0; i < 100; ++i) player.advance();
    // NaN or infinity on one side carries over into the sum, so one check covers both.
    if (!std::isfinite(player.left() + player.right())) std::abort();
    return 0;
}
