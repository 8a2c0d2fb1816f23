// The classic instruments as a musician meets them: from a patch document and MIDI alone.
#include <gtest/gtest.h>

#include "tests/engine/instruments/classic/ClassicBench.h"
#include "tests/support/TemporaryFolder.h"

namespace {

float play(EngineHost& host, int32_t frames) {
    Stereo sound(static_cast<size_t>(frames));
    host.render(sound.left.data(), sound.right.data(), frames);
    return peakOf(std::span(sound.left).last(1000));
}

TEST(ClassicInstruments, HoldAChordWithThePedalAndFallSilent) {
    const TemporaryFolder folder;
    const std::string content =
        "<Content>" + folder.write("sine.wav", sineFile(300.0, 200000)) + "</Content>";
    for (const std::string type : {"SuperAnalog", "Sampler", "PhysicalModel", "ModernAnalogV2"}) {
        SCOPED_TRACE(type);
        EngineHost host;
        auto& voices =
            host.addPatch("<H3Patch><H3Part Type=\"" + type + "\">" + content + "</H3Part></H3Patch>")
                ->getVoices();
        for (const uint8_t key : {48, 55, 64}) host.send(0x90, key, 100);
        EXPECT_GT(play(host, 4800), 0.01f);
        EXPECT_EQ(voices.getVoiceCount(), 3);
        host.send(0xB0, 64, 127);
        for (const uint8_t key : {48, 55, 64}) host.send(0x80, key, 0);
        if (type != "PhysicalModel") {  // the strings have no pedal
            EXPECT_GT(play(host, 24000), 0.01f);
        }
        host.send(0xB0, 64, 0);
        EXPECT_EQ(play(host, 48000), 0.0f);
        EXPECT_EQ(voices.getVoiceCount(), 0);
    }
}

TEST(ClassicInstruments, PlayAgainAfterAPanicWithKeysHeld) {
    for (const std::string type : {"SuperAnalog", "ModernAnalogV2"}) {
        SCOPED_TRACE(type);
        ClassicBench bench(type);
        if (type == "SuperAnalog") {
            for (const char* key : {"Mono", "Legato", "AmpRelease"}) bench.edit(key, 1.0f);
        } else {
            bench.choose("PolyMode", "Mono");
            bench.edit("Env2Rel", 1.0f);
        }
        bench.noteOn(60);
        bench.render(640);
        bench.control(120, 0);
        bench.control(123, 0);
        bench.render(4800);
        EXPECT_EQ(bench.voices(), 0);
        bench.noteOn(64);
        EXPECT_GT(bench.peak(4800), 0.01f);
    }
}

}  // namespace
